/*
 * Builds the values that controls edit, mostly from a setting's row, which supplies range,
 * default, formatting and parsing. Frequency and Q get value types of their own.
 */
#include "dsp/editor/equalizer/bandValues.h"

#include "dsp/equalizer/MValueQ.h"
#include "values/MValueScalePower.h"
#include "values/UnitValues.h"

namespace {

class MBandValue final : public MValueNumber<double> {
 public:
  explicit MBandValue(const MBandSetting& row) : MValueNumber(row.initial, row.low, row.high), m_row(row) {}

 protected:
  MString TextOf(double value) const override { return m_row.texts.format(value); }
  bool Read(const MString& text, double& value) const override {
    value = m_row.texts.parse(text);
    // The row's parser reports unreadable text as NaN, which becomes a refusal here.
    return !std::isnan(value);
  }

 private:
  // Not a copy, so the row must outlive the value.
  const MBandSetting& m_row;
};

}  // namespace

MValueHolder MakeBandValue(const MBandSetting& row) {
  auto value = std::make_unique<MBandValue>(row);
  if (row.course != MBandSetting::JumpsWithFourthPower) return value;
  value->inc = 0.001;
  value->maxinc = 0.01;
  return std::make_unique<MValueScalePower<4>>(std::move(value));
}

MValueHolder MakeBandFrequencyValue(int32_t band, int32_t bandCount) {
  constexpr double kMin = MBandPoint::kMinX, kMax = MBandPoint::kMaxX;
  // Spreads the defaults evenly, leaving both ends free: of six bands, band 0 starts at 1/7 of the
  // range and band 5 at 6/7.
  return std::make_unique<MValueFrequencyLog>(kMin + (kMax - kMin) * (band + 1) / (bandCount + 1), kMin, kMax);
}

MValueHolder MakeBandQValue(const MDynamicBandPoint& band) { return std::make_unique<MValueQ>(band); }

MValueHolder MakeBandQValue(const MStaticBandPoint&) {
  return std::make_unique<MValueQSingle>(MBandPoint::kFlatWidth, 0, 1);
}
