/*
 * Runs a whole plug-in around a small effect and checks what a host would notice: channel names,
 * audio, MIDI, automation, stored states, random settings and active presets. Create makes the
 * plug-in, so it comes before anything that uses it, and calling it again starts over with a new
 * one. Tests then send blocks with Process and messages with SendMidi, and read back parameters or
 * what the fixture has noted in its role as the host. Save and Load carry the state through XML in
 * memory, so that two states can be compared as text.
 */
#include <gmock/gmock.h>

#include "core/events/PostToUI.h"
#include "core/text/MFormat.h"
#include "dsp/dynamics/MMeterInput.h"
#include "io/xml/MXMLExchangeDocument.h"
#include "modulation/TestEffectPlugin.h"
#include "support/ByteStream.h"
#include "support/print.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Le;

// The parameters of the effect, as hosts number them.
enum Parameter : int32_t { Gain, Attack, Shaper, Shape, Steps, Bypass, ParameterCount };

// In one line.
std::string ToText(const MXMLItem& item) {
  ByteStream stream;
  item.SaveToStream(stream, true, "utf-8");
  // The text has to begin with an XML declaration, as the cut is made right behind its end.
  // Without the line breaks an expected state can be written as one string.
  std::string text = stream.bytes.substr(stream.bytes.find("?>") + 2);
  std::erase(text, '\n');
  return text;
}

MXMLItem FromText(const std::string& text) {
  ByteStream stream(text);
  MXMLItem item;
  item.LoadFromStream(stream);
  return item;
}

// The fixture is the plug-in's host adapter as well, so automation, bypass and latency reports end
// in its own members.
class EffectPlugin : public testing::Test, protected TestEffectPlugin<> {
 protected:
  void Load(MXMLItem state) {
    MXMLExchange exchange{false, &state};
    plugin->Store(exchange);
  }
  void Load(const char* text) { Load(FromText(text)); }
  MXMLItem Save() {
    MXMLExchangeDocument document("settings");
    plugin->Store(document);
    return document.root;
  }
};

// --- Beginning

TEST_F(EffectPlugin, NeedsAnEffect) {
  EXPECT_THROW(Create(nullptr), MException);
  // An entry function that answers 0 has made no effect, which must fail just as a missing
  // function does.
  EXPECT_THROW(Create([](intptr_t, int32_t, MPluginArguments*) { return intptr_t{0}; }), MException);
  Create();
  plugin.reset();
  // Neither the two failed beginnings nor the destroyed plug-in may leave an effect behind.
  EXPECT_EQ(TestEffect::alive, 0);
}

template <int32_t groups>
struct GroupedEffect : NotingEffect {
  GroupedEffect() { parameterBlock.inputGroups = parameterBlock.largestInputGroups = groups; }
};

TEST_F(EffectPlugin, NamesItsChannels) {
  const auto getInputs = [&](MPluginFunction entry) {
    // The pins are named while a plug-in is set up, so each entry function needs a new one.
    Create(entry);
    return Utf8(plugin->inputPins.Join("|"));
  };
  EXPECT_EQ(getInputs(PluginEntry<GroupedEffect<1>>), "In L|In R");
  EXPECT_EQ(getInputs(PluginEntry<GroupedEffect<2>>), "In L|In R|Sidechain L|Sidechain R");
  // Side chains are numbered only when there are several.
  EXPECT_EQ(getInputs(PluginEntry<GroupedEffect<3>>),
            "In L|In R|Sidechain L 1|Sidechain R 1|Sidechain L 2|Sidechain R 2");
  EXPECT_EQ(Utf8(plugin->outputPins.Join("|")), "Out L|Out R");

  MAudioPlugin::SetSurround(true);
  EXPECT_EQ(getInputs(PluginEntry<GroupedEffect<2>>),
            "In 0|In 1|In 2|In 3|In 4|In 5|In 6|In 7|Sidechain 0|Sidechain 1|Sidechain 2|Sidechain 3|Sidechain 4|"
            "Sidechain 5|Sidechain 6|Sidechain 7");
  getInputs(PluginEntry<GroupedEffect<3>>);
  // With eight channels in a group, a pin's index is group * 8 + channel: 8 is the first channel
  // of the first side chain, and 23 = 2 * 8 + 7 the last of the second.
  EXPECT_EQ(plugin->inputPins[8], "Sidechain 1 0");
  EXPECT_EQ(plugin->inputPins[23], "Sidechain 2 7");
  EXPECT_EQ(plugin->outputPins.Count(), 8);
}

