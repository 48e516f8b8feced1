// Everything that a host does to the product, at random and at once: one thread plays and automates, the other one
// turns knobs and loads projects. An hour of it:
//
//   test_product --gtest_also_run_disabled_tests --gtest_filter='*Hour*'
#include <gtest/gtest.h>
#include <malloc.h>

#include <atomic>
#include <cmath>
#include <random>
#include <thread>

#include "plugin/hosts/Instance.h"
#include "plugin/vst2/vst2.h"
#include "support/UserFolder.h"

namespace {

// Drives the plug-in through its VST 2 entry point from two threads at once. The thread of the
// test plays blocks of random length, automates, sends MIDI and changes the sample rate, while a
// second one loads and saves states, turns parameters and reads them. Output must stay finite and
// must not stay silent for long. A run plays twice with a look at the memory after each half, then
// loads the very first state again and expects the input to come out unchanged.
constexpr float kRate = 48000;

#ifdef TESSIVAR_SANITIZE  // which is slow, and has memory of its own
constexpr bool kCountsMemory = false;
constexpr double kSeconds = 10;
#else
constexpr bool kCountsMemory = true;
constexpr double kSeconds = 30;
#endif

// Modulators of each kind, some of which move others or themselves.
constexpr char kModulators[] = R"(
  <LFOs>
    <LFO0 Enabled="1" Frequency="9"><Parameter ParameterName="Equalizer band 4 - Gain 4"/>
      <Parameter ParameterName="Equalizer band 2 - Type 2" ShapeEnabled="1"/></LFO0>
    <LFO1 Enabled="1" Mode="Envelope"><Parameter ParameterName="LFO 1 - Frequency"/>
      <Parameter ParameterName="LFO 2 - Enabled"/></LFO1>
    <LFO2 Enabled="1" Mode="MIDI Envelope"><Parameter ParameterName="MultiParameter 1"/></LFO2>
    <LFO3 Enabled="1" Mode="Pitch"><Parameter ParameterName="High-pass"/><Parameter ParameterName="Dry/wet"/></LFO3>
  </LFOs>
  <MultiParameters>
    <MultiParameter0><Parameter ParameterName="MultiParameter 2"/></MultiParameter0>
    <MultiParameter1 Mode="Trigger"><Parameter ParameterName="MultiParameter 1"/>
      <Parameter ParameterName="LFO 1 - Shape - Smoothness"/></MultiParameter1>
    <MultiParameter2 Mode="Switch"><Parameter ParameterName="Output gain"/></MultiParameter2>
  </MultiParameters>
  <Controllers>
    <Controller0 Enabled="1" ParameterName="MultiParameter 3" Controller="7"/>
    <Controller1 Enabled="1" ParameterName="Equalizer band 1 - Frequency 1" Controller="131"/>
  </Controllers>
  <NoteControllers><NoteController0 Enabled="1" ParameterName="Equalizer band 3 - Frequency 3"/></NoteControllers>
</settings>)";

// Tells the effect that a transport runs at 120 beats per minute in 4/4. Requests other than the
// version and the time are answered with 0.
intptr_t AnswerEffect(vst2::Effect*, int32_t opcode, int32_t, intptr_t, void*, float) {
  // One for each thread, because both may ask at the same time. Being static, it also outlives the
  // return of its address.
  static thread_local vst2::TimeInfo time = {};
  if (opcode == vst2::HostVersion) return vst2::kVersion;
  if (opcode != vst2::HostGetTime) return 0;
  time.tempo = 120;
  time.numerator = time.denominator = 4;
  // Time passes with each request, not with the samples that are played.
  time.position += 0.01;
  time.flags = vst2::TransportPlaying | vst2::PositionValid | vst2::TempoValid | vst2::SignatureValid;
  return reinterpret_cast<intptr_t>(&time);
}

