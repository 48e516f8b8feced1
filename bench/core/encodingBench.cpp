// Reading and writing text files: 100 kB in lines of 100 characters.
#include <benchmark/benchmark.h>

#include <cstring>
#include <string>

#include "core/streams/MStream.h"
#include "core/streams/MTextReader.h"
#include "core/streams/MTextWriter.h"

namespace {

// Times MTextReader and MTextWriter on a stream in memory, so no disk takes part. Content serves
// both: reading walks through its bytes by position, and writing discards them.
constexpr int kLines = 1000;

// Gives the same bytes again and again, and drops what is written.
class Content : public MStream {
 public:
  Content() {
    // 97 letters, two bytes for the é in UTF-8 and the line feed make the 100 bytes that the
    // throughput counts.
    for (int i = 0; i < kLines; ++i) m_bytes += std::string(97, 'x') + "\xC3\xA9\n";
  }
  int32_t Read(void* data, int32_t size) override {
    // copy takes at most what is left, so the end gives 0; a position beyond the end would throw.
    const auto read = static_cast<int32_t>(m_bytes.copy(static_cast<char*>(data), size, position));
    position += read;
    return read;
  }
  void Write(const void* data, int32_t) override { benchmark::DoNotOptimize(data); }

  size_t position = 0;

 private:
  std::string m_bytes;
};

void BM_ReadLines(benchmark::State& state) {
  Content content;
  for (auto _ : state) {
    // Without this, the next round would start at the end and read nothing.
    content.position = 0;
    MTextReader reader(content, "utf-8");
    MString line;
    while (reader.ReadLine(line)) benchmark::DoNotOptimize(line);
  }
  state.SetBytesProcessed(state.iterations() * kLines * 100);
}
BENCHMARK(BM_ReadLines);

void BM_WriteLines(benchmark::State& state) {
  Content content;
  MString line;
  line.AppendRepeated('x', 97);
  line.AppendChar(u'é');
  for (auto _ : state) {
    MTextWriter writer(content, "utf-8");
    for (int i = 0; i < kLines; ++i) writer.WriteLine(line);
  }
  state.SetBytesProcessed(state.iterations() * kLines * 100);
}
BENCHMARK(BM_WriteLines);

}  // namespace
