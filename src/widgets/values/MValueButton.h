// A small field that shows a value over a bar. It is dragged up and down; for a value with few choices a click opens
// their menu instead.
#pragma once

#include "widgets/values/MDraggedValue.h"

class MValueButton : public MDraggedValue {
 public:
  MValueButton(MControl* parent, const MString& name, MValueHolder value = {});

  uint8_t GetStretchDirections() override { return MStretchX; }
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  void FillHelp(MXMLItem& help) override;

 private:
  bool HasFewChoices() const;
};
