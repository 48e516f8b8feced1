// The test host: sends a WAV file through the built module, or shows its editor, as any VST 2.4 host would.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "Effect.h"
#include "core/MException.h"
#include "editor.h"
#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLItem.h"
#include "wav.h"

namespace {

constexpr char kUsage[] =
    "usage: ./run [options] [in.wav out.wav]\n"
    "       ./run --editor [options] [in.wav]\n"
    "\n"
    "Sends in.wav through Tessivar and writes out.wav. Without files it makes a short sound and processes that.\n"
    "\n"
    "  --editor                   open the editor, while the sound loops through the plug-in; nothing is heard\n"
    "  --picture FILE             the same, but write the editor as a PNG file and end\n"
    "  --set \"Output gain=+3 dB\"  set a parameter by the name and text that --list shows; repeatable\n"
    "  --note 60@0.5-1.5          play this note of MIDI, 0 to 127, between these seconds; repeatable\n"
    "  --state FILE               load the plug-in's state first\n"
    "  --save-state FILE          write its state at the end\n"
    "  --list                     show all parameters and their values\n"
    "  --rate N                   process at this sample rate (that of the file when it isn't given)\n"
    "  --block N                  samples a block (256)\n";

struct Options {
  std::string module;
  std::string in, out, state, saveState, picture;
  std::vector<std::string> sets;
  std::vector<Effect::Message> messages;
  bool list = false;
  bool editor = false;
  double rate = 0;
  int block = 256;
};

// "KEY@START-END"
void AddNote(const std::string& text, std::vector<Effect::Message>& messages) {
  int key = -1;
  double start = 0, end = 0;
  char rest = 0;
  if (std::sscanf(text.c_str(), "%d@%lf-%lf%c", &key, &start, &end, &rest) != 3 || key < 0 || key > 127 || start < 0 ||
      !(end > start)) {
    throw std::runtime_error("--note takes a note as 60@0.5-1.5, not \"" + text + "\"");
  }
  // Note on and note off for the first MIDI channel, with a velocity of 100. Several notes stay in
  // the order of the options, so the list isn't sorted by time.
  messages.push_back({start, {0x90, static_cast<uint8_t>(key), 100}});
  messages.push_back({end, {0x80, static_cast<uint8_t>(key), 0}});
}

Options Parse(int argc, char** argv) {
  Options options;
  options.module = argv[1];  // given by the script that runs this program
  std::vector<std::string> files;
  for (int i = 2; i < argc; ++i) {
    const std::string argument = argv[i];
    // Moves i on to the value, so the loop doesn't take it for an argument of its own. A value may
    // thus begin with dashes itself.
    const auto value = [&]() -> std::string {
      if (i + 1 >= argc) throw std::runtime_error(argument + " needs a value");
      return argv[++i];
    };
    if (argument == "--help" || argument == "-h") {
      std::fputs(kUsage, stdout);
      std::exit(0);
    } else if (argument == "--set") {
      options.sets.push_back(value());
    } else if (argument == "--note") {
      AddNote(value(), options.messages);
    } else if (argument == "--state") {
      options.state = value();
    } else if (argument == "--save-state") {
      options.saveState = value();
    } else if (argument == "--editor") {
      options.editor = true;
    } else if (argument == "--picture") {
      options.picture = value();
      options.editor = true;
    } else if (argument == "--list") {
      options.list = true;
    } else if (argument == "--rate") {
      // atof gives 0 for text that is no number, which the range then refuses; the negated test
      // catches NaN too.
      options.rate = std::atof(value().c_str());
      if (!(options.rate >= 1000 && options.rate <= 1e6)) throw std::runtime_error("--rate takes 1000 to 1000000");
    } else if (argument == "--block") {
      options.block = std::atoi(value().c_str());
      if (options.block < 1 || options.block > 1 << 20) throw std::runtime_error("--block takes 1 to 1048576");
    } else if (argument.starts_with("--")) {
      throw std::runtime_error("unknown option " + argument + "\n\n" + kUsage);
    } else {
      files.push_back(argument);
    }
  }
  // Checked after the loop because --editor may follow the files. No file is fine in both modes; a
  // single one is accepted only with the editor.
  if (!files.empty() && files.size() != (options.editor ? 1 : 2)) {
    throw std::runtime_error(std::string(options.editor ? "give one file" : "give two files") + "\n\n" + kUsage);
  }
  if (!files.empty()) options.in = files[0];
  if (files.size() == 2) options.out = files[1];
  return options;
}

std::string ReadFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("cannot read " + path + ": " + std::strerror(errno));
  return {std::istreambuf_iterator<char>(file), {}};
}

// Hosts are never told whether an effect could read a state. So this reads it first, as the module will.
std::string ReadState(const std::string& path) {
  // The parsed settings serve only as a test; what is returned are the file's own bytes. XML that
  // can be read but has another root is refused as well.
  const std::string state = ReadFile(path);
  MXMLItem settings;
  try {
    MMemoryStream stream(state.data(), static_cast<int32_t>(state.size()));
    settings.LoadFromCompressedOrPlainStream(stream);
  } catch (const MException& exception) {
    const MSharedBuffer message = exception.GetMessage().ToUTF8Buffer(true);
    throw std::runtime_error(path + " holds no state: " + reinterpret_cast<const char*>(message->data));
  }
  if (settings.name != "settings") throw std::runtime_error(path + " holds no state");
  return state;
}

