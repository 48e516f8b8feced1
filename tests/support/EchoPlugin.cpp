// What a module for tests holds: a plug-in that passes audio unchanged while its parameters have their defaults, and
// that tells what its host said. It answers MIDI with notes; the last parameter's text is the host's time, and its
// value tells whether there is a module object.
#include <cmath>

#include "core/containers/MArrayQueue.h"
#include "core/text/MFormat.h"
#include "io/xml/MXMLExchange.h"
#include "plugin/automation/BuildEffectParameters.h"
#include "plugin/effect/MAudioEffectPlugin.h"
#include "plugin/entry/product.h"
#include "plugin/module/library.h"

namespace {

// Delays each channel, then scales it by gain and sign. With 0 dB, no delay and Invert off the
// factor is 1, so audio passes unchanged. Shape and Hidden do not affect the sound.
class EchoEffect : public MAudioEffectPlugin {
 public:
  EchoEffect() {
    static constexpr const char* kShapes[] = {"Soft", "Hard", "Sharp"};
    m_gain.DefineContinuous("Output gain", "Gain", "", -24, 24, 0, "{+0.2} dB");
    delay.DefineInteger("Delay", "Delay", "", 0, 1000, 0);
    m_shape.DefineList("Shape", "Shape", "", kShapes, 0);
    m_invert.DefineSwitch("Invert", "Invert", "", false);
    m_hidden.DefineSwitch("Hidden", "Hidden", "", true);
    // The order matters: the gain comes first because EchoPlugin sets parameter 0 when the MIDI
    // volume moves.
    for (MPluginParameter* parameter : {&m_gain, &delay, &m_shape, &m_invert}) {
      parameterBlock.parameters.Append(parameter);
    }
    parameterBlock.temporaryParameters.Append(&m_hidden);
    parameterBlock.inputGroups = parameterBlock.largestInputGroups = 2;
  }

  int32_t InitProcessing(int32_t channels, double) override { return m_channels = channels; }
  void Process(const MHostTimeRecord*, float** inputs, float** outputs, int32_t count) override {
    // Decibels to a factor: 20 dB gives 10, and -10 with Invert on.
    const double gain = std::pow(10, m_gain.GetProcessedValue() / 20) * (m_invert.toggle.value ? -1 : 1);
    for (int32_t channel = 0; channel < m_channels; ++channel) {
      // The queue holds the delay between blocks. With 100 samples queued and a block of 240,
      // there are 340 after the write and 100 again after the read. Since the input is stored
      // first, a channel's output may be the same buffer.
      m_delays[channel].Write(inputs[channel], count);
      m_delays[channel].Read(outputs[channel], count);
      for (int32_t i = 0; i < count; ++i) outputs[channel][i] *= static_cast<float>(gain);
    }
  }
  int32_t GetProcessingLatency() override { return delay.integer.value; }
  int32_t GetTailSize() override { return 1000; }
  void ParameterChanged(int32_t) override { Actualise(); }
  void Actualise() override {
    MLockGuard guard(lockPointer);
    // All queues are refilled together, so the first one's length stands for all. A change of
    // another parameter ends here and keeps the queued audio.
    if (m_delays[0].Count() == delay.integer.value) return;
    for (MArrayQueue<float>& queue : m_delays) queue.Refill(delay.integer.value);
    // Still under the lock, and only after the delay has really changed. The check is needed
    // because calling an empty std::function throws.
    if (onDelayed) onDelayed();
  }

  MPluginParameter delay;
  std::function<void()> onDelayed;

