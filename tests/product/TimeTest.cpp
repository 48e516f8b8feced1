// Whether the plug-in keeps time with the song, live and in a render, as hosts hear it.
//
// TIME_CASES=FIRST-LAST searches other cases than usual.
#include <gtest/gtest.h>

#include <array>
#include <cstdio>
#include <cstdlib>

#include "dsp/filters/FilterType.h"
#include "plugin/hosts/Vst2Instance.h"
#include "plugin/hosts/Vst3Instance.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "support/Sound.h"
#include "support/UserFolder.h"

namespace {

using Levels = std::vector<double>;  // in dB, at each sample

// At 120 beats a minute a beat is half a second, so this holds at 48 kHz. The hosts have to run at
// that tempo and rate.
constexpr int kBeat = 24000;  // in samples, at 120 beats a minute
constexpr int kInputGain = OmbrellAudioEffectPlugin::InputGain;

struct Event {
  // The order matters: Send() uses the first three as indexes into its status bytes, and takes
  // those below Controller for notes.
  enum Kind { NoteOff, NoteOn, Controller, Automation } kind;
  int at;  // in samples
  int number;
  double value;
};

void Send(Vst2Instance& host, const Event& event, int offset) {
  constexpr int kStatus[] = {0x80, 0x90, 0xB0};
  // Automation has no status byte and, in VST 2.4, no place within a block, so the offset is
  // dropped.
  if (event.kind == Event::Automation) {
    host.Set(event.number, event.value);
  } else {
    host.SendMidi(offset, kStatus[event.kind], event.number, std::lround(event.value * 127));
  }
}

void Send(Vst3Instance& host, const Event& event, int offset) {
  if (event.kind < Event::Controller)
    return host.Send({offset, 0, event.number, static_cast<float>(event.value), event.kind == Event::NoteOn});
  if (event.kind == Event::Controller) {
    host.SendController(event.number, event.value);
  } else {
    host.changes.Add(event.number, {event.value});
  }
  // Relies on the call above having put its queue at the end, and moves that change to the event's
  // sample. Notes carry their own offset and have returned already.
  host.changes.queues.back().offset = offset;
}

struct Song {
  double from = 0;                 // in beats
  int block = 256;                 // 0 for blocks of all lengths
  // Play() goes through them once, so an event behind a later one could be sent too late, with a
  // negative offset.
  std::vector<Event> events = {};  // in their order
  // If empty, the side-chain gets the same constant as the input. Otherwise it must be at least as
  // long as what is played.
  std::vector<float> key = {};     // in the side-chain
};

// The gain that a constant goes through.
template <class Host>
Levels Play(Host& host, int length, const Song& song = {}) {
  // 0.1 goes in, so an output of 0.2 counts as +6 dB. The first output channel stands for both.
  // Samples below 1e-6 count as -100 dB, which keeps zero and negative values out of the
  // logarithm.
  Levels levels;
  std::minstd_rand random;
  auto event = song.events.begin();
  host.time.isPlaying = true;
  for (int at = 0, count; at < length; at += count) {
    // With block 0 the lengths are powers of two from 1 to 8192, in the same order on each call,
    // as the generator has no seed.
    const int wanted = song.block ? song.block : 1 << std::uniform_int_distribution(0, 13)(random);
    count = std::min(wanted, length - at);
    host.time.position = song.from + static_cast<double>(at) / kBeat;
    // With blocks of 256, an event at sample 300 goes with the second block at offset 44.
    for (; event != song.events.end() && event->at < at + count; ++event) Send(host, *event, event->at - at);
    const std::vector<float> part(count, 0.1f);
    std::vector<float> key = part;
    if (!song.key.empty()) std::copy_n(song.key.begin() + at, count, key.begin());
    const auto outputs = host.Process({part, part, key, key});
    for (const float sample : outputs[0]) levels.push_back(20 * std::log10(std::max(sample, 1e-6f) / 0.1));
  }
  return levels;
}

// --- States

// Moves the output gain through most of its range.
std::string Modulator(const std::string& attributes, const std::string& parts = "") {
  return "<LFO0 Enabled=\"1\" " + attributes + ">" + parts +
         R"(<Parameter ParameterName="Output gain" FullRange="4" Value="0.2" MaxValue="0.8"/></LFO0>)";
}
std::string With(const std::string& modulators, const std::string& attributes = "", const std::string& parts = "") {
  return "<settings " + attributes + "><LFOs>" + modulators + "</LFOs>" + parts + "</settings>";
}

// There is no host here. Tests make their own, often a new one for each setting, so that none
// starts with the past of another.
template <class Host>
class TimeTest : public testing::Test {
 protected:
  const UserFolder m_folder;
  const LoadedModule m_module;
};
using Hosts = testing::Types<Vst2Instance, Vst3Instance>;
TYPED_TEST_SUITE(TimeTest, Hosts);

// --- The same song in blocks of any length gives the same sound

// What moves takes up to a part of a block to get there, and where the parts begin depends on the blocks.
constexpr int kTolerance = 384;

// The sample at which a level is none that the others pass through about then; -1 for none.
int FindDifference(const Levels& levels, const Levels& others) {
  // Sample 1000 is held against samples 616 to 1383 of the others. If those run from -6 to -3 dB,
  // -6.4 passes and -6.6 doesn't. A level may thus come early or late, but has to be one that the
  // others reach nearby. Both must have the same length, or a window could be empty.
  for (int i = 0; i < static_cast<int>(levels.size()); ++i) {
    const auto begin = others.begin() + std::max(i - kTolerance, 0);
    const auto end = others.begin() + std::min<int>(i + kTolerance, others.size());
    const auto [low, high] = std::minmax_element(begin, end);
    if (levels[i] < *low - 0.5 || levels[i] > *high + 0.5) return i;
  }
  return -1;
}

TYPED_TEST(TimeTest, TheSameSongSoundsTheSameInBlocksOfAnyLength) {
  int first = 0, last = 5;
  // TIME_CASES=5-50 runs cases 5 to 49. Without it, cases 0 to 4 run.
  if (const char* cases = std::getenv("TIME_CASES")) std::sscanf(cases, "%d-%d", &first, &last);
  for (int i = first; i < last; ++i) {
    // The seed depends on the case alone, so a failing case can be run by itself. The + 1 keeps
    // cases 0 and 1 apart, since this generator takes a seed of 0 for 1.
    std::minstd_rand random(i + 1);
    random.discard(9);  // the first ones of neighbouring seeds are alike
    const auto draw = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    const auto choose = [&](int count) { return std::uniform_int_distribution(0, count - 1)(random); };
    const auto value = [&](double low, double high) { return std::to_string(draw(low, high)) + "\""; };

    const std::string sync = "<Sync Enabled=\"1\" Length=\"" + std::to_string(choose(4)) + "\" Type=\"" +
                             std::to_string(choose(4)) + "\" Phase=\"" + value(0, 1) + "/>";
    const std::string key = " SideChain=\"1\"", notes = "<MIDIEnvelope Attack=\"" + value(0.003, 0.1) + " Decay=\"" +
                                                        value(0.003, 0.1) + " Sustain=\"" + value(0, 1) +
                                                        " Release=\"" + value(0.003, 0.2) + "/>";
    // All nine are written out though one is used. A new one that draws numbers changes what is
    // drawn after it, and the case numbers then stand for other songs.
    const std::string modulators[] = {
        Modulator("", sync),
        Modulator("Mode=\"Random\"", "<Random Project=\"0\" Speed=\"" + value(-2, 2) + "/>"),
        Modulator("Mode=\"Random\"", sync + "<Random LFOModulation=\"" + value(0, 1) + "/>"),
        Modulator("Mode=\"Envelope\"" + key, "<Envelope Project=\"0\" FollowerMode=\"Logarithmic\" Attack=\"" +
                                                 value(0.003, 0.1) + " Release=\"" + value(0.01, 0.3) + "/>"),
        Modulator("Mode=\"MIDI Envelope\"" + key, notes + R"(<AudioEnvelope Threshold="Audio" Project="0"/>)"),
        Modulator("Mode=\"MIDI Envelope\"", notes + R"(<AudioEnvelope Threshold="MIDI" Project="0"/>)"),
        Modulator("", sync + "<MIDIReset Enabled=\"1\" Phase=\"" + value(0, 1) + "/>"),
        Modulator("Mode=\"Pitch\"" + key, R"(<Pitch Threshold="0.01"/>)"),
        "",
    };
    const int kind = choose(std::size(modulators));
    const std::string controller = R"(<Controllers><Controller0 Enabled="1" ParameterName="Input gain" Controller="20"
        FullRange="4" Value="0.4" MaxValue="0.7"/></Controllers>)";
    const std::string state =
        With(modulators[kind], "upsampling=\"" + std::to_string(choose(3) ? 1 : 2) + "\"", choose(2) ? controller : "");

    const int length = 2 * kBeat + choose(kBeat);
    Song song = {.from = choose(4) ? draw(-3, 50) : 0};
    const auto add = [&](Event::Kind type, int number, int at, double amount) {
      song.events.push_back({type, at, number, amount});
    };
    // Notes begin more than 9000 samples before the end and last less than that, so each note-off
    // still falls within the song.
    for (int at = choose(9000); at < length - 9000; at += choose(9000)) {
      const int note = 40 + choose(40);
      add(Event::NoteOn, note, at, draw(0.1, 1));
      add(Event::NoteOff, note, at + choose(9000), 0);
      // 20 is the controller that the state above listens to, and 64 is the sustain pedal in MIDI.
      add(Event::Controller, choose(4) ? 20 : 64, choose(length), draw(0, 1));
      if (std::is_same_v<TypeParam, Vst3Instance>) add(Event::Automation, kInputGain, choose(length), draw(0.4, 0.7));
    }
    // Controllers and automation were put at random places. A stable sort keeps a note-on ahead of
    // its note-off when both fall on the same sample.
    std::ranges::stable_sort(song.events, {}, &Event::at);
    // The last tone may run past the end of the song, as Play() needs no exact length. About one
    // part in three is silent, which lets envelopes fall.
    for (int at = 0, part; at < length; at += part) {
      part = 2000 + choose(14000);
      const std::vector<float> tone = Sine(draw(100, 1000), choose(3) ? draw(0.05, 0.9) : 0, part);
      song.key.insert(song.key.end(), tone.begin(), tone.end());
    }

    const auto play = [&](int block) {
      TypeParam host(this->m_module);
      host.SetState(state);
      host.Restart();
      song.block = block;
      return Play(host, length, song);
    };
    const Levels expected = play(16);  // modulators move in steps of a block, and longer ones would miss their peaks
    for (const int block : {0, 1 << (7 + choose(7)), 100 + choose(9000)}) {
      const Levels levels = play(block);
      const int place = FindDifference(levels, expected);
      // The message is put together only when the check fails, so place isn't -1 where it serves
      // as an index.
      EXPECT_EQ(place, -1) << "case " << i << ", modulator " << kind << ", block " << block << ": " << levels[place]
                           << " dB instead of " << expected[place] << "\n"
                           << state;
    }
  }
}

