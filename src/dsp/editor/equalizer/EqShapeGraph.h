// The curve behind an equalizer's bands: what the filters that really run do to one channel. The second channel has a
// curve only while it differs from the first, and then each has a colour of its own.
#pragma once

#include <cmath>

#include "dsp/editor/equalizer/MBandEditor.h"
#include "dsp/equalizer/EqShapeGraphModel.h"
#include "graphs/plots/MMovingFunctionGraph.h"
#include "graphs/readableColor.h"

template <class Equalizer>
class EqShapeGraph final : public MMovingFunctionGraph {
 public:
  EqShapeGraph(const Equalizer& equalizer, int32_t channel) : m_equalizer(equalizer), m_channel(channel) {
    foreground = true;
    colorIndex = MStdColor::Highlight;
  }

  MGraphRanges GetRanges() const override {
    return {{MBandPoint::kMinX, MBandPoint::kMaxX}, {-MBandPoint::kMaxGain, MBandPoint::kMaxGain}};
  }
  MColor GetColor(MDrawer& drawer) const override {
    constexpr MColor kChannelColors[] = {{0x00, 0x3C, 0x78}, {0x00, 0xA0, 0x00}};
    return DoChannelsDiffer() ? GetReadableColor(kChannelColors[m_channel], drawer) : MGraph::GetColor(drawer);
  }

 private:
  bool DoChannelsDiffer() const {
    if constexpr (kHasDynamics<Equalizer>) return m_equalizer.HasDifferentChannels();
    return false;
  }
  bool TakeFunction() override {
    if (m_channel > 0 && !DoChannelsDiffer()) return false;
    m_equalizer.TakeShape(m_shape, m_channel);
    return true;
  }
  double Evaluate(double x) override { return m_shape.GetResponseDb(std::pow(10, x)); }

  const Equalizer& m_equalizer;
  const int32_t m_channel;
  EqShapeGraphModel m_shape;
};
