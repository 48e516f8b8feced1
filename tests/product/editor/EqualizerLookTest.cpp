// What the equalizer's graph and table look like, in both styles and at every zoom: the curve stands out from whatever
// lies behind it, and what is off or chosen can still be read.
#include "dsp/filters/FilterType.h"
#include "graphs/bands/bandPictures.h"
#include "product/editor/EqualizerTest.h"
#include "support/contrast.h"
#include "support/windows/zooming.h"
#include "widgets/buttons/MButton.h"

namespace {

using Look = Desktop::Look;

constexpr double kFaint = 2.5;  // enough for what is off, and for the soft edges of a line

struct Setting {
  Look look;
  double zoom;
};
// GoogleTest finds this by its name and uses it for the parameter in its messages. The names of
// the saved pictures are built from it too.
void PrintTo(const Setting& setting, std::ostream* out) {
  *out << (setting.look == Look::Dark ? "dark" : "light") << " at " << setting.zoom;
}

class EqualizerLook : public testing::TestWithParam<Setting>, public Desktop {
 protected:
  // Look and zoom are set before the product exists, so that its editor is built with them. That
  // is why the product is held by pointer and made last.
  EqualizerLook() : Desktop(GetParam().look) {
    ZoomStyle(*this, GetParam().zoom);
    m_product = std::make_unique<HostedProduct>(*this);
  }

  HostedProduct& Product() { return *m_product; }
  MOmbrellEditor& Equalizer() { return Find<MOmbrellEditor>(m_product->Editor(), "Equalizer"); }
  MGraphEditor& Graph() { return Equalizer().GetGraph(); }

  // Colours from everywhere, side by side.
  void ShowAreas() {
    MAreasGraph& areas = Equalizer().GetEqualizerGraphs().areas;
    constexpr int32_t kCount = 12;
    // Each area covers a twelfth of the frequency axis and begins where the one before ends, so no
    // gap is left between them.
    for (int32_t i = 0; i < kCount; ++i) {
      auto* item = new MAreasGraph::Item;
      item->from = MAreasGraph::kFrequencies.At(i / double{kCount});
      item->to = MAreasGraph::kFrequencies.At((i + 1) / double{kCount});
      // The hue runs from 0 to 231 and so fits into 8 bits, saturation goes through 0, 120 and
      // 240, and brightness alternates between 120 and 255. The item with i = 5 gets 105, 240 and
      // 255.
      item->color.FromHSV(static_cast<uint8_t>(i * 21), i % 3 * 120, i % 2 ? 255 : 120);
      areas.items.Append(item);
    }
    areas.Commit();
  }

  // In each column that no band covers there is a pixel of the curve's own colour, and an edge that sets it off.
  void ExpectCurve(const std::string& ground) {
    const MColor accent = Graph().GetColor(MStdColor::Highlight);
    const MBitmap picture = Picture(Graph());
    const MRect& plot = Graph().GetPlot();
    // The rows searched stay this far inside the plot, so the look above and below never leaves
    // it. It grows with the zoom, as lines do.
    const int32_t reach = Graph().ScaleY(4);
    int32_t columns = 0, lost = 0;
    for (int32_t x = plot.left + 20; x <= plot.right - 20; x += 7) {
      // A contrast of 1 means equal colours, so this accepts little more than the accent itself.
      const auto isCurve = [&](int32_t y) { return Contrast(picture.GetPixel(x, y), accent) < 1.05; };
      bool stands = false;
      for (int32_t y = plot.top + reach; y <= plot.bottom - reach && !stands; ++y) {
        if (!isCurve(y)) continue;
        double above = 1, below = 1;
        for (int32_t i = 1; i <= reach; ++i) {
          above = std::max(above, Contrast(picture.GetPixel(x, y - i), accent));
          below = std::max(below, Contrast(picture.GetPixel(x, y + i), accent));
        }
        // The weaker side decides: 4 above and 2 below give 2, which is too little. A pixel that
        // fails does not lose the column, since the search goes on to the next one of that colour.
        stands = std::min(above, below) >= kFaint;
      }
      ++columns;
      lost += !stands;
    }
    EXPECT_EQ(lost, 0) << "of " << columns << " columns over " << ground;
  }