 private:
  MPluginParameter m_gain, m_shape, m_invert, m_hidden;
  int32_t m_channels = 0;
  // One queue for each channel, so m_channels may be at most 8.
  MArrayQueue<float> m_delays[8];
};

class TimeAdapter : public AutomationAdapter {
 public:
  explicit TimeAdapter(const MAudioPlugin& plugin) : m_plugin(plugin) {}
  double GetParameter(int32_t) override { return g_Module ? 1 : 0; }
  MString GetParameterName(int32_t) override { return "Time"; }
  MString GetParameterValueName(int32_t) override { return GetParameterValueNameFrom01(0, 0); }
  MString GetParameterValueNameFrom01(int32_t, double) override {
    const MAudioPlugin& p = m_plugin;
    const auto text = [](double value) { return MString::FromDouble(value, 10); };
    // The letters behind the numbers are flags in a fixed order: "cp" means a cycle is set and the
    // host is playing. A negative cycleEnd stands for no cycle.
    return Format("{0} {1}/{2} {3}|{4}", text(p.tempo), p.numerator, p.denominator, text(p.position),
                  text(p.barStart)) +
           (p.cycleEnd < 0 ? "" : "c") + (p.isPlaying ? "p" : "") + (p.positionJumped ? "j" : "");
  }

 private:
  const MAudioPlugin& m_plugin;
};

class EchoPlugin : public MAudioPlugin {
 public:
  EchoPlugin() {
    productName = "Tessivar";
    receivesMIDI = sendsMIDI = true;
    for (const char* pin : {"In L", "In R", "Sidechain L", "Sidechain R"}) inputPins.Append(pin);
    for (const char* pin : {"Out L", "Out R"}) outputPins.Append(pin);
    BuildEffectParameters(*this, m_effect);
    // Added after the effect's parameters, which makes the time the last one; the index is rebuilt
    // once both are in place.
    AddAutomationAdapter(std::make_unique<TimeAdapter>(*this));
    RebuildParameterIndex();
    m_effect.onDelayed = [this] { UpdateLatency(); };
  }
  // m_effect is destroyed before the base class, so adapters tied to it have to go here.
  ~EchoPlugin() override { ClearAutomationAdapters(); }

  void Store(MXMLExchange& exchange) override {
    exchange.storing ? m_effect.Store(*exchange.item) : m_effect.Load(*exchange.item);
    MAudioPlugin::Store(exchange);
  }
  void InitProcessing() override {
    MAudioPlugin::InitProcessing();
    // The channel count and rate are read only after the base class has initialised.
    m_effect.InitProcessing(GetProcessedOutputChannels(), processingRate);
  }

  void ProcessNote(const MNoteEvent& event) override {
    GenerateNote(event.offset, event.channel, event.note, event.velocity, event.isOn);
  }
  // The volume also moves the gain, and the host hears of it.
  bool ProcessMIDIController(int32_t offset, double, int32_t channel, int32_t controller, double value) override {
    // The controller number travels as the note and its value as the velocity, so one kind of
    // event reports everything.
    GenerateNote(offset, channel, controller, value, true);
    if (controller == 7) {
      SetParameter(0, value, false);
      SendAutomation(0, value);
    }
    return true;
  }
  void ProcessPitchBend(int32_t offset, double, int32_t channel, double value) override {
    // Maps -1 to 1 onto 0 to 1, so a centred wheel gives 0.5. It is sent as note 0, like
    // controller 0.
    GenerateNote(offset, channel, 0, (value + 1) / 2, true);
  }

 protected:
  void Process(float** inputs, float** outputs, int32_t count) override {
    // The effect ignores the time record, so null will do.
    m_effect.Process(nullptr, inputs, outputs, count);
  }
  int32_t GetProcessingLatency() override { return m_effect.GetProcessingLatency(); }
  int32_t GetTailSize() override { return m_effect.GetTailSize(); }

 private:
  EchoEffect m_effect;
};

}  // namespace

std::unique_ptr<MAudioPlugin> CreateProductPlugin() { return std::make_unique<EchoPlugin>(); }

intptr_t OmbrellAudioEffectPluginInterface(intptr_t effect, int32_t command, MPluginArguments* arguments) {
  return PluginEntry<EchoEffect>(effect, command, arguments);
}
