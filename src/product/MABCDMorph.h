// Blends the parameters of the plug-in between those in its slots A to D, which lie in the corners of a square: A at
// the top left, B at the top right, C and D below them.
//
// Begins at the corner of the present state, or in the middle when that is in another slot. Runs on the user-interface
// thread.
#pragma once

#include "product/MVantorelAudioEffectPlugin.h"

class MABCDMorph {
 public:
  static constexpr int32_t kCorners = 4;

  // Takes the slots as they are now. The plug-in plays on.
  explicit MABCDMorph(MVantorelAudioEffectPlugin& plugin);

  double x = 0.5;  // from left to right, and
  double y = 0.5;  // from top to bottom, 0 to 1
  // Gives the plug-in what lies there, as loading does; the host hears of it.
  void ApplyMorph();
  // Gives the plug-in back what it had in the beginning, unless it has gone to another slot; the host hears of that
  // too.
  void Cancel();
  // Whether the blend is what the plug-in has: another slot may have been loaded since.
  bool IsApplied() const { return static_cast<bool>(m_same); }

 private:
  void KeepState();

  MVantorelAudioEffectPlugin& m_plugin;
  MSameState m_same;
  MXMLItem m_backup;
  MList<std::array<double, kCorners>> m_values;  // of each parameter
};
