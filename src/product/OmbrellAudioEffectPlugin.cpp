/*
 * Runs sound through input gain, equalizer, soft saturation and output gain, in that order, and
 * feeds the analyser before and after. Process works under lockPointer and cuts a block wherever a
 * change of the equalizer ends. When gains and filters change together, or settings were loaded,
 * it waits for the running change to end, then ChangeAll freezes the former gains and ProcessBoth
 * renders the old and the new sound side by side and fades between them. Edits of the bands happen
 * under the same lock, followed by Actualise, which prepares the equalizer. The analyser has a
 * lock of its own.
 */
#include "product/OmbrellAudioEffectPlugin.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "dsp/equalizer/bandSettings.h"
#include "dsp/simd/vectors.h"
#include "io/xml/MXMLExchange.h"
#include "values/textcallbacks.h"

namespace {

constexpr int32_t kSideChain = 8;  // the place of its first channel among the inputs

// What is around the equalizer.
using enum OmbrellAudioEffectPlugin::Parameter;
// Process holds these four back, and ChangeAll moves them to their new values together. A ramped
// parameter that isn't listed would go on moving by itself during a common change.
constexpr OmbrellAudioEffectPlugin::Parameter kGains[] = {DryWet, InputGain, OutputGain, SoftSaturation};

}  // namespace

OmbrellAudioEffectPlugin::OmbrellAudioEffectPlugin() {
  DefineMainParameters();
  InitAnalyzerSettings();
  parameters[DryWet].look.SetColumns(0, 5, 5);
  parameters[DryWet].look.bold = parameters[Smoothness].look.bold = true;
  parameters[HighPass].look.hidden = parameters[LowPass].look.hidden = true;  // the graph has them
  parameterBlock.editorLayout.fills = true;
  // The block receives pointers into the array in the order of the enum.
  for (MPluginParameter& parameter : parameters) parameterBlock.parameters.Append(&parameter);
  m_bands.object = &bandParameters;
  m_bands.name = "Bands";
  parameterBlock.specials.Append(&m_bands);
  parameterBlock.inputGroups = parameterBlock.largestInputGroups = 2;

  // The equalizer reads both frequencies through these pointers. They stay valid because
  // parameters is declared before equalizer and so outlives it.
  equalizer.highPassFrequency = &parameters[HighPass].continuous.value;
  equalizer.lowPassFrequency = &parameters[LowPass].continuous.value;
  autoEqualizer.changeEvent.Connect(this, &OmbrellAudioEffectPlugin::OnEqualized);
  m_saturation.Setup(MSoftSaturation::Shape::Sine, 0);
  m_saturation.evenHarmonics = 0.5;
}

void OmbrellAudioEffectPlugin::DefineMainParameters() {
  constexpr double kMaxGain = 24;
  parameters[DryWet].DefineContinuous(
      "Dry/wet", "Depth",
      "<name>Dry/wet</name> defines ratio between dry and wet signals. 100% means fully processed, 0% means that no "
      "band is applied. Input gain, soft saturation and the high-pass and low-pass filters stay as they are. In normal "
      "mode only peak and shelf filters are affected correctly, other filters are left at 100% unless the ratio is set "
      "to 0%.",
      0, 1, 1, TextCallbackPercent);
  parameters[InputGain].DefineContinuous(
      "Input gain", "Gain",
      "<name>Input gain</name> defines input gain applied before the equalization. Therefore this affects all "
      "dynamics-based processes.",
      -kMaxGain, kMaxGain, 0, "{+0.2} dB");
  parameters[OutputGain].DefineContinuous(
      "Output gain", "GainOut",
      "<name>Output gain</name> defines output gain applied after the equalization. Note that the real output gain is "
      "affected by dry/wet parameter, as opposed to input gain, which is not, because it affects the resulting sound.",
      -kMaxGain, kMaxGain, 0, "{+0.2} dB");
  parameters[OutputGain].isGain = true;
  // Actualise hands the equalizer the dry/wet value but neither of these gains, which are applied
  // to the samples in ProcessPart and ProcessOutput.
  for (const Parameter gain : {InputGain, OutputGain})
    parameters[gain].needsActualise = parameters[gain].isRandomizable = false;
  parameters[SoftSaturation].DefineContinuous(
      "Soft saturation", "SoftSaturation",
      "<name>Soft saturation</name> defines amount of saturation simulating analog equalizers.", 0, 1, 0,
      TextCallbackPercent);
  // The defaults of the two filters lie at opposite ends of the range, where, by their help texts,
  // each is disabled.
  parameters[HighPass].DefineContinuous(
      "High-pass", "High-pass",
      "<name>High-pass</name> controls the high-pass filter frequency. Specify 20Hz to disable it.", MBandPoint::kMinX,
      MBandPoint::kMaxX, MBandPoint::kMinX, TextCallbackFrequencyLog);
  parameters[LowPass].DefineContinuous(
      "Low-pass", "Low-pass",
      "<name>Low-pass</name> controls the low-pass filter frequency. Specify 20kHz to disable it.", MBandPoint::kMinX,
      MBandPoint::kMaxX, MBandPoint::kMaxX, TextCallbackFrequencyLog);
}

