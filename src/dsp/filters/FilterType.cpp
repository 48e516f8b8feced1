/*
 * Holds the facts about each filter type in two tables, one for single sections and one for the
 * product's bands, and finds the row for any of the four enumerations. The two band enumerations
 * are first brought to a filter type, one by a cast and one by a table. The rows serve more than
 * the screen: the design of fractional orders asks hasGain whether it can blend two cascades.
 */
#include "dsp/filters/FilterType.h"

#include <iterator>

#include "core/text/MFormat.h"

namespace {

// clang-format off
constexpr MFilterTypeInfo kAudioFilterTypes[] = {
  // name          extra image      slope gain   order  Q      percent reson. row    max Q
  {"Peak",         "", "peak",       0,   true,  false, true,  false,  false, true,  0},
  {"Low-shelf",    "", "lowshelf",   0,   true,  false, true,  false,  true,  true,  0},
  {"High-shelf",   "", "highshelf",  0,   true,  false, true,  false,  true,  false, 0},
  {"Low-pass",     "", "lowpass",   12,   false, true,  true,  false,  true,  true,  0},
  {"High-pass",    "", "highpass",  12,   false, true,  true,  false,  true,  false, 0},
  {"Low-pass",     "", "lowpass",    6,   false, true,  false, false,  false, true,  0},
  {"High-pass",    "", "highpass",   6,   false, true,  false, false,  false, false, 0},
  {"Band-pass",    "", "bandpass",   0,   false, false, true,  false,  false, true,  0},
  {"Notch",        "", "notch",      0,   false, false, true,  false,  false, false, 0},
  {"All-pass",     "", "allpass",   12,   false, true,  true,  false,  false, true,  0},
  {"All-pass",     "", "allpass",    6,   false, true,  false, false,  false, false, 0},
};

// The rows stand in the order of OmbrellProcessorFilters::FilterType. hasOrder is true just where
// Cascade designs with the band's own order; the other steep types take theirs from the width.
constexpr MFilterTypeInfo kProductFilterTypes[] = {
  // name          extra       image        slope gain   order  Q      percent reson. row    max Q
  {"Peak",         "",         "peak",       0,   true,  false, true,  false,  false, true,  10},
  {"Band-shelf A", "",         "peak",      12,   true,  false, true,  true,   false, true,  10},
  {"Band-shelf B", "",         "peak",      12,   true,  true,  true,  true,   false, false, 10},
  {"Low-shelf",    "",         "lowshelf",  12,   true,  false, true,  true,   false, true,  10},
  {"High-shelf",   "",         "highshelf", 12,   true,  false, true,  true,   false, false, 10},
  {"Low-slope",    "",         "lowslope",   0,   true,  false, false, false,  false, true,  1},
  {"High-slope",   "",         "highslope",  0,   true,  false, false, false,  false, false, 1},
  {"Low-pass",     "",         "lowpass",   12,   false, false, true,  true,   false, true,  10},
  {"High-pass",    "",         "highpass",  12,   false, false, true,  true,   false, false, 10},
  {"Band-pass",    "",         "bandpass",  12,   false, true,  true,  true,   false, false, 10},
  {"Low-shelf",    "resonant", "lowshelf",   0,   true,  false, true,  false,  true,  true,  2.5},
  {"High-shelf",   "resonant", "highshelf",  0,   true,  false, true,  false,  true,  false, 2.5},
  {"Low-pass",     "resonant", "lowpass",   12,   false, true,  true,  false,  true,  true,  1.2},
  {"High-pass",    "resonant", "highpass",  12,   false, true,  true,  false,  true,  false, 1.2},
  {"Band-pass",    "resonant", "bandpass",   0,   false, false, true,  false,  false, true,  1.2},
  {"Notch",        "resonant", "notch",      0,   false, false, true,  false,  false, false, 1.2},
  {"All-pass",     "resonant", "allpass",    0,   false, true,  true,  false,  false, true,  1.2},
};
// clang-format on

static_assert(std::size(kAudioFilterTypes) == kMemberCount<MAudioFilters::FilterType>, "each type has a row");
// Counts the rows but can't see their order, so a new type must go to the same place in the
// enumeration and in the table.
static_assert(std::size(kProductFilterTypes) == kMemberCount<OmbrellProcessorFilters::FilterType>,
              "each type has a row");

}  // namespace

// The value is the index and isn't checked, so it must be a member of the enumeration.
const MFilterTypeInfo& GetFilterTypeInfo(MAudioFilters::FilterType type) {
  return kAudioFilterTypes[static_cast<int32_t>(type)];
}

const MFilterTypeInfo& GetFilterTypeInfo(OmbrellProcessorFilters::FilterType type) {
  return kProductFilterTypes[static_cast<int32_t>(type)];
}

// The cast holds because MAudioFilterBandType has the same members at the same places as the first
// nine section types. One inserted in either breaks it.
const MFilterTypeInfo& GetFilterTypeInfo(MAudioFilterBandType type) {
  return GetFilterTypeInfo(static_cast<MAudioFilters::FilterType>(type));
}

const MFilterTypeInfo& GetFilterTypeInfo(MBandType type) { return GetFilterTypeInfo(BandTypeToFilterType(type)); }

OmbrellProcessorFilters::FilterType BandTypeToFilterType(MBandType type) {
  using enum OmbrellProcessorFilters::FilterType;
  // In the order of MBandType, which differs from that of the filter types from the sixth member
  // on. MBandType::LowShelf is 5, and a cast would make it LowSlope instead of LowShelf, which is
  // 10. LowPassHO, HighPassHO and BandPassHO don't appear, so no band type leads to them.
  constexpr OmbrellProcessorFilters::FilterType kFilterTypes[] = {
      Peak,     BandShelfHO, BandShelfOrderHO, LowShelfHO, HighShelfHO, LowShelf, HighShelf,
      LowSlope, HighSlope,   BandPass,         Notch,      LowPass,     HighPass, AllPass};
  static_assert(std::size(kFilterTypes) == kMemberCount<MBandType>, "each type has its filters");
  return kFilterTypes[static_cast<int32_t>(type)];
}

MString FormatFilterTypeName(const MFilterTypeInfo& type, int32_t orderCount, const MString& separator) {
  // Looks at the first character, so extra must point to a string even where there is nothing to
  // say.
  const bool hasExtra = *type.extra;
  // A slope of 12 and an orderCount of 2 make 24 dB per octave. The count is the number of steps,
  // which for Cascade's resonant low-pass is one more than the rounded order. Types without an
  // order ignore it.
  const int32_t slope = type.slope * orderCount;
  if (type.hasOrder && hasExtra) return Format("{0}{1}({2}, {3} dB/oct)", type.name, separator, type.extra, slope);
  if (type.hasOrder) return Format("{0}{1}({2} dB/oct)", type.name, separator, slope);
  if (hasExtra) return Format("{0}{1}({2})", type.name, separator, type.extra);
  return type.name;
}
