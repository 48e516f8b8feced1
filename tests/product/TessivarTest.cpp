// The built module, as hosts see it through either interface.
#include <gmock/gmock.h>

#include <cstring>
#include <random>
#include <set>

#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLItem.h"
#include "plugin/hosts/Hosts.h"
#include "product/hostIndex.h"
#include "support/ByteStream.h"
#include "support/Sound.h"
#include "support/UserFolder.h"
#include "support/print.h"
#include "support/seed.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;

using Effect = OmbrellAudioEffectPlugin;
// Each band takes 11 numbers from 7 on, so band 4 begins at 7 + 3 * 11 = 40 and its gain is number
// 42.
constexpr int kBand4Gain = HostIndex(4, BandParameter::Gain);

MXMLItem Parse(const std::string& state) {
  MMemoryStream stream(state.data(), static_cast<int32_t>(state.size()));
  MXMLItem item;
  item.LoadFromCompressedOrPlainStream(stream);
  return item;
}

// Writing a parsed state out again brings it into one form, so two states can be compared as
// strings. The text also serves as a state for SetState().
std::string ToText(const MXMLItem& item) {
  ByteStream stream;
  item.SaveToStream(stream, false, "utf-8");
  return stream.bytes;
}

void SendProgram(Vst2Instance& host, int program) { host.SendMidi(0, 0xC0, program, 0); }
void SendProgram(Vst3Instance& host, int program) {
  // The event holds a pointer to these bytes and is read when the next block is processed, so they
  // have to outlive this call. A second program change before that block would overwrite the
  // number of the first.
  static uint8_t message[3] = {0xC0};
  message[1] = static_cast<uint8_t>(program);
  vst3::Event event = {};
  event.type = vst3::Data;
  event.data = {sizeof(message), 0, message};
  host.events.events.push_back(event);
}

// Members are built in this order and destroyed in reverse: the user folder is there before the
// module loads, and the instance is gone before its module is.
template <class Host>
class Tessivar : public testing::Test {
 protected:
  UserFolder m_folder;
  LoadedModule m_module;
  Host m_host{m_module};
};

TYPED_TEST_SUITE(Tessivar, Hosts, HostNames);

// Hosts store these numbers.
TYPED_TEST(Tessivar, NumbersItsParameters) {
  // The numbers follow from the sizes of the groups: 7 global ones, 7 bands of 11, 4 LFOs of 140
  // from 84, 4 multiparameters of 14 from 644, 32 controllers of 5 from 700, 32 note controllers
  // of 3 from 860, and the two triggers. A parameter added to one group moves the groups after it,
  // so the table has entries from each.
  const struct {
    int number;
    const char *name, *text;
  } parameters[] = {
      {0, "Dry/wet", "100.0%"},
      {1, "Input gain", "0.00 dB"},
      {2, "Output gain", "0.00 dB"},
      {3, "Soft saturation", "0.00%"},
      {4, "Smoothness", "5.0%"},
      {5, "High-pass", "20.0 Hz"},
      {6, "Low-pass", "20.0 kHz"},
      {7, "Equalizer band 1 - Enable 1", "Off"},
      {8, "Equalizer band 1 - Frequency 1", "47.4 Hz"},
      {40, "Equalizer band 4 - Enable 4", "On"},
      {83, "Equalizer band 7 - Threshold 7", "silence"},
      {84, "LFO 1 - Enabled", "Off"},
      {97, "LFO 1 - Frequency", "0.1000 Hz"},
      {98, "LFO 1 - Length", "1 / 4"},
      {101, "LFO 1 - Shape - Shape", "Sine"},
      {173, "LFO 1 - Side-chain", "Off"},
      {174, "LFO 1 - Automated value", "50.0%"},
      {175, "LFO 1 - Follower - LFO modulation", "0.00%"},
      {188, "LFO 1 - Envelope - LFO modulation", "0.00%"},
      {210, "LFO 1 - Pitch - LFO modulation", "0.00%"},
      {224, "LFO 2 - Enabled", "Off"},
      {644, "MultiParameter 1", "50.0%"},
      {645, "MultiParameter 1 - Value", "50.0%"},
      {648, "MultiParameter 1 - Switch time", "1.000000"},
      {657, "MultiParameter 1 - Parameter 4 Range", "100.0%"},
      {658, "MultiParameter 2", "50.0%"},
      {700, "MIDI controllers - Controller 1 Enabled", "Off"},
      {704, "MIDI controllers - Controller 1 Invert", "Off"},
      {860, "MIDI note controllers - Note controller 1 Enabled", "Off"},
      {956, "Preset trigger - previous", "0.000000"},
      {957, "Preset trigger - next", "0.000000"},
  };
  constexpr bool isVst2 = std::is_same_v<TypeParam, Vst2Instance>;
  for (const auto& [number, name, text] : parameters) {
    // A VST 2 name and its closing zero share kParameterText bytes. A longer name can't come back
    // whole there, so it is compared through VST 3 alone.
    if (!isVst2 || std::strlen(name) < vst2::kParameterText) {
      EXPECT_EQ(this->m_host.GetName(number), name);
    }
    EXPECT_EQ(this->m_host.GetText(number), text) << name;
  }
}

