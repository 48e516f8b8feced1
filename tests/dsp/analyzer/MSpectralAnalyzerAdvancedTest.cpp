#include <gtest/gtest.h>

#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "io/xml/MXMLExchange.h"
#include "support/print.h"

namespace {

MString Describe(const MXMLItem& item) {
  MString text;
  for (const MAttribute& attribute : item.GetAttributes()) text = text + attribute.name + "=" + attribute.value + " ";
  return text;
}

TEST(MSpectralAnalyzerSettings, StoreWhatDiffersFromTheDefaults) {
  MXMLItem item("Analyzer");
  MSpectralAnalyzerSettings settings;
  settings.Store({true, &item});
  EXPECT_EQ(Describe(item),
            "AnalyzerChannelMode=Mix Enabled=1 EnableWhenHidden=1 Pre=0 UseSideChain=0 WindowType=Hann ");
  MString names;
  for (const MXMLItem* subItem : item.GetSubItems()) names = names + subItem->name + " ";
  EXPECT_EQ(names, "Prefiltering Processor0 Processor1 Processor2 Processor3 Sonogram Colors ");
  EXPECT_EQ(Describe(*item.GetRequiredSubItem("Processor0")),
            "Color=0000ACFF Enabled=1 Fill=1 OverrideColor=0 Peaks=1 ShowColorValues=1 ShowColorValuesFill=0 ");
  EXPECT_EQ(Describe(*item.GetRequiredSubItem("Sonogram")), "Alpha=1 Enabled=0 ");
  EXPECT_EQ(Describe(*item.GetRequiredSubItem("Colors")),
            "Color0=00000000 Color1=00000080 Color2=0000FFFF Color3=00FF00FF Color4=FF0000FF ");
}

TEST(MSpectralAnalyzerSettings, LoadWhatWasStored) {
  MSpectralAnalyzerSettings changed;
  changed.slope = -1.5;
  changed.normalize = false;
  changed.channelMode = MSpectralAnalyzerChannelMode::LeftAndRight;
  changed.windowType = MSignalWindowType::Kaiser;
  changed.fftSizePow = 13;
  changed.comparison.enabled = true;
  changed.comparisonCurve[0] = 1;
  changed.comparisonCurve[1023] = 0.25f;
  changed.curves[2].color = 0x12345678;
  changed.prefiltering.points[0]->y = -20;
  changed.depth = 0.5;
  MXMLItem item("Analyzer");
  changed.Store({true, &item});
  EXPECT_EQ(item.GetRequiredSubItem("Comparison")->text.Mid(0, 16), "0000803F00000000");

  MSpectralAnalyzerSettings loaded;
  loaded.gain = 3;  // whatever it was: a default isn't stored, and comes back
  loaded.Store({false, &item});
  MXMLItem again("Analyzer");
  loaded.Store({true, &again});
  EXPECT_EQ(Describe(again), Describe(item));
  EXPECT_EQ(loaded.gain, 0);
  EXPECT_EQ(loaded.comparisonCurve, changed.comparisonCurve);
  EXPECT_EQ(loaded.curves[2].color, 0x12345678);
  EXPECT_EQ(loaded.prefiltering.points[0]->y, -20);
  EXPECT_EQ(loaded.depth, 0.5);
}

TEST(MSpectralAnalyzerSettings, UnderstandOlderAndDamagedForms) {
  MXMLItem item("Analyzer");
  item.SetAttribute("FFTSize", "6000");
  item.SetAttribute("FFTSizePow", "17");
  item.SetAttribute("Overlap", "1");
  item.SetAttribute("AnalyzerChannelMode", "sideways");
  item.SetAttribute("WindowType", "glass");
  item.SetAttribute("Enabled", "256");
  item.SetAttribute("ComparisonEnable", "0");
  item.SetAttribute("ShowComparison", "1");
  item.AddSubItem("Comparison")->text = "0000803F";
  MSpectralAnalyzerSettings settings;
  settings.comparisonCurve.fill(1);
  settings.Store({false, &item});
  EXPECT_EQ(settings.fftSizePow, 12);
  EXPECT_EQ(settings.overlapPow, 0);
  EXPECT_EQ(settings.channelMode, MSpectralAnalyzerChannelMode::Mix);
  EXPECT_EQ(settings.windowType, MSignalWindowType::Rectangular);
  EXPECT_FALSE(settings.enabled);
  EXPECT_TRUE(settings.comparison.enabled);
  EXPECT_EQ(settings.comparisonCurve, MSpectrum{});
  EXPECT_EQ(settings.sonogramAlpha, 0.5);
}

}  // namespace
