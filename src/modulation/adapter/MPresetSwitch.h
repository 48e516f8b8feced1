// Goes to the previous or the next preset of the plug-in when the host automates one of two triggers, or when a MIDI
// controller does the same; and to another slot with a MIDI program. All ask on the audio thread; another one loads.
#pragma once

#include <functional>
#include <mutex>
#include <thread>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/globals/MUnloadHook.h"
#include "plugin/effect/MPlugin.h"

struct MXMLExchange;

class MPresetSwitch : public MEventTarget {
 public:
  MPresetSwitch();
  ~MPresetSwitch() override { SetStepper({}); }

  // What loads the previous preset for -1, and the next for 1. An empty one waits for a step that is under way.
  void SetStepper(std::function<void(int32_t step)> stepper);
  // What loads a slot. Set it before there are blocks.
  void SetSelector(std::function<void(int32_t slot)> selector) { m_selector = std::move(selector); }

  // Published to the host. Each fires when its value comes to lie in the last third.
  MPluginParameter previous;
  MPluginParameter next;

  // The MIDI controller: the first third of its way stands for the previous preset, the last for the next one.
  bool enabled = false;
  int32_t controller = 0;  // see MControllerNumber
  int32_t channel = 0;     // from 1; 0 stands for all
  void Store(const MXMLExchange& exchange);

  // When one of them was set, and when it was loaded.
  void CheckTriggers();
  void SettleTriggers();

  // --- Audio thread
  void ProcessController(int32_t eventChannel, int32_t number, double value);
  void RequestSlot(int32_t slot);

  // For a render: whether something of that isn't loaded yet, and what waits for it. Hold no lock that a load takes.
  bool IsLoading() const { return m_loader.joinable() && m_loaded != m_requests; }
  void Finish();

 private:
  static constexpr int32_t kNone = -1;

  void RequestStep(int32_t step);
  void Wake();
  void LoadNext();
  void Step(int32_t step);
  void OnPresetStep(MOnItemParams<int32_t>* params) { Step(params->item); }
  void LoadRequested();
  void StopLoader();

  std::function<void(int32_t)> m_stepper;
  double m_lastValue = 0.5;  // of the controller
  MEvent<MOnItemParams<int32_t>> m_stepEvent;

  // Loads what is asked for. Steps go to the thread of the preset windows while there is one.
  std::thread m_loader;
  std::function<void(int32_t)> m_selector;
  std::atomic<int32_t> m_steps = 0;  // still to go
  std::atomic<int32_t> m_slot = kNone;
  std::atomic<bool> m_isStepping = false;
  std::atomic<bool> m_isStopping = false;
  std::atomic<uint32_t> m_requests = 0;  // it waits for more
  std::atomic<uint32_t> m_loaded = 0;    // so many of them
  std::mutex m_stopping;                 // the process may exit while the host closes the plug-in
  MUnloadHook m_unloadHook{[this] { StopLoader(); }};
};
