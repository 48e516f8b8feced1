// What the module is made of: the plug-in that its hosts get.
#pragma once

#include <memory>

#include "plugin/MAudioPlugin.h"

std::unique_ptr<MAudioPlugin> CreateProductPlugin();
