// What the targets share: any input may end in an MException and in nothing else.
#pragma once

#include <cstdint>
#include <string>

#include "core/MException.h"
#include "support/ByteStream.h"

template <class Object>
int FuzzReader(const uint8_t* data, size_t size, void (Object::*load)(MStream&)) {
  ByteStream stream(std::string(reinterpret_cast<const char*>(data), size));
  Object object;
  try {
    (object.*load)(stream);
  } catch (const MException&) {
  }
  return 0;
}
