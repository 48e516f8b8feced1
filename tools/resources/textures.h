// The parts of controls that are more than a rectangle. Their colours are as they appear on the screen.
#pragma once

#include "Palette.h"
#include "Picture.h"

constexpr int kCornerRadius = 3;  // of everything that can be clicked
constexpr int kMarkSize = 14;
constexpr int kDialDotSize = 6;

// The disc of a knob within its scale, which leaves out a quarter at the bottom. They take a share of the size.
Picture DrawDial(const Palette& palette, int size, double share, const Color& face, const Color& edge);
Picture DrawDialDot(const Palette& palette, int size);

enum class Mark { Off, On, Grayed };
// The sign of a mark that is on is a hole, so that it stays clear whatever tints the rest.
Picture DrawCheckMark(const Palette& palette, Mark mark, double zoom);
Picture DrawRadioMark(const Palette& palette, Mark mark, double zoom);

// These are stretched between corners of kStretchedCorner pixels.
constexpr int kStretchedCorner = 5;
// A plate with a line along its lower edge: the filled part of a slider, the chosen tab.
Picture DrawUnderlinedPlate(const Color& plate, const Color& line, int lineHeight, bool hasRoundFoot);
