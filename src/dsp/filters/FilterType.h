// What kinds of filter there are, and what editors and engines need to know about each.
//
// MAudioFilters::FilterType names what one section can be: the vocabulary of every design. The product's bands choose
// among OmbrellProcessorFilters::FilterType, of which most are designed as several sections.
#pragma once

#include <cstdint>

#include "core/text/MString.h"
#include "values/Enumerations.h"

namespace MAudioFilters {

// The first nine are the types of an equalizer band without dynamics, MAudioFilterBandType.
enum class FilterType : int32_t {
  Peak,
  LowShelf,
  HighShelf,
  LowPass,
  HighPass,
  LowPass6,  // first order, as the other with a 6
  HighPass6,
  BandPass,
  Notch,
  AllPass,
  AllPass6,
};

}  // namespace MAudioFilters

namespace OmbrellProcessorFilters {

// HO: of a higher order, which the band's width decides.
enum class FilterType : int32_t {
  Peak,
  BandShelfHO,
  BandShelfOrderHO,
  LowShelfHO,
  HighShelfHO,
  LowSlope,
  HighSlope,
  LowPassHO,
  HighPassHO,
  BandPassHO,
  LowShelf,
  HighShelf,
  LowPass,
  HighPass,
  BandPass,
  Notch,
  AllPass,
};

}  // namespace OmbrellProcessorFilters

// The types of the dynamic equalizer's bands.
enum class MBandType : int32_t {
  Peak,
  BandShelfHO,
  BandShelfOrderHO,
  LowShelfHO,
  HighShelfHO,
  LowShelf,
  HighShelf,
  LowSlope,
  HighSlope,
  BandPass,
  Notch,
  LowPass,
  HighPass,
  AllPass,
};
MEMBER_NAMES(MBandType, "Peak", "BandShelfHO", "BandShelfOrderHO", "LowShelfHO", "HighShelfHO", "LowShelf", "HighShelf",
             "LowSlope", "HighSlope", "BandPass", "Notch", "LowPass", "HighPass", "AllPass");

// The types of the bands of an equalizer without dynamics.
enum class MAudioFilterBandType : int32_t {
  Peak,
  LowShelf,
  HighShelf,
  LowPass,
  HighPass,
  LowPass6,
  HighPass6,
  BandPass,
  Notch,
};
MEMBER_NAMES(MAudioFilterBandType, "Peak", "LowShelf", "HighShelf", "LowPass", "HighPass", "LowPass6", "HighPass6",
             "BandPass", "Notch");

struct MFilterTypeInfo {
  const char* name;  // on the screen
  const char* extra;
  const char* image;  // behind "eq", the name of its picture
  int32_t slope;      // dB per octave that each step of the order adds
  bool hasGain;       // these four tell which settings of a band the type uses
  bool hasOrder;
  bool hasQ;
  bool hasPercentQ;  // its Q is shown as the width in percent
  bool isResonant;   // a high Q lifts its corner
  bool startsRow;    // in the editor's choice of types
  double maxQ;       // up to which the automatic equalization tries
};

const MFilterTypeInfo& GetFilterTypeInfo(MAudioFilters::FilterType type);
const MFilterTypeInfo& GetFilterTypeInfo(OmbrellProcessorFilters::FilterType type);
const MFilterTypeInfo& GetFilterTypeInfo(MAudioFilterBandType type);
const MFilterTypeInfo& GetFilterTypeInfo(MBandType type);

// The product's bands offer some of its filter types, in an order of their own.
OmbrellProcessorFilters::FilterType BandTypeToFilterType(MBandType type);

// The name with what tells it from others: "Low-pass (resonant, 24 dB/oct)". The separator stands before the brackets.
MString FormatFilterTypeName(const MFilterTypeInfo& type, int32_t orderCount, const MString& separator);
