// The values of a band's settings, with their ranges, defaults and texts, as all controls for them have them. Each has
// a number of its own, to be bound to the band.
#pragma once

#include "dsp/equalizer/BandPoint.h"
#include "gui/content/MControlValue.h"

// The default is where a new equalizer has the band.
MValueHolder MakeBandFrequencyValue(int32_t band, int32_t bandCount);
// The band must outlive the value.
MValueHolder MakeBandQValue(const MDynamicBandPoint& band);
MValueHolder MakeBandQValue(const MStaticBandPoint& band);
MValueHolder MakeBandGainValue();

MValueHolder MakeBandAttackValue();
MValueHolder MakeBandReleaseValue();
MValueHolder MakeBandThresholdValue();
