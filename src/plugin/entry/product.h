// What the module is built around: the plug-in for its hosts, and the effect in it for hosts of the framework.
#pragma once

#include <memory>

#include "plugin/MAudioPlugin.h"
#include "plugin/effect/MPluginArguments.h"

std::unique_ptr<MAudioPlugin> CreateProductPlugin();

// Exported by the module. Makes the effect when it gets none; see MPluginFunction.
extern "C" [[gnu::visibility("default")]] intptr_t OmbrellAudioEffectPluginInterface(intptr_t effect, int32_t command,
                                                                                     MPluginArguments* arguments);
