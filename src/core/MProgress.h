// Shows how far something is that takes a while. Both functions throw "Processing has been cancelled." when the user
// wants it to end, and may let the user interface go on meanwhile.
#pragma once

#include "core/text/MString.h"

class MProgress {
 public:
  virtual void SetText(const MString& text) = 0;
  virtual void SetPosition(double position) = 0;  // 0 to 1

 protected:
  ~MProgress() = default;
};
