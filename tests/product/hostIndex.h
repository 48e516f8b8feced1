// The numbers of a band's parameters, as hosts know them. TessivarTest lists what they are today: users' projects keep
// them. All other tests are about something else, and a new parameter is no news to them.
#pragma once

#include "dsp/equalizer/BandParameter.h"
#include "product/OmbrellAudioEffectPlugin.h"

// Bands count from 1 here, as on the screen.
constexpr int32_t HostIndex(int32_t band, BandParameter::Index parameter) {
  return OmbrellAudioEffectPlugin::kParameterCount + (band - 1) * BandParameter::Count + parameter;
}
