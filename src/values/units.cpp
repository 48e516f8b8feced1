/*
 * Turns values into short texts and typed texts back into values. The Format functions choose
 * digits and unit by size, several with a fixed text for what IsNothing takes as 0; the Parse
 * functions scale the number that ParseTyped finds. Not-a-number passes through their arithmetic,
 * so callers can tell a meaningless text from a value. Some units only convert the value and share
 * another unit's text, as FormatVolumeSqr does with decibels.
 */
#include "values/units.h"

#include <algorithm>
#include <cmath>

#include "core/rounding.h"
#include "core/text/MFormat.h"
#include "values/typedText.h"

namespace {

// Closer to 0 than any setting.
bool IsNothing(double x) { return std::abs(x) < 1e-50; }

// Whether three digits follow it, as in "2,500 Hz".
bool HasThousandsComma(const MString& text) {
  const int32_t comma = text.FindString(",");
  int32_t end = comma + 1;
  while (end < text.Length() && text[end] >= '0' && text[end] <= '9') ++end;
  // In "2,500" the comma is at 1 and the digits end at 5, which makes 4; "2,5" makes 2. Without a
  // comma the first condition fails.
  return comma >= 0 && end - comma == 4;
}

}  // namespace

MString FormatPercents(double fraction) {
  return Format(std::abs(fraction) < 0.01 ? "{0.2}%" : "{0.1}%", fraction * 100);
}

double ParsePercents(const MString& text) { return ParseTyped(text, {{u"%"}}) * 0.01; }

// --- Amplitudes

MString FormatDecibelsNumber(double amplitude) {
  if (IsNothing(amplitude)) return "silence";
  const double decibels = 20 * std::log10(amplitude);
  return Format(std::abs(decibels) < 10 ? "{0;.2}" : "{0;.1}", decibels);
}

MString FormatDecibels(double amplitude) {
  const MString number = FormatDecibelsNumber(amplitude);
  return IsNothing(amplitude) ? number : number + " dB";
}

double ParseDecibels(const MString& text) {
  // A factor of 10 is 20 dB, hence 0.05: "-20 dB" gives 10^-1 = 0.1.
  return IsTypedLike(text, "silence") ? 0 : std::pow(10, ParseTyped(text, {{u"db"}}) * 0.05);
}

MString FormatVolumeSqr(double root) { return FormatDecibels(root * root); }

double ParseVolumeSqr(const MString& text) { return std::sqrt(ParseDecibels(text)); }

// --- Frequencies

MString FormatFrequencyCompact(double hertz, const MString& separator) {
  const double size = std::abs(hertz);
  if (size < 0.00001) return Format("0{0}Hz", separator);
  if (size < 1) return Format("{0;.4}{1}Hz", hertz, separator);
  if (size < 10) return Format("{0;.2}{1}Hz", hertz, separator);
  if (size < 100) return Format("{0;.1}{1}Hz", hertz, separator);
  if (size < 10000) return Format("{0}{1}Hz", RoundHalfUp(hertz), separator);
  return Format("{0;.1}{1}kHz", hertz * 0.001, separator);
}

MString FormatFrequency(double hertz) { return FormatFrequencyCompact(hertz, " "); }

double ParseFrequency(const MString& text) { return ParseTyped(text, {{u"hz"}, {u"khz", 1000}, {u"k", 1000}}); }

double ParseAudibleFrequency(const MString& text) {
  const double hertz = ParseTyped(text, {{u"hz"}});
  // "2,500" is first read as 2.5, lies within 1 to 20 and has three digits behind the comma, so it
  // becomes 2500. "2,5" stays 2.5. With "kHz" the first parse gives not-a-number, the comparisons
  // are false, and ParseFrequency reads "2,500 kHz" as 2500.
  return hertz >= 1 && hertz <= kLowestAudible && HasThousandsComma(text) ? 1000 * hertz : ParseFrequency(text);
}

MString FormatFrequencyLog10(double log10Hertz) { return FormatFrequency(std::pow(10, log10Hertz)); }

MString FormatFrequencyLog10Compact(double log10Hertz, const MString& separator) {
  return FormatFrequencyCompact(std::pow(10, log10Hertz), separator);
}

double ParseFrequencyLog10(const MString& text) {
  const double hertz = ParseAudibleFrequency(text);
  return hertz > 0 ? std::log10(hertz) : std::nan("");
}

// --- Positions and times

MString FormatPan(double pan) {
  if (IsNothing(pan)) return "center";
  // Cut off to whole percents, but 0.29 * 100 is a little below 29.
  const auto percents = static_cast<int64_t>(std::abs(pan) * 100 + 1e-5);
  return Format(pan < 0 ? "{0}% left" : "{0}% right", percents);
}

double ParsePan(const MString& text) {
  if (IsTypedLike(text, "center")) return 0;
  const double left = ParseTyped(text, {{u"%left"}, {u"left"}});
  const double right = ParseTyped(text, {{u"%right"}, {u"right"}, {u"%"}});
  // A bare number or percentage is read as right, and its sign decides: "-30" gives -0.3. With the
  // word "left" the sign doesn't matter, so "30% left" and "-30% left" both give -0.3.
  return (std::isnan(right) ? -std::abs(left) : right) * 0.01;
}

