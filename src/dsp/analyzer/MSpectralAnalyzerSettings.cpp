/*
 * Stores and loads the settings of the analyser and keeps them within their ranges. Store runs
 * mostly the same calls in both directions, with exchange.storing telling which, and sets no
 * limits itself; these come from Clamp, which changes the settings, or from GetLimited, which
 * returns a limited copy of the display part. The rest turns settings into what drawing needs, a
 * smoothing radius and colours for levels.
 */
#include "dsp/analyzer/MSpectralAnalyzerSettings.h"

#include <algorithm>
#include <bit>

#include "core/rounding.h"
#include "io/xml/ExchangeColor.h"
#include "values/ExchangeEnum.h"

namespace {

// Older versions stored sizes, not their powers.
void LoadOlderPower(const MXMLExchange& exchange, const char* name, int32_t& power) {
  // Runs after the newer name has been exchanged, so the older one wins where it is present. 4096
  // becomes 12, 5000 is rounded down to 12 too, and sizes below 2 give 0.
  if (!exchange.storing && exchange.item->HasAttribute(name)) {
    const int64_t size = MLocale::ParseInt64(exchange.GetCachedAttribute(), 10);
    power = size > 1 ? std::bit_width(static_cast<uint64_t>(size)) - 1 : 0;
  }
}

}  // namespace

// Leaves out whether the curve is enabled, since the callers store that under names that differ.
void MSpectrumCurveSettings::Store(const MXMLExchange& exchange) {
  exchange.ExchangeValue("Fill", fill);
  exchange.ExchangeValue("Peaks", peaks);
  exchange.ExchangeValue("ShowColorValues", showColorValues);
  exchange.ExchangeValue("ShowColorValuesFill", showColorValuesFill);
  exchange.ExchangeValue("OverrideColor", overrideColor);
  ExchangeColor(exchange, "Color", color);
}

MSpectrumDisplaySettings MSpectrumDisplaySettings::GetLimited() const {
  MSpectrumDisplaySettings limited = *this;
  limited.slope = std::clamp(slope, -9.0, 9.0);
  limited.gain = std::clamp(gain, -48.0, 48.0);
  for (double MSpectrumDisplaySettings::*part :
       {&MSpectrumDisplaySettings::deharmonize, &MSpectrumDisplaySettings::decay, &MSpectrumDisplaySettings::alpha,
        &MSpectrumDisplaySettings::sonogramAlpha})
    limited.*part = std::clamp(this->*part, 0.0, 1.0);
  limited.viewType = std::clamp(viewType, 0, 2);
  limited.resolutiondB = std::clamp(resolutiondB, -180, -30);
  return limited;
}

double MSpectrumDisplaySettings::GetSmoothingRadius() const {
  const auto radius = static_cast<double>(RoundHalfUp(smoothness * kSpectrumPoints));
  // Radii up to 2 count as 1, as does a negative smoothness. GetLimited does not limit the
  // smoothness, so the upper bound is needed here.
  return radius > 2 ? std::min<double>(radius, kSpectrumPoints) : 1;
}

uint32_t ColorMap(const MColorMap& colors, float level) {
  // The five colours lie at levels 0, 0.2, 0.4, 0.6 and 0.8, and from there on the last one stays.
  // A level of 0.5 gives position 2.5, index 2 and part 127, about halfway between the third and
  // the fourth.
  const float position = level > 0 ? std::min(level * 5, 4.0f) : 0;
  const int32_t index = std::min(static_cast<int32_t>(position), 3);
  const auto part = static_cast<uint32_t>((position - static_cast<float>(index)) * 255);
  uint32_t color = 0;
  for (int32_t shift = 0; shift < 32; shift += 8) {
    const uint32_t below = colors[index] >> shift & 255, above = colors[index + 1] >> shift & 255;
    // The weights add up to 255 but the shift divides by 256, so a full 255 comes out as 254.
    color |= (above * part + below * (255 - part)) >> 8 << shift;
  }
  return color;
}

MSpectralAnalyzerSettings::MSpectralAnalyzerSettings() {
  prefiltering.minX = 1.3010299956639813;  // 20 Hz
  prefiltering.maxX = 4.301029995663981;   // 20 kHz
  prefiltering.minY = -90;
  prefiltering.maxY = 20;
  prefiltering.Reset(0, 0);
}

void MSpectralAnalyzerSettings::Clamp() {
  static_cast<MSpectrumDisplaySettings&>(*this) = GetLimited();
  smoothness = std::clamp(smoothness, 0.0, 0.2);
  // GetPlan and ComputeCorrection repeat the ranges from here on and don't rely on this call, so
  // both places have to change together.
  fftSizePow = std::clamp(fftSizePow, 10, 18);
  overlapPow = std::clamp(overlapPow, 0, 12);
  for (double* part : {&timeResolution, &averageLength, &peakDetection, &depth}) *part = std::clamp(*part, 0.0, 1.0);
  peakDetectionThreshold = std::clamp(peakDetectionThreshold, -100.0, 0.0);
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
  // The former mode must not survive loading when the item says nothing of it.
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
    // The number in the name is the kind, so renumbering the kinds would load stored curves into
    // the wrong ones.
    const MXMLExchange item = subItem("Processor" + MString::FromInt64(i));
    item.ExchangeValue("Enabled", curves[i].enabled);
    curves[i].Store(item);
  }

  exchange.ExchangeUnlessDefault("ComparisonEnable", comparison.enabled);
  if (!exchange.storing) exchange.ExchangeValue("ShowComparison", comparison.enabled);  // its older name
  // The curve is exchanged only while it is on: a hidden one is not stored, and loading with it
  // off leaves the curve in memory as it was.
  if (comparison.enabled) {
    const MXMLExchange item = subItem("Comparison");
    ExchangeFloatArray1024(comparisonCurve, item);
    comparison.Store(item);
  }

  const MXMLExchange sonogram = subItem("Sonogram");
  sonogram.ExchangeValue("Enabled", sonogramEnabled);
  sonogram.ExchangeUnlessDefault("Alpha", sonogramAlpha, 0.5);
  // Lies beside the sonogram's item, not inside it, as subItem starts from the outer one.
  ExchangeColorSet(subItem("Colors"), colors);
}