// While Play runs, the stored states and m_userRandom belong to the second thread, the buffers and
// m_audioRandom to the first one. The effect is what they share, and nothing here guards it.
class Soak : public testing::Test {
 protected:
  Soak() : m_effect(m_module.Find<vst2::Effect*(vst2::HostCallback)>("VSTPluginMain")(AnswerEffect)) {
    Call(vst2::SetSampleRate, 0, nullptr, kRate);
    Call(vst2::SetActive, 1);
    // Taken before anything is changed. Run relies on this state to pass the sound through as it
    // is.
    m_firstState = GetState();
    const char* const modes[kStates] = {"Left + Right",       "Left",    "Right", "Mono", "Stereo", "Mono + Stereo",
                                        "Left + Right (neg)", "Surround"};
    for (int i = 0; i < kStates; ++i) {
      // The element that is opened here is closed at the end of kModulators. The numbers vary
      // together: state 6 gets upsampling 3, hqupsampling 1 and AGC 0.
      m_states[i] = "<settings ControllersEnabled=\"1\" NoteControllersEnabled=\"1\" ChannelMode=\"" +
                    std::string(modes[i]) + "\" upsampling=\"" + std::to_string(1 + i % 4) + "\" hqupsampling=\"" +
                    std::to_string(i / 4) + "\" AGC=\"" + std::to_string(i % 2) + "\">" + kModulators;
    }
  }
  // The effect has to go before the module, which is a member and so is unloaded after this body.
  ~Soak() override { Call(vst2::Close); }

  void Run(double seconds) {
    // The buffers that it keeps have nearly grown up in the first part.
    Play(seconds / 2);
    const size_t memory = CountMemory();
    Play(seconds / 2);
    const size_t growth = CountMemory() - memory;
    // Memory may also shrink. The unsigned difference then wraps around, and the cast makes it
    // negative again.
    EXPECT_TRUE(!kCountsMemory || static_cast<int64_t>(growth) < 5'000'000) << growth;

    // A program that was asked for last may still come, and filters ring for a while.
    double difference = 1;
    // Each try loads the state again and plays 100 blocks of 1024 samples, about half a second
    // even at 192 kHz. The last of these blocks is compared.
    for (int tries = 0; tries < 10 && difference > 1e-6; ++tries) {
      SetState(m_firstState);
      for (int i = 0; i < 100; ++i) {
        Fill(0);
        Process(kLargestBlock);
      }
      difference = 0;
      for (int i = 0; i < kLargestBlock; ++i)
        difference = std::max<double>(difference, std::fabs(m_outputs[0][i] - m_inputs[0][i]));
    }
    EXPECT_LE(difference, 1e-6);
  }

 private:
  static constexpr int kLargestBlock = 1024;
  using Random = std::minstd_rand;

  static int Draw(Random& random, int count) { return std::uniform_int_distribution(0, count - 1)(random); }
  static float DrawFraction(Random& random) { return std::uniform_real_distribution<float>(0, 1)(random); }

  // The index comes last here, unlike in the dispatcher, since few calls need it.
  intptr_t Call(int32_t opcode, intptr_t value = 0, void* data = nullptr, float option = 0, int32_t index = 0) {
    return m_effect->dispatcher(m_effect, opcode, index, value, data, option);
  }
  // The data belongs to the effect, so it is copied into a string at once.
  std::string GetState() {
    void* data = nullptr;
    const intptr_t size = Call(vst2::GetChunk, 0, &data);
    return {static_cast<const char*>(data), static_cast<size_t>(size)};
  }
  // By value, because the call takes a pointer to data that isn't const.
  void SetState(std::string state) { Call(vst2::SetChunk, static_cast<intptr_t>(state.size()), state.data()); }
  void SetParameter(Random& random) {
    m_effect->setParameter(m_effect, Draw(random, m_effect->parameters), DrawFraction(random));
  }

  // Bytes in use, from the heap and from separate mappings. The first state is loaded beforehand,
  // so that two counts compare the same settings and not whichever came last.
  size_t CountMemory() {
    SetState(m_firstState);
    const auto info = mallinfo2();
    return info.uordblks + info.hblkhd;
  }

  // --- The audio thread