// Some hosts keep values by these names.
TEST(TessivarAsVst2, HasShortNamesOfWhichNoTwoAreAlike) {
  const UserFolder folder;
  LoadedModule module;
  Vst2Instance host(module);
  // What has to survive the shortening is the number that tells a parameter from its siblings,
  // such as the 32 in "Controller 32 MaxValue", which is number 700 + 31 * 5 + 2 = 857.
  const std::pair<int, const char*> expected[] = {
      {2, "Output gain"},
      {42, "Equalizer band 4 - Gain"},
      {13, "Band 1 - Semitones 1"},
      {136, "LFO 1 - Step Value 32"},
      {171, "LFO 1 - Shape Full skew"},
      {184, "LFO 1 Follow Level max"},
      {190, "LFO 1 Env Threshold off"},
      {656, "Multi 1 Par 4 MaxValue"},
      {857, "Controller 32 MaxValue"},
      {955, "MIDI note 32 MaxValue"},
  };
  for (const auto& [number, name] : expected) EXPECT_EQ(host.GetName(number), name);
  std::set<std::string> names;
  for (int i = 0; i < host.CountParameters(); ++i) {
    EXPECT_TRUE(names.insert(host.GetName(i)).second) << host.GetName(i);
    // Real names count up to 32, as in "LFO 1 - Step Value 32". Beyond that, a name that ends in
    // its own index, such as " 136" for parameter 136, only has the number to tell it apart.
    if (i > 32) {
      EXPECT_THAT(host.GetName(i), testing::Not(testing::EndsWith(" " + std::to_string(i)))) << "not abbreviated";
    }
  }
}

// Some are cut to the room that hosts have, and some stand for two values.
TEST(TessivarAsVst2, TakesBackEachTextThatItShows) {
  const UserFolder folder;
  LoadedModule module;
  Vst2Instance host(module);
  std::mt19937 random(GetSeed());
  for (int i = 0; i < host.CountParameters(); ++i) {
    host.Set(i, std::uniform_real_distribution()(random));
    // Reading the value back allows for parameters that round what they are given, such as
    // switches.
    const double value = host.Get(i);
    std::string text = host.GetText(i);
    EXPECT_TRUE(host.Call(vst2::TextToParameter, i, 0, text.data())) << host.GetName(i) << ": " << text;
    // There is no tolerance: a text like "5.0%" fits many values, yet giving it back has to leave
    // the parameter exactly where it was.
    EXPECT_EQ(host.Get(i), value) << host.GetName(i) << ": " << text;
  }
}