// --- The song's position

const std::string kOnceABeat = Modulator("", R"(<Sync Enabled="1" Length="2" Phase="0"/>)");

// In beats. The sound begins in each of them as it does two beats later.
TYPED_TEST(TimeTest, ASynchronisedModulatorIsInItsPlaceWhereverTheSongStarts) {
  for (const int block : {128, 4096}) {
    for (const double from : {-1.7, 12.3}) {
      TypeParam first(this->m_module), second(this->m_module);
      for (Instance* host : {static_cast<Instance*>(&first), static_cast<Instance*>(&second)})
        host->SetState(With(kOnceABeat));
      // With one turn a beat, beats 12.3 and 14.3 have the same phase, so the two have to sound
      // alike from the start.
      EXPECT_EQ(FindDifference(Play(second, 3 * kBeat, {.from = from, .block = block}),
                               Play(first, 3 * kBeat, {.from = from + 2, .block = block})),
                -1)
          << from;
    }
  }
}

// The samples at which it gets louder than 0 dB.
std::vector<int> FindRises(const Levels& levels) {
  std::vector<int> rises;
  for (size_t i = 1; i < levels.size(); ++i)
    if (levels[i - 1] < 0 && levels[i] >= 0) rises.push_back(static_cast<int>(i));
  return rises;
}

