// The plug-in of this module: Tessivar.
#include "plugin/entry/product.h"

#include "product/MVantorelAudioEffectPlugin.h"
#include "product/OmbrellAudioEffectPlugin.h"

std::unique_ptr<MAudioPlugin> CreateProductPlugin() {
  auto plugin = std::make_unique<MVantorelAudioEffectPlugin>();
  plugin->Initialize("Tessivar", "Vantorel", OmbrellAudioEffectPluginInterface, 750, 600);
  return plugin;
}

intptr_t OmbrellAudioEffectPluginInterface(intptr_t effect, int32_t command, MPluginArguments* arguments) {
  return PluginEntry<OmbrellAudioEffectPlugin>(effect, command, arguments);
}
