/*
 * Fills two tables once, one with whole cycles of the built-in waves and one with the shapes of
 * steps, and lets others read them through constant references. InitBuiltInShapes must run before
 * the first read, as both tables hold zeros until then. BuildCycles takes its curves from two
 * lists, by quarters or by whole cycles, and computes noise and mess itself. BuildSteps follows a
 * single list, whose order gives the type numbers.
 */
#include "dsp/curves/shapes.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <numbers>

#include "values/units.h"

namespace {

using std::numbers::pi;

float g_Cycles[kBuiltInShapeCount][kCycleLength];
float g_Steps[kStepShapeCount][kStepShapeLength];

// A wave's place in the table is its number in the enumeration, so the order of the two lists
// below doesn't matter. A shape that nothing fills stays silent.
float* Cycle(MSignalShape shape) { return g_Cycles[static_cast<int32_t>(shape)]; }

// The shapes that rise for a quarter, fall back, and repeat that upside down.
struct Quarter {
  MSignalShape shape;
  double (*curve)(double u);  // for u from 0 to 1
};
double Sine(double u) { return std::sin(u * pi / 2); }
constexpr Quarter kQuarters[] = {
    {MSignalShape::Exponential, [](double u) { return std::pow(u, 4); }},
    {MSignalShape::Triangle, [](double u) { return u; }},
    {MSignalShape::SinePower8, [](double u) { return std::pow(Sine(u), 8); }},
    {MSignalShape::SinePower4, [](double u) { return std::pow(Sine(u), 4); }},
    {MSignalShape::SineSquare, [](double u) { return std::pow(Sine(u), 2); }},
    {MSignalShape::Sine, Sine},
    {MSignalShape::SineSquareRoot, [](double u) { return std::sqrt(Sine(u)); }},
    {MSignalShape::Sine4Root, [](double u) { return std::pow(Sine(u), 0.2); }},
};

// The others, sample by sample; t counts cycles.
struct Whole {
  MSignalShape shape;
  double (*curve)(double t);
};
double Partial(double t, double frequency) { return std::sin(2 * pi * frequency * t); }
// The weights add up to 0.9, with the two further partials of MoreHarmonics to 0.97, and those of
// Disharmonics to 1. So none of these sums leaves the range from -1 to 1.
double Harmonics(double t) { return 0.5 * Partial(t, 1) + 0.3 * Partial(t, 2) + 0.1 * Partial(t, 4); }
constexpr Whole kWholes[] = {
    {MSignalShape::Harmonics, Harmonics},
    {MSignalShape::MoreHarmonics, [](double t) { return Harmonics(t) + 0.05 * Partial(t, 8) + 0.02 * Partial(t, 16); }},
    {MSignalShape::Disharmonics,
     [](double t) {
       return 0.3 * Partial(t, 1) + 0.2 * (Partial(t, 1.1) + Partial(t, 1.2) + Partial(t, 1.3)) + 0.1 * Partial(t, 1.4);
     }},
    {MSignalShape::Rectangle, [](double t) { return t > 0.5 ? -1.0 : 1.0; }},
    {MSignalShape::Saw, [](double t) { return 1 - t; }},
    {MSignalShape::FullSaw, [](double t) { return 1 - 2 * t; }},
};

void BuildCycles() {
  for (const auto& [shape, curve] : kQuarters) {
    float* cycle = Cycle(shape);
    constexpr int32_t kHalf = kCycleLength / 2, kQuarter = kCycleLength / 4;
    for (int32_t i = 0; i <= kQuarter; ++i) {
      const auto value = static_cast<float>(curve(static_cast<double>(i) / kQuarter));
      // One value serves four places: the rise, its mirror image behind the quarter, and both
      // upside down in the second half. At i = 0 the negative pair is skipped, as kCycleLength - 0
      // would lie behind the end.
      cycle[i] = cycle[kHalf - i] = value;
      if (i > 0) cycle[kHalf + i] = cycle[kCycleLength - i] = -value;
    }
  }
  for (const auto& [shape, curve] : kWholes) {
    for (int32_t k = 0; k < kCycleLength; ++k) {
      Cycle(shape)[k] = static_cast<float>(curve(static_cast<double>(k) / kCycleLength));
    }
  }
  // Its partials don't close the cycle.
  for (int32_t k = 0; k < 1024; ++k) {
    // Runs from 0 at the very edge to 1, so both ends of the cycle meet at 0 and it repeats
    // without a jump.
    const double gain = k / 1023.0;
    for (float* sample :
         {&Cycle(MSignalShape::Disharmonics)[k], &Cycle(MSignalShape::Disharmonics)[kCycleLength - 1 - k]}) {
      *sample = static_cast<float>(*sample * gain);
    }
  }
  // Both sequences start from 0 and come out the same on every run. They rely on unsigned
  // arithmetic wrapping around.
  uint32_t noise = 0, mess = 0;
  for (int32_t k = 0; k < kCycleLength; ++k) {
    noise = noise * 214013 + 2531011;
    // Takes 15 bits, 0 to 32767, and spreads them over -1 to 1. The first number is 2531011, whose
    // upper bits give 38, so the first sample is about -0.998.
    Cycle(MSignalShape::Noise)[k] = static_cast<float>((noise >> 16 & 0x7fff) * 2 / 32767.0 - 1);
    Cycle(MSignalShape::Mess)[k] = static_cast<float>((mess ^ 0xccdd1122) % 1000000 * 0.000002 - 1);
    mess += 1111917978;
  }
}

// n rising waves, each a little higher than the one before.
template <int n>
double Wobble(double x, double exponent) {
  // With n = 2 the first wave climbs towards 0.9 and the second towards 1. At x = 1 the remainder
  // is 0, so the curve ends at 0.
  return std::pow(std::fmod(n * x, 1), exponent) * (0.8 + 0.2 * x);
}

struct StepShape {
  const char* name;
  double (*curve)(double x);  // for x from 0 to 1
  bool isMirrored = false;
};
// The index is the type that step sequences store, so another order would change stored steps. A
// list shorter than kStepShapeCount would still compile and leave null curves for BuildSteps to
// call. Some names occur twice and can't identify a shape.
constexpr StepShape kStepShapes[kStepShapeCount] = {
    {"Default", [](double) { return 1.0; }},
    {"Linear up", [](double x) { return x; }},
    {"Linear down", [](double x) { return x; }, true},
    {"Sqr up", [](double x) { return x * x; }},
    {"Sqr down", [](double x) { return x * x; }, true},
    {"4th up", [](double x) { return std::pow(x, 4); }},
    {"4th down", [](double x) { return std::pow(x, 4); }, true},
    {"SqrRoot up", [](double x) { return std::sqrt(x); }},
    {"SqrRoot down", [](double x) { return std::sqrt(x); }, true},
    {"1/4th up", [](double x) { return std::pow(x, 0.25); }},
    {"1/4th down", [](double x) { return std::pow(x, 0.25); }, true},
    {"Sine up", [](double x) { return 0.5 - 0.5 * std::cos(pi * x); }},
    {"Sine down", [](double x) { return 0.5 + 0.5 * std::cos(pi * x); }},
    {"Step left smooth", [](double x) { return std::pow(0.5 + 0.5 * std::sin(pi * x), 8); }},
    {"Step right smooth", [](double x) { return std::pow(0.5 + 0.5 * std::sin(pi * x), 8); }, true},
    {"Step left", [](double x) { return x < 0.5 ? 0.0 : 1.0; }},
    {"Step right", [](double x) { return x < 0.5 ? 1.0 : 0.0; }},
    {"Saw", [](double x) { return 1 - std::fabs(2 * x - 1); }},
    {"Saw down", [](double x) { return std::fabs(2 * x - 1); }},
    {"Sine saw", [](double x) { return 0.5 - 0.5 * std::cos(2 * pi * x); }},
    {"Sine saw down", [](double x) { return 0.5 + 0.5 * std::cos(2 * pi * x); }},
    {"Wobble 1", [](double x) { return std::pow(x, 1.6); }},
    {"Wobble 2", [](double x) { return Wobble<2>(x, 1.6); }},
    {"Wobble 3", [](double x) { return Wobble<3>(x, 1.6); }},
    {"Wobble 4", [](double x) { return Wobble<4>(x, 1.6); }},
    {"Wobble 1", [](double x) { return std::pow(x, 0.625); }},
    {"Wobble 2", [](double x) { return Wobble<2>(x, 0.625); }},
    {"Wobble 3", [](double x) { return Wobble<3>(x, 0.625); }},
    {"Wobble 4", [](double x) { return Wobble<4>(x, 0.625); }},
    {"Wobble 1 mirror", [](double x) { return std::pow(x, 1.6); }, true},
    {"Wobble 2 mirror", [](double x) { return Wobble<2>(x, 1.6); }, true},
    {"Wobble 3 mirror", [](double x) { return Wobble<3>(x, 1.6); }, true},
    {"Wobble 4 mirror", [](double x) { return Wobble<4>(x, 1.6); }, true},
    {"Wobble 1 mirror", [](double x) { return std::pow(x, 0.625); }, true},
    {"Wobble 2 mirror", [](double x) { return Wobble<2>(x, 0.625); }, true},
    {"Wobble 3 mirror", [](double x) { return Wobble<3>(x, 0.625); }, true},
    {"Wobble 4 mirror", [](double x) { return Wobble<4>(x, 0.625); }, true},
};

void BuildSteps() {
  for (int32_t type = 0; type < kStepShapeCount; ++type) {
    float* samples = g_Steps[type];
    for (int32_t j = 0; j < kStepShapeLength; ++j) {
      // Both ends are included: x reaches exactly 1 at the last sample, so a mirrored shape starts
      // with the curve's value at 1.
      samples[j] = static_cast<float>(kStepShapes[type].curve(static_cast<double>(j) / (kStepShapeLength - 1)));
    }
    if (kStepShapes[type].isMirrored) std::reverse(samples, samples + kStepShapeLength);
  }
}

}  // namespace

const float (&BuiltInShapes)[kBuiltInShapeCount][kCycleLength] = g_Cycles;
const float (&StepShapes)[kStepShapeCount][kStepShapeLength] = g_Steps;

void InitBuiltInShapes() {
  static std::once_flag once;
  // Threads that arrive during the first call wait here until both tables are complete.
  std::call_once(once, [] {
    BuildCycles();
    BuildSteps();
  });
}

MString GetStepShapeName(int32_t type) { return kStepShapes[type].name; }
