// One cycle of a wave that modulators repeat. It is made from what the user draws, chooses and loads, whenever that
// changes; reading it costs an interpolation:
//
//   generator.settings.shape = 5.3;
//   generator.UpdateWaveform();
//   value = generator.GetValue(phase);
//
// Whoever changes the settings while the audio thread may update the wave holds `lockRef`. The audio thread's updates
// allocate nothing. An object takes 200 KB: keep it off the stack.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "core/threading/MLock.h"
#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/curves/MSignalGeneratorSettings.h"
#include "dsp/filters/MGaussianKernel.h"
#include "dsp/spectrum/MRealFFT.h"
#include "io/audio/MSampleData.h"
#include "presets/MPresetManager.h"

class MSeededRandom;
class MXMLItem;

class MSignalGenerator {
 public:
  MSignalGenerator();
  MSignalGenerator(const MSignalGenerator&) = delete;
  MSignalGenerator& operator=(const MSignalGenerator&) = delete;

  MSignalGeneratorSettings settings;
  std::atomic<uint32_t> changeCount = 0;  // moves on with every update that is made or requested
  MPresetManagerT<MSignalGenerator> presets{*this, "MSignalGenerator"};

  // The lock around every update: its own, or one that the owner lends.
  MSynchronizer* lockRef = &m_lock;

  // Counts the loads of the whole state that it belongs to, if any.
  const std::atomic<uint32_t>* stateLoads = nullptr;

  // The plain wave of the current shape. Drawings, steps and samples stay, but are switched off.
  void Reset();
  // Everything but the lock and the presets; the lock in use is shared.
  void CopyFrom(const MSignalGenerator& other);

  bool SaveSettings(MXMLItem* item);
  // Ends with UpdateWaveform. Throws when a block of samples is damaged; what was read by then stays.
  void LoadSettings(MXMLItem* item);
  void StorePreset(MXMLItem& preset);
  bool LoadPreset(MXMLItem& preset);

  // --- The wave

  void UpdateWaveform();
  // The same beside the old wave, so that nobody waits. One thread at a time.
  void UpdateWaveformAside() EXCLUDES(lockRef);
  // The phase counts cycles. Takes no lock.
  float GetValue(double phase) const;
  // A cycle, and its first sample once more.
  const float* GetTable() const { return m_table; }

  // For settings that a host changes: the audio thread updates the wave before it reads the next block.
  void RequestUpdate(bool regenerateHarmonics) {
    ++changeCount;
    if (regenerateHarmonics) m_pendingRegenerate = true;
    m_pendingUpdate = true;
  }
  // Answers whether there was a request.
  bool ApplyPendingUpdate();
  // Only the harmonics, for who reads or sets them before that.
  void ApplyPendingHarmonics() {
    if (m_pendingRegenerate) GenerateHarmonics();
  }

  // --- Samples and harmonics

  // Takes the first channel as a source of the wave. Throws for an empty sample. UpdateWaveform follows.
  void SetCustomSample(const MSampleData& sample);
  // Turns a cycle into harmonics, and switches to them.
  void SetHarmonicsFromWaveform(const float* cycle);

  // Makes the harmonics from the loaded sample, from random numbers, or from both. UpdateWaveform follows.
  void GenerateHarmonics();
  // These two do so, too, after they have looked for the sample's pitch. That takes long, so call them without the
  // lock. A sample that isn't used, or has no pitch there, leaves the harmonics as they are.
  void SetSample(const MString& path, std::shared_ptr<const MSampleData> sample, bool isUsed = true);
  void MoveInSample(double position);
  // Changes the settings of GenerateHarmonics: a little for an amount below 1, else altogether.
  void RandomizeHarmonicsSettings(double amount);

  const MSampleData& GetLoadedSample() const { return *m_loadedSample; }
  // Taken under the lock, it can be read without: a loaded sample is replaced, never changed.
  std::shared_ptr<const MSampleData> ShareLoadedSample() const { return m_loadedSample; }
  const MSampleData& GetAnalysedPeriod() const { return m_analysedPeriod; }
  const MString& GetAnalysisLog() const { return m_analysisLog; }

 private:
  void BlendSources();
  void ApplyOperations();
  void MoveMiddle();
  void AddHarmonics();
  template <class Position>
  void Remap(Position position);
  void BuildFromHarmonics();
  void ForgetSample();
  struct Period {
    std::vector<float> cycle;  // empty when none was found
    MString log;
  };
  static Period FindPeriod(const MSampleData& sample, double relativePosition);
  void AnalyseSample(double position);
  void TakePeriod(const Period& period, double position);
  void SynthesizeHarmonics(MSeededRandom& random, double share);
  void PostProcessHarmonics(MSeededRandom& random);

  MLock m_lock;
  std::atomic<bool> m_pendingUpdate = false;
  std::atomic<bool> m_pendingRegenerate = false;

  float m_table[kCycleLength + 1] = {};
  float m_work[kCycleLength] = {};  // the wave while it is made
  float m_scratch[kCycleLength] = {};
  float m_scratch2[kCycleLength] = {};
  MEnvelopeComputer m_envelope;
  MEnvelopeComputer m_transform;
  MEnvelopeComputer m_amplitudeTransform;
  MGaussianKernel m_smoothingFilter;
  MRealFFT m_fft;  // of a cycle

  std::shared_ptr<const MSampleData> m_loadedSample = std::make_shared<MSampleData>();
  std::unique_ptr<MSignalGenerator> m_aside;  // makes the next wave
  MSampleData m_analysedPeriod;
  MString m_analysisLog;
  double m_analysedPosition = -1;  // where it was looked for in the sample; below 0 before that
  bool m_hasAnalysedPeriod = false;
};