 private:
  std::unique_ptr<HostedProduct> m_product;
};

TEST_P(EqualizerLook, TheCurveStandsOutFromEveryGround) {
  // All points go to the far right and up, out of the columns that are searched. The fields are
  // written directly, so the filters have to be updated afterwards.
  for (MDynamicBandPoint& band : Product().Effect().equalizer.bands) band.x = MBandPoint::kMaxX, band.y = 18;
  Product().Effect().equalizer.UpdateFilters();
  MSpectralAnalyzerAdvanced& analyser = Product().Effect().autoEqualizer.analyser;
  analyser.settings.fftSizePow = 10;  // so that the sonogram grows fast
  analyser.ApplySettings();
  // Makes a step to be run later. It copies the pointer to the name, because the parameter is gone
  // by then.
  const auto click = [this](const char* button) { return [=, this] { Click(Find(Graph(), button)); }; };
  const struct {
    const char* name;
    std::function<void()> show;
    int ticks;  // until it is behind the curve
  } grounds[] = {
      {"Nothing", [] {}, 1},
      {"Spectrum", click("Analyzer"), 2},
      {"Fill", click("Fill"), 1},
      {"Sonogram", click("Sonogram"), 8},
      {"Areas", [this] { ShowAreas(); }, 1},
  };
  // Nothing is switched back between the grounds, so their order matters: each is shown on top of
  // what the steps before it turned on.
  for (const auto& [name, show, ticks] : grounds) {
    show();
    for (int i = 0; i < ticks; ++i) {
      Product().Play(Noise(0.5, 9600));
      PassTime(50);
    }
    // Saved before the check, so that a failure leaves a picture to look at.
    SavePicture(Graph(), "curve-" + testing::PrintToString(GetParam()) + "-" + name);
    ExpectCurve(name);
  }
}

TEST_P(EqualizerLook, WhatIsOffOrChosenCanBeRead) {
  using namespace BandParameter;
  MControl& panel = Find(Product().Editor(), "Bands");
  const MBitmap graph = Picture(Graph());
  const std::array<MDynamicBandPoint, 7>& bands = Product().Effect().equalizer.bands;
  for (size_t i = 0; i < bands.size(); ++i) {
    // The array counts from 0 and the controls from 1: bands[3] belongs to "enable4" and "type4".
    const MString number = MString::FromInt64(static_cast<int64_t>(i) + 1);
    const MPoint at = Equalizer().GetEqualizerGraphs().bands.ToPixel({.x = bands[i].x, .y = bands[i].y});
    const int32_t radius = Graph().ScaleX(6);
    EXPECT_GE(InkContrast(graph, {at.x - radius, at.y - radius, at.x + radius, at.y + radius}), kVisible) << i;
    MControl &enable = Find(panel, "enable" + number), &type = Find(panel, "type" + number);
    EXPECT_GE(InkContrast(Picture(enable), enable.clientRect), kVisible) << i;
    // Only the type of a band that is off may be fainter; its point and its switch must be as
    // visible as the others.
    EXPECT_GE(InkContrast(Picture(type), type.clientRect), bands[i].enabled ? kVisible : kFaint) << i;
  }

  Click(Find(panel, "type4"));
  auto& button = Find<MButton>(FindWindow("EqBandSettingsDynamic"), "bandtype/Peak");
  // The contrast below is meant for a chosen button, so without this there would be nothing to
  // measure.
  ASSERT_TRUE(button.IsSwitched());
  const MBitmap& curve = GetFilterTypeImage(GetFilterTypeInfo(bands[3].type), button);
  // The middle pixel of the picture serves as the ink, so the drawn curve has to pass through
  // there.
  const MColor ink = curve.GetPixel(curve.GetWidth() / 2, curve.GetHeight() / 2).Faded(0);
  EXPECT_GE(Contrast(ink, PixelAt({button, button.GetWidth() / 2, button.GetHeight() - 5})), kVisible);
}

INSTANTIATE_TEST_SUITE_P(, EqualizerLook,
                         testing::Values(Setting{Look::Dark, 1}, Setting{Look::Dark, 1.5}, Setting{Look::Dark, 2},
                                         Setting{Look::Light, 1}, Setting{Look::Light, 1.5}, Setting{Look::Light, 2}));

}  // namespace
