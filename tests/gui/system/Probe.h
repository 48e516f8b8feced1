// A control that writes down what reaches it, and paints itself in one colour.
#pragma once

#include <vector>

#include "core/containers/MStringList.h"
#include "graphics/drawer/MDrawer.h"
#include "graphics/pixelops/MColorOp.h"
#include "gui/controls/MControl.h"

// Tests read the public fields directly. Nothing here locks them, so the thread that delivers
// events and the one that reads must not run at once.
class Probe : public MControl {
 public:
  Probe(MControl* parent, const MString& name) : MControl(parent, name) { SetMinClientSize(120, 80); }

  bool ProcessEvent(const MSystemEvent& event) override {
    // Types above MouseWheel that are no keyboard events are neither recorded nor passed to
    // MControl.
    if (event.type > MSystemEvent::MouseWheel && !event.IsKeyboard()) return false;
    events.push_back(event);
    // A press counts as handled without reaching MControl, which answers for the rest.
    return event.IsPress() || MControl::ProcessEvent(event);
  }
  void Paint(MDrawer& drawer) override {
    ++paints;
    drawer.FillRectangle(GetOwnRect(), color, MColorOp::Alphablend);
    if (throwsInPaint) throw std::bad_alloc();
  }
  void OnTimer() override { ++ticks; }
  bool DropFiles(const MStringList& files) override {
    drops.push_back(files);
    return true;
  }

  // Of the events so far, without movements.
  std::vector<int32_t> TakeTypes() {
    std::vector<int32_t> types;
    // The exchange empties events first, so a second call returns what came in between.
    for (const MSystemEvent& event : std::exchange(events, {})) {
      if (event.type != MSystemEvent::MouseMove) types.push_back(event.type);
    }
    return types;
  }

  std::vector<MSystemEvent> events;
  std::vector<MStringList> drops;
  MColor color = {200, 30, 40};
  bool throwsInPaint = false;
  int32_t paints = 0;
  int32_t ticks = 0;
};