TEST(TessivarAsVst3, HasTheValuesOfANewPluginAsDefaults) {
  const UserFolder folder;
  LoadedModule module;
  // The second instance makes a state unlike that of a new plug-in, and the third loads it before
  // its defaults are read. Defaults that followed the loaded values would differ at kBand4Gain.
  Vst3Instance fresh(module), changed(module), asked(module);
  changed.Set(kBand4Gain, 0.25);
  changed.ProcessConstant(0.1f, 4096);
  asked.SetState(changed.GetState());
  for (int i = 0; i < fresh.CountParameters(); ++i)
    ASSERT_EQ(asked.GetInfo(i).defaultValue, fresh.Get(i)) << fresh.GetName(i);
}

TYPED_TEST(Tessivar, StatesMoveBetweenInstancesAndInterfaces) {
  auto& host = this->m_host;
  host.Set(Effect::OutputGain, 0.75);
  host.Set(kBand4Gain, 0.25);
  host.Set(host.Find("Controller 1 Enabled"), 1);
  EXPECT_THAT(host.ProcessConstant(0.1f, 4096), Each(testing::Gt(0.0f)));
  EXPECT_EQ(host.GetText(Effect::OutputGain), "+12.00 dB");
  const std::string state = host.GetState();

  const MXMLItem settings = Parse(state);
  EXPECT_EQ(settings.name, "settings");
  EXPECT_EQ(settings.GetAttributeDefault("Version", ""), "461312");
  EXPECT_EQ(settings.GetAttributeDefault("ChannelMode", ""), "Left + Right");
  EXPECT_EQ(settings.GetAttributeDefault("parameterGainOut", ""), "12");
  EXPECT_EQ(settings.GetAttributeDefault("MaxLFOBlockSize", "none"), "none");
  // The selected slot's values are the attributes of the settings item itself, so slot 0 has no
  // item of its own here.
  EXPECT_FALSE(settings.FindSubItem("Preset0"));
  EXPECT_TRUE(settings.FindSubItem("Preset7"));

  // Compares the states as text and then the values that the interface shows, as one could be
  // right without the other. The 1e-6 leaves room for numbers written as decimal text.
  const auto expectRestores = [&](Instance& other, const std::string& stored) {
    other.SetState(stored);
    EXPECT_EQ(ToText(Parse(other.GetState())), ToText(settings));
    for (int i = 0; i < host.CountParameters(); ++i) ASSERT_NEAR(other.Get(i), host.Get(i), 1e-6) << other.GetName(i);
  };
  // One instance gets the state as the host stores it, the other gets plain text. With both host
  // types, each interface thus reads states from either.
  Vst2Instance effect(this->m_module);
  expectRestores(effect, state);
  Vst3Instance component(this->m_module);
  expectRestores(component, ToText(settings));
}

TYPED_TEST(Tessivar, KeepsEverySetting) {
  auto& host = this->m_host;
  // What moves nothing isn't kept, so each modulator has targets.
  const std::string target = "<Parameter ParameterName=\"Smoothness\"/>";
  std::string state = "<settings>";
  for (const std::string kind : {"LFO", "MultiParameter"}) {
    state += "<" + kind + "s>";
    for (const char index : {'0', '1', '2', '3'})
      state += "<" + kind + index + ">" + target + target + target + target + "</" + kind + index + ">";
    state += "</" + kind + "s>";
  }
  host.SetState(state + "</settings>");
  // Without a seed the generator starts the same way each time, so a failure comes back on the
  // next run.
  std::minstd_rand random;
  for (int i = 0; i < host.CountParameters(); ++i) host.Set(i, std::uniform_real_distribution(0.0, 1.0)(random));
  host.ProcessConstant(0);
  state = host.GetState();

  TypeParam copy(this->m_module);
  copy.SetState(state);
  EXPECT_TRUE(ToText(Parse(copy.GetState())) == ToText(Parse(state)));
  // Numbers 0 to 83, those ahead of the modulators, are compared by value too.
  for (int i = 0, end = host.Find("LFO 1 - Enabled"); i < end; ++i)
    EXPECT_NEAR(copy.Get(i), host.Get(i), 1e-6) << host.GetName(i);
}

