// A label or button without a background whose size doesn't follow its text, so that bars keep their length and stay in
// line with their scale.
#pragma once

#include "gui/controls/MControl.h"

template <class Base>
class MFixedSize final : public Base {
 public:
  // The size is before the style's zoom. Where it is 0, the control takes what its layout offers.
  template <class... Arguments>
  MFixedSize(MControl* parentControl, const MString& controlName, MSize size, Arguments&&... arguments)
      : Base(parentControl, controlName, std::forward<Arguments>(arguments)...) {
    this->controlType = MControlType::NoBackground;
    this->flags.useParentHelp = true;
    this->SetMinClientSize(size.width, size.height);
    this->SetLayoutRatio(size.width > 0 ? 0 : 100, size.height > 0 ? 0 : 100);
  }

  MSize GetMinimalContentSize() override { return {}; }
};
