// What MIDI controllers and notes do to the plug-in's parameters. The plug-in has a fixed number of these records;
// those that aren't enabled are free.
#pragma once

#include "modulation/targets/MParameterTarget.h"
#include "plugin/effect/MPluginParameter.h"
#include "values/Enumerations.h"

class MModulationOwner;
struct MXMLExchange;

// Beside the controllers of MIDI, numbered from 0 to 127.
enum MControllerNumber : int32_t {
  ControllerAftertouch = 128,
  ControllerPitchBend = 129,
  ControllerNoteVelocity = 130,    // of notes that begin or end
  ControllerNoteOnVelocity = 131,  // of notes that begin
};

// What MIDI notes do to a parameter.
enum class MNoteControllerMode : int32_t { Linear, Logarithmic, OnOff, OnOffAllOctaves, Switch, SwitchAllOctaves };
MEMBER_NAMES(MNoteControllerMode, "Linear", "Logarithmic", "On/Off", "On/Off (all octaves)", "Switch",
             "Switch (all octaves)");

// What both kinds have: the parameter, and the range through which it is moved.
struct MMIDIRecord {
  MMIDIRecord();

  MPluginParameter enabled;
  MPluginParameter value;  // where the range begins
  MPluginParameter maxValue;
  MString parameterName;  // the parameter's ID, which survives another version of the plug-in
  int32_t parameterIndex = 0;
  int32_t channel = 0;  // from 1; 0 stands for all

  bool Hears(int32_t eventChannel) const { return enabled.toggle.value && (channel == 0 || channel == eventChannel); }
  // Looks the parameter up again. While there is none, the record moves nothing.
  void Resolve(MModulationOwner& owner);
  void SetParameterName(const MString& id, MModulationOwner& owner);
};

struct MController : MMIDIRecord {
  MController();

  MPluginParameter range;
  MPluginParameter invert;
  MRangeMode rangeMode = MRangeMode::Interval;
  int32_t controller = 1;

  // Lets the controller move the parameter through its whole range.
  void Assign(const MString& id, MModulationOwner& owner);
  // The parameter's value for that of the controller, both from 0 to 1.
  double Map(double controllerValue) const;
  void Store(const MXMLExchange& exchange, MModulationOwner& owner);
};

struct MNoteController : MMIDIRecord {
  MNoteControllerMode mode = MNoteControllerMode::Logarithmic;
  int32_t note = 48;  // that the switching modes hear

  // Whether the parameter follows the pitch.
  bool IsPitch() const { return mode == MNoteControllerMode::Linear || mode == MNoteControllerMode::Logarithmic; }
  double MapPitch(double pitch) const;  // in semitones
  bool HearsNote(int32_t playedNote) const;
  void Store(const MXMLExchange& exchange, MModulationOwner& owner);
};