// A song of some seconds, which takes a moment.
TYPED_TEST(Tessivar, TakesTheAutomationOfARenderForNoEcho) {
  auto& host = this->m_host;
  // The settings item is slot 0 at +12 dB, which reads as 0.75, and Preset1 is slot 1 at 0 dB,
  // which reads as 0.5.
  host.SetState(R"(<settings PresetIndex="0" parameterGainOut="12"><Preset1 parameterGainOut="0"/></settings>)");
  host.isRendering = true;
  const auto play = [&] {
    for (int i = 0; i < 20; ++i) host.ProcessConstant(0.1f, 1024);
    return host.Get(Effect::OutputGain);
  };
  play();
  SendProgram(host, 1);
  EXPECT_NEAR(play(), 0.5, 1e-6);
  SendProgram(host, 0);
  EXPECT_NEAR(play(), 0.75, 1e-6);
  host.Set(Effect::OutputGain, 0.5);
  EXPECT_NEAR(play(), 0.5, 1e-6);
  // Neither the program changes nor the host's own value may be reported back, or a host that
  // records automation would write over the song.
  EXPECT_TRUE(host.automations.empty());
}

TYPED_TEST(Tessivar, Equalizes) {
  auto& host = this->m_host;
  const auto measure = [&](double frequency) {
    host.ProcessConstant(0);  // parameters move through the next long block else
    const std::vector<float> silence(9600), tone = Sine(frequency, 0.1, silence.size());
    // The tone goes in with a peak of 0.1, so an output peak of 0.2 gives 20 * log10(2) = 6.02 dB.
    return 20 * std::log10(Peak(host.Process({tone, tone, silence, silence})[0]) / 0.1);
  };
  for (const char* settings : {R"(upsampling="1")", R"(upsampling="4")"}) {
    SCOPED_TRACE(settings);
    // The second round relies on this to put the dry/wet mix back: the first one leaves it at 0,
    // which would hide the +6 dB.
    host.SetState("<settings " + std::string(settings) + "/>");
    EXPECT_NEAR(measure(1000), 0, 1e-3);
    host.Set(HostIndex(4, BandParameter::Enable), 1);
    const auto set = [&](int parameter, const char* text) { host.Set(parameter, host.Parse(parameter, text)); };
    set(HostIndex(4, BandParameter::Frequency), "1000 Hz");
    set(kBand4Gain, "+6 dB");
    set(Effect::HighPass, "100 Hz");
    EXPECT_NEAR(measure(1000), 6, 0.02);
    EXPECT_NEAR(measure(100), -2.9, 0.05);  // the band reaches down here
    host.Set(Effect::DryWet, 0);
    EXPECT_NEAR(measure(1000), 0, 0.01);
  }
}

TYPED_TEST(Tessivar, MidiMovesParameters) {
  auto& host = this->m_host;
  host.SetState(R"(<?xml version="1.0"?><settings ControllersEnabled="1"><Controllers>
<Controller0 Enabled="1" ParameterName="Output gain" MaxValue="1" FullRange="4"/></Controllers></settings>)");
  // The state names no controller number, so Controller0 has to listen to number 1 by default. The
  // message waits for the block below.
  host.SendController(1, 1);
  host.ProcessConstant(0);
  EXPECT_EQ(host.Get(Effect::OutputGain), 1);
}

TYPED_TEST(Tessivar, ModulatorsMoveTheSound) {
  auto& host = this->m_host;
  host.SetState(R"(<?xml version="1.0"?><settings><LFOs><LFO0 Enabled="1" Frequency="1">
<Parameter ParameterName="Output gain"/></LFO0></LFOs></settings>)");
  EXPECT_EQ(host.Get(host.Find("LFO 1 - Enabled")), 1);
  float low = 1, high = 0;
  // 100 blocks of 1024 samples are about two seconds at 48 kHz, so an LFO at 1 Hz goes through a
  // full cycle whatever phase it begins with.
  for (int i = 0; i < 100; ++i) {
    const float level = host.ProcessConstant(0.01f, 1024).back();
    low = std::min(low, level);
    high = std::max(high, level);
  }
  EXPECT_LT(low, 0.001f);
  EXPECT_GT(high, 0.1f);
}

