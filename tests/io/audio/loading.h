// What the tests of the audio readers share.
#pragma once

#include <string>
#include <vector>

#include "io/audio/MSampleData.h"
#include "support/ByteStream.h"

using Reader = void (MSampleData::*)(MStream&);

inline void Load(MSampleData& block, Reader reader, const std::string& file) {
  ByteStream stream(file);
  (block.*reader)(stream);
}

// Copies the samples, so the result outlives the block. The channel isn't checked: it has to be
// one that the block holds.
inline std::vector<float> Channel(const MSampleData& block, int channel) {
  return {block.channels[channel], block.channels[channel] + block.length};
}