TYPED_TEST(TimeTest, ASynchronisedModulatorIsInTimeWithTheSound) {
  for (const char* attributes : {"", R"(upsampling="2")", R"(upsampling="4")"}) {
    TypeParam host(this->m_module);
    host.SetState(With(kOnceABeat, attributes));
    host.Restart();
    // The LFO goes up through 0 dB, the middle of its range, on each beat, so the last rise
    // belongs to sample 48000. The output is later by the latency, and the modulation has to be
    // late by just as much. If there were no rise, back() would have nothing to return.
    EXPECT_NEAR(FindRises(Play(host, 3 * kBeat)).back(), 2 * kBeat + host.GetLatency(), 64) << attributes;
  }
}

// --- Renders and stops

// So many presets take longer to load than a few blocks to render.
TYPED_TEST(TimeTest, ARenderHearsAnAutomatedPresetInItsPlace) {
  std::string presets;
  for (int i = 0; i < 300; ++i) presets += "<preset name=\"" + std::to_string(i) + "\" parameterGainOut=\"-12\"/>";
  this->m_folder.Write("Vantorel/Tessivarpresets.xml", "<Tessivarpresets>" + presets + "</Tessivarpresets>");
  // VST 2.4 sets parameters between blocks.
  const int place = std::is_same_v<TypeParam, Vst3Instance> ? 12000 : 8192;
  for (const int block : {256, 8192}) {
    TypeParam host(this->m_module);
    host.isRendering = true;
    const Event next = {Event::Automation, place, host.Find("Preset trigger - next"), 1};
    const Levels levels = Play(host, kBeat, {.block = block, .events = {next}});
    const auto heard = std::ranges::find_if(levels, [](double level) { return level < -11; });
    // If the preset is never heard, the place found is the end, 24000, and this fails. 1200
    // samples are 25 ms.
    EXPECT_NEAR(heard - levels.begin(), place, 1200) << block;
  }
}

