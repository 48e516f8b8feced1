/*
 * Turns a note length, a note type and a phase offset into the speed and phase of a modulator that
 * follows the host. Setup defines the parameters, Store saves and loads them, and Compute reads
 * them with the host's time. Lengths are kept as places in a list, where each step doubles the
 * speed.
 */
#include "plugin/MAudioPluginHostSync.h"

#include <cmath>

#include "io/xml/MXMLExchange.h"
#include "values/textcallbacks.h"

namespace {

// One fewer than the names, so that the list can begin at the first or the second of them.
constexpr int32_t kLengths = 15;
constexpr const char* kLengthNames[] = {"128",   "64",    "32",    "16",     "8",      "4",      "2",       "1",
                                        "1 / 2", "1 / 4", "1 / 8", "1 / 16", "1 / 32", "1 / 64", "1 / 128", "1 / 256"};
constexpr int32_t kWholeNote = 7;
constexpr int32_t kQuarterNote = 9;

constexpr const char* kTypeNames[] = {"Straight", "Triplets", "Dotted", "Tuplets"};
constexpr double kTypeFactors[] = {1.0, 1.5, 4.0 / 3.0, 1.25};
static_assert(std::size(kTypeFactors) == std::size(kTypeNames), "each type has a factor");

// Setup and Store share it as the default: they have to agree on what an unsaved phase means.
constexpr double kPhase = 0.25;

}  // namespace

void MAudioPluginHostSync::Setup(const MString& idSuffix, bool hasShorterNames) {
  group.DefineGroup("Synchronization", "sync" + idSuffix,
                    "<name>Synchronization panel</name> contains parameters for to-host synchronization.", &enabled);
  group.look.SetColumns(3, 3, 3);
  length.DefineList("Length", "synclength__" + idSuffix, "<name>Length</name> defines note length, therefore speed.",
                    std::span(kLengthNames).subspan(hasShorterNames, kLengths), kQuarterNote);
  type.DefineList("Type", "synctype" + idSuffix,
                  "<name>Type</name> defines note type, such as straight notes or triplets.", kTypeNames, 0);
  phase.DefineContinuous("Phase", "syncphase" + idSuffix,
                         "<name>Phase</name> defines phase offset of the to-host synchronization.", 0.0, 1.0, kPhase,
                         TextCallbackDegrees);
}

// A setting that is missing stands for a whole note.
void MAudioPluginHostSync::Store(const MXMLExchange& exchange) {
  // Saved relative to the whole note: a quarter, at place 9, becomes 2.
  int32_t power = exchange.storing ? length.list.value - kWholeNote : 0;
  int32_t typeIndex = type.list.value;
  exchange.ExchangeUnlessDefault("Enabled", enabled);
  exchange.ExchangeValue("Length", power);
  exchange.ExchangeUnlessDefault("Type", typeIndex);
  exchange.ExchangeUnlessDefault("Phase", phase.continuous.value, kPhase);
  if (exchange.storing) return;
  length.SetValue(static_cast<double>(power) + kWholeNote);
  type.SetValue(typeIndex);
  phase.Clamp();
}

double MAudioPluginHostSync::GetCycles() const {
  // A quarter gives 2^(9 - 7) = 4 cycles, in triplets 4 * 1.5 = 6. The type has to be a valid
  // place in the table.
  return std::ldexp(kTypeFactors[type.list.value], length.list.value - kWholeNote);
}

void MAudioPluginHostSync::Compute(const MHostTimeRecord& time, double* modulatorPhase, double* cyclesPerSample,
                                   double sampleRate) const {
  if (!enabled || time.tempo < 0) return;
  // A whole note lasts 240 / tempo seconds: at 120 and 48000 Hz, quarters take 24000 samples a
  // cycle.
  const double cyclesInNote = GetCycles();
  *cyclesPerSample = time.tempo / (sampleRate * 240) * cyclesInNote;
  if (!time.HasPosition()) return;
  // The position counts quarter notes. With floor, the phase stays from 0 to below 1 before the
  // song's start, too: -0.25 becomes 0.75.
  const double cycles = phase.continuous.value + time.position * cyclesInNote * 0.25;
  *modulatorPhase = cycles - std::floor(cycles);
}
