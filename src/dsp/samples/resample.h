// Audio at another speed: a block at another sample rate, or a part of one rendered into another.
#pragma once

#include "io/audio/MSampleData.h"

class MEnvelopeComputer;

// In place. High quality takes several times longer.
void Resample(MSampleData& sound, double sampleRate, bool highQuality);

struct MSampleRendering {
  int32_t offset = 0;  // where it begins in the destination
  int32_t count = 0;
  const MSampleData* source = nullptr;
  double start = 0;  // in the source; silence comes before its first sample, and after its last
  double step = 1;   // source samples for each that is written
  float gain = 1;
  float pan = 0;                          // -1 to 1, of two channels
  MEnvelopeComputer* envelope = nullptr;  // the gain at each sample from the start on
};

// The destination has one or two channels, or as many as the source; it is left as it is otherwise. Answers the source
// position behind the last sample.
double RenderFrom(MSampleData& destination, MSampleRendering rendering);
