// A bare dial that is turned by dragging up and down.
#pragma once

#include "widgets/values/MDraggedValue.h"

class MRotator : public MDraggedValue {
 public:
  MRotator(MControl* parent, const MString& name, MValueHolder value = {});

  bool ProcessEvent(const MSystemEvent& event) override;
  void FillHelp(MXMLItem& help) override;
};
