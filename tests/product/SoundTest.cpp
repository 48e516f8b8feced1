// What is heard while settings change. Whatever moves, and however fast, the sound stays between what was set before
// and what is set now: it gets hardly louder than any of the settings on the way, doesn't click, and comes to rest as
// the new one.
//
// SOUND_CASES=FIRST-LAST runs other cases than usual.
#include <gtest/gtest.h>

#include <array>
#include <cstdio>
#include <cstdlib>
#include <map>

#include "plugin/hosts/Vst2Instance.h"
#include "plugin/hosts/Vst3Instance.h"
#include "product/hostIndex.h"
#include "support/Sound.h"
#include "support/UserFolder.h"

namespace {

using Sound = std::vector<float>;
using Settings = std::map<int, double>;  // normalised, by the parameter's number

using enum OmbrellAudioEffectPlugin::Parameter;
using enum BandParameter::Index;
// Plays tones and noise through the plug-in while its settings move or a state is loaded, and
// compares the result with runs in which nothing moves. The fixture's Move sets parameters block
// by block, while Play only feeds a host after a state was loaded. Three measures judge the sound:
// its peak, its largest jump and its distance from another sound. The limits are relative to the
// loudest of the resting runs or to the tone itself, so settings that are loud on their own aren't
// blamed on the change.
constexpr int Band(BandParameter::Index parameter, int band = 4) { return HostIndex(band, parameter); }
// A type is set as its number divided by 13, the last number: 8 / 13.0 is type 8, and 1 is type
// 13.
constexpr int kTypes = 14;

// In samples at 48 kHz: half a second in all, the change after a tenth, and the last tenth, in
// which the new settings must have been reached. At other rates they are multiplied by the speed.
constexpr size_t kLength = 24000, kChange = 4800, kRest = 19200;

#ifdef TESSIVAR_SANITIZE  // which is slow
constexpr int kCases = 40;
#else
constexpr int kCases = 220;
#endif

double ToDecibels(double factor) { return 20 * std::log10(factor); }

// A single value that isn't finite makes the peak infinite, and no later sample brings it down, so
// any limit on the peak fails.
double PeakFrom(const Sound& sound, size_t first) {
  double peak = 0;
  for (size_t i = first; i < sound.size(); ++i)
    peak = std::isfinite(sound[i]) ? std::max<double>(peak, std::fabs(sound[i])) : HUGE_VAL;
  return peak;
}

// A jump in the sound or in its slope; a low tone has next to none.
double LargestStepFrom(const Sound& sound, size_t first) {
  // The third difference cancels constants, straight lines and parabolas. A jump from 0 to 1 gives
  // 1, -2 and 1, so it counts as 2; a ramp that starts with slope 1 gives 1 and -1, so it counts
  // as 1. It looks back three samples, so the first index must be 3 or more.
  double largest = 0;
  for (size_t i = first; i < sound.size(); ++i)
    largest = std::max(largest, std::fabs(sound[i] - 3.0 * sound[i - 1] + 3.0 * sound[i - 2] - sound[i - 3]));
  return largest;
}

// The second sound must be at least as long as the first.
double DistanceFrom(const Sound& a, const Sound& b, size_t first) {
  double distance = 0;
  for (size_t i = first; i < a.size(); ++i) distance = std::max<double>(distance, std::fabs(a[i] - b[i]));
  return distance;
}

class SoundTest : public testing::Test {
 protected:
  // A tenth of a second stays, then the settings go from the one to the other in so many blocks.
  Sound Move(const Settings& from, const Settings& to, size_t blocks, const Sound& input, size_t block) {
    // Part 0 sets everything, later parts just what differs. Each parameter of the new settings
    // must be among the old ones, or at() throws. At part 1 the interpolation gives exactly the
    // new value.
    const auto set = [&](double part) {
      for (const auto& [parameter, value] : to)
        if (part == 0 || value != from.at(parameter)) m_host.Set(parameter, std::lerp(from.at(parameter), value, part));
    };
    set(0);
    m_host.Restart();
    Sound output;
    // The first step comes before the block that reaches past the change. With blocks of 1200 in 4
    // steps, the parts 0.25, 0.5, 0.75 and 1 are set at the samples 4800, 6000, 7200 and 8400.
    for (size_t at = 0, done = 0; at < input.size(); at += block) {
      if (at + block > kChange * m_speed && done < blocks)
        set(static_cast<double>(++done) / static_cast<double>(blocks));
      const Sound part(input.begin() + at, input.begin() + std::min(at + block, input.size()));
      // All four inputs get the same sound, and the first output is kept.
      const Sound played = m_host.Process({part, part, part, part})[0];
      output.insert(output.end(), played.begin(), played.end());
    }
    return output;
  }

