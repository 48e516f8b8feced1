// One parameter of an effect, or one setting of a modulator: what it is called, what values it takes, and its value.
//
//   gain.DefineContinuous("Input gain", "Gain", "...", -24, 24, 0, "{+0.2} dB");
//   gain.continuous.value
//
// The owner reads the value directly; the host reaches it through the adapter that is made for the record. A plug-in
// has hundreds of records, so texts that are the same everywhere are literals.
#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "core/text/MString.h"
#include "core/threading/MShared.h"
#include "plugin/effect/MParameterLook.h"

class AutomationAdapter;
class MPresetManagerBase;
class MXMLItem;

// With an empty input it answers the text of the value; any other input was typed and becomes the value. The functions
// of values/textcallbacks.h are of this kind. It never gets the parameter's own value, which the audio thread may use.
using MPluginParameterText = std::function<MString(double& value, const MString& input)>;

class MPluginParameter {
 public:
  enum Kind : int32_t { None = 0, Continuous = 1, Integer = 2, List = 3, Switch = 4, Group = 5, Button = 6, Text = 7 };

  // How a continuous value is spread over 0..1, for the host and when it is drawn at random.
  enum Curve : int32_t { Linear = 0, Squared = 1, FourthPower = 2 };

  MPluginParameter() = default;
  MPluginParameter(const MPluginParameter&) = delete;  // CopyValue is what can be copied
  MPluginParameter& operator=(const MPluginParameter&) = delete;

  // --- Definitions. They set the texts, the range and the default, and give the parameter its default value.
  void DefineContinuous(const MString& shownName, const MString& storedName, const char* help, double minimum,
                        double maximum, double defaultValue, const char* format = "");
  void DefineContinuous(const MString& shownName, const MString& storedName, const char* help, double minimum,
                        double maximum, double defaultValue, MPluginParameterText text);
  void DefineInteger(const MString& shownName, const MString& storedName, const char* help, int32_t minimum,
                     int32_t maximum, int32_t defaultValue, const char* format = "");
  void DefineList(const MString& shownName, const MString& storedName, const char* help,
                  std::span<const char* const> names, int32_t defaultValue);
  void DefineSwitch(const MString& shownName, const MString& storedName, const char* help, bool defaultValue);
  // Begins a group of parameters, which may have a switch: `enabled` belongs to the owner, and may be null.
  void DefineGroup(const MString& shownName, const MString& storedName, const char* help, MShared<bool>* enabled);
  // Has no value. The action gets the number of the parameter, on the window thread.
  void DefineButton(const MString& shownName, const char* help, std::function<void(int32_t index)> action);
  void Press(int32_t index) const;

  Kind kind = None;
  bool isAutomated = true;      // gets an adapter
  bool isInterpolated = false;  // moves smoothly within a block
  bool needsActualise = true;   // after a change the effect computes its processing state again
  bool isRandomizable = true;
  bool isRoundedAtRandom = false;
  bool isGain = false;     // in decibels; what gain correction changes
  bool endsGroup = false;  // what follows belongs to no group
  int32_t orderKey = 0;    // of its adapter

  MParameterLook look;

  MString name;        // shown
  MString identifier;  // stored
  MString section;     // a part of the parameter's path, in front of its group
  const char* helpText = "";
  const char* valueFormat = "";    // such as "{+0.2} dB"; when empty, the number alone
  MPluginParameterText valueText;  // comes before the format

  // --- The value, by kind
  struct ContinuousValue {
    double minimum, maximum;
    MShared<double> defaultValue;
    MShared<double> value;
    MShared<double> interpolated;  // in place of the value while that moves
    double previous;               // of the last block
    Curve curve;
  };
  struct IntegerValue {
    int32_t minimum, maximum, defaultValue;
    MShared<int32_t> value;
    MShared<int32_t> interpolated;
  };
  struct ListValue {
    const char* const* names;
    int32_t count, defaultValue;
    MShared<int32_t> value;
  };
  struct SwitchValue {
    bool defaultValue;
    MShared<bool> value;
  };
  struct GroupValue {
    MShared<bool>* enabled;
    bool defaultValue;
  };
  union {
    ContinuousValue continuous = {};
    IntegerValue integer;
    ListValue list;
    SwitchValue toggle;
    GroupValue group;
  };
  MString text;

  bool isInterpolating = false;
  bool isWaiting = false;  // it stays where it was in the last block

  // The value that the effect is to use now: the moving one while it moves.
  double GetProcessedValue() const { return isInterpolating ? continuous.interpolated : continuous.value; }
  // How a continuous value moves through a block of n samples; true when it does. The next block starts from its end.
  // What is short, such as the rest of a block behind an event, goes only a part of the way, and the next one goes on.
  bool GetRamp(int32_t n, double* start, double* change);

  void Clamp();
  // Draws a value; with an amount below 1 near the present one. Nothing unless it is randomizable or `forced`.
  void Randomize(double amount, bool forced = false);
  // From a parameter of the same kind.
  void CopyValue(const MPluginParameter& other);
  // Under an attribute of that name. A missing one gives the default.
  void Store(MXMLItem& item, const MString& attribute) const;
  void Load(MXMLItem& item, const MString& attribute);

  // --- For the host and for editors. Plain values of all kinds are doubles here: a list's is the index, a switch's 0
  // or 1.
  double GetValue() const;
  // Under the plug-in's processing lock. While the parameter is interpolating, this moves what is heard only.
  void SetValue(double value);
  void Edit(double value);  // the same for an editor: it is the user's
  void SetInterpolating(bool on);
  double ToNormalized(double value) const;
  double FromNormalized(double x) const;
  double GetNormalizedDefault() const;  // without the curve; hosts know it so
  MString FormatValue(double value) const;
  double ParseValue(const MString& typed) const;

  MPresetManagerBase* presets = nullptr;  // of a group
  AutomationAdapter* adapter = nullptr;   // made for this record

 private:
  // Where a value lies between two others; 0 when these are equal.
  double GetFraction(double value) const;
  MString FormatItem(int32_t index) const;
  int32_t FindItem(const MString& item) const;  // -1 when there is none
  void Define(Kind newKind, const MString& shownName, const MString& storedName, const char* help);

  // Of a ramp that is longer than the blocks.
  int32_t m_rampLeft = 0;  // samples
  double m_rampEnd = 0;
};