// --- Audio

TEST_F(EffectPlugin, GivesTheEffectNoLongerBlocksThanItTakes) {
  Create();
  const auto getParts = [&] {
    GetEffect().parts.clear();
    EXPECT_THAT(Process(2100), FloatNear(0.25f, 1e-6f));
    return GetEffect().parts;
  };
  // The effect's tail of 1000 is the limit here, so 2100 samples arrive as 1000 + 1000 + 100.
  EXPECT_THAT(getParts(), ElementsAre(1000, 1000, 100));
  GetEffect().tail = 3000;
  // The new limit counts only once the effect has told the host of it.
  GetEffect().CallHost(HostLargestBlockChanged);
  EXPECT_THAT(getParts(), ElementsAre(2100));

  MLFO& lfo = plugin->modulation.modulators[0];
  lfo.SetEnabled(true);
  // Running modulators need shorter blocks, so that parameters move in small steps. Switching them
  // off together lifts that limit again, although this one stays enabled itself.
  EXPECT_THAT(getParts(), Each(Le(256)));
  plugin->modulation.EnableModulators(false);
  EXPECT_THAT(getParts(), ElementsAre(2100));
}

TEST_F(EffectPlugin, PassesAroundTheEffectWithItsLatency) {
  Create();
  GetEffect().latency = 100;
  // The latency is read here, so it has to be set before.
  plugin->InitProcessing();
  EXPECT_EQ(latencyReports, 1);
  plugin->SetBypassed(true);
  EXPECT_THAT(bypasses, ElementsAre(true));
  // The bypassed signal is delayed by the 100 samples of latency. The last of the first 100
  // samples is therefore still silence, and the next one is the first that was sent.
  EXPECT_EQ(Process(100), 0);
  EXPECT_THAT(Process(1), FloatNear(0.25f, 1e-6f));
}

TEST_F(EffectPlugin, FeedsTheMetersOfAnEditor) {
  struct Meter : MMeterInput {
    void AddPeak(int32_t channel, double value, int32_t samples) override {
      seen.push_back(Utf8(Format("{0}: {1.2} {2}", channel, value, samples)));
    }
    void AddSecondPeak(int32_t, double, int32_t) override {}
    std::vector<std::string> seen;
  } input, output;
  Create();
  plugin->meters.input = &input;
  plugin->meters.output = &output;
  plugin->SetParameter(Gain, 1, false);
  Process(100, -0.25f);
  // Process uses the same buffers for input and output, so the input has to be metered before the
  // effect overwrites them. Peaks are magnitudes: -0.25 shows as 0.25.
  EXPECT_THAT(input.seen, ElementsAre("0: 0.25 100", "1: 0.25 100"));
  EXPECT_EQ(output.seen.size(), 2u);
}

// An effect whose output is a filter's, which never forgets.
struct RememberingEffect : NotingEffect {
  void ForgetAudio() override { memory = 0; }
  void Process(const MHostTimeRecord*, float** inputs, float** outputs, int32_t count) override {
    // A constant input of 0.25 settles at 0.25 / (1 - 0.5) = 0.5. A single NaN or infinity would
    // stay in memory for good, as half of it is no smaller.
    for (int32_t i = 0; i < count; ++i) outputs[0][i] = outputs[1][i] = memory = memory * 0.5f + inputs[0][i];
  }
  float memory = 0;
};

TEST_F(EffectPlugin, StartsAgainAfterWhatIsNoSound) {
  Create(PluginEntry<RememberingEffect>);
  EXPECT_THAT(Process(64), FloatNear(0.5f, 1e-6f));
  for (const float value : {NAN, INFINITY}) {
    EXPECT_EQ(Process(64, value), 0);
    // The filter reaches 0.5 again only if ForgetAudio was called after the bad block.
    EXPECT_THAT(Process(64), FloatNear(0.5f, 1e-6f));
  }
}

