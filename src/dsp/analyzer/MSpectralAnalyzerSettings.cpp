#include "dsp/analyzer/MSpectralAnalyzerSettings.h"

#include <bit>

#include "io/xml/ExchangeColor.h"
#include "values/ExchangeEnum.h"

namespace {

// Older versions stored sizes, not their powers.
void LoadOlderPower(const MXMLExchange& exchange, const char* name, int32_t& power) {
  if (!exchange.storing && exchange.item->HasAttribute(name)) {
    const int64_t size = MLocale::ParseInt64(exchange.GetCachedAttribute(), 10);
    power = size > 1 ? std::bit_width(static_cast<uint64_t>(size)) - 1 : 0;
  }
}

}  // namespace

void MSpectrumCurveSettings::Store(const MXMLExchange& exchange) {
  exchange.ExchangeValue("Fill", fill);
  exchange.ExchangeValue("Peaks", peaks);
  exchange.ExchangeValue("ShowColorValues", showColorValues);
  exchange.ExchangeValue("ShowColorValuesFill", showColorValuesFill);
  exchange.ExchangeValue("OverrideColor", overrideColor);
  ExchangeColor(exchange, "Color", color);
}

MSpectralAnalyzerSettings::MSpectralAnalyzerSettings() {
  prefiltering.minX = 1.3010299956639813;  // 20 Hz
  prefiltering.maxX = 4.301029995663981;   // 20 kHz
  prefiltering.minY = -90;
  prefiltering.maxY = 20;
  prefiltering.Reset(0, 0);
}

void MSpectralAnalyzerSettings::Store(const MXMLExchange& exchange) {
  const auto subItem = [&](const MString& name) {
    return MXMLExchange{exchange.storing, exchange.item->GetOrAddSubItem(name)};
  };
  exchange.ExchangeValue("Enabled", enabled);
  exchange.ExchangeValue("UseSideChain", useSideChain);
  exchange.ExchangeValue("Pre", pre);
  exchange.ExchangeUnlessDefault("Slope", slope, 3);
  exchange.ExchangeUnlessDefault("Gain", gain);
  exchange.ExchangeUnlessDefault("Deharmonize", deharmonize);
  exchange.ExchangeUnlessDefault("Decay", decay);
  if (!exchange.storing) channelMode = MSpectralAnalyzerChannelMode::Mix;
  ExchangeEnum(exchange, "AnalyzerChannelMode", channelMode, MSpectralAnalyzerChannelMode::Mix);
  exchange.ExchangeUnlessDefault("Normalize", normalize, true);
  exchange.ExchangeUnlessDefault("Freeze", freeze);
  exchange.ExchangeUnlessDefault("SuperResolution", superResolution);
  exchange.ExchangeUnlessDefault("ViewType", viewType);
  exchange.ExchangeUnlessDefault("Alpha", alpha, 1);
  exchange.ExchangeUnlessDefault("AverageLength", averageLength, 0.1);
  exchange.ExchangeUnlessDefault("Smoothness", smoothness, 0.01);
  exchange.ExchangeUnlessDefault("TimeResolution", timeResolution);
  exchange.ExchangeUnlessDefault("PeakDetection", peakDetection);
  exchange.ExchangeUnlessDefault("PeakDetectionThreshold", peakDetectionThreshold, -40);
  exchange.ExchangeUnlessDefault("MaximizedSmoothing", maximizedSmoothing);
  exchange.ExchangeValue("EnableWhenHidden", enableWhenHidden);
  exchange.ExchangeUnlessDefault("ResolutiondB", resolutiondB, -60);
  exchange.ExchangeUnlessDefault("FFTSizePow", fftSizePow, 12);
  LoadOlderPower(exchange, "FFTSize", fftSizePow);
  exchange.ExchangeUnlessDefault("OverlapPow", overlapPow, 2);
  LoadOlderPower(exchange, "Overlap", overlapPow);
  if (!exchange.storing) windowType = MSignalWindowType::Hann;
  ExchangeEnum(exchange, "WindowType", windowType);

  const MXMLExchange prefilteringItem = subItem("Prefiltering");
  prefiltering.Store(prefilteringItem);
  prefilteringItem.ExchangeUnlessDefault("Depth", depth, 1);

  for (int32_t i = 0; i < kSpectrumKinds; ++i) {
    const MXMLExchange item = subItem("Processor" + MString::FromInt64(i));
    item.ExchangeValue("Enabled", curves[i].enabled);
    curves[i].Store(item);
  }

  exchange.ExchangeUnlessDefault("ComparisonEnable", comparison.enabled);
  if (!exchange.storing) exchange.ExchangeValue("ShowComparison", comparison.enabled);  // its older name
  if (comparison.enabled) {
    const MXMLExchange item = subItem("Comparison");
    ExchangeFloatArray1024(comparisonCurve, item);
    comparison.Store(item);
  }

  const MXMLExchange sonogram = subItem("Sonogram");
  sonogram.ExchangeValue("Enabled", sonogramEnabled);
  sonogram.ExchangeUnlessDefault("Alpha", sonogramAlpha, 0.5);
  ExchangeColorSet(subItem("Colors"), colors);
}