  void Play(double seconds) {
    std::atomic<bool> isOver = false;
    std::thread user([&] {
      while (!isOver) Use();
    });
    int silentBlocks = 0;
    // Counts sounding samples at 48 kHz, whatever rate is set, so a run takes no fixed time on the
    // clock. Silent blocks don't count. A failure ends the loop early, but the other thread is
    // still joined below.
    for (auto left = static_cast<int64_t>(seconds * kRate); left > 0 && !HasFailure();) {
      const int count = 1 + Draw(m_audioRandom, kLargestBlock);
      for (int i = Draw(m_audioRandom, 4); i > 0; --i) SetParameter(m_audioRandom);
      if (Draw(m_audioRandom, 4) == 0) SendMIDI();
      if (Draw(m_audioRandom, 300) == 0) ChangeSampleRate();
      Fill(Draw(m_audioRandom, 6));
      Process(count);
      float sum = 0;
      for (const auto& output : m_outputs)
        for (int i = 0; i < count; ++i) sum += std::fabs(output[i]);
      // One value that is infinite or not a number spoils the sum, so this covers the whole block
      // in both channels.
      EXPECT_TRUE(std::isfinite(sum));
      if (sum > 0) {
        left -= count;
        silentBlocks = 0;
      } else {
        // A state is being loaded. That takes a moment, not for ever.
        EXPECT_LT(++silentBlocks, 100'000);
        std::this_thread::sleep_for(std::chrono::microseconds(50));
      }
    }
    isOver = true;
    user.join();
  }

  // The rate changes between switching off and on again. The other thread may do its own switching
  // meanwhile.
  void ChangeSampleRate() {
    constexpr float kRates[] = {44100, 48000, 96000, 192000};
    Call(vst2::SetActive, 0);
    Call(vst2::SetSampleRate, 0, nullptr, kRates[Draw(m_audioRandom, 4)]);
    Call(vst2::SetActive, 1);
  }

  // Noise for the most part.
  void Fill(int kind) {
    // Kind 1 is silence, 2 is noise up to 10, the others are noise up to 0.5. Play draws from 0 to
    // 5, so about two thirds of the blocks are ordinary noise.
    for (auto& input : m_inputs)
      for (float& x : input) x = kind == 1 ? 0 : (DrawFraction(m_audioRandom) - 0.5f) * (kind == 2 ? 20 : 1);
    // One bad sample in about 600 blocks. The next call overwrites it, so what comes out later
    // would be something that the effect has kept.
    if (kind == 3 && Draw(m_audioRandom, 100) == 0) m_inputs[0][0] = std::nanf("");
  }

  void Process(int count) {
    float* inputs[] = {m_inputs[0], m_inputs[1], m_inputs[2], m_inputs[3]};
    float* outputs[] = {m_outputs[0], m_outputs[1]};
    m_effect->processReplacing(m_effect, inputs, outputs, count);
  }

  void SendMIDI() {
    vst2::MidiEvent event = {};
    event.type = vst2::MidiEventType;
    event.size = sizeof(event);
    // The status goes from 0x80 to 0xEF: messages of all kinds that belong to a channel, but no
    // system messages.
    event.data[0] = static_cast<uint8_t>(0x80 + Draw(m_audioRandom, 0x70));
    event.data[1] = static_cast<uint8_t>(Draw(m_audioRandom, 128));
    event.data[2] = static_cast<uint8_t>(Draw(m_audioRandom, 128));
    // Points to the event on the stack, which lives until the call returns.
    vst2::Events events = {1, 0, {&event}};
    Call(vst2::ProcessEvents, 0, &events);
  }

  // --- The other one

  void Use() {
    // The text is what case 3 enters as a value, and room for the answers in case 5.
    char text[256] = "3";
    // Six of the twelve numbers have a case, so every second action on average turns a parameter.
    switch (Draw(m_userRandom, 12)) {
      case 0: SetState(m_states[Draw(m_userRandom, kStates)]); break;
      // Replaces one of the prepared states by whatever is set right now, so later loads also
      // bring back mixtures that nobody wrote down.
      case 1: m_states[Draw(m_userRandom, kStates)] = GetState(); break;
      case 2:
        Call(vst2::SetActive, 0);
        Call(vst2::SetActive, 1);
        break;
      case 3: Call(vst2::TextToParameter, 0, text, 0, Draw(m_userRandom, m_effect->parameters)); break;
      case 4: Call(vst2::GetTailSize); break;
      case 5:
        for (int i = 0; i < m_effect->parameters; ++i) {
          EXPECT_TRUE(std::isfinite(m_effect->getParameter(m_effect, i))) << i;
          Call(vst2::GetParameterDisplay, 0, text, 0, i);
        }
        break;
      default: SetParameter(m_userRandom); break;
    }
    std::this_thread::sleep_for(std::chrono::microseconds(Draw(m_userRandom, 300)));
  }

  static constexpr int kStates = 8;
  // Declared in this order because the module is loaded after the folder is set up, and the effect
  // is made from the module.
  const UserFolder m_folder;
  const LoadedModule m_module;
  vst2::Effect* m_effect;
  std::string m_firstState;
  std::string m_states[kStates];
  float m_inputs[4][kLargestBlock] = {};
  float m_outputs[2][kLargestBlock] = {};
  // Fixed seeds repeat what each thread draws, though not how the two meet. Sharing one generator
  // would be a race.
  Random m_audioRandom{1}, m_userRandom{2};
};

TEST_F(Soak, LastsSeconds) { Run(kSeconds); }
TEST_F(Soak, DISABLED_LastsAnHour) { Run(3600); }

}  // namespace