void OmbrellAudioEffectPlugin::InitAnalyzerSettings() {
  parameters[Smoothness].DefineContinuous(
      "Smoothness", "smooth",
      "<name>Smoothness</name> makes the analyser smooth out the curve, so it contains less bumping. It approximates "
      "energy in each frequency and the resulting graph may be easier to understand. Also the smoothness affects the "
      "automatic equalization. Usually higher value provides more natural results, however you should verify using "
      "your ears.",
      0, 0.2, 0.05, TextCallbackPercent);
  // Read through the pointer by the automatic equalization, whereas the analyser has to be told by
  // ParameterChanged.
  autoEqualizer.smoothness = &parameters[Smoothness].continuous.value;
  const MLockGuard guard(autoEqualizer.analyser.lock);
  autoEqualizer.analyser.settings.enabled = false;
  autoEqualizer.analyser.settings.alpha = 0.5;
}

// --- Processing

int32_t OmbrellAudioEffectPlugin::InitProcessing(int32_t channels, double sampleRate) {
  MLockGuard guard(lockPointer);
  // An open editor reads these pointers in order to take the lock.
  if (equalizer.lock != lockPointer) equalizer.lock = lockPointer;
  // The channel arrays have kMaxChannels entries, so channels beyond that are left out of the
  // processing.
  m_channels = std::clamp(channels, 0, OmbrellProcessor::kMaxChannels);
  const bool areSame = m_channels == equalizer.ChannelCount() && processInfo->sides == equalizer.GetSides();
  // Called when the layout or the rate differs from the last time, so a restart with the same ones
  // skips it. The new rate must be kept after this comparison, not before.
  if (!areSame || sampleRate != m_sampleRate) equalizer.SetChannelCount(m_channels, processInfo->sides);
  m_sampleRate = sampleRate;
  return 0;
}

void OmbrellAudioEffectPlugin::Process(const MHostTimeRecord*, float** inputs, float** outputs, int32_t count) {
  MLockGuard guard(lockPointer);
  const bool isEditorOpen = processInfo->isEditorOpen;
  float** const sideChains = inputs + kSideChain;
  // Fed before the loop, because the input is overwritten by then if the host passes the same
  // buffers for input and output.
  autoEqualizer.FeedInput(inputs, count, m_channels, isEditorOpen);

  if (!equalizer.IsPlaying()) SettleParameters();  // what was set in silence has nothing to move from
  // Each pass covers samples that are treated alike. With 512 samples, a change with 200 left and
  // another one waiting, the first pass takes 200 with the gains held. If the common change then
  // lasts 256, the second pass takes these through ProcessBoth, and the last 56 go through
  // ProcessPart.
  for (int32_t done = 0, n; done < count; done += n) {
    n = count - done;
    // Hosts and scenes of automation also set gains and filters at once.
    if (!m_isWaiting && !m_isChangingAll) m_isWaiting = AreGainsChanging() && equalizer.IsBeginningFilters();
    if (m_isWaiting && equalizer.GetChangeLeft() == 0) ChangeAll();
    // Read again, since ChangeAll may just have begun a new change.
    const int32_t left = equalizer.GetChangeLeft();
    m_isChangingAll = m_isChangingAll && left > 0;
    // Ends the pass where the change ends. It can't come to zero samples: with nothing left, the
    // lines above have already ended both the waiting and the common change.
    if (m_isWaiting || m_isChangingAll) n = std::min(n, left);
    // What was loaded waits until the equalizer has ended another change.
    for (const Parameter gain : kGains) parameters[gain].isWaiting = m_isWaiting;
    Channels inputPart, sideChainPart, outputPart;
    for (int32_t i = 0; i < m_channels; ++i) {
      inputPart[i] = inputs[i] + done;
      // A side chain may be missing; its null must stay null instead of becoming an offset from
      // null.
      sideChainPart[i] = sideChains[i] ? sideChains[i] + done : nullptr;
      outputPart[i] = outputs[i] + done;
    }
    m_isChangingAll ? ProcessBoth(inputPart, sideChainPart, outputPart, n)
                    : ProcessPart(inputPart, sideChainPart, outputPart, n);
  }
  autoEqualizer.FeedAnalyzers(outputs, sideChains, count, m_channels, isEditorOpen);
}

