// The values of a band's settings as controls have them, with the ranges, defaults and texts of their rows. Each has a
// number of its own, to be bound to the band.
#pragma once

#include "dsp/equalizer/bandSettings.h"
#include "gui/content/MControlValue.h"
#include "values/MValueNumber.h"

MValueHolder MakeBandValue(const MBandSetting& row);

template <class Band, class T>
MValueHolder MakeBandValue(Band& band, const T& setting) {
  const MBandSetting& row = *FindBandSetting(band, setting);
  if constexpr (std::is_same_v<T, int32_t>) {
    return std::make_unique<MValueNumber<T>>(static_cast<T>(row.initial), static_cast<T>(row.low),
                                             static_cast<T>(row.high));
  } else {
    return MakeBandValue(row);
  }
}

// The default is where a new equalizer has the band.
MValueHolder MakeBandFrequencyValue(int32_t band, int32_t bandCount);
// Its texts are those of the band's type. The band must outlive the value.
MValueHolder MakeBandQValue(const MDynamicBandPoint& band);
MValueHolder MakeBandQValue(const MStaticBandPoint& band);
