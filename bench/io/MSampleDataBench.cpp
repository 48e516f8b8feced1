// Loading a WAV file of 100 MB, next to reading the same file into memory: loading is to take at most twice as long.
#include <benchmark/benchmark.h>
#include <stdlib.h>
#include <unistd.h>

#include <cstdio>
#include <string>
#include <vector>

#include "core/containers/MSharedBuffer.h"
#include "core/text/paths.h"
#include "io/audio/MSampleData.h"
#include "io/streams/MMemoryStream.h"
#include "io/streams/MStdFileStream.h"

namespace {

// Times the loading of sounds that come to 100 MB of samples, against a plain read of that many
// bytes. A WaveFile writes its temporary file before the timed loop and deletes it after, so
// neither is measured. LoadMPEG needs no file, as it builds its frames in memory. All of them
// report through Count, so their rates compare directly.
constexpr uint32_t kSize = 100 << 20;

class WaveFile {
 public:
  WaveFile(uint16_t bits, uint16_t channels, uint16_t tag = 1) {
    char name[] = "/tmp/tessivar-bench-XXXXXX";
    std::FILE* file = fdopen(mkstemp(name), "wb");
    // The name is taken only now, because mkstemp has written the unique letters over the six X's.
    // An earlier copy would name no file, for Path and for unlink.
    m_name = name;
    // The fields fall on their natural alignment, so there is no padding and the struct is the 44
    // bytes of the header. The size field leaves out its own 4 bytes and the 4 before it: 44 - 8 =
    // 36, plus the samples.
    const struct {
      char riff[4] = {'R', 'I', 'F', 'F'};
      uint32_t size = kSize + 36;
      char type[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
      uint32_t length = 16;
      uint16_t tag, channels;
      uint32_t rate = 44100, byteRate = 0;
      uint16_t alignment = 0, bits;
      char data[4] = {'d', 'a', 't', 'a'};
      uint32_t dataLength = kSize;
    } header = {.tag = tag, .channels = channels, .bits = bits};
    std::fwrite(&header, sizeof(header), 1, file);
    const std::vector<char> samples(kSize, 1);
    std::fwrite(samples.data(), kSize, 1, file);
    std::fclose(file);
  }
  ~WaveFile() { unlink(m_name.c_str()); }

  MString Path() const { return PathFromNative(m_name); }

 private:
  std::string m_name;
};

void Count(benchmark::State& state) { state.SetBytesProcessed(state.iterations() * int64_t{kSize}); }

void ReadFile(benchmark::State& state) {
  const WaveFile wave(16, 2);
  for (auto _ : state) {
    MStdFileStream file(wave.Path(), MStdFileStream::ForReading);
    MSharedBuffer bytes(kSize);
    benchmark::DoNotOptimize(file.Read(bytes->data, kSize));
  }
  Count(state);
}
BENCHMARK(ReadFile)->Unit(benchmark::kMillisecond);

void LoadWAV(benchmark::State& state, uint16_t bits, uint16_t channels, uint16_t tag) {
  const WaveFile wave(bits, channels, tag);
  for (auto _ : state) {
    MSampleData sound;
    sound.LoadWAVFile(wave.Path());
    benchmark::DoNotOptimize(sound.channels[0]);
  }
  Count(state);
}
// The bytes stay the same and the number of frames varies: 26,214,400 in 16-bit stereo, twice that
// in mono, half of it in stereo floats, whose format tag is 3.
BENCHMARK_CAPTURE(LoadWAV, 16_bit_stereo, 16, 2, 1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadWAV, 16_bit_mono, 16, 1, 1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadWAV, 24_bit_stereo, 24, 2, 1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadWAV, float_stereo, 32, 2, 3)->Unit(benchmark::kMillisecond);

// As much sound, silent, in frames of MPEG-2, layer I.
void LoadMPEG(benchmark::State& state) {
  // A frame holds 384 samples for 2 channels at 2 bytes, which is 1536 bytes of sound. 104,857,600
  // / 1536 gives 68,266 whole frames, so the stream has 68,266 * 276 = 18,841,416 bytes. Count
  // still reports the size of the sound, not of the stream.
  constexpr size_t kFrameSize = 276, kSoundSize = 384 * 2 * 2;
  std::string frame = "\xFF\xF7\x80";
  frame.resize(kFrameSize);
  std::string file;
  while (file.size() < kSize / kSoundSize * kFrameSize) file += frame;
  for (auto _ : state) {
    MMemoryStream stream(file.data(), static_cast<int32_t>(file.size()));
    MSampleData sound;
    sound.LoadMPEG(stream);
    benchmark::DoNotOptimize(sound.channels[0]);
  }
  Count(state);
}
BENCHMARK(LoadMPEG)->Unit(benchmark::kMillisecond);

}  // namespace
