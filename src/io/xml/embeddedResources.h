// The resource package that the module carries in itself: its logo and the small pictures of its editors.
// tools/make-resources draws them when the module is built.
#pragma once

#include <cstdint>

struct MEmbeddedResourceBlock {
  const uint8_t* data;
  int32_t size;
};
extern const MEmbeddedResourceBlock g_EmbeddedResources;
