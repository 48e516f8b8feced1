// The settings of a band, each in one row: its field, its name in files, its range and first value, its texts, and what
// hosts know it as. Files, automation, random settings and controls go by these rows:
//
//   ForEachBandSetting(band, [](const MBandSetting& row, auto& setting) { ... });
//   const double most = FindBandSetting(band, band.y)->high;
//
// A new row is stored and limited by itself, and moves nothing that hosts know. A new BandParameter does: hosts keep
// the automation of users' projects by the numbers of parameters, and all behind it get others.
#pragma once

#include <algorithm>
#include <cmath>
#include <tuple>
#include <type_traits>

#include "core/text/MFormat.h"
#include "dsp/equalizer/BandParameter.h"
#include "dsp/equalizer/BandPoint.h"
#include "values/typedText.h"
#include "values/units.h"

struct MBandSetting {
  struct Texts {
    MString (*format)(double value);
    double (*parse)(const MString& text);
  };
  // How hosts spread and move the values of a parameter.
  enum Course { Jumps, Glides, JumpsWithFourthPower };

  const char* attribute;  // null: the band stores it in its own way
  double low, high;
  double initial;  // of a new band, and what a missing attribute stands for
  Texts texts = {};
  int32_t parameter = kNoBandParameter;
  const char* parameterName = "";
  Course course = Jumps;

  double ToNormalized(double value) const {
    const double x = (value - low) / (high - low);
    return course == JumpsWithFourthPower ? std::pow(std::clamp(x, 0.0, 1.0), 0.25) : x;
  }
  double FromNormalized(double x) const {
    return low + (high - low) * (course == JumpsWithFourthPower ? std::clamp(std::pow(x, 4), 0.0, 1.0) : x);
  }
};

namespace BandSettings {

template <class Owner, class T>
struct Row {
  T Owner::*field;
  MBandSetting setting;

  // Those read their parameters without any lock.
  constexpr bool IsFitForHosts() const {
    return setting.parameter == kNoBandParameter || !std::is_same_v<T, MUnshared<T>>;
  }