TYPED_TEST(TimeTest, APitchModulatorHearsNothingFromBeforeARestart) {
  const std::string state = With(Modulator(R"(Mode="Pitch" SideChain="1")", R"(<Pitch Threshold="0.01"/>)"));
  TypeParam fresh(this->m_module), used(this->m_module);
  fresh.SetState(state);
  used.SetState(state);
  // If this tone were still in what the pitch detector measures after the restart, the gain would
  // begin elsewhere than in the fresh instance.
  Play(used, 54400, {.key = Sine(1500, 0.1, 54400)});
  used.Restart();
  const Song song = {.key = Sine(100, 0.1, kBeat)};
  EXPECT_EQ(FindDifference(Play(used, kBeat, song), Play(fresh, kBeat, song)), -1);
}

// Hosts may stop giving blocks when the tail is over.
TEST(Tail, LastsAsLongAsTheSoundRings) {
  const UserFolder folder;
  const LoadedModule module;
  std::minstd_rand random(1);
  const auto draw = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  for (const char* type : IdentifiersOf(MBandType())) {
    for (int i = 0; i < 3; ++i) {
      // x is the decimal logarithm of the frequency, so the band lies between about 40 and 316 Hz.
      // The tone has the band's own frequency, to set it ringing.
      const double x = draw(1.6, 2.5), frequency = std::pow(10, x);
      const std::string band = std::string("<point type=\"") + type + "\" x=\"" + std::to_string(x) + "\" y=\"" +
                               std::to_string(draw(-24, 24)) + "\" q=\"" + std::to_string(draw(0.3, 5)) +
                               "\" Order=\"" + std::to_string(static_cast<int>(draw(0, 6))) + "\"/>";
      Vst3Instance host(module);
      host.SetState("<settings><Graph>" + band + R"(<point enabled="0"/><point enabled="0"/><point enabled="0"/>
          <point enabled="0"/><point enabled="0"/><point enabled="0"/></Graph></settings>)");
      const auto tail = static_cast<int>(host.processor->getTailSamples());
      std::vector<float> sound = Sine(frequency, 0.1, 2 * kBeat);
      // Adds four beats of silence after the two of the tone, for the sound to ring in.
      sound.resize(6 * kBeat);
      const std::vector<float> output = host.Process({sound, sound, sound, sound})[0];
      const float heard = 0.0018f * *std::ranges::max_element(output);  // 55 dB less
      // Walks back from the end to the last sample that still counts as heard, and no further than
      // the end of the tone.
      int last = static_cast<int>(output.size()) - 1;
      while (last > 2 * kBeat && std::fabs(output[last]) < heard) --last;
      // If the sound is heard for 3000 samples after the tone, the tail must be between 3000 and
      // 10 * 3000 + 24000 = 54000. A shorter one would cut it off, and a much longer one would
      // keep hosts working for nothing.
      EXPECT_GE(tail, last - 2 * kBeat) << band;
      EXPECT_LE(tail, 10 * (last - 2 * kBeat) + kBeat) << band;
    }
  }
}

}  // namespace
