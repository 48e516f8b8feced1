// The product: an equalizer of seven bands that follow the level of the sound, between an input and an output gain,
// with soft saturation, a spectrum analyser and the automatic equalization. Hosts reach it through MPlugin.
//
// Whoever changes settings of its parts holds the lock, and then calls Actualise.
#pragma once

#include "dsp/bandfit/PirrovantCore.h"
#include "dsp/dynamics/MSoftSaturation.h"
#include "plugin/effect/MAudioEffectPlugin.h"
#include "product/MBandAutomationAdapter.h"

class OmbrellAudioEffectPlugin : public MAudioEffectPlugin {
 public:
  OmbrellAudioEffectPlugin();

  int32_t InitProcessing(int32_t channels, double sampleRate) override;
  void InitAnalysis() override { autoEqualizer.SetSampleRate(m_sampleRate); }
  void Process(const MHostTimeRecord*, float** inputs, float** outputs, int32_t count) override;
  // So many samples of silence, for the analyser: the host has stopped processing.
  void Command104(int32_t count) override;
  int32_t GetTailSize() override;
  void ForgetAudio() override;

  void ParameterChanged(int32_t index) override;
  void Actualise() override;
  void StoreSettings(const MXMLExchange& exchange) override;
  void Randomize(double amount) override;

  // Hosts store these numbers.
  enum Parameter : int32_t {
    DryWet,
    InputGain,
    OutputGain,
    SoftSaturation,
    Smoothness,
    HighPass,
    LowPass,
    kParameterCount
  };
  std::array<MPluginParameter, kParameterCount> parameters;

  // Tells the host what it didn't set itself.
  class OmbrellPlugin final : public OmbrellProcessor {
   public:
    explicit OmbrellPlugin(OmbrellAudioEffectPlugin& effect) : m_effect(effect) {}
    void UpdateFilters() override;
    void NotifyPassFilterChange(bool lowPass) override { NotifyParameterChange(lowPass ? LowPass : HighPass); }
    // The user moved a parameter in the editor.
    void NotifyParameterChange(int32_t index);

   private:
    OmbrellAudioEffectPlugin& m_effect;
  };
  OmbrellPlugin equalizer{*this};
  MBandAutomationAdapter<OmbrellProcessor> bandParameters{equalizer};
  PirrovantCore autoEqualizer{equalizer};

  // How the editor was left.
  MShared<bool> isBandsPanelCollapsed = false;
  MShared<bool> isAutoEqPanelCollapsed = true;

 private:
  void DefineMainParameters();
  void InitAnalyzerSettings();

  using Channels = std::array<float*, OmbrellProcessor::kMaxChannels>;
  void ProcessPart(const Channels& inputs, const Channels& sideChains, const Channels& outputs, int32_t count)
      REQUIRES(lockPointer);
  void ProcessOutput(const Channels& outputs, int32_t count) REQUIRES(lockPointer);
  void Saturate(const Channels& outputs, int32_t count, double mix, double step) REQUIRES(lockPointer);

  // Gains and filters that are set together may make up for each other. So the former sound goes on with all that was,
  // while the new one begins, and then goes over to it.
  bool AreGainsChanging() const;
  void ChangeAll() REQUIRES(lockPointer);
  void ProcessBoth(const Channels& inputs, const Channels& sideChains, const Channels& outputs, int32_t count)
      REQUIRES(lockPointer);

  void OnEqualized(MOnNotifyParams*);  // by the automatic equalization

  MPluginSpecialParameter m_bands;
  MSoftSaturation m_saturation GUARDED_BY(lockPointer);
  int32_t m_channels GUARDED_BY(lockPointer) = 0;
  MShared<double> m_sampleRate = 0;
  bool m_isWaiting GUARDED_BY(lockPointer) = false;  // for another change to end
  bool m_isChangingAll GUARDED_BY(lockPointer) = false;
  struct {
    double inputFactor, outputFactor, saturation;
  } m_former GUARDED_BY(lockPointer) = {};
};