// Compares where each ramp has got to with where it is to go, exactly and without a tolerance.
bool OmbrellAudioEffectPlugin::AreGainsChanging() const {
  return std::any_of(std::begin(kGains), std::end(kGains), [&](Parameter gain) {
    return parameters[gain].continuous.previous != parameters[gain].GetProcessedValue();
  });
}

void OmbrellAudioEffectPlugin::ChangeAll() {
  m_isWaiting = false;
  // In silence there is no former sound to fade from, so the gains are left alone and no common
  // change begins.
  if (!equalizer.IsPlaying()) return;
  const auto getFactor = [&](double decibels) { return std::pow(10, decibels / 20); };
  // Has to be taken before the loop below overwrites the previous values. Dry/wet scales the
  // output gain in decibels: 6 dB at 50% is 3 dB, a factor of about 1.41.
  m_former = {getFactor(parameters[InputGain].continuous.previous),
              getFactor(parameters[OutputGain].continuous.previous * parameters[DryWet].continuous.previous),
              parameters[SoftSaturation].continuous.previous};
  // With previous at the target there is nothing left to ramp: the new sound has its final gains
  // from the first sample, and the fade makes the transition.
  for (const Parameter gain : kGains) parameters[gain].continuous.previous = parameters[gain].GetProcessedValue();
  // The previous value is the new one by now, so this is new over former: from 0 dB to 6 dB it is
  // about 2.
  equalizer.ChangeAll(getFactor(parameters[InputGain].continuous.previous) / m_former.inputFactor);
  m_isChangingAll = true;
}

void OmbrellAudioEffectPlugin::ProcessPart(const Channels& inputs, const Channels& sideChains, const Channels& outputs,
                                           int32_t count) {
  // Moves the sound from the inputs to the outputs; what follows works in place there.
  ApplyGain(parameters[InputGain], inputs.data(), outputs.data(), m_channels, count);
  equalizer.ProcessBlock(outputs.data(), sideChains.data(), outputs.data(), count);
  ProcessOutput(outputs, count);
}

void OmbrellAudioEffectPlugin::ProcessOutput(const Channels& outputs, int32_t count) {
  // A ramp that starts at zero has to run as well, hence the first condition. The step is per
  // sample: a change of 0.5 over 100 samples gives 0.005.
  if (double mix, change; parameters[SoftSaturation].GetRamp(count, &mix, &change) || mix > 1e-20)
    Saturate(outputs, count, mix, change / count);
  ApplyGain(parameters[OutputGain], outputs.data(), outputs.data(), m_channels, count, &parameters[DryWet]);
}

void OmbrellAudioEffectPlugin::Saturate(const Channels& outputs, int32_t count, double mix, double step) {
  m_saturation.mix = static_cast<float>(mix);
  m_saturation.mixStep = static_cast<float>(step);
  for (int32_t i = 0; i < m_channels; ++i) m_saturation.ProcessMix(outputs[i], count);
}

void OmbrellAudioEffectPlugin::ProcessBoth(const Channels& inputs, const Channels& sideChains, const Channels& outputs,
                                           int32_t count) {
  // Room for one block per channel on the stack, so count must not exceed kBlock.
  float samples[OmbrellProcessor::kMaxChannels][OmbrellProcessor::kBlock];
  Channels formers;
  for (int32_t i = 0; i < m_channels; ++i) {
    formers[i] = samples[i];
    // Copied before ApplyGain writes the outputs, which may be the same buffers as the inputs.
    ScaleVector(formers[i], inputs[i], count, static_cast<float>(m_former.inputFactor));
  }
  // Fetched before the equalizer processes these samples but used after it, so the count values
  // behind the pointer must outlast that call.
  const float* const way = equalizer.GetWay();
  ApplyGain(parameters[InputGain], inputs.data(), outputs.data(), m_channels, count);
  equalizer.ProcessBoth(outputs.data(), sideChains.data(), outputs.data(), formers.data(), count);
  ProcessOutput(outputs, count);
  // The former sound gets the same stages in the same order as in ProcessOutput, but with frozen
  // values, hence a step of 0.
  if (m_former.saturation > 1e-20) Saturate(formers, count, m_former.saturation, 0);
  for (int32_t i = 0; i < m_channels; ++i) {
    ScaleVectorInPlace(formers[i], count, static_cast<float>(m_former.outputFactor));
    FadeVectorInPlace(outputs[i], formers[i], way, count);
  }
}

void OmbrellAudioEffectPlugin::ForgetAudio() { equalizer.Reset(); }

