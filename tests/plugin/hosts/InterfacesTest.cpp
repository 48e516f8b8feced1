// What holds through either interface.
#include <gmock/gmock.h>

#include "plugin/hosts/Hosts.h"
#include "support/CountThreads.h"
#include "support/Eventually.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Pair;

// Indices of the parameters in the loaded module, in its order. ParameterCount is the first index
// that no longer exists.
enum Parameter { Gain, Delay, Shape, Invert, Time, ParameterCount };

template <class Host>
class InterfaceTest : public testing::Test {
 protected:
  // Declared before the host and so destroyed after it: the code of the plug-in must stay loaded
  // until the plug-in is gone.
  LoadedModule m_module;
  Host m_host{m_module};
};

TYPED_TEST_SUITE(InterfaceTest, Hosts, HostNames);

TYPED_TEST(InterfaceTest, ShowsTheParameters) {
  auto& host = this->m_host;
  EXPECT_EQ(host.GetName(Gain), "Output gain");
  EXPECT_EQ(host.GetText(Gain), "0.00 dB");
  EXPECT_EQ(host.Get(Gain), 0.5);
  // The gain runs from -24 to 24 dB, so +12 dB lies at 36/48 = 0.75 and 0 dB in the middle.
  EXPECT_EQ(host.Parse(Gain, "+12 dB"), 0.75);
  EXPECT_EQ(host.GetText(Shape), "Soft");
  EXPECT_EQ(host.Parse(Shape, "Sharp"), 1);
  EXPECT_EQ(host.GetName(Invert), "Invert");
}

TYPED_TEST(InterfaceTest, LimitsWhatIsTyped) {
  auto& host = this->m_host;
  EXPECT_EQ(host.Parse(Gain, "+90 dB"), 1);
  // The text may differ between the interfaces, so the test only rules out that the unlimited
  // number is shown.
  EXPECT_NE(host.GetText(Gain), "+90.00 dB");  // VST 2.4 sets the value at once
  EXPECT_EQ(host.Parse(Gain, "-90 dB"), 0);
  EXPECT_NE(host.GetText(Gain), "-90.00 dB");
}

TYPED_TEST(InterfaceTest, PassesAudioAndParameters) {
  auto& host = this->m_host;
  // The first two channels are the main input and the others the side-chain, which must not show
  // up in the output.
  const auto inputs = Instance::Block{{0.5f, 0.25f}, {-0.5f, -1.0f}, {0.1f, 0.1f}, {0.1f, 0.1f}};
  const auto outputs = host.Process(inputs);
  EXPECT_THAT(outputs, ElementsAre(ElementsAre(0.5f, 0.25f), ElementsAre(-0.5f, -1.0f)));

  host.Set(Gain, 0.75);
  // +12 dB is a factor of 3.981. Every sample of the block has to have it already, the first one
  // too.
  EXPECT_THAT(host.ProcessConstant(0.1f), Each(FloatNear(0.3981f, 1e-4f)));
  EXPECT_EQ(host.GetText(Gain), "+12.00 dB");
  host.Set(Invert, 1);
  EXPECT_THAT(host.ProcessConstant(0.1f), Each(FloatNear(-0.3981f, 1e-4f)));
}

TYPED_TEST(InterfaceTest, IgnoresParametersThatTheHostDoesNotHave) {
  auto& host = this->m_host;
  const std::string state = host.GetState();
  for (const int index : {-1, static_cast<int>(ParameterCount), 5000, 10200, INT32_MAX, INT32_MIN}) {
    host.Set(index, 1);
    host.ProcessConstant(0);
    EXPECT_EQ(host.Get(index), 0) << index;
  }
  for (const double value : {std::nan(""), -3.0, 7.0}) {
    host.Set(Gain, value);
    host.ProcessConstant(0);
    // NaN fails both comparisons, so this also catches a NaN that got through.
    EXPECT_TRUE(host.Get(Gain) >= 0 && host.Get(Gain) <= 1) << value;
  }
  // With the gain back at its default the state must equal the first one, which shows that none of
  // the wrong indices changed anything else.
  host.Set(Gain, 0.5);
  host.ProcessConstant(0);
  EXPECT_EQ(host.GetState(), state);
}