  const UserFolder m_folder;
  const LoadedModule m_module;
  // Declared after the module, so it is gone before the module is unloaded.
  Vst2Instance m_host{m_module};
  size_t m_speed = 1;  // of the samples, in 48 kHz
};

// Draws settings for each case, changes one parameter or all of them, and compares the change with
// resting runs at points along the way.
TEST_F(SoundTest, StaysBetweenTheSettingsOnItsWay) {
  int first = 0, last = kCases;
  // The last number is not run: 17-18 is case 17 alone. With a single number, all cases from there
  // on are run.
  if (const char* cases = std::getenv("SOUND_CASES")) std::sscanf(cases, "%d-%d", &first, &last);
  for (int i = first; i < last; ++i) {
    // A case depends on its own number alone, so it can be repeated without those before it. Seed
    // 0 would give the same numbers as seed 1, hence the added one.
    std::minstd_rand random(i + 1);
    random.discard(9);  // the first ones of neighbouring seeds are alike
    const auto draw = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    const auto choose = [&](int count) { return std::uniform_int_distribution(0, count - 1)(random); };

    // What hosts don't automate.
    const size_t speed = choose(8) ? 1 : 4;
    const int upsampling = std::array{1, 1, 1, 2, 4}[choose(5)];
    const double link = choose(3) ? 1 : draw(0, 1);
    std::string bands;
    for (int band = 0; band < 7; ++band) bands += "<point Dynamics.LinkChannels=\"" + std::to_string(link) + "\"/>";
    m_host.Call(vst2::SetActive, 0, 0);
    m_host.Call(vst2::SetSampleRate, 0, 0, nullptr, static_cast<float>(kRate * speed));
    m_host.SetState("<settings upsampling=\"" + std::to_string(upsampling) + "\"><Graph>" + bands +
                    "</Graph></settings>");
    m_speed = speed;

    // Two bands in some way, and what is around them.
    Settings from = {{DryWet, choose(3) ? 1 : draw(0.2, 1)},
                     {InputGain, draw(0.4, 0.6)},
                     {OutputGain, draw(0.4, 0.6)},
                     {SoftSaturation, choose(3) ? 0 : draw(0, 1)},
                     {HighPass, choose(3) ? 0 : draw(0, 0.6)},
                     {LowPass, choose(3) ? 1 : draw(0.5, 1)}};
    const auto drawBand = [&](Settings& settings, int band) {
      settings[Band(Enable, band)] = choose(4) > 0;
      settings[Band(Frequency, band)] = draw(0.1, 1);
      settings[Band(Gain, band)] = draw(0.25, 0.75);
      settings[Band(Q, band)] = choose(2) ? 0.874617 : draw(0.5, 1);
      settings[Band(Type, band)] = choose(kTypes) / (kTypes - 1.0);
      settings[Band(Harmonics, band)] = choose(3) ? 0.5 : draw(0.2, 0.8);
      settings[Band(HarmonicsSemitones, band)] = 11 / 47.0;
      settings[Band(Dynamics, band)] = choose(3) ? 0.5 : draw(0.3, 0.7);
      settings[Band(Attack, band)] = choose(2) ? 0 : draw(0.1, 0.45);   // up to 40 ms
      settings[Band(Release, band)] = choose(2) ? 0 : draw(0.1, 0.35);  // up to 150 ms
      settings[Band(Threshold, band)] = draw(0, 0.5);
    };
    drawBand(from, 3);
    drawBand(from, 4);
    // One of them changes, a band, or all.
    Settings others = from, to = from;
    drawBand(others, 3);
    drawBand(others, 4);
    // The parameter's number picks its range from the array. The fifth entry is 0 because number 4
    // isn't in the list. All ranges are drawn in each pass, even those that aren't used.
    for (const int parameter : {DryWet, InputGain, OutputGain, SoftSaturation, HighPass, LowPass})
      others[parameter] = std::array{draw(0.2, 1), draw(0.3, 0.7), draw(0.3, 0.7), draw(0, 1),
                                     0.0,          draw(0, 0.6),   draw(0.5, 1)}[parameter];
    // There are 28 settings, 6 general ones and 11 for each of two bands. A draw from 0 to 27
    // changes the one in that place, 28 changes all.
    const int changed = choose(static_cast<int>(from.size()) + 1);
    if (changed < static_cast<int>(from.size())) {
      const int parameter = std::next(from.begin(), changed)->first;
      to[parameter] = others[parameter];
    } else {
      to = others;
    }

    const size_t block = std::array{16, 64, 240, 480, 1200, 2400}[choose(6)];
    // The steps end within 7200 samples after the change, so that 20 blocks of 1200 become 6. That
    // leaves time to settle before the last tenth is compared.
    const size_t blocks = std::min<size_t>(std::array{1, 1, 4, 20}[choose(4)], 7200 / block);
    const int sound = choose(3);
    // At four times the rate the sine gets a quarter of the frequency and four times the length,
    // which makes it the same tone for the same time.
    const Sound input =
        sound < 2 ? Sine(std::array{50.0, 200.0}[sound] / speed, 0.3, kLength * speed) : Noise(0.3, kLength * speed);
    const size_t change = kChange * speed;
    // Starts at the input's own level, so that settings which nearly mute the sound don't make the
    // limits tiny.
    double loudest = 0.3, step = 0;
    Sound rest;
    // Part 1 has to stay last, as the comparison at the end uses the sound that is left over from
    // the final round.
    std::vector<double> parts = {0, 0.2, 0.4, 0.6, 0.8};
    // A type that changes in a few steps passes others, which are as loud as they are.
    for (size_t k = 1; k < blocks && blocks <= 4; ++k) parts.push_back(static_cast<double>(k) / blocks);
    parts.push_back(1);
    for (const double part : parts) {
      // The draw may leave everything as it was. One resting run is enough then, and it is also
      // the target.
      if (from == to && part > 0) break;
      Settings between = from;
      for (auto& [parameter, value] : between) value = std::lerp(value, to[parameter], part);
      rest = Move(between, between, 1, input, 480);
      loudest = std::max(loudest, PeakFrom(rest, change));
      step = std::max(step, LargestStepFrom(rest, change));
    }
    const Sound moved = Move(from, to, blocks, input, block);
    std::string text = "case " + std::to_string(i) + ": in " + std::to_string(blocks) + " blocks of " +
                       std::to_string(block) + ", sound " + std::to_string(sound) + " at " +
                       std::to_string(speed * 48) + " kHz, upsampling " + std::to_string(upsampling);
    for (const auto& [parameter, value] : from)
      if (value != to[parameter] || parameter == Band(Type))
        text += "\n" + m_host.GetName(parameter) + " " + std::to_string(value) + " -> " + std::to_string(to[parameter]);
    EXPECT_LT(ToDecibels(PeakFrom(moved, change) / loudest), 4) << text;
    // What the resting runs have in steps of their own is taken off first. Noise is nothing but
    // steps, so its limit is infinite.
    EXPECT_LT((LargestStepFrom(moved, change) - step) / loudest, sound < 2 ? 0.012 : HUGE_VAL) << text;
    EXPECT_LT(DistanceFrom(moved, rest, kRest * speed) / loudest, 0.05) << text;
  }
}

// Its dynamics know the level before it is heard, however slow they are.
TEST_F(SoundTest, IsNotTooLoudWhenABandWithDynamicsBecomesAnother) {
  Settings slope = {{Band(Enable), 1},   {Band(Type), 8 / 13.0}, {Band(Frequency), 0.4}, {Band(Gain), 1},
                    {Band(Dynamics), 0}, {Band(Attack), 0.56},   {Band(Threshold), 0}};
  Settings peak = slope;
  peak[Band(Type)] = 0;
  const Sound tone = Sine(200, 0.3, kLength);
  // The attack is slow, so the resting runs are measured in their last tenth. The moving one is
  // measured from the change on, where a band that starts without knowing the level would stick
  // out.
  const double loudest =
      std::max(PeakFrom(Move(slope, slope, 1, tone, 480), kRest), PeakFrom(Move(peak, peak, 1, tone, 480), kRest));
  EXPECT_LT(ToDecibels(PeakFrom(Move(slope, peak, 1, tone, 480), kChange) / loudest), 4);
}

// A state whose other bands are off.
std::string StateWith(const std::string& bands, const std::string& rest = "", const std::string& attributes = "") {
  std::string state = "<settings " + attributes + "><Graph>" + bands;
  // Counts the bands by their opening brackets and fills up to seven. Two bands get five that are
  // off. A band must therefore be a single tag without others inside.
  for (auto i = std::ranges::count(bands, '<'); i < 7; ++i) state += "<point enabled=\"0\"/>";
  return state + "</Graph>" + rest + "</settings>";
}

// Feeds the sound to all four inputs in blocks, of which the last may be shorter, and keeps the
// first output.
template <class Host>
Sound Play(Host& host, const Sound& input, size_t block) {
  Sound output;
  for (size_t at = 0; at < input.size(); at += block) {
    const Sound part(input.begin() + at, input.begin() + std::min(at + block, input.size()));
    const Sound played = host.Process({part, part, part, part})[0];
    output.insert(output.end(), played.begin(), played.end());
  }
  return output;
}

// Whatever else changes, dynamic bands go on from the level that they know, or learn it before they are heard.
TEST_F(SoundTest, StaysBetweenTwoStatesWithDynamics) {
  const std::string hold = R"(Dynamics.Depth="-24" )", slow = R"(Dynamics.Attack="0.3" Dynamics.Release="2" )" + hold;
  const std::string unlinked = R"(Dynamics.LinkChannels="0" )" + slow;
  const auto band = [](const std::string& type, double x, double gain, const std::string& dynamics = "") {
    return "<point type=\"" + type + "\" x=\"" + std::to_string(x) + "\" y=\"" + std::to_string(gain) +
           "\" q=\"0.707107\" " + dynamics + "/>";
  };
  const struct {
    const char* name;
    std::string from, to;
    double frequency, before = 0.25, after = 0.25;  // of a tone
  } cases[] = {
      {"others change places where a tone begins",
       StateWith(band("Peak", 2, 3) + band("Peak", 3.9, 3) + band("Peak", 3, 0, hold)),
       StateWith(band("Peak", 3.9, 3) + band("Peak", 2, 3) + band("Peak", 3, 0, hold)), 1000, 0.003, 0.5},
      {"another type where a tone begins", StateWith(band("Peak", 3, 0, hold)),
       StateWith(band("LowShelf", 3.3, 0, hold)), 1000, 0.003, 0.5},
      {"another input gain", StateWith(band("Peak", 3, 0, slow), "", R"(parameterGain="-12")"),
       StateWith(band("Peak", 3, 0, slow), "", R"(parameterGain="12")"), 1000},
      {"another shelf before it", StateWith(band("LowShelf", 3.6, -18) + band("Peak", 3, 0, slow)),
       StateWith(band("LowShelf", 3.6, 6) + band("Peak", 3, 0, slow)), 1000},
      {"far away", StateWith(band("Peak", 2, 12, slow)), StateWith(band("Peak", 3.7, 12, slow)), 5000},
      {"far away, from a loud tone", StateWith(band("Peak", 3.7, 12, slow)), StateWith(band("Peak", 2, 12, slow)),
       5000},
      {"no longer linked", StateWith(band("Peak", 3, 0, slow)), StateWith(band("Peak", 3, 0, unlinked)), 1000},
      {"the right channel, too", StateWith(band("Peak", 3, 12, R"(R="0" )" + unlinked)),
       StateWith(band("Peak", 3, 12, unlinked)), 1000},
      {"a new band", StateWith(""), StateWith(band("Peak", 3, 18, slow)), 1000},
  };
  // The load comes after 1.5 seconds and is followed by one more, in windows of 10 ms. It must
  // fall on the start of a window, as it is found by comparing for equality: 72000 / 480 is 150.
  constexpr size_t kLoad = 72000, kEnd = 120000, kWindow = 480;
  for (const auto& [name, from, to, frequency, before, after] : cases) {
    // 1.5 seconds hold whole periods of 1000 and of 5000 Hz, so the two parts join without a break
    // in phase and just the level changes.
    Sound tone = Sine(frequency, before, kLoad);
    const Sound rest = Sine(frequency, after, kEnd - kLoad);
    tone.insert(tone.end(), rest.begin(), rest.end());
    // Both channels, in dB, from the change on.
    const auto play = [&](const std::string& first, const std::string& second) {
      // A new host for each run, so that the three runs don't inherit levels from one another.
      Vst2Instance host(m_module);
      std::vector<double> levels;
      host.SetState(first);
      for (size_t at = 0; at < kEnd; at += kWindow) {
        // The runs to compare with load nothing here, since a load would silence a block of
        // theirs, too.
        if (at == kLoad && first != second) host.SetState(second);
        const Sound part(tone.begin() + at, tone.begin() + at + kWindow);
        for (const Sound& channel : host.Process({part, part, part, part}))
          if (at >= kLoad) levels.push_back(ToDecibels(PeakFrom(channel, 0)));
      }
      return levels;
    };
    const std::vector<double> moved = play(from, to), former = play(from, from), present = play(to, to);
    // The levels of the two channels alternate, so index 7 is the second channel after 30 ms.
    for (size_t i = 2; i < moved.size(); ++i) {  // the block that meets a load is silent
      EXPECT_LT(moved[i], std::max(former[i], present[i]) + 4) << name << ", after " << i / 2 * 10 << " ms";
      EXPECT_GT(moved[i], std::min(former[i], present[i]) - 4) << name << ", after " << i / 2 * 10 << " ms";
    }
  }
}

// Four octaves up and down, four times a second. It used to stand still, and then leap by 48 dB.
TEST_F(SoundTest, FollowsAModulatorThatSweepsASteepFilter) {
  m_host.SetState(
      StateWith(R"(<point type="LowPass" x="3" q="0.707107" Order="5"/>)",
                R"(<LFOs><LFO0 Enabled="1" HiSpeed="1" Frequency="0.4"><Parameter FullRange="4" Value="0.3")"
                R"( MaxValue="0.7" ParameterName="Equalizer band 1 - Frequency 1"/></LFO0></LFOs>)"));
  constexpr size_t kStep = 240;
  const Sound sound = Play(m_host, Sine(1500, 0.3, 96000), 256);
  const auto getLevel = [&](size_t at) {
    // Levels below -40 dB all count as -40. Differences between sounds that are next to nothing
    // would otherwise look like leaps.
    return std::max(ToDecibels(PeakFrom({sound.begin() + at, sound.begin() + at + kStep}, 0) / 0.3), -40.0);
  };
  double lowest = 0, highest = -40;
  // Neighbouring stretches of 5 ms are compared, hence the room for two of them. Each holds 7.5
  // periods of the tone, enough to meet its peaks.
  for (size_t at = kChange; at + 2 * kStep <= sound.size(); at += kStep) {
    const double level = getLevel(at);
    EXPECT_NEAR(getLevel(at + kStep), level, 16) << at;
    lowest = std::min(lowest, level);
    highest = std::max(highest, level);
  }
  // A filter that stands still would pass the comparison of neighbours, so it must also be seen
  // nearly closed and nearly open.
  EXPECT_LT(lowest, -35);
  EXPECT_GT(highest, -1);
}

TEST_F(SoundTest, IsModulatedInLongBlocksAsInShortOnes) {
  const std::string state =
      StateWith(R"(<point type="Peak" x="2.7" y="12" q="0.707107"/>)",
                R"(<LFOs><LFO0 Enabled="1" Frequency="1"><Parameter ParameterName="Equalizer band 1 - Gain 1")"
                R"( FullRange="4" Value="0.25" MaxValue="0.75"/></LFO0></LFOs>)");
  // Each run gets a fresh host, so that the modulator starts alike in both. The length is a
  // multiple of either block, 192 times 256 and 24 times 2048.
  const auto play = [&](size_t block) {
    Vst2Instance host(m_module);
    host.SetState(state);
    return Play(host, Sine(500, 0.1, 49152), block);
  };
  const Sound expected = play(256), sound = play(2048);
  for (size_t i = 0; i < sound.size(); ++i) ASSERT_NEAR(sound[i], expected[i], 0.01) << i;
}

// In each state something takes what something else gives, so none changes the tone.
TEST_F(SoundTest, StaysAsLoudWhenOtherBandsAndGainsAreLoaded) {
  // 10 to the power of 2.3 is about 200, the frequency of the tone, so the two peaks cancel each
  // other where it is heard.
  const std::string up = R"(<point type="Peak" x="2.3" y="12" q="0.7"/>)";
  const std::string down = R"(<point type="Peak" x="2.3" y="-12" q="0.7"/>)";
  const std::string allUp = R"(<point type="LowShelf" x="4" y="12" q="0.7"/>)";
  const std::string states[] = {StateWith(up + down), StateWith(allUp, "", R"(parameterGain="-12")"),
                                StateWith(down + up), StateWith("", "", R"(parameterGain="12" parameterGainOut="-12")"),
                                // Half dry, with half the output gain.
                                StateWith("", "", R"(parameterGain="-12" parameterGainOut="24" parameterDepth="0.5")")};
  const Sound tone = Sine(200, 0.1, 9600);
  // One host plays through all of it. Each state follows the one before, also from one block size
  // to the next, and the peak is taken from the first sample on, where the change is.
  for (const size_t block : {64, 480, 4800})
    for (const std::string& state : states) {
      m_host.SetState(state);
      EXPECT_LT(ToDecibels(PeakFrom(Play(m_host, tone, block), 0) / 0.1), 3) << block << " " << state;
    }
}

// What filters remember of a low tone lasts longer than the passage.
TEST_F(SoundTest, DoesNotBurstWhenALoadedInputGainFalls) {
  const std::string peak = R"(<point type="Peak" x="1.8" y="3" q="2"/>)";
  const std::string states[] = {StateWith(peak, "", R"(parameterGain="18" parameterGainOut="-18")"),
                                StateWith(peak + peak, "", R"(parameterGain="-18" parameterGainOut="18")")};
  const Sound tone = Sine(60, 0.1, kLength);
  for (const size_t block : {64, 1200})
    for (const std::string& state : {states[0], states[1], states[0]}) {
      m_host.SetState(state);
      EXPECT_LT(ToDecibels(PeakFrom(Play(m_host, tone, block), 0) / 0.1), 8) << block << " " << state;
    }
}

// The block that meets a load is silent. It holds whole periods of the tone.
TEST_F(SoundTest, PlaysOnWhenTheSameStateIsLoaded) {
  m_host.SetState(StateWith(R"(<point type="Peak" x="2" y="6" q="0.707107"/>)", "", R"(AGC="1")"));
  const Sound tone = Sine(100, 0.3, 4800);
  // Three seconds for the gain control to settle. The tone has ten whole periods, so each pass
  // continues the last one and two passes can be compared sample by sample.
  for (int i = 0; i < 30; ++i) Play(m_host, tone, 480);
  const Sound expected = Play(m_host, tone, 480);
  m_host.SetState(m_host.GetState());
  const Sound sound = Play(m_host, tone, 480);
  for (size_t i = 480; i < sound.size(); ++i) ASSERT_NEAR(sound[i], expected[i], 0.003) << i;
}

TEST_F(SoundTest, HasNothingFromBeforeABypass) {
  constexpr int kBypass = 32767;
  for (const char* upsampling : {R"(upsampling="1")", R"(upsampling="2")"}) {
    Vst3Instance host(m_module);
    host.SetState(StateWith(R"(<point type="LowShelf" x="2" y="9"/>)", "", upsampling));
    Play(host, Sine(50, 0.5, kLength), 480);
    // The tone stops as the bypass begins, and silence follows for the rest. Anything that comes
    // out after the bypass can only be a remainder from before it.
    host.Set(kBypass, 1);
    Play(host, Sound(kLength), 480);
    host.Set(kBypass, 0);
    EXPECT_LT(PeakFrom(Play(host, Sound(kLength), 480), 0), 1e-6) << upsampling;
  }
}

}  // namespace
