// The window behind "Morph": a pad with the slots A to D in its corners, and a handle whose place blends them. The
// plug-in sounds like the blend while the window is open.
#pragma once

#include <optional>

#include "gui/controls/MWindow.h"
#include "product/MABCDMorph.h"

class MVantorelAudioEffectPlugin::ABCDEditor final : public MWindow {
 public:
  // Runs the window. Ok keeps the blend, in slot E if the user wishes; anything else brings back what was before.
  static void OnPresetMorph(MControl& editor, MVantorelAudioEffectPlugin& plugin);

  void Paint(MDrawer& drawer) override;
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  void OnCaptureLost() override;

 private:
  ABCDEditor(MControl& editor, MVantorelAudioEffectPlugin& plugin);

  int32_t GetHandleRadius() const;
  MRect GetPad() const;  // where the handle's centre can be
  MPoint GetHandleCentre() const;
  bool IsOnHandle(MPoint point) const;
  void MoveHandleTo(MPoint centre);

  MABCDMorph m_morph;
  std::optional<MPoint> m_dragOffset;  // of the mouse from the handle's centre, while that follows it
};
