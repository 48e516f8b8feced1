// One parameter of an effect, or one setting of a modulator: what it is called, what values it takes, and its value.
//
// The owner reads the value directly; the host reaches it through the automation adapter that is made for the record.
#pragma once

#include <cstdint>
#include <memory>

#include "core/MObject.h"
#include "core/containers/MStringList.h"
#include "core/text/MString.h"

class AutomationAdapter;
struct MPluginParameter;

// With an empty input it answers the text of the record's value; any other input it parses into the value.
using MPluginParameterText = MString (*)(MPluginParameter& parameter, const MString& input);

struct MPluginParameter {
  enum Kind : int32_t { None = 0, Continuous = 1, Integer = 2, List = 3, Switch = 4, Group = 5, Text = 7 };

  // How a continuous value is spread over 0..1, for the host and when it is drawn at random.
  enum Curve : int32_t { Linear = 0, Squared = 1, FourthPower = 2 };

  // --- What it is
  Kind kind = None;
  bool isAutomated = true;      // gets an automation adapter
  bool isInterpolated = false;  // moves smoothly within a block
  bool needsActualise = false;  // a change makes the effect compute its processing state again
  bool isRandomizable = true;
  bool isRoundedAtRandom = false;
  bool isGain = false;     // what gain correction acts on
  bool endsGroup = false;  // begins parameters that belong to no group

  MString name;        // shown
  MString identifier;  // stored
  MString helpText;
  MString section;  // the first and second part of the parameter's path, between its group and its name
  MString subsection;
  MString valueFormat;  // such as "{+0.2} dB"
  MPluginParameterText valueText = nullptr;
  int32_t tag = 0;  // orders the adapters in the numbering of older versions

  // --- Its values, by kind
  struct {
    double minimum = 0.0, maximum = 1.0, defaultValue = 0.0;
    double value = 0.0;
    double interpolated = 0.0;  // what the effect uses while the value moves
    double previous = 0.0;
    Curve curve = Linear;
  } continuous;
  struct {
    int32_t minimum = 0, maximum = 0, defaultValue = 0;
    int32_t value = 0;
    int32_t interpolated = 0;
  } integer;
  struct {
    const char* const* names = nullptr;
    int32_t count = 0;
    int32_t defaultValue = 0;
    int32_t value = 0;
    bool foundByName = false;  // by the last load
  } list;
  struct {
    bool defaultValue = false;
    bool value = false;
  } toggle;
  struct {
    bool* enabled = nullptr;  // belongs to the effect; may be null
    bool defaultValue = false;
  } group;
  MString text;

  bool isInterpolating = false;
  MObject* attached = nullptr;           // told when the parameter changed, for example a preset selector
  AutomationAdapter* adapter = nullptr;  // made for this record

  // --- Definitions. They set the texts, the range and the default, and give the parameter its default value.
  void DefineContinuous(const MString& name, const MString& identifier, const MString& helpText, double minimum,
                        double maximum, double defaultValue, const MString& valueFormat,
                        MPluginParameterText valueText = nullptr);
  void DefineInteger(const MString& name, const MString& identifier, const MString& helpText, int32_t minimum,
                     int32_t maximum, int32_t defaultValue, const MString& valueFormat,
                     MPluginParameterText valueText = nullptr);
  void DefineList(const MString& name, const MString& identifier, const MString& helpText, const char* const* names,
                  int32_t count, int32_t defaultValue, MPluginParameterText valueText = nullptr);
  void DefineSwitch(const MString& name, const MString& identifier, const MString& helpText, bool defaultValue);
  void DefineGroup(const MString& name, const MString& identifier, const MString& helpText, bool* enabled);

  // What the effect is to hear: the moving value while it is interpolated.
  double GetProcessedValue() const { return isInterpolating ? continuous.interpolated : continuous.value; }

  void Clamp();
  // Draws a value; with `amount` below 1 near the present one. Nothing unless it is randomizable or forced.
  void Randomize(double amount, bool force);
};