  template <class Band>
  auto& In(Band& band) const {
    if constexpr (std::is_base_of_v<Owner, Band>) {
      return band.*field;
    } else {
      return band.dynamics.*field;
    }
  }
};
template <class Owner, class T>
Row(T Owner::*, MBandSetting) -> Row<Owner, T>;

template <class... Rows>
constexpr bool AreFitForHosts(const std::tuple<Rows...>& rows) {
  return std::apply([](const Rows&... row) { return (row.IsFitForHosts() && ...); }, rows);
}

inline constexpr MBandSetting::Texts kOnOff{[](double on) { return MString(on >= 0.5 ? "On" : "Off"); }, ParseOnOff};
inline constexpr MBandSetting::Texts kNumber{[](double number) { return Format("{0.02}", number); },
                                             [](const MString& text) { return ParseTyped(text); }};
inline constexpr MBandSetting::Texts kDecibels{[](double decibels) { return Format("{+0.2} dB", decibels); },
                                               [](const MString& text) { return ParseTyped(text, {{u"db"}}); }};
inline constexpr MBandSetting::Texts kPercents{FormatPercents, ParsePercents};
inline constexpr MBandSetting::Texts kFrequency{FormatFrequencyLog10, ParseFrequencyLog10};
inline constexpr MBandSetting::Texts kTime{FormatTimeOrAuto, ParseTimeOrAuto};
inline constexpr MBandSetting::Texts kLevel{FormatVolumeSqr, ParseVolumeSqr};
inline constexpr MBandSetting::Texts kQ{FormatQFromPosition, ParseQToPosition};
inline constexpr MBandSetting::Texts kExactQ{
    [](double position) { return MString::FromDouble(NormalizedToQ(position), 6); }, ParseQToPosition};

inline constexpr double kMinX = MBandPoint::kMinX, kMaxX = MBandPoint::kMaxX, kMaxGain = MBandPoint::kMaxGain;
inline constexpr double kFlatWidth = MBandPoint::kFlatWidth;
inline constexpr int32_t kHarmonics = MBandPoint::kHarmonics;

using namespace BandParameter;
using enum MBandSetting::Course;

// Of every band.
template <class Band>
inline constexpr std::tuple kOfAll{
    Row{&Band::enabled, {"enabled", 0, 1, 1, kOnOff, Enable, "Enable"}},
    Row{&Band::x, {nullptr, kMinX, kMaxX, 0, kFrequency, Frequency, "Frequency", Glides}},
    Row{&Band::y, {nullptr, -kMaxGain, kMaxGain, 0, kDecibels, Gain, "Gain", Glides}},
    Row{&Band::width, {nullptr, 0, 1, kFlatWidth, kExactQ, Q, "Q", Glides}},
    Row{&Band::type, {nullptr, 0, kMemberCount<typename Band::Type> - 1, 0, {}, Type, "Type"}},
    Row{&Band::order, {"Order", 0, Band::kMaxOrder, Band::kDefaultOrder}},
    Row{&Band::left, {"L", 0, 1, 1}},
    Row{&Band::right, {"R", 0, 1, 1}},
    Row{&Band::harmonicsDepth, {"Harmonics.Depth", -1, 1, 0, kPercents, Harmonics, "Harmonics", Glides}},
    Row{&Band::harmonicsMaxCount, {"Harmonics.MaxCount", 1, kHarmonics, kHarmonics}},
    Row{&Band::harmonicsSemitones,
        {"Harmonics.Semitones", 1, 48, 12, kNumber, HarmonicsSemitones, "Harmonics semitones", Glides}},
    Row{&Band::harmonicsLinear, {"Harmonics.Linear", 0, 1, 0}},
};

// Of those whose gain follows the level of the sound.
using Dynamic = MDynamicBandPoint::Dynamics;
inline constexpr std::tuple kOfDynamics{
    Row{&Dynamic::enabled, {"Dynamics.Enabled", 0, 1, 1}},
    Row{&Dynamic::depth, {"Dynamics.Depth", -kMaxGain, kMaxGain, 0, kDecibels, Dynamics, "Dynamics", Glides}},
    Row{&Dynamic::attack, {"Dynamics.Attack", 0, 1, 0, kTime, Attack, "Attack", JumpsWithFourthPower}},
    Row{&Dynamic::release, {"Dynamics.Release", 0, 10, 0, kTime, Release, "Release", JumpsWithFourthPower}},
    Row{&Dynamic::threshold, {"Dynamics.Threshold", 0, 1, 0, kLevel, Threshold, "Threshold"}},
    Row{&Dynamic::levelGain, {"Dynamics.LevelGain", -kMaxGain, kMaxGain, 0, kDecibels}},
    Row{&Dynamic::linkChannels, {"Dynamics.LinkChannels", 0, 1, 1, kPercents}},
    Row{&Dynamic::sideChain, {"Dynamics.SideChain", 0, 1, 0}},
    Row{&Dynamic::bandPassEnabled, {"Dynamics.BandPassEnabled", 0, 1, 0}},
    Row{&Dynamic::highPass, {"Dynamics.HighPass", kMinX, kMaxX, kMinX, kFrequency}},
    Row{&Dynamic::highPassWidth, {"Dynamics.HighPassQ", 0, 1, kFlatWidth, kQ}},
    Row{&Dynamic::lowPass, {"Dynamics.LowPass", kMinX, kMaxX, kMaxX, kFrequency}},
    Row{&Dynamic::lowPassWidth, {"Dynamics.LowPassQ", 0, 1, kFlatWidth, kQ}},
    Row{&Dynamic::gainShapeEnabled, {"Dynamics.GainShapeEnabled", 0, 1, 0}},
    Row{&Dynamic::gainShapeShift, {"Dynamics.GainShapeShift", -1, 1, 0, kPercents}},
    Row{&Dynamic::gainShapeScale, {"Dynamics.GainShapeScale", 0, 4, 1, kPercents}},
};

static_assert(AreFitForHosts(kOfAll<MDynamicBandPoint>) && AreFitForHosts(kOfAll<MStaticBandPoint>) &&
                  AreFitForHosts(kOfDynamics),
              "what hosts automate is an MShared");

}  // namespace BandSettings

// Calls visit(row, setting) for each that the band has.
template <class Band, class Visit>
void ForEachBandSetting(Band& band, Visit visit) {
  const auto visitAll = [&](const auto&... rows) { (visit(rows.setting, rows.In(band)), ...); };
  std::apply(visitAll, BandSettings::kOfAll<std::remove_const_t<Band>>);
  if constexpr (requires { band.dynamics; }) std::apply(visitAll, BandSettings::kOfDynamics);
}

// The row of one of the band's fields; null when it has none.
template <class Band, class T>
const MBandSetting* FindBandSetting(const Band& band, const T& field) {
  const MBandSetting* found = nullptr;
  ForEachBandSetting(band, [&](const MBandSetting& row, const auto& setting) {
    if (static_cast<const void*>(&setting) == &field) found = &row;
  });
  return found;
}
