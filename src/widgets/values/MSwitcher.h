// A value with few steps, and two buttons that go through them. A click on the text opens the menu of all choices.
//
//   grid.Add<MSwitcher>("mode", std::make_unique<MValueEnum<MChannelMode>>(mode));
#pragma once

#include "gui/content/MControlValue.h"

class MSwitcher : public MControlValue {
 public:
  MSwitcher(MControl* parent, const MString& name, MValueHolder value = {});

  uint8_t GetStretchDirections() override { return MStretchX; }
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  bool HasBuiltInHelp() const override { return true; }
  void FillHelp(MXMLItem& help) override;

 private:
  void AddStepButton(const MString& buttonName, MStdIcon icon, int32_t direction);
  void Switch(int32_t direction);
  bool ProcessKey(const MSystemEvent& event);
};
