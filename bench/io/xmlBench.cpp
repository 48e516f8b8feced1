// A settings document of 10 MB, as text and as a tree.
#include <benchmark/benchmark.h>

#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLItem.h"

namespace {

// Measures writing, parsing and copying one large tree of bands, which Settings builds on its
// first call and all benchmarks then share unchanged. AddBand gives a band text, numbers, child
// elements and binary data, so that the different kinds of value take part. The text is written
// compact or indented, and rates are in bytes of that text.
constexpr int32_t kDocumentSize = 10'000'000;

void AddBand(MXMLItem& settings, int32_t index) {
  MXMLItem* band = settings.AddSubItem("Band");
  band->SetAttribute("Type", "Low shelf");
  // Letters outside ASCII, an ampersand and quotes make the writer encode and escape, and the
  // parser undo it.
  band->SetAttribute("Name", u"Basový pás & \"hlas\"");
  band->SetAttributeInt("Channel", index % 8);
  int32_t value = index;
  for (const char* name : {"Frequency", "Gain", "Q", "Slope", "DynamicGain", "Attack", "Release", "Threshold"}) {
    // The remainder keeps the divisor between 1 and 1000, and the values differ from band to band.
    // Band 0 starts with 20000, 10000 and 6666.67; band 999 starts with 20, then wraps round to
    // 20000.
    band->SetAttributeDouble(name, 20000.0 / (1 + value++ % 1000));
  }
  MXMLItem* harmonics = band->AddSubItem("Harmonics");
  for (int32_t i = 0; i < 4; ++i) harmonics->SetAttributeInt("Item" + MString::FromInt64(i), 0);
  MXMLItem* curve = band->AddSubItem("Curve");
  const float points[16] = {1.0f, 0.5f, static_cast<float>(index)};
  curve->SetBinaryValue(points, sizeof(points), false);
}

const MXMLItem& Settings() {
  static const MXMLItem settings = [] {
    MXMLItem item("Settings");
    MMemoryStream text;
    AddBand(item, 0);
    item.SaveToStream(text, true, "utf-8");
    // The text of the first band serves as the measure. If it took 1,000 bytes, the quotient would
    // be 10,000, and the loop would add 9,999 bands to the one that is there.
    for (int32_t i = 1; i < kDocumentSize / text.GetSize(); ++i) AddBand(item, i);
    return item;
  }();
  return settings;
}

void WriteXml(benchmark::State& state, bool compact) {
  int64_t bytes = 0;
  for (auto _ : state) {
    MMemoryStream text;
    Settings().SaveToStream(text, compact, "utf-8");
    bytes += text.GetSize();
  }
  state.SetBytesProcessed(bytes);
}

void ParseXml(benchmark::State& state, bool compact) {
  MMemoryStream text;
  Settings().SaveToStream(text, compact, "utf-8");
  for (auto _ : state) {
    MXMLItem item;
    // Loading moves the position on, so without this the next round would start at the end of the
    // text.
    text.Seek(0, MStream::FromStart);
    item.LoadFromStream(text);
    // Freeing the tree is kept out of the time: after Clear, the destructor finds an empty item.
    state.PauseTiming();
    item.Clear();
    state.ResumeTiming();
  }
  state.SetBytesProcessed(state.iterations() * text.GetSize());
}

void CopyTree(benchmark::State& state) {
  // The copy is a temporary, so freeing it is timed along with making it.
  for (auto _ : state) benchmark::DoNotOptimize(MXMLItem(Settings()));
}

BENCHMARK_CAPTURE(WriteXml, compact, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WriteXml, indented, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ParseXml, compact, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ParseXml, indented, false)->Unit(benchmark::kMillisecond);
BENCHMARK(CopyTree)->Unit(benchmark::kMillisecond);

}  // namespace
