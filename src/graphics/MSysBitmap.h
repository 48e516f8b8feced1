// A picture as the operating system hands it over: plain memory that stays with its owner, rows from the top.
#pragma once

#include <cstddef>
#include <cstdint>

struct MSysBitmap {
  const uint8_t* pixels = nullptr;
  int32_t width = 0;
  int32_t height = 0;
  size_t rowStep = 0;  // bytes from one row to the next
};
