// The host as the plug-in can call it, through one of the interfaces. MHostMessages makes these calls, with no lock
// held, and on a thread of its own if need be. So an object of this kind keeps alive what they need: the plug-in may be
// gone.
#pragma once

#include <cstdint>

#include "plugin/MHostedEditor.h"

class MHostLink {
 public:
  virtual ~MHostLink() = default;

  // Parameters have the numbers of the plug-in. The bypass is one of them to the host, and has this.
  static constexpr int32_t kBypass = -1;
  virtual void BeginEdit(int32_t index) = 0;
  virtual void SetValue(int32_t index, double value) = 0;
  virtual void EndEdit(int32_t index) = 0;
  // Whether BeginEdit was called, but the host hears of it later.
  virtual bool IsYetToHear(int32_t /*index*/) { return false; }
  virtual void ReportLatency(int32_t samples) = 0;
  virtual void ChangeEditorSize(MEditorSize size) = 0;
};
