// The points of an equalizer's bands in its graph. A right click opens a band's window, and with auto-listen a band is
// heard alone while the mouse holds it.
#pragma once

#include "dsp/editor/equalizer/MBandEditor.h"
#include "graphs/bands/MPullPointGraph.h"

template <class Equalizer>
class BandGraphType final : public MPullPointGraph {
 public:
  explicit BandGraphType(MBandEditor<Equalizer>& editor);

  void FillHelp(MXMLItem& help) override;

 private:
  std::vector<MPullPoint> ReadPoints() const override;
  void EditPoint(int32_t index, const Change& change) override;
  void ResetPoint(int32_t index) override;
  bool IsPointTuned(int32_t index) const override;
  MString GetWidthText(int32_t index) const override;
  void OnPointHeld(int32_t index) override;

  void OnBandChanged(MOnItemParams<int32_t>* params) { m_bandEditor.OnBandChanged(params->item); }
  void OnBandRightClick(MOnItemParams<int32_t>* params);

  MBandEditor<Equalizer>& m_bandEditor;
  Equalizer& m_equalizer;
};

extern template class BandGraphType<OmbrellProcessor>;
extern template class BandGraphType<MEqualizerProcessor>;