TEST_F(EffectPlugin, CorrectsTheGainOfTheEffect) {
  Create();
  plugin->automaticGainCompensation = true;
  plugin->InitProcessing();
  plugin->SetParameter(Gain, 0.625, false);  // 6 dB
  EXPECT_TRUE(plugin->ComputeOutputGainByAGC([&] {
    // The blocks alternate between -0.1 and 0.1. Even 6 dB louder they reach only about 0.2, well
    // below full scale.
    for (int32_t i = 0; i < 4; ++i) Process(1024, i % 2 ? 0.1f : -0.1f);
    return true;
  }));
  // The correction lands in the effect's own gain: the 6 dB that were added are taken out again.
  EXPECT_NEAR(GetEffect().gain.continuous.value, 0, 0.1);
}

// --- MIDI

TEST_F(EffectPlugin, MidiReachesControllersAndModulators) {
  Create();
  plugin->AttachMIDIController("Input gain");
  // A control change of controller 1 with the value 127, which is 127 / 127 = 1 for the parameter.
  // Attaching alone has to be enough for that.
  SendMidi({0xB0, 1, 127});
  EXPECT_EQ(plugin->GetParameter(Gain), 1);
  plugin->midiControl.controllers[0].controller = ControllerAftertouch;
  // Channel pressure has one data byte only.
  SendMidi({0xD0, 0});
  EXPECT_EQ(plugin->GetParameter(Gain), 0);
  plugin->midiControl.controllers[0].controller = ControllerPitchBend;
  // The low seven bits come first: 127 + 127 * 128 = 16383, the top of the pitch bend range.
  SendMidi({0xE0, 127, 127});
  EXPECT_EQ(plugin->GetParameter(Gain), 1);

  MLFO& lfo = plugin->modulation.modulators[0];
  lfo.mode = MLFOMode::MIDIEnvelope;
  lfo.envelope.source = MLFOEnvelopeMode::MIDI;
  lfo.ChooseParameter(0, Gain);
  lfo.targets[0]->enabled = true;
  lfo.SetEnabled(true);
  Process(256);
  const double silent = plugin->GetParameter(Gain);
  // Ten blocks of 256 samples are about 53 ms, time for the envelope to rise. The note is never
  // released here, so only Panic can end it.
  const auto play = [&] {
    SendMidi({0x90, 60, 100});
    for (int32_t i = 0; i < 10; ++i) Process(256);
    return plugin->GetParameter(Gain);
  };
  EXPECT_GT(play(), silent + 0.2);

  // The host has lost the end of the note, and of the pedal.
  SendMidi({0xB0, 64, 127});
  plugin->Panic();
  Process(256);
  EXPECT_EQ(plugin->GetParameter(Gain), silent);
  // After the panic the same note has to count as a new one, not as one that is still held.
  EXPECT_GT(play(), silent + 0.2);
}

TEST_F(EffectPlugin, PanicRestoresWhatWasLost) {
  Create();
  SendMidi({0xB0, 64, 127});
  const int reports = latencyReports;
  plugin->Panic();
  EXPECT_EQ(latencyReports, reports + 1);
  SendMidi({0x90, 60, 100});
  // With the pedal still down, the released note would go on being held and the count would not
  // return to 0.
  SendMidi({0x80, 60, 0});
  EXPECT_EQ(plugin->heldOnChannel[0], 0);
}

