// The module object of this product.
#pragma once

#include "plugin/module/MWindowsModule.h"

class Module : public MWindowsModule {
 public:
  void Initialize() override;
};
