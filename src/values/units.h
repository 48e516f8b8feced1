// Numbers in the system's units as the short texts that controls, graphs and meters show, and back.
//
// Fractions, seconds, linear amplitudes and hertz go in; the text decides on the unit, the digits and words like
// "silence". Each Parse reads what its Format writes and what people type: a number, with or without the unit. A text
// without a number reads as 0; not-a-number means that the text names nothing the unit can hold.
#pragma once

#include <cstdint>

#include "core/text/MString.h"
#include "values/Enumerations.h"

MString FormatPercents(double fraction);  // 1 is 100 %
double ParsePercents(const MString& text);

MString FormatDecibels(double amplitude);  // 1 is 0 dB, 0 is "silence"
double ParseDecibels(const MString& text);
MString FormatDecibelsNumber(double amplitude);  // without the unit

MString FormatVolumeSqr(double root);  // the decibels of its square
double ParseVolumeSqr(const MString& text);

MString FormatFrequency(double hertz);
double ParseFrequency(const MString& text);

// For bands and filters, which never go lower. So "2,500" is 2500 Hz there, and "20,000 Hz" no 20 Hz.
constexpr double kLowestAudible = 20;
double ParseAudibleFrequency(const MString& text);
MString FormatFrequencyCompact(double hertz, const MString& separator);  // between number and unit

MString FormatFrequencyLog10(double log10Hertz);
double ParseFrequencyLog10(const MString& text);
MString FormatFrequencyLog10Compact(double log10Hertz, const MString& separator);

MString FormatPan(double pan);  // -1 is left, 1 is right
double ParsePan(const MString& text);

MString FormatDegreesFrom01(double turn);  // 1 is 360 degrees
double ParseDegreesFrom01(const MString& text);

MString FormatTimeMS(double seconds);
double ParseTimeMS(const MString& text);
MString FormatTimeOrAuto(double seconds);  // 0 is "Auto"

// The Q of a filter is set by a position 0..1, which leads from 20 down to 0.05.
double NormalizedToQ(double position);
double QToNormalized(double q);
MString FormatQFromPosition(double position);
double ParseQToPosition(const MString& text);

// --- The shape of a signal generator's wave: 5 is the MSignalShape of that number, 5.3 a blend with the next one.

// The basic shapes of a signal generator's wave, which blends two neighbours.
enum class MSignalShape : int32_t {
  Exponential,
  Triangle,
  SinePower8,
  SinePower4,
  SineSquare,
  Sine,
  Harmonics,
  MoreHarmonics,
  Disharmonics,
  SineSquareRoot,
  Sine4Root,
  Rectangle,
  Saw,
  FullSaw,
  Noise,
  Mess,
};
MEMBER_NAMES(MSignalShape, "Exponencial", "Triangle", "Sine power 8", "Sine power 4", "Sine square", "Sine",
             "Harmonics", "More harmonics", "Disharmonics", "Sine square root", "Sine 4-root", "Rectangle", "Saw",
             "Full saw", "Noise", "Mess");

// Answers the part of the upper shape, and the lower shape's number.
double SplitShapeValue(double shape, int32_t* lower);
MString FormatSignalGeneratorMix(double shape);  // "70% Sine, 30% Harmonics"

// --- Notes. 440 Hz is "A4" here.

// The frequency of note 60, the C above.
constexpr double kNoteReferenceFrequency = 523.2511306011972;

MString FormatFrequencyAsNote(double hertz);      // "A4 (+21 cents)"
MString FormatFrequencyAsNoteName(double hertz);  // "A4"
// The name of a note within its octave; 0 is "C".
MString GetNoteName(int64_t note);