void OmbrellAudioEffectPlugin::Command104(int32_t count) {
  // Doesn't wait for a busy analyser; that stretch of silence is then dropped.
  if (const MTryLockGuard guard(autoEqualizer.analyser.lock); guard) autoEqualizer.analyser.FeedSilence(count);
}

int32_t OmbrellAudioEffectPlugin::GetTailSize() {
  // With three sections this is at least 4096 samples, and more if the equalizer rings longer.
  return std::max((equalizer.GetSectionCount() + 1) * 1024, equalizer.GetRinging());
}

void OmbrellAudioEffectPlugin::ParameterChanged(int32_t index) {
  // A negative index passes too and refreshes the smoothing; the other parameters don't concern
  // the analyser.
  if (index >= 0 && index != Smoothness) return;
  autoEqualizer.analyser.SetSmoothing(parameters[Smoothness].continuous.value);
}

void OmbrellAudioEffectPlugin::OnEqualized(MOnNotifyParams*) {
  // The automatic equalization doesn't say here which bands it moved, so each one is reported.
  for (int32_t i = 0; i < MDynamicBandPoint::kCount; ++i) bandParameters.OnBandChanged(i);
}

// Does nothing before InitProcessing has set a rate. Randomize calls this with lockPointer already
// held, so the lock must let its holder in again.
void OmbrellAudioEffectPlugin::Actualise() {
  MLockGuard guard(lockPointer);
  if (m_sampleRate > 0) equalizer.Prepare(m_sampleRate, parameters[DryWet].GetProcessedValue());
}

void OmbrellAudioEffectPlugin::OmbrellPlugin::UpdateFilters() {
  m_effect.CallHost(HostNotified);
  OmbrellProcessor::UpdateFilters();
}

void OmbrellAudioEffectPlugin::OmbrellPlugin::NotifyParameterChange(int32_t index) {
  m_effect.CallHost(HostValuesChanged, {index});
}

// --- Settings

void OmbrellAudioEffectPlugin::StoreSettings(const MXMLExchange& exchange) {
  const auto subItem = [&](const char* name) {
    return MXMLExchange{exchange.storing, exchange.item->GetOrAddSubItem(name)};
  };
  {
    const MLockGuard guard(lockPointer);
    // A list of other bands than these is worth nothing.
    const MXMLItem* bands = exchange.storing ? nullptr : exchange.item->FindSubItem("Graph");
    // Counted before the exchange and acted on after it, so that the reset replaces what was just
    // read. A state without a graph doesn't cause a reset.
    const bool areOthers = bands && bands->GetSubItems().Count() != MDynamicBandPoint::kCount;
    equalizer.ExchangeSettings(exchange);
    if (areOthers) equalizer.ResetBands();
    if (!exchange.storing) {
      bandParameters.RememberValues();
      // Sends the next block through ChangeAll even if no gain differs, so that loaded settings
      // fade in as a whole when sound is playing.
      m_isWaiting = true;
    }
  }
  // The analyser may be busy for long. Blocks don't wait for that.
  const MLockGuard guard(autoEqualizer.analyser.lock);
  // The parameter decides, so its value is copied into the analyser's settings before they are
  // written.
  if (exchange.storing) autoEqualizer.analyser.settings.smoothness = parameters[Smoothness].continuous.value;
  autoEqualizer.analyser.settings.Store(subItem("Analyzer"));
  autoEqualizer.Store(subItem("AutoEqualizer"));
  exchange.ExchangeValue("BandsPanelCollapsed", isBandsPanelCollapsed);
  exchange.ExchangeValue("AutoEqPanelCollapsed", isAutoEqPanelCollapsed);
}

void OmbrellAudioEffectPlugin::Randomize(double amount) {
  MLockGuard guard(lockPointer);
  MAudioEffectPlugin::Randomize(amount);
  for (OmbrellProcessor::BandPoint& band : equalizer.bands) {
    const auto move = [&](MShared<double>& value, double most) {
      // The result is dereferenced at once, so each value moved below needs a row in the band
      // settings.
      const MBandSetting& row = *FindBandSetting(band, value);
      // The random part lies between -1 and 1. At an amount of 0.5, x moves by at most 1.5 either
      // way and is then held within its row's range.
      value = std::clamp(value + most * amount * (2 * MRandom::NextFraction() - 1), row.low, row.high);
    };
    move(band.x, 3);
    move(band.y, MBandPoint::kMaxGain);
    move(band.width, 1);
    // Small amounts keep the type of each band and whether it is on.
    if (amount < 0.5) continue;
    // The remainder stays below the number of identifiers, so it is a valid type.
    band.type = static_cast<MBandType>(MRandom::Next() % IdentifiersOf(band.type).size());
    band.enabled = MRandom::Next() & 1;
  }
  bandParameters.RememberValues();  // who draws them tells the host
  Actualise();
}