TYPED_TEST(Tessivar, ForgetsWhatItPlayedWhenTheHostStartsAgain) {
  auto& host = this->m_host;
  for (const char* settings : {R"(upsampling="1")", R"(upsampling="2")", R"(upsampling="2" Bypass="1")",
                               R"(upsampling="4" hqupsampling="0")", R"(upsampling="2" ChannelMode="Left")"}) {
    host.SetState("<settings " + std::string(settings) + "/>");
    host.Set(kBand4Gain, 1);
    host.ProcessConstant(0.5f, 4096);
    // Without this check, a plug-in that gives no sound at all would pass the next one.
    EXPECT_GT(host.ProcessConstant(0.5f, 4096).back(), 0.4f) << settings;
    host.Restart();
    // The first samples count as well: sound left in the filters or waiting in a delay would come
    // out there.
    EXPECT_THAT(host.ProcessConstant(0, 4096), Each(FloatNear(0, 1e-6f))) << settings;
  }
}

// That note would keep the envelope from starting again.
TYPED_TEST(Tessivar, EndsNotesWhenTheHostStartsAgain) {
  auto& host = this->m_host;
  host.SetState(R"(<settings><LFOs><LFO0 Enabled="1" Mode="MIDI Envelope"><AudioEnvelope Threshold="MIDI" Project="0"/>
<Parameter ParameterName="Output gain" FullRange="4"/></LFO0></LFOs></settings>)");
  // 20 blocks let the envelope reach its level after the note message, and the last sample of one
  // more block is the result.
  const auto play = [&](bool isOn) {
    host.Send({0, 0, 60, 1, isOn});
    for (int i = 0; i < 20; ++i) host.ProcessConstant(0.1f, 1024);
    return host.ProcessConstant(0.1f).back();
  };
  const float silent = play(false);
  EXPECT_GT(play(true), silent * 2);
  // The note is still held here, as its note-off hasn't been sent.
  host.Restart();
  host.ProcessConstant(0.1f, 1024);
  EXPECT_FLOAT_EQ(host.ProcessConstant(0.1f).back(), silent);
  EXPECT_GT(play(true), silent * 2);
}

TYPED_TEST(Tessivar, ComesBackFromWhatIsNoSound) {
  auto& host = this->m_host;
  host.Set(kBand4Gain, 0.75);
  // 3e38 is finite, but float ends near 3.4e38, so adding two such samples already gives infinity.
  for (const float value : {NAN, INFINITY, 3e38f}) {
    host.ProcessConstant(0.1f, 256);
    EXPECT_THAT(host.ProcessConstant(value, 256), Each(0.0f));
    // A recursive filter that had taken in NAN would go on giving NAN, as its output depends on
    // earlier ones. FloatNear fails for NAN too.
    EXPECT_THAT(host.ProcessConstant(0.1f, 4096).back(), FloatNear(0.1f, 0.01f));
  }
}

// The band measures it, and would never forget it. The sound itself goes on.
TYPED_TEST(Tessivar, OutlivesASideChainThatIsNoSound) {
  auto& host = this->m_host;
  host.SetState(R"(<settings><Graph><point type="Peak" x="2" y="0" Dynamics.Depth="12" Dynamics.SideChain="1"/>)"
                R"(<point enabled="0"/><point enabled="0"/><point enabled="0"/><point enabled="0"/>)"
                R"(<point enabled="0"/><point enabled="0"/></Graph></settings>)");
  const auto play = [&](float sideChain) {
    const std::vector<float> sound(1024, 0.1f), measured(1024, sideChain);
    return host.Process({sound, sound, measured, measured})[0].back();
  };
  for (int i = 0; i < 100; ++i) play(0);
  // 1e30 is finite as well, but its square overflows a float, which matters to whatever measures
  // power.
  for (const float value : {NAN, INFINITY, 1e30f}) {
    EXPECT_NEAR(play(value), 0.1, 0.001);
    EXPECT_NEAR(play(0), 0.1, 0.001);
  }
}

