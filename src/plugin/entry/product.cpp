// The plug-in of this module: Tessivar.
#include "plugin/entry/product.h"

#include "product/editor/MVantorelPluginWithEditor.h"
#include "product/editor/OmbrellEffectWithEditor.h"

std::unique_ptr<MAudioPlugin> CreateProductPlugin() {
  auto plugin = std::make_unique<MVantorelPluginWithEditor>();
  // The plug-in reaches its effect through a function pointer, the same function the module
  // exports, so hosts of the framework and the plug-in's own hosts end up with one effect class.
  plugin->Initialize("Tessivar", "Vantorel", OmbrellAudioEffectPluginInterface, 750, 600);
  return plugin;
}

intptr_t OmbrellAudioEffectPluginInterface(intptr_t effect, int32_t command, MPluginArguments* arguments) {
  return PluginEntry<OmbrellEffectWithEditor>(effect, command, arguments);
}
