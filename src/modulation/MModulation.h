// The modulators and multiparameters of a plug-in, and what concerns all of them. The effect adapter owns one.
#pragma once

#include "core/threading/MShared.h"
#include "modulation/modulators/MLFO.h"
#include "modulation/multiparameters/MMultiParameter.h"

class MModulation {
 public:
  static constexpr int32_t kCount = 4;

  explicit MModulation(MModulationOwner& owner);

  std::array<MLFO, kCount> modulators;
  std::array<MMultiParameter, kCount> multiParameters;
  MShared<bool> modulatorsEnabled = true;  // all of them; users switch it with EnableModulators

  // --- Audio thread, under the plug-in's processing lock

  void InitProcessing(double sampleRate);
  // Whether any of them moves: blocks are then processed in short parts.
  bool IsRunning() const;
  // Once a block of the host's.
  void PrepareBlock();
  // Each part of it. Channels as MAudioPlugin groups them; `channelCount` of a group are heard.
  void Process(const MHostTimeRecord& time, const float* const* channels, int32_t n, int32_t channelCount);

  // --- Any thread

  // The plug-in sends a parameter's value to its host: those that are being taught learn it.
  void RecordAutomation(int32_t parameter, double value);
  // The plug-in has other parameters now: looks up those of all targets.
  void ValidateTargets();

  // --- The user's commands

  void EnableModulators(bool on);
  // Random settings for each modulator, mixed from their library. It reads the file.
  using Mixes = std::array<MPresetMix, kCount>;
  Mixes MixModulatorPresets() const EXCLUDES(m_owner.plugin.editorLock, m_owner.plugin.processingLock);
  void RandomizeModulators(Mixes mixes);  // up to three, and switches the others off
  void RandomizeModulators() { RandomizeModulators(MixModulatorPresets()); }
  void RandomizeEnabledModulators();  // only those
  // Those in between make room.
  void MoveMultiParameter(int32_t from, int32_t to);
  void AttachMIDIController(int32_t multiParameter);

  // --- Storage. What is missing is reset.

  void StoreModulatorsPreset(const MXMLExchange& exchange);
  MPresetManagerT<MModulation> presets{*this, "Quorrels"};
  void StorePreset(MXMLItem& preset) { StoreModulatorsPreset({true, &preset}); }
  bool LoadPreset(MXMLItem& preset);
  // For the plug-in's state: an item for all, in which those are left out that are as in a new instance.
  void StoreLFO(const MXMLExchange& exchange);
  void StoreMultiParameters(const MXMLExchange& exchange);
  // Before a state is loaded, and behind it: what modulators had moved when it was saved is still what it was set to.
  void ReleaseTargets();
  void KeepLoadedTargetsMoved();

 private:
  void RampMultiParameters(int32_t n);
  void NotifyRandomized();

  MModulationOwner& m_owner;
  MPhaseSyncTable m_phases;
};
