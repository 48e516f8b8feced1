// The width of a band of the product, as its editors show it. A band without dynamics has an MValueQSingle.
#pragma once

#include <cmath>

#include "dsp/equalizer/BandPoint.h"
#include "values/MValueNumber.h"

class MValueQ : public MValueNumber<double> {
 public:
  // The number is its own. The band's type decides how it is written.
  explicit MValueQ(const MDynamicBandPoint& band) : MValueNumber(MBandPoint::kFlatWidth, 0, 1), m_band(band) {}

 protected:
  MString TextOf(double width) const override { return FormatBandQ(m_band.type, width); }
  bool Read(const MString& text, double& width) const override {
    width = ParseBandQ(m_band.type, text);
    return !std::isnan(width);
  }

 private:
  const MDynamicBandPoint& m_band;
};