MString FormatDegreesFrom01(double turn) {
  if (IsNothing(turn)) return Format("0{0} (0%)", u"\u00B0");
  return Format("{0}{1} ({2.1}%)", RoundHalfUp(turn * 360), u"\u00B0", turn * 100);
}

double ParseDegreesFrom01(const MString& text) {
  const int32_t percents = text.FindString("(");  // these only tell the same again
  // "25%" is 25 * 3.6 = 90 degrees, and 90 / 360 = 0.25, the same as for "90° (25%)", which is cut
  // at the bracket.
  return ParseTyped(percents < 0 ? text : text.Mid(0, percents), {{u"\u00B0"}, {u"%", 3.6}}) / 360;
}

MString FormatTimeMS(double seconds) {
  const double size = std::abs(seconds);
  if (IsNothing(seconds)) return "0 ms";
  // Short times get more digits: 0.0052 s is 5.2 ms, 0.0123 s is 12 ms.
  const int32_t precision = size < 0.0001 ? 3 : size < 0.001 ? 2 : size < 0.01 ? 1 : 0;
  const double milliseconds = seconds * 1000;
  return (precision ? MString::FromDouble(milliseconds, precision) : MString::FromInt64(RoundHalfUp(milliseconds))) +
         " ms";
}

double ParseTimeMS(const MString& text) { return ParseTyped(text, {{u"ms"}, {u"s", 1000}}) * 0.001; }

MString FormatTimeOrAuto(double seconds) { return IsNothing(seconds) ? "Auto" : FormatTimeMS(seconds); }
double ParseTimeOrAuto(const MString& text) { return IsTypedLike(text, "Auto") ? 0 : ParseTimeMS(text); }

double NormalizedToQ(double position) { return 20 - 19.95 * std::pow(position, 0.25); }
// Inverts NormalizedToQ: 10.025 gives (-9.975 / 19.95)^4 = 0.0625. A Q below 0.05 ends at position
// 1.
double QToNormalized(double q) { return std::min(std::pow((q - 20) / 19.95, 4), 1.0); }
MString FormatQFromPosition(double position) { return Format("{0;.2}", NormalizedToQ(position)); }
double ParseQToPosition(const MString& text) { return QToNormalized(std::min(ParseTyped(text), 20.0)); }

// --- Shapes

double SplitShapeValue(double shape, int32_t* lower) {
  constexpr auto kLast = static_cast<int32_t>(MSignalShape::Mess);
  // The lower shape is at most 14, so that the next one still exists: 15 gives 14 and a part of 1.
  // fmax turns not-a-number into 0.
  shape = std::fmin(std::fmax(shape, 0), kLast);
  *lower = std::min(static_cast<int32_t>(shape), kLast - 1);
  return shape - *lower;
}

MString FormatSignalGeneratorMix(double shape) {
  int32_t index;
  const int64_t percents = RoundHalfUp(100 * SplitShapeValue(shape, &index));
  const MString lower = EnumToString(static_cast<MSignalShape>(index));
  const MString upper = EnumToString(static_cast<MSignalShape>(index + 1));
  if (percents == 0) return lower;
  if (percents == 100) return upper;
  return Format("{0}% {1}, {2}% {3}", 100 - percents, lower, percents, upper);
}

double ParseSignalGeneratorMix(const MString& text) {
  constexpr auto kLast = static_cast<int32_t>(MSignalShape::Mess);
  // "70% Sine, 30% Harmonics" begins with the part of the lower shape.
  const double upperPart = 1 - MString::ToDouble(text) * 0.01;
  // Compares the text with what FormatSignalGeneratorMix writes for each whole shape and for each
  // blend with the typed share: 70 % gives 0.3, and 5.3 matches "70% Sine, 30% Harmonics". Other
  // texts are read as a shape's number.
  for (int32_t shape = 0; shape <= kLast; ++shape) {
    for (const double mix : {shape + 0.0, shape + upperPart}) {
      if (IsTypedLike(text, FormatSignalGeneratorMix(mix))) return mix;
    }
  }
  return ParseTyped(text);
}

// --- Notes

namespace {

// Octaves below the first one are counted from here, so that notes stay positive.
constexpr int64_t kLowestOctave = -100;

double NoteOf(double hertz) {
  // The reference gets 60 + 1200 = 1260. 440 Hz is three semitones lower, 1257: 1257 / 12 - 100 is
  // octave 4, and the remainder 9 is A.
  return 12 * std::log2(hertz / kNoteReferenceFrequency) + 60 - 12 * static_cast<double>(kLowestOctave);
}

MString OctaveOf(int64_t note) { return MString::FromInt64(note / 12 + kLowestOctave); }

}  // namespace

MString GetNoteName(int64_t note) {
  static constexpr const char* kNames[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
  // The second modulo serves negative notes: -1 % 12 is -1 and becomes 11, a B.
  return kNames[(note % 12 + 12) % 12];
}

MString FormatFrequencyAsNote(double hertz) {
  const double exact = NoteOf(hertz);
  const int64_t note = RoundHalfUp(exact);
  if (note < 0) return {};
  return Format("{0}{1} ({2+} cents)", GetNoteName(note), OctaveOf(note), RoundHalfUp((exact - note) * 100));
}

MString FormatFrequencyAsNoteName(double hertz) {
  const int64_t note = RoundHalfUp(NoteOf(hertz));
  return note < 0 ? MString() : GetNoteName(note) + OctaveOf(note);
}
