/*
 * Loads the module afresh for each test of the fixture, opens its effect in a Vst2Instance, and
 * checks what a host gets from it: descriptions, texts, sound, and the values it tells of.
 * Questions go through the dispatcher, sound through the process functions, and the effect's own
 * calls come back through the host's onHeard and calls. Values may be told later and on another
 * thread, so such tests wait with Eventually instead of looking at once.
 */
#include <gmock/gmock.h>

#include "plugin/hosts/Vst2Instance.h"
#include "support/Eventually.h"

namespace {

using testing::Contains;
using testing::Each;
using testing::FloatNear;

class Vst2Test : public testing::Test {
 protected:
  // Declared before the host, and thus destroyed after it: the host's destructor still calls into
  // the module.
  LoadedModule m_module;
  Vst2Instance m_host{m_module};
};

TEST_F(Vst2Test, TellsWhatItIs) {
  const vst2::Effect& effect = *m_host.effect;
  EXPECT_EQ(effect.magic, 0x56737450);
  EXPECT_EQ(effect.uniqueId, 0x4B777A6F);
  EXPECT_EQ(effect.flags, vst2::CanReplace | vst2::ProgramChunks);
  EXPECT_EQ(effect.programs, 0);
  EXPECT_EQ(effect.parameters, 5);
  EXPECT_EQ(effect.inputs, 4);
  EXPECT_EQ(effect.outputs, 2);
  EXPECT_EQ(effect.processDoubleReplacing, nullptr);
  EXPECT_EQ(m_host.CallText(vst2::GetEffectName), "Tessivar");
  EXPECT_EQ(m_host.CallText(vst2::GetProduct), "Tessivar");
  EXPECT_EQ(m_host.CallText(vst2::GetVendor), "Vantorel");
  EXPECT_EQ(m_host.Call(vst2::Identify), vst2::FourCC("NvEf"));
  EXPECT_EQ(m_host.Call(vst2::GetVstVersion), 2400);
  EXPECT_THAT(m_host.calls, Contains(vst2::HostWantMidi));

  // The answers are 1 for yes, -1 for no and 0 for unknown. Case counts, so "Bypass" is unknown
  // where "bypass" is a plain no.
  const std::pair<const char*, int> abilities[] = {
      {"receiveVstMidiEvent", 1},
      {"sendVstEvents", 1},
      {"receiveVstTimeInfo", 1},
      {"bypass", -1},
      {"Bypass", 0},
      {"", 0},
  };
  for (const auto& [text, answer] : abilities) {
    EXPECT_EQ(m_host.Call(vst2::CanDo, 0, 0, const_cast<char*>(text)), answer) << text;
  }
}

// Inputs 0 and 1 are the main pair, 2 and 3 the side chain. The indices 4 and -1 lie just outside
// and must be refused.
TEST_F(Vst2Test, NamesItsPins) {
  vst2::PinProperties pin;
  EXPECT_EQ(m_host.Call(vst2::GetInputProperties, 2, 0, &pin), 1);
  EXPECT_STREQ(pin.label, "Sidechain L");
  EXPECT_EQ(pin.flags, vst2::PinActive | vst2::PinStereo);
  EXPECT_EQ(pin.arrangement, vst2::Stereo);
  EXPECT_EQ(m_host.Call(vst2::GetOutputProperties, 1, 0, &pin), 1);
  EXPECT_STREQ(pin.label, "Out R");
  EXPECT_EQ(m_host.Call(vst2::GetInputProperties, 4, 0, &pin), 0);
  EXPECT_EQ(m_host.Call(vst2::GetOutputProperties, -1, 0, &pin), 0);
}

TEST_F(Vst2Test, WritesNoMoreTextThanHostsHaveRoomFor) {
  m_host.time = {.tempo = 123.456789, .position = 1234.56789};
  m_host.ProcessConstant(0);
  char buffer[40];
  std::fill_n(buffer, sizeof(buffer), '#');
  m_host.Call(vst2::GetParameterDisplay, 4, 0, buffer);
  EXPECT_EQ(std::string(buffer), "123.456789 4/4 1234.567");
  // The text has 23 characters and a terminator, which leaves 40 - 24 = 16 bytes untouched. The
  // position is cut to keep to that length.
  EXPECT_EQ(std::count(buffer, buffer + sizeof(buffer), '#'), 16);
}

TEST_F(Vst2Test, SpreadsMonoAndKeepsTheSideChainApart) {
  vst2::SpeakerArrangement mono = {vst2::Mono, 1, {}}, stereo = {vst2::Stereo, 2, {}}, cine = {vst2::Cine71, 8, {}};
  // The input arrangement travels as a number in the value argument, the output arrangement as the
  // data pointer.
  const auto arrange = [&](vst2::SpeakerArrangement* in, vst2::SpeakerArrangement* out) {
    return m_host.Call(vst2::SetSpeakerArrangement, 0, reinterpret_cast<intptr_t>(in), out);
  };
  EXPECT_EQ(arrange(&cine, &stereo), 0);
  EXPECT_EQ(arrange(&stereo, &cine), 0);
  EXPECT_EQ(arrange(&mono, &stereo), 1);
  // With a mono input just the first channel counts: its 0.5 reaches both outputs, while the 0.3
  // beside it and the 0.1 of the side chain must not be heard.
  const auto outputs = m_host.Process({{0.5f}, {0.3f}, {0.1f}, {0.1f}});
  EXPECT_EQ(outputs[0][0], 0.5f);
  EXPECT_EQ(outputs[1][0], 0.5f);
}

TEST_F(Vst2Test, AddsToTheOutputsWhenAsked) {
  float input[] = {0.25f, 0.5f}, left[] = {1, 1}, right[] = {2, 2};
  float* inputs[] = {input, input, input, input};
  float* outputs[] = {left, right};
  // Unlike processReplacing, this adds to what is there: 1 + 0.5 on the left, 2 + 0.25 on the
  // right.
  m_host.effect->process(m_host.effect, inputs, outputs, 2);
  EXPECT_EQ(left[1], 1.5f);
  EXPECT_EQ(right[0], 2.25f);
}

TEST_F(Vst2Test, TakesOnlyOtherParametersWhileItTellsOfOne) {
  // Runs inside the effect's call to the host. The controller has moved parameter 0 to 1; the 0.1
  // set for it here must be dropped, while the change of parameter 2 must pass.
  m_host.onHeard = [&](Instance::Heard what, int index, double) {
    if (what != Instance::Heard::Value) return;
    m_host.Set(index, 0.1);  // an echo, as coarse as hosts keep values
    m_host.Set(2, 1);
  };
  m_host.SendController(7, 1);
  EXPECT_EQ(Eventually([&] { return m_host.GetText(2); }, "Sharp"), "Sharp");
  EXPECT_EQ(m_host.Get(0), 1);
}

// Its automation needs its tempo map, which a thread has only then.
TEST_F(Vst2Test, AsksArdourForTheTempoOnTheThreadThatTellsIt) {
  m_host.vendor = "Linux Audio Systems";
  m_host.onHeard = [](Instance::Heard what, int, double) {
    // The flag belongs to the thread, so it is true here just if the tempo was asked for on the
    // very thread that brings the value.
    EXPECT_TRUE(what != Instance::Heard::Value || Vst2Instance::hasAskedForTempo);
  };
  // What waits for the end of a render comes on another thread.
  for (const bool isRendering : {true, false}) {
    // The controller is sent while the host still says that it renders; the block of the second
    // round is the first without.
    m_host.isRendering = isRendering;
    m_host.ProcessConstant(0);
    if (isRendering) m_host.SendController(7, 1);
  }
  EXPECT_TRUE(Eventually([&] { return m_host.HasHeard(0, 1); }));
}

TEST_F(Vst2Test, SurvivesMissingArguments) {
  vst2::Effect* effect = m_host.effect;
  const std::string state = m_host.GetState();
  for (int opcode = -1; opcode < 100; ++opcode) {
    // Closing would end the effect, which is used further on and closed by the host's destructor.
    if (opcode == vst2::Close) continue;
    for (const int index : {-1, 0, 1000}) m_host.Call(opcode, index);
    effect->dispatcher(nullptr, opcode, 0, 0, nullptr, 0);
  }
  for (const float rate : {0.0f, -44100.0f, std::nanf(""), HUGE_VALF, 1e30f}) {
    m_host.Call(vst2::SetSampleRate, 0, 0, nullptr, rate);
  }
  // One has a negative count, the other announces two events and has null pointers for them.
  vst2::Events none = {-5, 0, {}}, empty = {2, 0, {}};
  m_host.Call(vst2::ProcessEvents, 0, 0, &none);
  m_host.Call(vst2::ProcessEvents, 0, 0, &empty);

  float sample = 0.5f, output = 9;
  float* channels[] = {&sample, nullptr, nullptr, nullptr};
  float* outputs[] = {&output, nullptr};
  float* nothing[4] = {};
  effect->processReplacing(effect, nullptr, nullptr, 1);
  effect->processReplacing(effect, nothing, nothing, 1);
  effect->processReplacing(effect, channels, outputs, 0);
  effect->processReplacing(effect, channels, outputs, -1);
  // Neither missing buffers nor a count of 0 or -1 may write anything, so the 9 is still there.
  EXPECT_EQ(output, 9);
  // Missing inputs count as silence, and the output that exists is still filled.
  effect->processReplacing(effect, nullptr, outputs, 1);
  EXPECT_NEAR(output, 0, 1e-9);
  effect->processReplacing(effect, channels, outputs, 1);
  EXPECT_EQ(output, 0.5f);
  // None of the calls above may have changed a parameter or anything else that the state holds.
  EXPECT_EQ(m_host.GetState(), state);
}

TEST(Vst2, GivesNoEffectToWhatIsNoHost) {
  const LoadedModule module;
  auto* entry = module.Find<vst2::Effect*(vst2::HostCallback)>("VSTPluginMain");
  EXPECT_EQ(entry(nullptr), nullptr);
  // This host answers 0 to everything, its version included.
  EXPECT_EQ(entry([](vst2::Effect*, int32_t, int32_t, intptr_t, void*, float) { return intptr_t{0}; }), nullptr);
  EXPECT_EQ(module.Find<void>("main"), reinterpret_cast<void*>(entry));
}

}  // namespace
