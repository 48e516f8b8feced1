// A long help page, and markup of the shapes that could cost more than their length.
#include <benchmark/benchmark.h>

#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "graphics/text/MFont.h"
#include "richtext/MSTML.h"

namespace {

// Times rich text in two stages: parsing with layout, for several shapes of markup at two lengths,
// and drawing a page that is already laid out. Sheet supplies the bitmap to draw on and one font
// for all styles, so that measuring and drawing use the same metrics. MakeMarkup repeats a piece
// up to the length asked for.
class Sheet : public MDrawerToMBitmap {
 public:
  // The base is constructed before m_bitmap, so at this point it can do no more than keep the
  // address.
  Sheet() : MDrawerToMBitmap(&m_bitmap) {
    m_font.LoadSystemFont("DejaVu Sans", false, false, true);
    m_font.SetSizeD(13, 0);
  }
  MFont* GetFont(MStdFont) override { return &m_font; }

 private:
  MBitmap m_bitmap{600, 400};
  MFont m_font;
};

constexpr char kHelp[] =
    "<justify><s/></justify><name>Threshold</name> sets the level above which the band begins to move. Lower it until "
    "the <b>loudest</b> notes are caught.<li>Drag with the mouse to change the value.</li>";

// Adds whole pieces, so the result may run over by less than one. The opening tag set has 36
// characters; with a piece of 10 and a length of 20,000, it stops at 20,006. An empty piece would
// never end the loop.
MString MakeMarkup(const char* piece, int64_t length) {
  MString markup = "<tagset name=name><b><cred></tagset>";
  while (markup.Length() < length) markup.Append(piece);
  return markup;
}

void ParseAndLayOut(benchmark::State& state, const char* piece) {
  Sheet sheet;
  const MString markup = MakeMarkup(piece, state.range(0));
  for (auto _ : state) {
    MSTML document;
    document.Parse(markup);
    benchmark::DoNotOptimize(document.GetHeightForWidth(sheet, 600, nullptr, MStdFont::Normal));
  }
}

void DrawScrolledPage(benchmark::State& state) {
  Sheet sheet;
  MSTML document;
  document.Parse(MakeMarkup(kHelp, 20000));
  const int32_t height = document.GetHeightForWidth(sheet, 600, nullptr, MStdFont::Normal);
  // Starting half the height above the bitmap brings the middle of the page to the top. Of a page
  // 3,000 high, rows 1,500 to 1,899 fall on the 400 rows there are.
  for (auto _ : state) document.Draw(sheet, {0, -height / 2, 599, height / 2}, false, MStdFont::Normal, {});
}

// The lengths differ by a factor of ten. Time that grows tenfold is in proportion to the length; a
// hundredfold would mean its square.
void Lengths(benchmark::internal::Benchmark* family) { family->Arg(20000)->Arg(200000)->Unit(benchmark::kMillisecond); }

BENCHMARK_CAPTURE(ParseAndLayOut, help, kHelp)->Apply(Lengths);
BENCHMARK_CAPTURE(ParseAndLayOut, runs, "<b>a</b> b")->Apply(Lengths);
// No row or cell is closed, so the depth grows with the length.
BENCHMARK_CAPTURE(ParseAndLayOut, nested, "<tr><td autosize=1>a")->Apply(Lengths);
BENCHMARK_CAPTURE(ParseAndLayOut, tagsets, "<tagset name=a><i></tagset><a>")->Apply(Lengths);
BENCHMARK(DrawScrolledPage)->Unit(benchmark::kMillisecond);

}  // namespace