// Two seconds of falling noise over a low and a high tone: something of everything to equalize.
Wav MakeSound(double rate) {
  Wav wav;
  wav.sampleRate = static_cast<int>(rate);
  wav.channels.assign(2, std::vector<float>(static_cast<size_t>(2 * rate)));
  uint32_t noise = 1;
  for (size_t i = 0; i < wav.channels[0].size(); ++i) {
    const double t = static_cast<double>(i) / rate;
    // Unsigned overflow is part of the generator, and the fixed seed makes the sound the same in
    // each run. The first step gives 1015568748, which as a signed number over 2^31 is a hiss of
    // 0.473.
    noise = noise * 1664525 + 1013904223;
    const double hiss = (static_cast<int32_t>(noise) / 2147483648.0) * std::exp(-3 * t);
    const double tones = 0.2 * std::sin(2 * M_PI * 110 * t) + 0.1 * std::sin(2 * M_PI * 3000 * t);
    // The parts add up to at most 0.2 + 0.1 + 0.2 = 0.5, which leaves 6 dB below full scale.
    wav.channels[0][i] = wav.channels[1][i] = static_cast<float>(tones + 0.2 * hiss);
  }
  return wav;
}

struct Level {
  double peak = 0, rms = 0;
};

Level Measure(const Wav& wav) {
  Level level;
  double sum = 0, count = 0;
  for (const auto& channel : wav.channels) {
    for (const float x : channel) {
      level.peak = std::max(level.peak, std::fabs(static_cast<double>(x)));
      sum += static_cast<double>(x) * x;
      ++count;
    }
  }
  // A sound without samples has a sum of 0, and the divisor of at least 1 turns that into a level
  // of 0 instead of NaN.
  level.rms = std::sqrt(sum / std::max(count, 1.0));
  return level;
}

// The lower limit makes silence -200 dB rather than minus infinity; 0.5 gives -6.02 dB.
double Db(double x) { return 20 * std::log10(std::max(x, 1e-10)); }

// The order matters: the state is loaded before the single settings, so that these are applied on
// top of it, and the state is saved last, after the sound or the editor has run.
void Run(const Options& options) {
  Wav sound;
  if (!options.in.empty()) sound = ReadWav(options.in);
  const double rate = options.rate > 0 ? options.rate : options.in.empty() ? 48000 : sound.sampleRate;

  Effect effect(options.module, rate, options.block);
  if (!options.state.empty()) effect.SetState(ReadState(options.state));
  for (const std::string& assignment : options.sets) {
    // Set gives the parameter's index, and reading it back prints what the effect holds now, not
    // the text that was typed.
    const Effect::Parameter set = effect.GetParameter(effect.Set(assignment));
    std::printf("%s: %s %s\n", set.name.c_str(), set.value.c_str(), set.unit.c_str());
  }
  if (options.list) {
    for (int32_t i = 0; i < effect.GetParameterCount(); ++i) {
      const Effect::Parameter parameter = effect.GetParameter(i);
      std::printf("%-24s %s %s\n", parameter.name.c_str(), parameter.value.c_str(), parameter.unit.c_str());
    }
  }

  // Without files the sound is processed only if nothing else was asked for: --list or
  // --save-state alone write no WAV file. --set and --state still do, but then the fourth band
  // isn't touched.
  const bool isDemo = options.in.empty() && !options.editor && !options.list && options.saveState.empty();
  if (isDemo && options.sets.empty() && options.state.empty()) {
    effect.Set("Equalizer band 4 - Gain 4=+12 dB");
    std::puts("Nothing was asked for, so the fourth band is raised by 12 dB.");
  }
  if (options.in.empty()) sound = MakeSound(rate);
  if (options.editor) {
    ShowEditor(effect, sound, options.picture);
  } else if (!options.in.empty() || isDemo) {
    std::string path = options.out;
    // Lands beside the module's folder: build/bin/x.so gives build/demo.wav.
    if (path.empty()) path = std::filesystem::path(options.module).parent_path().parent_path() / "demo.wav";
    const Level before = Measure(sound);
    // The header keeps the sound's own rate. With --rate 96000, a file of 44100 Hz is handed
    // unconverted to an effect set to 96000 Hz and written as 44100 Hz again.
    Wav result{sound.sampleRate, effect.Process(sound.channels, options.messages)};
    const Level after = Measure(result);
    WriteWav(path, result);
    std::printf("%s: peak %.2f dB (was %.2f), average %.2f dB (was %.2f)\n", path.c_str(), Db(after.peak),
                Db(before.peak), Db(after.rms), Db(before.rms));
  }

  if (!options.saveState.empty()) {
    std::ofstream file(options.saveState, std::ios::binary);
    file << effect.GetState();
    // Closing writes out what is still buffered, so the test after it also sees a disk that is
    // full.
    file.close();
    if (!file) throw std::runtime_error("cannot write " + options.saveState);
  }
}

}  // namespace

int main(int argc, char** argv) {
  try {
    Run(Parse(argc, argv));
    return 0;
  } catch (const std::exception& e) {
    std::fprintf(stderr, "run: %s\n", e.what());
    return 1;
  }
}
