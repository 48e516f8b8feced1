// Stands between the host's flat list of parameters and the things that have values: each adapter covers a run of
// consecutive parameters. The plug-in keeps them in a list, whose order fixes the numbers that hosts store.
//
// Values are set on the audio thread or on the user-interface thread; UpdateEditor runs on the latter only.
#pragma once

#include <atomic>
#include <functional>

#include "core/events/MEvent.h"
#include "plugin/automation/MAudioPluginAutomation.h"

class MAudioPlugin;

class AutomationAdapter : public MAudioPluginAutomation<MEventTarget> {
 public:
  // --- The parameters; indices are local. These answers serve until a subclass has better ones.
  int32_t GetParameterCount() override { return 0; }
  void Actualise() override {}
  void SetParameter(int32_t, double, bool) override {}
  void SetParameterIfChanged(int32_t index, double value, bool noNotify) override;
  double GetParameter(int32_t) override { return 0.0; }
  MString GetParameterName(int32_t) override { return {}; }
  MString GetParameterID(int32_t index) override { return GetParameterName(index); }
  MString GetParameterPath(int32_t) override { return pathText; }
  MString GetParameterValueName(int32_t) override { return {}; }
  MString GetParameterValueNameFrom01(int32_t, double) override { return {}; }
  double ParseParameterValueName(int32_t, const MString& text) override { return MString::ToDouble(text); }
  MString GetParameterUnitsName(int32_t) override { return {}; }
  bool IsParameterInterpolated(int32_t) override { return false; }
  void SetParameterInterpolating(int32_t, bool) override {}
  int32_t GetParameterType(int32_t) override { return 1; }
  double GetParameterDefaultValue(int32_t) override { return 0.5; }

  // Whether a parameter goes so far that what lies between must not be heard. Also asked of those that aren't
  // interpolated: the others jump with them.
  virtual bool IsJump(int32_t /*index*/, double /*from*/, double /*to*/) { return false; }

  // The effect's editor objects changed: look them up again.
  virtual void ConnectEditor() {}
  virtual void UpdateEditor() {
    if (onShow) onShow();
  }
  // Moves on whenever a value changed, so that the others need not be looked at; null when nothing counts the changes.
  virtual const std::atomic<uint32_t>* GetChangeCounter() const { return nullptr; }
  virtual bool IsRandomizable() { return true; }
  // 1 draws new values, less moves the present ones by at most the amount.
  virtual void Randomize(double amount);

  // --- For whoever owns the values. Called at once, on the thread that sets one:
  std::function<void()> onSet;
  // ... and later on the user-interface thread, if there is one.
  std::function<void()> onShow;
  // What setting one does beside, such as moving others. With false that is as good as done: the value was loaded, or
  // given back. The plug-in calls it.
  std::function<void(bool isCommand)> onCommand;

  // For editors, which write values themselves, under the lock that they hold for it: the user has set this one, also
  // where a modulator or the host has just moved it to the same. The host hears of it soon.
  virtual void KeepEdit(int32_t index);

  // --- To the host. Nothing happens while the adapter belongs to no plug-in.
  void SendAutomation(int32_t index);
  void SendAutomationValue(int32_t index, double value);
  // Sends a nudged value first, for hosts that ignore repeated values.
  void SendAutomationValueWithChange(int32_t index, double value);
  int32_t SendAllAutomation();

  int32_t parameterCount = 1;
  int32_t firstIndex = 0;  // in the plug-in's numbering; given by RebuildParameterIndex
  bool deleteOnRemoval = true;
  bool isTemporary = false;   // goes with the effect's changing parameters, and is hidden from the host
  bool isModulation = false;  // belongs to what moves the others: random settings of the plug-in leave it alone
  MAudioPlugin* owner = nullptr;
  MString idPrefix;
  MString pathText;
  int32_t orderKey = 0;                        // sorts the adapters when the numbering of older versions is wanted
  std::atomic<bool> needsEditorUpdate{false};  // set by MAudioPlugin::NeedUpdateEditor

 protected:
  // Editors may offer more than hosts, who then read the limit. Whether they merely write that back: it must not cut
  // off what the user has set.
  static bool IsWrittenBack(double present, double value) {
    return (present > 1 && value >= 1) || (present < 0 && value <= 0);
  }
  // Subclasses call it when a value was set; with `noNotify`, the caller brings the editor up to date itself.
  void Notify(bool noNotify);
};
