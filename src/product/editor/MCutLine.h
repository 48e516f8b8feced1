// The frequency of the product's high-pass or low-pass, as a line in its graph that the user drags in from the edge.
#pragma once

#include "core/threading/MShared.h"
#include "dsp/editor/equalizer/MBandEditor.h"
#include "graphs/plots/MLineGraphVertical.h"

class MCutLine final : public MLineGraphVerticalLogFrequency {
 public:
  enum Cut : bool { HighPass = false, LowPass = true };

  MCutLine(MBandEditor<OmbrellProcessor>& editor, Cut cut);

  MColor GetColor(MDrawer& drawer) const override;
  void Paint(MGraphEditor& editor, MDrawer& drawer) override;

 private:
  MShared<double>& GetSetting() const;
  void Read();
  void OnDragged();

  MBandEditor<OmbrellProcessor>& m_bandEditor;
  const Cut m_cut;
  double m_shown = 0;
  double m_agreed = 0;  // what the equalizer had when the two were last the same
};
