// The five colours of the levels: a button for each, above the gradient that they make. It edits a copy of its own, and
// raises its changeEvent for every colour that is picked and every preset that is loaded.
#pragma once

#include <array>

#include "dsp/analyzer/MSpectralAnalyzerSettings.h"
#include "gui/controls/MControl.h"
#include "presets/editor/MPresetBar.h"

class MColorButton;

class MColorMapEditor final : public MControl {
 public:
  MColorMapEditor(MControl* parentControl, const MString& editorName);

  MColorMap GetColors() const;
  void SetColors(const MColorMap& colors);  // raises nothing

  // The preset buttons, in the caption of the panel that holds this.
  void AddPresetButtons(MControl& captioned);
  void StorePreset(MXMLItem& preset);
  bool LoadPreset(MXMLItem& preset);

  MSize GetMinimalContentSize() override { return {ScaleX(96), ScaleY(24)}; }
  void Paint(MDrawer& drawer) override;

 private:
  void OnEdited();

  std::array<MColorButton*, std::tuple_size_v<MColorMap>> m_buttons;
  MPresetManagerT<MColorMapEditor> m_presets{*this, "MValueToColor5", MPresetNames::None};
  std::unique_ptr<MPresetBar> m_presetBar;
};

// The part `rect` of a gradient that spans `fullRect`, over dots that show through where it is transparent.
void DrawColorMapPreview(MDrawer& drawer, const MColorMap& colors, const MRect& fullRect, const MRect& rect);
