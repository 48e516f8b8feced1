// A knob that moves several parameters at once: each target goes through its own part of its range.
//
// It may also be a button: a switch takes the targets all the way and back over some time, a trigger there and back at
// once. Or the knob moves between banks, each of which keeps a value for every target.
//
// What changes the targets' parameters takes the plug-in's processing lock itself.
#pragma once

#include <optional>

#include "core/threading/MShared.h"
#include "modulation/targets/MParameterToEditContainer.h"
#include "values/Enumerations.h"

// How a multiparameter behaves.
enum class MMultiParameterMode : int32_t { Normal, Switch, Trigger, Banks };
MEMBER_NAMES(MMultiParameterMode, "Normal", "Switch", "Trigger", "Banks");

// What a multiparameter's value is shown as.
enum class MMultiParameterValueMode : int32_t { Percents, ByFirstParameter };
MEMBER_NAMES(MMultiParameterValueMode, "Percents", "By first parameter");

class MMultiParameter final : public MParameterToEditContainer<MMultiParameterParameter> {
 public:
  static constexpr int32_t kLargestBankCount = MMultiParameterParameter::kLargestBankCount;

  MMultiParameter(MModulationOwner& owner, int32_t index);

  // --- Settings

  MString name;
  MString group;
  MString info;
  MPluginParameter enabled;
  MPluginParameter value;
  MPluginParameter switchTime;  // in seconds, from one end to the other
  MShared<MMultiParameterMode> mode = MMultiParameterMode::Normal;
  MShared<MMultiParameterValueMode> valueMode = MMultiParameterValueMode::Percents;
  MShared<int32_t> bankCount = 4;  // 2 to 32

  void Reset();
  void Store(const MXMLExchange& exchange);

  // Takes the targets to where the value is. `notifyHost` sends the value to the host too.
  void Apply(bool notifyHost);

  // --- The button

  bool IsButton() const { return mode == MMultiParameterMode::Switch || mode == MMultiParameterMode::Trigger; }
  void Toggle();        // the user presses it
  void SettleButton();  // the value was loaded, and with it what that has set
  bool IsSwitchedOn() const;
  // Whether it is on its way, or the host has pressed it.
  bool IsRamping() const;
  // Moves on by n samples. Audio thread.
  void Ramp(int32_t n);
  void InitProcessing(double sampleRate) { m_sampleRate = sampleRate; }

  // --- The value as text

  MString GetValueText();
  MString FormatValue(double x);
  // Sets the value that was typed, and applies it.
  void ParseValueText(const MString& text);

  // --- Banks, numbered from 0

  void LoadBank(int32_t bank);                             // moves the value there
  void CaptureBank(int32_t bank);                          // keeps the present values of the parameters
  void CaptureBankValue(int32_t bank, int32_t parameter);  // that of one alone
  void RandomizeBank(int32_t bank);
  void MoveBank(int32_t from, int32_t to);
  void SortBanks(int32_t position, bool descending);  // by the values of this target
  void ReverseBanks();

 private:
  uint32_t GetMovers() override REQUIRES(m_owner.plugin.processingLock);
  void Press();
  bool IsPressedByHost() const { return (value.GetProcessedValue() >= 0.5) != IsSwitchedOn(); }
  double GetBankValue(const MMultiParameterParameter& target, double x) const;
  double MapFirstTarget(double x);
  std::optional<double> ParseValue(const MString& text);
  template <class Sort>
  void OrderBanks(Sort sort);
  std::optional<double> FindBankPosition(double firstTargetValue) const;

  double m_sampleRate = 0;
  double m_position GUARDED_BY(GetLock()) = 0;   // of the button, 0 to 1
  double m_direction GUARDED_BY(GetLock()) = 1;  // 1 or -1
  bool m_isSwitching GUARDED_BY(GetLock()) = false;
  bool m_isApplying GUARDED_BY(GetLock()) = false;
};
