// What the plug-in says to its open editor. The editor implements it; a plug-in without one holds null, and every use
// tests for that.
#pragma once

#include <cstdint>

class MEditorLink {
 public:
  // Any thread, under any lock: these two only leave word for the window thread.
  virtual void Relayout() = 0;
  virtual void Invalidate() = 0;
  // The controls that show the effect's parameter with this number show its value again. Window thread.
  virtual void UpdateParameter(int32_t index) = 0;

 protected:
  ~MEditorLink() = default;
};