TYPED_TEST(InterfaceTest, ReportsTheLatency) {
  auto& host = this->m_host;
  // Counted from here, since a host may have heard of a latency while it was set up.
  const int reports = host.latencyReports;
  host.Set(Delay, 0.1);
  host.ProcessConstant(0);
  EXPECT_EQ(host.GetLatency(), 100);
  // The report may come from another thread after the block, so the test waits for it; more than
  // one would fail as well.
  EXPECT_EQ(Eventually([&] { return host.latencyReports.load(); }, reports + 1), reports + 1);
  const std::vector<float> output = host.ProcessConstant(1, 200);
  // The block is longer than the delay: 100 samples of earlier silence come first, then the ones.
  EXPECT_EQ(std::ranges::count_if(output, [](float x) { return x < 0.5f; }), 100);
}

TYPED_TEST(InterfaceTest, TakesAndSendsMidi) {
  auto& host = this->m_host;
  host.Send({3, 9, 60, 1.0f, true});
  host.Send({5, 9, 60, 0.0f, false});
  host.ProcessConstant(0);
  ASSERT_EQ(host.received.size(), 2u);
  const MidiNote on = host.received[0], off = host.received[1];
  EXPECT_TRUE(on.channel == 9 && on.note == 60 && on.isOn && on.velocity > 0.99f);
  // Only the distance between the notes is fixed, 5 - 3 = 2, because the plug-in may shift both.
  EXPECT_TRUE(off.channel == 9 && off.note == 60 && !off.isOn && off.offset == on.offset + 2);
  host.received.clear();
  // Another block without input must not send the notes a second time.
  host.ProcessConstant(0);
  EXPECT_TRUE(host.received.empty());
}

TYPED_TEST(InterfaceTest, TakesMidiAtItsPlaceInALongBlock) {
  auto& host = this->m_host;
  // Places spread over 8192 samples. If the block is worked on in pieces, each offset has to be
  // counted from the start of the whole block again; one sample of rounding is allowed.
  const int offsets[] = {0, 700, 1500, 8000};
  for (const int offset : offsets) host.Send({offset, 0, 60, 1, true});
  host.ProcessConstant(0, 8192);
  ASSERT_EQ(host.received.size(), std::size(offsets));
  for (size_t i = 0; i < std::size(offsets); ++i) EXPECT_NEAR(host.received[i].offset, offsets[i], 1);
}

TYPED_TEST(InterfaceTest, HearsWhatThePluginChanges) {
  auto& host = this->m_host;
  // Controller 7 is the MIDI channel volume, which moves the gain here. The change starts in the
  // plug-in, so the host has to be told of it.
  host.SendController(7, 1);
  host.ProcessConstant(0);
  EXPECT_TRUE(Eventually([&] { return host.HasHeard(Gain, 1); }));
  EXPECT_EQ(host.Get(Gain), 1);
}

// Hosts send back what they hear, and the value may be another one by then.
TYPED_TEST(InterfaceTest, KeepsItsValueWhenAnEarlierOneComesBack) {
  auto& host = this->m_host;
  // On a busy machine it may come so late that it counts as a new one.
  EXPECT_TRUE(Eventually([&] {
    host.automations.clear();
    for (const double volume : {0.3, 0.8}) {
      host.SendController(7, volume);
      host.ProcessConstant(0);
    }
    // Returns what was heard for 0.3 when the plug-in is already at 0.8. It has to be recognised
    // as an echo and must not pull the gain back.
    host.Set(Gain, host.automations.at(0).second);
    host.ProcessConstant(0);
    return std::fabs(host.Get(Gain) - 0.8) < 0.01;
  }));
}

// On a busy machine a call takes long, and what it uses of the host goes with the plug-in.
TYPED_TEST(InterfaceTest, GoesWhenACallToTheHostHasReturned) {
  std::atomic<int> begun = 0, over = 0;
  // The fixture's host exists already, so only threads of the second host can make a difference.
  const int64_t threads = CountThreads();
  {
    TypeParam host(this->m_module);
    host.onHeard = [&](Instance::Heard, int, double) {
      ++begun;
      // Keeps the call open long enough for the host to be destroyed in the middle of it. Equal
      // counts afterwards show that the destructor waited.
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      ++over;
    };
    host.Set(Delay, 0.1);
    host.ProcessConstant(0);
    ASSERT_TRUE(Eventually([&] { return begun > 0; }));
  }
  EXPECT_EQ(over, begun);
  EXPECT_EQ(CountThreads(), threads) << "the host may end its process now";
}