TEST_F(EffectPlugin, ModulatorsGiveBackWhatWasSetWhileTheyMovedIt) {
  Create();
  MLFO& lfo = plugin->modulation.modulators[0];
  lfo.ChooseParameter(0, Gain);
  lfo.targets[0]->enabled = true;
  const auto play = [&] {
    for (int32_t i = 0; i < 10; ++i) Process(256);
  };
  const auto send = [&](double value) {
    plugin->MAudioPlugin::AddEvent({.kind = MBlockEvent::Parameter, .number = Gain, .value = value});
    return value;
  };
  // Answers its argument, so that calls can be nested.
  const auto leave = [&](double value) { return plugin->SetParameterSoon(Gain, value), value; };
  // Each answers what is to come back.
  const std::pair<const char*, std::function<double(double)>> ways[] = {
      {"MIDI", [&](double value) { return plugin->SetParameter(Gain, value, false), value; }},
      {"an editor",
       [&](double value) { return plugin->GetAutomationAdapters()[Gain]->SetParameter(0, value, false), value; }},
      {"the host", leave},
      {"the host, with a block", send},
      {"the host, where it stands", [&](double) { return send(plugin->GetParameter(Gain)); }},
      {"nobody: the host writes back what it has read",
       [&](double value) {
         leave(value);
         play();
         // What the host has read is the modulated value. It comes back by both ways, with and
         // without a block, and must not be mistaken for a new setting of the user.
         send(leave(plugin->GetParameterForHost(Gain)));
         return value;
       }},
  };
  double value = 0.3;
  for (const auto& [name, set] : ways) {
    for (const bool isSaved : {false, true}) {
      SCOPED_TRACE(name);
      lfo.SetEnabled(true);
      play();
      // Twelve rounds of 0.05 take the value from 0.35 to 0.9, so it differs each time and stays
      // within the range. The modulator has already moved the parameter before it is set.
      const double kept = set(value += 0.05);
      // The state has to carry the value that is to come back, not only the one the modulator has
      // reached at the moment.
      if (isSaved) Load(Save());
      play();
      // If the modulator no longer moved the parameter, getting the value back would prove
      // nothing.
      EXPECT_NE(plugin->GetParameter(Gain), kept);
      lfo.SetEnabled(false);
      EXPECT_NEAR(plugin->GetParameter(Gain), kept, 1e-6);
    }
  }
}

// Only what is left in the end is the user's.
TEST_F(EffectPlugin, KeepsRandomSettingsThatAreMerelyLookedAtFromTheHost) {
  Create();
  for (int32_t i = 0; i < 20; ++i) plugin->VisitRandomSettings([] {});
  EXPECT_TRUE(automations.empty());
}

TEST_F(EffectPlugin, ModulatorsLearnFromWhatIsSentToTheHost) {
  Create();
  MMultiParameter& multiParameter = plugin->modulation.multiParameters[0];
  multiParameter.StartLearn(true);
  plugin->SendAutomation(Attack, 0.2);
  plugin->SendAutomation(Attack, 0.6);
  multiParameter.EndLearn();
  // Learning listens in but holds nothing back from the host.
  EXPECT_THAT(automations, ElementsAre(testing::Pair(Attack, 0.2), testing::Pair(Attack, 0.6)));
  const int32_t index = plugin->FindParameterByID("MultiParameter 1");
  plugin->SetParameter(index, 0.5, false);
  // The learned range is 0.2 to 0.6, so the middle gives 0.2 + 0.5 * 0.4 = 0.4.
  EXPECT_NEAR(plugin->GetParameter(Attack), 0.4, 1e-9);
}

// --- State

TEST_F(EffectPlugin, WritesLittleWhileEverythingHasItsDefault) {
  Create();
  // The effect's parameters are written in their own units and even at their defaults, while
  // modulators, controllers and multiparameters leave just empty elements.
  EXPECT_EQ(ToText(Save()),
            "<settings ChannelMode=\"Left + Right\" CurrentPresetIndex=\"0\" Note=\"\" parameterAttack 1=\"25\" "
            "parameterBypass=\"0\" parameterGain=\"0\" parameterShape 1Enum=\"Hard\" parameterShaper=\"0\" "
            "parameterSteps=\"5\" Version=\"461312\">"
            "<PreviousNextPresetController/><LFOs/><Controllers/><NoteControllers/><MultiParameters/><ActivePreset/>"
            "</settings>");
}

