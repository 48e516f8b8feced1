#include "dsp/editor/equalizer/bandValues.h"

#include "dsp/equalizer/MValueQ.h"
#include "values/MValueScalePower.h"
#include "values/UnitValues.h"
#include "values/typedText.h"

namespace {

using MValueTimeOrAuto = MValueWithUnit<MValueNumber<double>, FormatTimeOrAuto, ParseTimeOrAuto>;

MValueHolder MakeTimeValue(double longest) {
  auto time = std::make_unique<MValueTimeOrAuto>(0.0, 0, longest);
  time->inc = 0.001;
  time->maxinc = 0.01;
  return std::make_unique<MValueScalePower<4>>(std::move(time));
}

}  // namespace

MValueHolder MakeBandFrequencyValue(int32_t band, int32_t bandCount) {
  constexpr double kMin = MBandPoint::kMinX, kMax = MBandPoint::kMaxX;
  return std::make_unique<MValueFrequencyLog>(kMin + (kMax - kMin) * (band + 1) / (bandCount + 1), kMin, kMax);
}

MValueHolder MakeBandQValue(const MDynamicBandPoint& band) { return std::make_unique<MValueQ>(band); }

MValueHolder MakeBandQValue(const MStaticBandPoint&) {
  return std::make_unique<MValueQSingle>(MBandPoint::kFlatWidth, 0, 1);
}

MValueHolder MakeBandGainValue() {
  auto gain = std::make_unique<MValueNumber<double>>(0.0, -MBandPoint::kMaxGain, MBandPoint::kMaxGain);
  gain->format = "{+0.2} dB";
  return gain;
}

MValueHolder MakeBandAttackValue() { return MakeTimeValue(1); }

MValueHolder MakeBandReleaseValue() { return MakeTimeValue(10); }

MValueHolder MakeBandThresholdValue() { return std::make_unique<MValueVolumeSqr>(0.0, 0, 1); }
