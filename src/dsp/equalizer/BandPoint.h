// The bands of an equalizer, as the user sees and drags them: a point at a frequency and a gain, and what else belongs
// to the band. The equalizer turns them into filters.
// bandSettings.h tells of each setting its range, its texts, and its names in files and hosts.
//
// There are two kinds: those of the product have dynamics, those of a modulator's side-chain equalizer don't.
#pragma once

#include <array>
#include <cstdint>

#include "core/threading/MShared.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/filters/FilterType.h"
#include "values/Enumerations.h"

struct MXMLExchange;

// What the dynamics of an equalizer band listen to.
enum class MDynamicBandEqMode : int32_t { FilteredCompensated, Filtered, EntireSpectrum };
MEMBER_NAMES(MDynamicBandEqMode, "Filtered compensated", "Filtered", "Entire spectrum");

// How the dynamics of an equalizer band answer to the level.
enum class MDynamicBandEqShape : int32_t { Linear, Squared, Logarithmic };
MEMBER_NAMES(MDynamicBandEqShape, "Linear", "Squared", "Logarithmic");

// What both kinds have.
struct MBandPoint {
  MBandPoint() { harmonicSwitches.fill(true); }

  static constexpr double kMinX = 1.3010299956639813;  // log10 of 20 Hz
  static constexpr double kMaxX = 4.301029995663981;   // and of 20 kHz
  static constexpr double kMaxGain = 24;
  static constexpr double kFlatWidth = 0.8746168546108434;  // of Q 0.7071
  static constexpr int32_t kMaxOrder = 9;
  static constexpr int32_t kHarmonics = 16;

  // --- Where the point stands
  MShared<double> x = 0;  // log10 of Hz
  MShared<double> y = 0;  // dB
  MShared<bool> enabled = true;

  // --- The filter
  MShared<double> width = kFlatWidth;  // 0 to 1, see NormalizedToQ
  MShared<int32_t> order = 0;          // each step makes it steeper by 12 dB per octave
  bool left = true;
  bool right = true;

  // --- Copies of the band at its harmonics
  MShared<double> harmonicsDepth = 0;  // the gain of each, as a part of the one before; -1 to 1
  int32_t harmonicsMaxCount = kHarmonics;
  MShared<double> harmonicsSemitones = 12;  // from one to the next, 1 to 48
  bool harmonicsLinear = false;             // as the overtones of a string instead
  std::array<bool, kHarmonics> harmonicSwitches;

  // The band and its harmonics, each of them filtered on its own.
  struct Section {
    int32_t harmonic;  // 0 is the band itself
    double frequency;
    double q;
    double width;
    double part;  // of the band's gain
  };
  static constexpr int32_t kSections = 1 + kHarmonics;
  // Those that are on, as far as they can be heard with the gain in dB. Answers how many.
  int32_t GetSections(const MFilterTypeInfo& type, double sampleRate, double gain,
                      std::array<Section, kSections>& sections) const;
};

// Of a modulator's side-chain equalizer.
struct MStaticBandPoint : MBandPoint {
  using Type = MAudioFilterBandType;
  static constexpr int32_t kCount = 6;
  static constexpr Type kFirstType = Type::LowShelf;
  static constexpr Type kLastType = Type::HighShelf;
  static constexpr int32_t kDefaultOrder = 0;

  MShared<Type> type = Type::Peak;

  // As an XML element. Whatever that holds, the band is valid afterwards.
  void Store(const MXMLExchange& exchange);
};

// Of the product: the band's gain moves with the level of the sound.
struct MDynamicBandPoint : MBandPoint {
  using Type = MBandType;
  static constexpr int32_t kCount = 7;
  static constexpr Type kFirstType = Type::LowShelfHO;
  static constexpr Type kLastType = Type::HighShelfHO;
  static constexpr int32_t kDefaultOrder = 5;

  MDynamicBandPoint() {
    order = kDefaultOrder;
    gainShape.Reset(0, 1);
  }

  MShared<Type> type = Type::Peak;

  struct Dynamics {
    bool enabled = true;
    MShared<double> depth = 0;      // dB, -24 to 24: how far the gain moves
    MShared<double> attack = 0;     // seconds, up to 1; 0 is automatic
    MShared<double> release = 0;    // up to 10
    MShared<double> threshold = 0;  // 0 to 1, the root of an amplitude
    double levelGain = 0;           // dB, of the measured level
    double linkChannels = 1;        // 0 measures each channel for itself
    MDynamicBandEqMode mode = MDynamicBandEqMode::FilteredCompensated;
    MDynamicBandEqShape shape = MDynamicBandEqShape::Squared;
    bool sideChain = false;

    // Narrows the measured signal.
    bool bandPassEnabled = false;
    double highPass = kMinX;
    double highPassWidth = kFlatWidth;
    double lowPass = kMaxX;
    double lowPassWidth = kFlatWidth;

    // From the measured level to the part of the depth.
    bool gainShapeEnabled = false;
    double gainShapeShift = 0;
    double gainShapeScale = 1;
  } dynamics;
  MEnvelope gainShape;

  void Store(const MXMLExchange& exchange);
};

// The other way round, but never -0.
inline double InvertGain(double decibels) { return 0 - decibels; }

// The width of a band as its Q, or in percent for the types that have no Q of their own.
MString FormatBandQ(MBandType type, double width);
double ParseBandQ(MBandType type, const MString& text);

// A band in a file of its own. Loading throws for a file that can't be read, and leaves the band as it is then.
template <class Band>
void SaveBand(Band& band, const MString& path);
template <class Band>
void LoadBand(Band& band, const MString& path);
