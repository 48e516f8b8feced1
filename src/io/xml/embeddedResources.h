// The resource package that the module carries in itself: its logo, the small pictures of its editors, and the light
// style as the compressed resource "mstyle". tools/resources makes it when the module is built.
#pragma once

#include <cstdint>

struct MEmbeddedResourceBlock {
  const uint8_t* data;
  int32_t size;
};
extern const MEmbeddedResourceBlock g_EmbeddedResources;
