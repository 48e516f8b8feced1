// What a module for tests holds: a plug-in that passes audio unchanged while its parameters have their defaults, and
// that tells what its host said. It answers MIDI with notes; the last parameter's text is the host's time, and its
// value tells whether there is a module object.
#include "core/containers/MArrayQueue.h"
#include "core/text/MFormat.h"
#include "io/xml/MXMLExchange.h"
#include "plugin/entry/product.h"
#include "plugin/module/library.h"
#include "values/MValueList.h"
#include "values/UnitValues.h"

namespace {

constexpr int32_t kNumber = 1;
constexpr int32_t kSwitch = 4;
constexpr const char* kShapes[] = {"Soft", "Hard", "Sharp"};
constexpr const char* kOffOn[] = {"Off", "On"};

// A parameter that is one value.
template <class Value>
class ValueAdapter : public AutomationAdapter {
 public:
  template <class... Arguments>
  explicit ValueAdapter(const char* name, int32_t type, Arguments... arguments)
      : value(arguments...), m_reader(arguments...), m_name(name), m_type(type), m_default(value.Get01()) {
    deleteOnRemoval = false;
  }

  void SetParameter(int32_t, double position, bool) override {
    value.Set01(position);
    if (onChange) onChange();
  }
  double GetParameter(int32_t) override { return value.Get01(); }
  MString GetParameterName(int32_t) override { return m_name; }
  MString GetParameterValueName(int32_t) override { return value.GetText(); }
  MString GetParameterValueNameFrom01(int32_t, double position) override { return value.GetContentFrom01(position); }
  double ParseParameterValueName(int32_t, const MString& text) override {
    m_reader.ParseText(text);
    return m_reader.Get01();
  }
  int32_t GetParameterType(int32_t) override { return m_type; }
  double GetParameterDefaultValue(int32_t) override { return m_default; }

  Value value;
  std::function<void()> onChange;

 private:
  Value m_reader;
  const char* m_name;
  int32_t m_type;
  double m_default;
};

class TimeAdapter : public AutomationAdapter {
 public:
  explicit TimeAdapter(const MAudioPlugin& plugin) : m_plugin(plugin) { deleteOnRemoval = false; }
  double GetParameter(int32_t) override { return g_Module ? 1 : 0; }
  MString GetParameterName(int32_t) override { return "Time"; }
  MString GetParameterValueName(int32_t) override { return GetParameterValueNameFrom01(0, 0); }
  MString GetParameterValueNameFrom01(int32_t, double) override {
    const MAudioPlugin& p = m_plugin;
    const auto text = [](double value) { return MString::FromDouble(value, 10); };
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
    m_delay.onChange = [this] { FitDelay(); };
    m_hidden.isTemporary = true;
    for (AutomationAdapter* adapter :
         std::initializer_list<AutomationAdapter*>{&m_gain, &m_delay, &m_shape, &m_invert, &m_time, &m_hidden}) {
      adapter->owner = this;
      AddAutomationAdapter(adapter);
    }
    RebuildParameterIndex();
  }
  ~EchoPlugin() override { ClearAutomationAdapters(); }

  void Store(MXMLExchange& exchange) override {
    const auto store = [&](const char* name, MValue& value) {
      MString text = value.ToString();
      exchange.ExchangeValue(name, text);
      value.FromString(text);
    };
    store("gain", m_gain.value);
    store("delay", m_delay.value);
    store("shape", m_shape.value);
    store("invert", m_invert.value);
    if (!exchange.storing) FitDelay();
    MAudioPlugin::Store(exchange);
  }

  void ProcessNote(const MNoteEvent& event) override {
    GenerateNote(event.offset, event.channel, event.note, event.velocity, event.isOn);
  }
  // The volume also moves the gain, and the host hears of it.
  bool ProcessMIDIController(int32_t offset, double, int32_t channel, int32_t controller, double value) override {
    GenerateNote(offset, channel, controller, value, true);
    if (controller == 7) {
      m_gain.SetParameter(0, value, false);
      m_gain.SendAutomation(0);
    }
    return true;
  }
  void ProcessPitchBend(int32_t offset, double, int32_t channel, double value) override {
    GenerateNote(offset, channel, 0, (value + 1) / 2, true);
  }

 protected:
  void Process(float** inputs, float** outputs, int32_t count) override {
    const double gain = std::pow(10, m_gain.value.Get() / 20) * (m_invert.value.Get() ? -1 : 1);
    for (int32_t channel = 0; channel < GetProcessedOutputChannels(); ++channel) {
      m_delays[channel].Write(inputs[channel], count);
      m_delays[channel].Read(outputs[channel], count);
      for (int32_t i = 0; i < count; ++i) outputs[channel][i] *= static_cast<float>(gain);
    }
  }
  int32_t GetProcessingLatency() override { return m_delay.value.Get(); }
  int32_t GetTailSize() override { return 1000; }

 private:
  void FitDelay() {
    MLockGuard guard(&processingLock);
    for (MArrayQueue<float>& delay : m_delays) delay.Refill(m_delay.value.Get());
    UpdateLatency();
  }

  ValueAdapter<MValueGain> m_gain{"Output gain", kNumber, 0.0, -24.0, 24.0};
  ValueAdapter<MValueNumber<int32_t>> m_delay{"Delay", kNumber, 0, 0, 1000};
  ValueAdapter<MValueList> m_shape{"Shape", kNumber, 0, kShapes, 3};
  ValueAdapter<MValueList> m_invert{"Invert", kSwitch, 0, kOffOn, 2};
  TimeAdapter m_time{*this};
  ValueAdapter<MValueGain> m_hidden{"Hidden", kNumber, 0.0, -24.0, 24.0};
  MArrayQueue<float> m_delays[kGroupStride];
};

}  // namespace

std::unique_ptr<MAudioPlugin> CreateProductPlugin() { return std::make_unique<EchoPlugin>(); }
