#include "dsp/bandfit/PirrovantCore.h"

#include "core/events/PostToUI.h"
#include "values/ExchangeEnum.h"

PirrovantCore::PirrovantCore(OmbrellProcessor& equalizer) : m_equalizer(equalizer) {
  spaceInMixLimit.format = "{+0.2} dB";
  transformation.Reset(0, 1);
  sourceEnvelope.minX = MBandPoint::kMinX;
  sourceEnvelope.maxX = MBandPoint::kMaxX;
  sourceEnvelope.minY = -90;
  sourceEnvelope.maxY = 0;
  sourceEnvelope.AddEndPoints(-20, -40);
  sourceEnvelope.points.Insert(1, new MEnvelope::Point(2, 0));
  sourceEnvelope.points.Insert(2, new MEnvelope::Point(3, 0));
  analyser.AddSource(&m_analysisSource, MSpectrumKind::AverageInfinite);
}

void PirrovantCore::SetSampleRate(double sampleRate) {
  {
    MLockGuard guard(analyser.lock);
    m_sampleRate = sampleRate;
    if (smoothness) analyser.settings.smoothness = *smoothness;
    analyser.SetSampleRate(sampleRate);
  }
  PostToUI(statesChanged, {});
}

void PirrovantCore::Store(const MXMLExchange& exchange) {
  const auto exchangeAnalysis = [&](const char* name, Analysis& analysis) {
    exchange.ExchangeValue(MString(name) + "Defined", analysis.isDefined);
    if (analysis.isDefined)
      ExchangeFloatArray1024(analysis.spectrum, {exchange.storing, exchange.item->GetOrAddSubItem(name)});
  };
  const auto exchangeValue = [&](const char* name, MValue& value) {
    MXMLItem& item = *exchange.item->GetOrAddSubItem(name);
    if (exchange.storing) {
      value.Save(item);
    } else {
      value.Load(item);
      value.Clamp();
    }
  };
  MLockGuard guard(analyser.lock);
  exchangeAnalysis("TargetAnalysis", m_target);
  exchangeAnalysis("SourceAnalysis", m_source);
  int32_t bands = maxBands.Get();
  if (!exchange.storing) bands = maxBands.defaultValue;
  exchange.ExchangeValue("MaxAdaptionBars", bands);
  maxBands.Set(bands);
  maxBands.Clamp();
  exchange.ExchangeValue("NeverAmplify", neverAmplify);
  exchangeValue("AdaptionFrequencyMin", lowestFrequency);
  exchangeValue("AdaptionFrequencyMax", highestFrequency);
  exchangeValue("SpaceInMixLimit", spaceInMixLimit);
  ZeltAlgorithm chosen = algorithm.Get();
  ExchangeEnum(exchange, "AdaptionAlgorithm", chosen);
  algorithm.Set(chosen);
  if (exchange.storing || exchange.item->HasSubItem("AutoEqEnvelope"))
    transformation.Store({exchange.storing, exchange.item->GetOrAddSubItem("AutoEqEnvelope")});
  sourceEnvelope.Store({exchange.storing, exchange.item->GetOrAddSubItem("SourceAnalysisEnvelope")});
  if (!exchange.storing) SetSampleRate(m_sampleRate);
}

void PirrovantCore::FeedInput(const float* const* inputs, int32_t n, int32_t channelCount, bool isEditorOpen) {
  const MSpectralAnalyzerSettings& settings = analyser.settings;
  if (settings.pre && (isEditorOpen || settings.enableWhenHidden)) analyser.FeedInput(inputs, n, channelCount);
}

void PirrovantCore::FeedAnalyzers(const float* const* outputs, const float* const* sideChains, int32_t n,
                                  int32_t channelCount, bool isEditorOpen) {
  const MSpectralAnalyzerSettings& settings = analyser.settings;
  const float* const* const channels = settings.useSideChain ? sideChains : outputs;
  if (!settings.pre && (isEditorOpen || settings.enableWhenHidden)) analyser.FeedInput(channels, n, channelCount);
  if (IsAnalysing()) analyser.FeedSourceAnalysis(channels, n, channelCount, m_analysisSource);
}

void PirrovantCore::ToggleAnalysis(Analysis& analysis) {
  MLockGuard guard(analyser.lock);
  if (IsAnalysing()) {
    m_reader.Read(m_analysisSource, MSpectrumKind::AverageInfinite, 0, analysis.spectrum);
    m_analysed = nullptr;
  } else {
    m_analysisSource.Reset();
    m_analysed = &analysis;
  }
  analysis.isDefined = !IsAnalysing();
  m_equalizer.processesBands = !IsAnalysing();
  SetSampleRate(m_sampleRate);
}
