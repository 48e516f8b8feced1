// What the plug-in says to its open editor. The editor implements it; a plug-in without one holds null, and every use
// tests for that. Called on the user-interface thread.
#pragma once

#include <cstdint>

class MEditorLink {
 public:
  virtual void Relayout() = 0;
  virtual void Invalidate() = 0;
  // The size before maximising when the editor is maximised.
  virtual void GetSize(int32_t* width, int32_t* height) const = 0;
  // The controls that show the effect's parameter with this number show its value again.
  virtual void UpdateParameter(int32_t index) = 0;

 protected:
  ~MEditorLink() = default;
};