// Presets come from strangers, and older versions wrote other things.
TYPED_TEST(Tessivar, PlaysOnWhateverAStateHolds) {
  auto& host = this->m_host;
  // The modulators run in several modes, and one moves a multiparameter that moves the dry/wet
  // mix, so a broken value has many ways into the sound.
  host.SetState(R"(<settings ControllersEnabled="1" NoteControllersEnabled="1">
<LFOs><LFO0 Enabled="1"><Parameter ParameterName="Equalizer band 4 - Gain 4"/></LFO0>
<LFO1 Enabled="1" Mode="Envelope"><Parameter ParameterName="Output gain"/></LFO1>
<LFO2 Enabled="1" Mode="Pitch"><Parameter ParameterName="High-pass"/></LFO2>
<LFO3 Enabled="1" Mode="Random"><Parameter ParameterName="MultiParameter 1"/></LFO3></LFOs>
<MultiParameters><MultiParameter0><Parameter ParameterName="Dry/wet"/></MultiParameter0></MultiParameters></settings>)");
  const MXMLItem good = Parse(host.GetState());
  std::minstd_rand random;
  const auto draw = [&](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random); };
  // One instance goes through all 300 broken states, so damage that outlasts a SetState() shows in
  // later rounds.
  for (int round = 0; round < 300; ++round) {
    MXMLItem state(good);
    // The pointers lead into state, so its items must stay where they are until the loop below is
    // done. That loop changes attribute values and adds no items.
    std::vector<std::pair<MXMLItem*, MString>> attributes;
    for (MXMLItemTreeIterator it(&state); MXMLItem* item = it.Next();)
      for (const MAttribute& attribute : item->GetAttributes()) attributes.emplace_back(item, attribute.name);
    for (int i = 0; i < 10; ++i) {
      constexpr const char* kValues[] = {"nan", "-inf", "1e300", "-1e300", "99999999999999999999", "-1", "0", "", "?"};
      const auto& [item, name] = attributes[draw(attributes.size())];
      item->SetAttribute(name, kValues[draw(std::size(kValues))]);
    }
    host.SetState(ToText(state));
    for (int block = 0; block < 4; ++block)
      for (const float x : host.ProcessConstant(0.1f, 400)) ASSERT_TRUE(std::isfinite(x)) << ToText(state);
    // NAN fails both comparisons, so it is caught along with values out of range.
    for (int i = 0; i < host.CountParameters(); ++i)
      ASSERT_TRUE(host.Get(i) >= 0 && host.Get(i) <= 1) << host.GetName(i);
  }
  host.SetState(ToText(good));
  EXPECT_TRUE(ToText(Parse(host.GetState())) == ToText(good));
}

using TessivarVst2 = Tessivar<Vst2Instance>;

TEST_F(TessivarVst2, DescribesItself) {
  const vst2::Effect& effect = *m_host.effect;
  EXPECT_EQ(effect.uniqueId, 0x4B777A6F);
  EXPECT_EQ(effect.programs, 0);
  // This is 7 + 7 * 11 + 4 * 140 + 4 * 14 + 32 * 5 + 32 * 3 + 2, the sum of the groups.
  EXPECT_EQ(effect.parameters, 958);
  EXPECT_EQ(effect.inputs, 4);
  EXPECT_EQ(effect.outputs, 2);
  // 48 is 16 + 32: both bits have to be set, whatever the other flags are.
  EXPECT_EQ(effect.flags & 48, 48);
  const auto getPin = [&](vst2::EffectOpcode opcode, int index) {
    vst2::PinProperties pin = {};
    m_host.Call(opcode, index, 0, &pin);
    return std::string(pin.label);
  };
  const std::vector pins = {getPin(vst2::GetInputProperties, 0),  getPin(vst2::GetInputProperties, 1),
                            getPin(vst2::GetInputProperties, 2),  getPin(vst2::GetInputProperties, 3),
                            getPin(vst2::GetOutputProperties, 0), getPin(vst2::GetOutputProperties, 1)};
  EXPECT_THAT(pins, ElementsAre("In L", "In R", "Sidechain L", "Sidechain R", "Out L", "Out R"));
}

}  // namespace
