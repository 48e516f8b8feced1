// A parameter that a modulator or a multiparameter drives, and the part of its range that it goes through.
//
// Targets are kept by the parameter's ID, which survives another version of the plug-in; the audio thread only uses the
// number.
#pragma once

#include <array>

#include "core/threading/MShared.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeComputer.h"
#include "plugin/effect/MPluginParameter.h"
#include "values/Enumerations.h"

class MAudioPlugin;
class MModulationOwner;
struct MXMLExchange;

// Which part of a parameter's range a modulator, multiparameter or MIDI controller moves it through.
enum class MRangeMode : int32_t { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
MEMBER_NAMES(MRangeMode, "Up and down", "Full range", "Up only", "Down only", "Interval");

// Where a modulation from -1 to 1 takes a parameter. All values are normalised.
double MapToTargetRange(double modulation, double value, double maxValue, double range, MRangeMode mode, bool invert);

class MParameterTarget {
 public:
  MParameterTarget();

  MShared<int32_t> index = 0;
  MString name;  // the parameter's ID

  MPluginParameter value;     // the centre or the start of the range
  MPluginParameter maxValue;  // the end of an interval
  MPluginParameter range;     // the size of any other one
  MRangeMode rangeMode = MRangeMode::UpAndDown;
  bool invert = false;
  bool useFirstRange = false;  // that of the first target in the list
  bool enabled = true;

  // What the parameter was set to, when modulators moved it while the loaded state was saved; else below 0.
  double loadedBaseValue = -1;

  // Another way from the modulation to the range: a curve over 0..1. Call UpdateShape after a change.
  bool shapeEnabled = false;
  MEnvelope shape;
  void UpdateShape() { m_shapeComputer.Build(shape); }

  // Copies the settings. What publishes or shows this record's stays with it.
  void CopyFrom(const MParameterTarget& other);

  // Drives another parameter from now on.
  void Assign(int32_t parameter, MAudioPlugin& plugin);
  // One that modulates nothing itself. When there is none, the parameter stays. Enables the target in any case.
  void AssignRandomParameter(MAudioPlugin& plugin);
  // Looks the parameter up again. When it is gone, the target has the first one, and the answer is false.
  bool Resolve(MAudioPlugin& plugin);

  // The parameter's value for a modulation from -1 to 1.
  double Compute(double modulation, const MParameterTarget& first);

  // While the user teaches the owner, the target takes over the range through which its parameter is moved.
  void StartLearning(bool afresh);
  void RecordLearnValue(double parameterValue);
  // Answers whether the target stays. One that was touched is ticked; the others keep the tick they had.
  bool EndLearning();

  void Store(const MXMLExchange& exchange, MModulationOwner& owner);

 private:
  MEnvelopeComputer m_shapeComputer;
  bool SmartLearnKeepTest() const;

  double m_learnMin = -1;  // below 0 nothing has been learned
  double m_learnMax = -1;
  bool m_learnsAfresh = false;
};

class MLFOParameter : public MParameterTarget {};

// A multiparameter in the mode "Banks" takes its targets to values that are kept for each of them.
class MMultiParameterParameter : public MParameterTarget {
 public:
  static constexpr int32_t kLargestBankCount = 32;

  MMultiParameterParameter() { bankValues.fill(0.5f); }
  void CopyFrom(const MMultiParameterParameter& other);
  void StoreBanks(const MXMLExchange& exchange, int32_t bankCount);

  // One more than there can be, so that the last has a next one.
  std::array<float, kLargestBankCount + 1> bankValues;
  bool interpolate = true;  // between the banks; else the nearest counts
};
