// Shows one cycle of a generator's wave. With a phase to edit, the user shifts the wave by dragging or with the wheel,
// and a double click puts it back. The phase is written under the generator's lock; the wave is made anew by whoever
// hears of the change. Window thread only.
#pragma once

#include "core/threading/MShared.h"
#include "dsp/curves/MSignalGeneratorLink.h"
#include "gui/controls/MControl.h"

class MSignalGeneratorViewer : public MControl {
 public:
  MSignalGeneratorViewer(MControl* parent, const MString& name, const MSignalGeneratorLink& link);

  MShared<double>* phase = nullptr;      // -1 to 1; null: it only shows
  MEvent<MOnNotifyParams> phaseChanged;  // posted behind the changeEvent

  MSize GetMinimalContentSize() override;
  uint8_t GetStretchDirections() override { return MStretchBoth; }
  void Paint(MDrawer& drawer) override;
  bool ProcessEvent(const MSystemEvent& event) override;
  void OnCaptureLost() override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;

 private:
  void ShiftPhase(double offset);
  void OnPhaseChanged();
  void DragTo(MPoint point);

  MSignalGeneratorLink m_link;
  bool m_isDragging = false;
  MPoint m_anchor;  // where the pointer is kept meanwhile
};
