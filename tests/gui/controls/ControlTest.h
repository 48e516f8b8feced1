// A window with a column of plain controls, for the tests of what all controls have in common.
#pragma once

#include <gmock/gmock.h>

#include <functional>

#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "support/windows/WindowTest.h"

// Fills the room that it is given, counts what happens to it, and handles events as it is told.
class Box : public MControl {
 public:
  Box(MControl* parentControl, const MString& boxName) : MControl(parentControl, boxName) {
    SetMinClientSize(160, 30);
    leftClickEvent.Connect(this, [this] { ++clicks; });
  }

  uint8_t GetStretchDirections() override { return stretches; }
  void Paint(MDrawer&) override { ++paints; }
  bool ProcessEvent(const MSystemEvent& event) override {
    seen.push_back(event.type);
    const auto handler = onEvent;  // which may delete the box
    return (handler && handler(event)) || MControl::ProcessEvent(event);
  }

  int64_t Count(MSystemEvent::Type type) const { return std::ranges::count(seen, type); }

  uint8_t stretches = MStretchBoth;
  std::function<bool(const MSystemEvent&)> onEvent;
  std::vector<MSystemEvent::Type> seen;
  int32_t clicks = 0;
  int32_t paints = 0;
};

class ControlTest : public WindowTest {
 protected:
  // A window that a box fills.
  MWindow& MakeFilledWindow(const MString& name, MControl* owner = nullptr) {
    MWindow& made = Make<MWindow>(owner, name, name);
    made.AddClient<Box>("box");
    return made;
  }
  static MRect ScreenRect(MControl& control) { return control.GetOwnRect().MovedBy(control.GetScreenPosition()); }

  // a, then b and c in a panel, then d. Not open yet.
  MWindow& window = MakeWindow("main", "Main");
  MLayout& column = window.AddLayout<MLayoutVertical>();
  Box& a = column.Add<Box>("a");
  MPanel& panel = column.Add<MPanel>("panel", MPanel::Framed);
  MLayout& inner = panel.AddLayout<MLayoutVertical>();
  Box& b = inner.Add<Box>("b");
  Box& c = inner.Add<Box>("c");
  Box& d = column.Add<Box>("d");
};
