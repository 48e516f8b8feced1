#pragma once

#include <cstdint>

// The value of an 80-bit extended number, most significant byte first, as AIFF files keep their sample rate.
double ExtendedToDouble(const uint8_t bytes[10]);