TYPED_TEST(InterfaceTest, FollowsTheTransport) {
  auto& host = this->m_host;
  // Runs one block with the given time and returns the text in which the plug-in shows what it
  // understood: tempo, meter, position, start of the bar and flags such as p while playing.
  const auto next = [&](HostTime time) {
    host.time = time;
    host.ProcessConstant(0);
    return host.GetText(Time);
  };
  EXPECT_EQ(next({.tempo = 90, .position = 1, .numerator = 3}), "90 3/4 1|0");
  EXPECT_EQ(next({.position = 1.5, .isPlaying = true}), "120 4/4 1.5|0p");
  // In 4/4 a bar starts on a whole beat, so 3.9 is taken as 4. The cycle from 2 to 8 adds the c;
  // the one from 8 to 8 below has no length and doesn't.
  EXPECT_EQ(next({.position = 3.4, .barStart = 3.9, .cycleStart = 2, .cycleEnd = 8, .isPlaying = true}),
            "120 4/4 3.4|4cp");
  EXPECT_EQ(next({.position = 13, .barStart = 12, .cycleStart = 8, .cycleEnd = 8, .isPlaying = true}),
            "120 4/4 13|12pj");
  // Bars of eighths begin at halves of a beat.
  EXPECT_EQ(next({.position = 14, .barStart = 13.6, .numerator = 7, .denominator = 8}), "120 7/8 14|13.5");
  // What a host doesn't know stays.
  EXPECT_EQ(next({.tempo = 0, .position = std::nan(""), .barStart = HUGE_VAL, .numerator = 0, .denominator = 0}),
            "120 7/8 14|13.5");
}

// --- State: of the same form through both

template <class Host>
void ExpectStateRestores(const std::string& state) {
  const LoadedModule module;
  Host host(module);
  host.SetState(state);
  EXPECT_EQ(host.GetText(Gain), "+12.00 dB");
  EXPECT_EQ(host.GetText(Shape), "Hard");
  EXPECT_EQ(host.GetLatency(), 100);
  // A state that came in as plain XML is also written back in the form that starts with this byte.
  EXPECT_EQ(host.GetState().substr(0, 1), "\x78");
}

TYPED_TEST(InterfaceTest, KeepsItsStateInEitherKindOfProject) {
  auto& host = this->m_host;
  host.Set(Gain, 0.75);
  host.Set(Delay, 0.1);
  host.Set(Shape, 0.5);
  host.ProcessConstant(0);
  const std::string state = host.GetState();
  ExpectStateRestores<Vst2Instance>(state);
  ExpectStateRestores<Vst3Instance>(state);
  // The same settings as above, but in the parameters' own units instead of the host's range, so
  // both forms meet the same expectations.
  const std::string plain = R"(<?xml version="1.0"?>
<settings parameterGain="12" parameterDelay="100" parameterShapeEnum="Hard"/>)";
  ExpectStateRestores<Vst2Instance>(plain);
  ExpectStateRestores<Vst3Instance>(plain);
}

TYPED_TEST(InterfaceTest, RefusesWhatIsNoState) {
  auto& host = this->m_host;
  // The gain is moved off its default, so a bad state that resets the plug-in would be noticed as
  // well as one that is loaded in part.
  host.Set(Gain, 0.75);
  host.ProcessConstant(0);
  const std::string state = host.GetState();
  std::string damaged = state;
  // Changes one byte in the middle, so the beginning still looks like a proper state and the
  // damage shows only while it is read.
  damaged[damaged.size() / 2] ^= 0x55;
  for (const std::string& bad : {std::string(), std::string(5000, '\xAB'), std::string("  \n "),
                                 state.substr(0, state.size() / 2), damaged, std::string("x\x9C", 2)}) {
    host.SetState(bad);
    EXPECT_EQ(host.GetState(), state) << bad.size();
  }
}

}  // namespace
