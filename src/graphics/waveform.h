// Draws the waves of a sound into a bitmap, in as much time as it takes to look at each sample once.
#pragma once

#include "graphics/MBitmap.h"

class MSampleData;

// What a sample's height stands for.
enum class MWaveformMapping : int32_t { Linear, Magnitude, Square, Decibel90, Decibel120 };

struct MWaveformView {
  bool isVertical = false;  // time runs upwards, and the highest values lie on the left
  int32_t first = 0;        // the samples shown, both included
  int32_t last = 0;
  float minimum = -1;  // the values at the edges
  float maximum = 1;
  MWaveformMapping mapping = MWaveformMapping::Linear;
  // The colours of the channels, by turns. A single one is black.
  MColor evenColor;
  MColor oddColor;
};

void DrawWaveform(MBitmap& bitmap, const MSampleData& sound, const MWaveformView& view);
