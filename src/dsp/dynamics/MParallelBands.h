// Runs bands that follow one another side by side, several times as fast as one after the other: each is a few samples
// behind the one before it, so that the processor can work on all of them at once. What they remember goes on from
// where it was, and may go on one by one afterwards.
#pragma once

#include <array>
#include <limits>

#include "dsp/dynamics/MDynamicsProcessorFollower.h"
#include "dsp/equalizer/BandPoint.h"
#include "dsp/filters/Filter.h"
#include "dsp/filters/MIIRFilterRunner.h"

class MParallelBands {
 public:
  struct Channel {
    MIIRFilterRunner* filter;
    MIIRFilterRunner* detector;
    MDynamicsProcessorFollower::ChannelState* level;

    // What came out: the highest level, the range of what the dynamics added in dB, and the whole gain at the end.
    double highestLevel = 0;
    double lowest = std::numeric_limits<double>::infinity();
    double highest = -std::numeric_limits<double>::infinity();
    double lastGain = 0;
    double heard = 0;  // the sum of the powers that the level was measured of
  };

  struct Band {
    const MAudioFilters::Filter* filter;  // a peak or a shelf
    double weight;                        // its gain for each dB of the band's
    double gain;                          // dB, without the dynamics

    // Null for a band without dynamics, which needs nothing of what follows.
    const MAudioFilters::Filter* detector;
    const MDynamicsProcessorFollower* follower;  // that follows Fast both ways, without a peak hold and an RMS
    double link;                                 // 1 when all channels have one level, that of the first
    double levelFactor;
    MDynamicBandEqShape shape;
    double threshold;  // in the measure of the shape
    double slope;      // dB for each unit above the threshold
    double limit;      // dB that the dynamics add at most

    Channel channels[2];
  };

  // Only some processors can.
  static bool IsAvailable();

  // Filters two channels in place through up to eight bands.
  static void Process(Band* bands, int32_t count, float* const* channels, int32_t n);
};
