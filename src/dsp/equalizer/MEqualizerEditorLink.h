// What an equalizer says to its open editor. The editor implements it; an equalizer without one holds null. Called on
// the user-interface thread.
#pragma once

#include <cstdint>

class MEqualizerEditorLink {
 public:
  // The controls that show this band show its settings again.
  virtual void RefreshBand(int32_t band) = 0;
  virtual void Invalidate() = 0;

 protected:
  ~MEqualizerEditorLink() = default;
};