TEST_F(EffectPlugin, RestoresWhatItStored) {
  Create();
  plugin->SetParameter(Gain, 0.75, false);
  plugin->SetParameter(plugin->FindParameterByID("LFO 2 - Frequency"), 0.25, false);
  MLFO& lfo = plugin->modulation.modulators[1];
  lfo.ChooseParameter(0, Steps);
  lfo.targets[0]->enabled = true;
  plugin->modulation.modulatorsEnabled = false;
  plugin->AttachMIDIController("Attack");
  plugin->midiControl.noteControllersEnabled = true;
  plugin->presetSwitch.enabled = true;
  plugin->presetSwitch.controller = 5;
  // The name contains a line break as a character reference. Written plainly into an attribute, it
  // would be read back as a space.
  MXMLItem preset = FromText(R"(<settings CurrentPresetIndex="7" CurrentPreset="Drums&#10;Kick"/>)");
  plugin->presets.StoreCurrentPresetIndex({false, &preset});
  plugin->channelMode = MChannelMode::Side;
  plugin->isBypassed = true;
  const MXMLItem state = Save();

  Create();
  // The state says nothing of this modulator, which runs while it is loaded. It has to stop and
  // lose its target, or the two texts would differ.
  MLFO& running = plugin->modulation.modulators[2];
  running.ChooseParameter(0, Gain);
  running.targets[0]->enabled = true;
  running.SetEnabled(true);
  Process(256);
  Load(state);
  EXPECT_EQ(ToText(Save()), ToText(state));
  EXPECT_FALSE(plugin->modulation.modulators[2].targets[0]->enabled);
  EXPECT_EQ(plugin->channelMode, MChannelMode::Side);
  EXPECT_EQ(plugin->midiControl.controllers[0].parameterIndex, Attack);

  // An empty state resets the bypass, the controllers and the main switch of the modulators, but
  // leaves the channel mode alone.
  Load("<settings/>");
  EXPECT_FALSE(plugin->isBypassed);
  EXPECT_FALSE(plugin->midiControl.controllersEnabled);
  EXPECT_TRUE(plugin->modulation.modulatorsEnabled);
  EXPECT_EQ(plugin->channelMode, MChannelMode::Side);
  EXPECT_EQ(Utf8(Save().GetRequiredAttribute("Version")), "328448");
}

TEST_F(EffectPlugin, LoadsTheSurroundModeOnlyWhereThereAreChannels) {
  const char* const kState = "<settings ChannelMode=\"Surround\" SurroundChannelsEnable=\"1101\"/>";
  Create();
  Load(kState);
  // Stereo has no surround channels to process, so the plug-in falls back to left and right but
  // remembers what was asked for.
  EXPECT_EQ(plugin->channelMode, MChannelMode::LeftRight);
  // Back in the studio, all is as it was.
  EXPECT_EQ(Save().GetRequiredAttribute("ChannelMode"), "Surround");
  // Four digits were given for eight channels, and those without one keep their value, which is on
  // in a new plug-in.
  EXPECT_EQ(Save().GetRequiredAttribute("SurroundChannelsEnable"), "11011111");
  // A choice of the user replaces the remembered mode.
  plugin->SetChannelMode(MChannelMode::Left);
  EXPECT_EQ(Save().GetRequiredAttribute("ChannelMode"), "Left");

  MAudioPlugin::SetSurround(true);
  Create();
  // Channel 6 lies beyond the four digits of the state, so it has to be still off after loading.
  plugin->surroundChannels[6] = false;
  Load(kState);
  EXPECT_EQ(plugin->channelMode, MChannelMode::Surround);
  EXPECT_THAT(plugin->surroundChannels, ElementsAre(true, true, false, true, true, true, false, true));
  EXPECT_EQ(Save().GetRequiredAttribute("SurroundChannelsEnable"), "11011101");
  // Where ChannelMode is missing, this attribute decides between stereo and surround.
  Load("<settings EnableSurroundProcessing=\"0\"/>");
  EXPECT_EQ(plugin->channelMode, MChannelMode::LeftRight);
  Load("<settings EnableSurroundProcessing=\"1\"/>");
  EXPECT_EQ(plugin->channelMode, MChannelMode::Surround);
}

// Presets come from strangers.
TEST_F(EffectPlugin, StaysSoundWithDamagedStates) {
  Create();
  // Modulators and controllers are switched on here, so that the damaged values are not only read
  // but also used in the blocks below.
  Load(R"(<settings MaxLFOBlockSize="-5" CurrentPresetIndex="x" parameterGain="nan" ChannelMode="Upside down"
ControllersEnabled="1"><PreviousNextPresetController Enabled="1" Controller="-7"/>
<LFOs><LFO0 Enabled="1" PhaseSyncGroup="99" Frequency="1e300" Mode="None"><Parameter ParameterName="((((" FullRange="88"
Value="-9" MaxValue="1e99"><Shape/></Parameter></LFO0></LFOs>
<Controllers><Controller0 Enabled="1" ParameterName="Input gain" Value="77" FullRange="-3" Channel="-1"/></Controllers>
<MultiParameters><MultiParameter0 Mode="Banks" BankCount="100000" Value="50"><Parameter ParameterName="Attack">00</Parameter>
</MultiParameter0><MultiParameter1 Mode="Trigger" SwitchTime="-1" Value="nan"><Parameter ParameterName="Steps"/>
</MultiParameter1></MultiParameters><ActivePreset CurrentActivePreset="400"/></settings>)");
  SendMidi({0xB0, 1, 127});
  for (int32_t i = 0; i < 20; ++i) EXPECT_TRUE(std::isfinite(Process(300)));
  for (int32_t i = 0; i < plugin->GetParameterCount(); ++i) {
    const double value = plugin->GetParameter(i);
    // A NaN fails both comparisons, so it is caught as well.
    EXPECT_TRUE(value >= 0 && value <= 1) << Utf8(plugin->GetParameterID(i)) << " " << value;
  }
}

// --- Parameters that come and go

TEST_F(EffectPlugin, FindsParametersAgainWhenTheEffectHasOthers) {
  Create();
  const int32_t count = plugin->GetParameterCount();
  // The effect's list holds pointers to these two, so it has to be emptied before they go out of
  // scope.
  MPluginParameter extra, other;
  extra.DefineSwitch("Extra", "Extra", "", false);
  other.DefineSwitch("Other", "Other", "", false);
  MList<MPluginParameter*>& temporary = GetEffect().parameterBlock.temporaryParameters;
  temporary.Append(&extra);
  GetEffect().CallHost(HostParametersChanged);
  EXPECT_EQ(plugin->GetParameterCount(), count);
  plugin->AttachMIDIController("Extra");
  // Temporary parameters are not counted but follow behind the others, so the first one has the
  // index count.
  EXPECT_EQ(plugin->midiControl.controllers[0].parameterIndex, count);

  // The host is told before the list changes and again afterwards.
  GetEffect().CallHost(HostTemporaryParametersGo);
  temporary.Insert(0, &other);
  GetEffect().CallHost(HostParametersChanged);
  // The controller finds its parameter by name: with the other one in front, it has moved from
  // count to count + 1.
  EXPECT_EQ(plugin->midiControl.controllers[0].parameterIndex, count + 1);
  GetEffect().CallHost(HostTemporaryParametersGo);
  temporary.Clear();
}

// --- Random settings

TEST_F(EffectPlugin, RandomSettingsConcernTheEffect) {
  Create();
  const MXMLItem before = Save();
  plugin->GenerateRandomSettings(0);
  EXPECT_EQ(ToText(Save()), ToText(before));
  const auto getOthers = [&] {
    std::vector<double> values;
    // Behind the effect's parameters follow those of the modulators and multiparameters.
    for (int32_t i = ParameterCount; i < plugin->GetParameterCount(); ++i) values.push_back(plugin->GetParameter(i));
    return values;
  };
  const std::vector<double> others = getOthers();
  // Just below 1, the strength at which modulators may be switched on too.
  plugin->GenerateRandomSettings(0.999);
  EXPECT_NE(plugin->GetParameter(Gain), 0.5);
  EXPECT_EQ(getOthers(), others);
}

TEST_F(EffectPlugin, FullRandomSettingsMaySwitchModulatorsOn) {
  Create();
  // The index is the number of modulators that are on, from 0 to kCount, hence one element more.
  int32_t counts[MModulation::kCount + 1] = {};
  for (int32_t i = 0; i < 100; ++i) {
    plugin->GenerateRandomSettings(1);
    int32_t count = 0;
    for (const MLFO& lfo : plugin->modulation.modulators) count += lfo.enabled.toggle.value;
    ++counts[count];
  }
  EXPECT_GT(counts[0], 30);
  EXPECT_GT(counts[1] + counts[2] + counts[3], 10);
  EXPECT_EQ(counts[4], 0);
}

TEST_F(EffectPlugin, RandomMultiParametersAreThoseWithAName) {
  Create();
  auto& multiParameters = plugin->modulation.multiParameters;
  multiParameters[1].name = "Tone";
  multiParameters[1].ChooseParameter(0, Attack);
  multiParameters[1].targets[0]->enabled = true;
  plugin->GenerateRandomSettingsForMultiParameters(1);
  // The first one has no name and is passed over. The second moves, and its target with it.
  EXPECT_EQ(multiParameters[0].value.continuous.value, 0.5);
  EXPECT_NE(multiParameters[1].value.continuous.value, 0.5);
  EXPECT_NE(plugin->GetParameter(Attack), 0.5);
}

TEST_F(EffectPlugin, MixesPresetsWhenThereAreSome) {
  Create();
  const auto add = [&] { plugin->presets.library.AddPreset({}, FromText(R"(<preset CurrentPresetIndex="1"/>)")); };
  add();
  const int32_t actualised = GetEffect().actualised;
  // A single preset leaves nothing to mix: the answer is 0 and the effect is not touched.
  EXPECT_EQ(plugin->GenerateRandomSettingsSmart(), 0);
  EXPECT_EQ(GetEffect().actualised, actualised);
  add();
  add();
  plugin->presets.LoadPreset(2);
  EXPECT_EQ(plugin->GenerateRandomSettingsSmart(), 3);
  EXPECT_GT(GetEffect().actualised, actualised);
  // Mixing changes the settings but not which preset is the current one.
  EXPECT_EQ(plugin->presets.GetCurrentPreset().GetIndex(), 2);
}

// --- Active presets

std::string ToHex(const std::string& text) {
  MXMLItem item;
  item.SetBinaryValue(text.data(), static_cast<int32_t>(text.size()), false);
  return Utf8(item.text);
}

TEST_F(EffectPlugin, BeginsWithTheFirstActivePreset) {
  // The file has to lie there before Create, which loads the first preset. Its path is made of the
  // two names that Create hands to Initialize.
  folder.Write("Vantorel/Productpresets.active",
               "<presets NamePrefix=\"* \"><preset Name=\"Loud\">" + ToHex("<state parameterGain=\"12\"/>") +
                   "</preset><preset Name=\"Soft\">" +
                   ToHex("<state parameterGain=\"-12\"><ActivePreset CurrentActivePreset=\"0\"/></state>") +
                   "</preset><preset Name=\"Broken\">zz</preset></presets>");
  Create();
  EXPECT_EQ(GetEffect().gain.continuous.value, 12);
  EXPECT_FALSE(plugin->activePresets.isEditing);
  EXPECT_EQ(plugin->midiControl.controllers[0].parameterName, "MultiParameter 1");

  MActivePresets& presets = plugin->activePresets;
  ASSERT_EQ(presets.Count(), 3);
  EXPECT_EQ(presets.GetName(1), "* Soft");
  presets.current = 1;
  plugin->LoadActivePreset();
  EXPECT_EQ(GetEffect().gain.continuous.value, -12);
  // The preset's own state names 0 as the current one, but the choice that led to it must stand.
  EXPECT_EQ(presets.current, 1);
  EXPECT_EQ(ToText(*Save().FindSubItem("ActivePreset")), "<ActivePreset CurrentActivePreset=\"1\" Edit=\"0\"/>");
  presets.current = 2;
  plugin->LoadActivePreset();
  // "zz" is not hexadecimal. Such a preset is still listed, but loading it changes nothing.
  EXPECT_EQ(GetEffect().gain.continuous.value, -12);
}

}  // namespace
