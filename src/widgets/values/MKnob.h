// A dial with its label and its value beside it. A click on the texts lets the user type the value.
//
//   column.Add<MKnob>("gain", std::make_unique<MValueGain>(0, -24, 24)).SetLabel(Translate("Gain"));
#pragma once

#include "widgets/values/MRotator.h"

class MKnob : public MRotator {
 public:
  MKnob(MControl* parent, const MString& name, MValueHolder value = {});

  void SetLabel(MContentDataRef label);
  MContentDataRef GetLabel() const;

  MSize GetMinimalContentSize() override;
  uint8_t GetStretchDirections() override { return MStretchX; }
  void Paint(MDrawer& drawer) override;

 protected:
  bool IsOnEntryArea(MPoint point) const override;

 private:
  MContentDataRef GetLabelAsShown() const;

  MContentDataRef m_label;
};
