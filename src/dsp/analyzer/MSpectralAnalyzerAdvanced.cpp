/*
 * Runs the analyser that the user sees: it works out from the settings what to measure, feeds the
 * signals and keeps the graphs up to date. ApplySettings makes a plan, prepares the slow parts
 * without the lock, and takes them over if the plan still holds; ApplyDisplaySettings covers what
 * only the picture needs. The feeding methods run under the lock and pass samples to one shared
 * analyzer, which fills the sources; UpdateGraphs reads through the post-processor without it.
 * Some methods take the lock again while they hold it, so it has to allow that to a thread.
 */
#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"

#include <algorithm>
#include <optional>

#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/simd/vectors.h"
#include "io/xml/MXMLExchange.h"

namespace {

// The same hue, clearly lighter or darker.
uint32_t ChangeBrightness(uint32_t color) {
  // The highest part moves by 64 and the others in proportion, so none can exceed 191 and spill
  // into its neighbour. 0x804020 becomes 0x402010, and black, which has no proportions, a grey of
  // 64.
  const uint32_t red = color >> 16 & 255, green = color >> 8 & 255, blue = color & 255;
  const uint32_t value = std::max({red, green, blue}), changed = value >= 128 ? value - 64 : value + 64;
  const auto scale = [=](uint32_t part) { return value > 0 ? part * changed / value : changed; };
  return (color & 0xFF000000) | scale(red) << 16 | scale(green) << 8 | scale(blue);
}

}  // namespace

MSpectralAnalyzerAdvanced::MSpectralAnalyzerAdvanced() {
  m_mainSource.listener = &m_sonogram;
  m_graphs.push_back(&m_comparison);
  for (int32_t i = 0; i < kSpectrumKinds; ++i) {
    for (MSpectralAnalysisSource* source : {&m_mainSource, &m_secondSource}) {
      // Main and second source alternate, so the pair for kind i lies at 2 * i and 2 * i + 1,
      // where ApplyDisplaySettings looks for it.
      m_curves.push_back(std::make_unique<MLiveSpectrumGraphModel>(*source, static_cast<MSpectrumKind>(i)));
      m_graphs.push_back(m_curves.back().get());
    }
  }
  ApplySettings();
}

void MSpectralAnalyzerAdvanced::SetSampleRate(double sampleRate) {
  {
    const MLockGuard guard(lock);
    if (sampleRate > 0) m_sampleRate = sampleRate;
  }
  // Outside the guard, since the lock would otherwise stay taken while tables are made.
  ApplySettings();
}

void MSpectralAnalyzerAdvanced::ApplySettings() {
  const auto getPlan = [this] {
    const MLockGuard guard(lock);
    return GetPlan();
  };
  for (Plan plan = getPlan();;) {
    std::optional<MSpectralAnalyzer> analyzer;
    if (plan.needsTables) analyzer.emplace().Setup(plan.parameters);
    std::vector<MSpectralAnalysisSource::Prepared> prepared;
    for (const auto& [source, configuration] : plan.sources) {
      prepared.push_back(MSpectralAnalysisSource::Prepare(configuration));
    }

    // Declared last, so it goes first: the old tables, swapped into analyzer and prepared, are
    // freed after the lock is released.
    const MLockGuard guard(lock);
    // Others may have changed the settings meanwhile, or applied them.
    if (Plan latest = GetPlan(); latest != plan) {
      plan = std::move(latest);
      continue;
    }
    if (analyzer) std::swap(m_analyzer, *analyzer);
    // Sets what needs no tables, such as the peak detection. The tables fit by now, so none are
    // made under the lock.
    m_analyzer.Setup(plan.parameters);
    for (size_t i = 0; i < prepared.size(); ++i) plan.sources[i].first->Adopt(prepared[i]);
    m_sonogram.SetEnabled(settings.sonogramEnabled, plan.configuration);
    // Only computed here, so a change of the prefiltering needs ApplySettings, not just
    // ApplyDisplaySettings, which publishes this result.
    m_correction = ComputeCorrection();
    return ApplyDisplaySettings();
  }
}

MSpectralAnalyzerAdvanced::Plan MSpectralAnalyzerAdvanced::GetPlan() {
  // Super-resolution has a fixed size: at 44.1 kHz the bins of 2048 points are 21.5 Hz apart on
  // the first level and 1.35 Hz on the fifth.
  const int32_t fftSize = settings.superResolution ? 2048 : 1 << std::clamp(settings.fftSizePow, 10, 18);
  Plan plan;
  plan.parameters = {m_sampleRate,
                     fftSize,
                     settings.windowType,
                     std::clamp(settings.timeResolution, 0.0, 1.0),
                     std::clamp(settings.peakDetection, 0.0, 1.0),
                     std::clamp(settings.peakDetectionThreshold, -100.0, 0.0)};
  plan.needsTables = !m_analyzer.HasTablesFor(plan.parameters);

  MSpectralAnalysisSource::Configuration& configuration = plan.configuration;
  configuration.fftSize = fftSize;
  configuration.sampleRate = MSpectralAnalyzer::GetAnalysisRate(m_sampleRate);
  configuration.levelCount = settings.superResolution ? MSpectralAnalysisSource::kLevels : 1;
  const int32_t step = std::max(fftSize >> std::clamp(settings.overlapPow, 0, 12), 1);
  // A multiple of 4, so that halving meets an even number of new samples. 4096 points and a power
  // of 2 give a step of 1024 and keep 3072; 1024 points and 12 give a step of 1 but keep 1020, so
  // the real step is 4.
  configuration.keptSamples = (fftSize - step) / 4 * 4;
  configuration.averageLength = std::clamp(settings.averageLength, 0.0, 1.0);

  const auto add = [&](MSpectralAnalysisSource& source) {
    if (source.GetConfiguration() != configuration) plan.sources.emplace_back(&source, configuration);
  };
  if (settings.enabled || settings.sonogramEnabled) {
    for (int32_t i = 0; i < kSpectrumKinds; ++i)
      configuration.kinds[i] = settings.enabled && settings.curves[i].enabled;
    configuration.kinds[0] |= settings.sonogramEnabled;  // which is drawn from the average
    add(m_mainSource);
    if (settings.channelMode == MSpectralAnalyzerChannelMode::LeftAndRight) add(m_secondSource);
  }
  for (const AddedSource& added : m_addedSources) {
    // The entries above hold copies, so the kinds can be written anew for each added source. These
    // are configured even when the curves and the sonogram are off.
    configuration.kinds = {};
    configuration.kinds[static_cast<size_t>(added.kind)] = true;
    add(*added.source);
  }
  return plan;
}

void MSpectralAnalyzerAdvanced::ApplyDisplaySettings() {
  MLockGuard guard(lock);
  const MSpectrumDisplaySettings limited = settings.GetLimited();
  int32_t stripCount = 0;
  const auto publish = [&](MSpectrumGraphModel& graph) {
    MSpectrumGraphModel::Appearance& appearance = graph.appearance;
    appearance.alpha = limited.alpha;
    // Strips are numbered in the order of publishing, and hidden graphs take no number.
    if (appearance.isShown && appearance.strip && !appearance.isStripFull) appearance.stripIndex = stripCount++;
    graph.Publish();
  };
  const auto dress = [&](MSpectrumGraphModel& graph, const MSpectrumCurveSettings& curve, bool isShown) {
    const uint32_t color = curve.overrideColor ? curve.color : 0;
    graph.appearance = {isShown, curve.fill, curve.peaks, curve.showColorValues, curve.showColorValuesFill, 0, color};
  };

  const bool areBothShown = settings.channelMode == MSpectralAnalyzerChannelMode::LeftAndRight;
  for (int32_t i = 0; i < kSpectrumKinds; ++i) {
    const MSpectrumCurveSettings& curve = settings.curves[i];
    const bool isShown = settings.enabled && curve.enabled;
    MSpectrumGraphModel &first = *m_curves[2 * i], &second = *m_curves[2 * i + 1];
    dress(first, curve, isShown);
    dress(second, curve, isShown && areBothShown);
    // Has to come after dress, which gives both channels the same colour, and before publish.
    if (curve.overrideColor) second.appearance.color = ChangeBrightness(curve.color);
    publish(first);
    publish(second);
  }
  for (MSpectrumGraphModel* graph : m_addedGraphs) publish(*graph);
  dress(m_comparison, settings.comparison, settings.comparison.enabled);
  m_comparison.SetSpectrum(settings.comparisonCurve);
  publish(m_comparison);
  m_sonogram.deharmonize = limited.deharmonize;
  PublishDisplay();
}

void MSpectralAnalyzerAdvanced::PublishDisplay() {
  m_postProcessor.Publish(settings, m_correction);
  if (m_display) m_display->Invalidate();
}

void MSpectralAnalyzerAdvanced::SetSmoothing(double smoothness) {
  m_smoothness = smoothness;
  // Whoever serves the request holds the lock and copies the value into the settings, so it must
  // be stored first. A value that is overtaken before that is skipped.
  m_lock.Request();
}

// What the prefiltering raises is lowered.
MSpectrum MSpectralAnalyzerAdvanced::ComputeCorrection() const {
  MSpectrum correction = {};
  if (settings.enabled || settings.sonogramEnabled) {
    const MEnvelope& envelope = settings.prefiltering;
    MEnvelopeComputer(envelope).FillFloat(correction.data(), envelope.minX,
                                          (envelope.maxX - envelope.minX) / kSpectrumPoints, kSpectrumPoints);
    // A rise of 6 dB at a depth of 0.5 becomes -3 dB. With curves and sonogram off, all points
    // stay at 0 dB.
    ScaleVectorInPlace(correction.data(), kSpectrumPoints, -static_cast<float>(std::clamp(settings.depth, 0.0, 1.0)));
  }
  FromDecibels(correction);
  return correction;
}

void MSpectralAnalyzerAdvanced::Reset() {
  MLockGuard guard(lock);
  m_mainSource.Reset();
  m_secondSource.Reset();
  for (const AddedSource& added : m_addedSources) added.source->Reset();
}

void MSpectralAnalyzerAdvanced::SetDisplay(MSpectralAnalyzerDisplay* display) {
  MLockGuard guard(lock);
  m_display = display;
}

void MSpectralAnalyzerAdvanced::AddSource(MSpectralAnalysisSource* source, MSpectrumKind kind) {
  {
    const MLockGuard guard(lock);
    m_addedSources.push_back({source, kind});
  }
  ApplySettings();
}

bool MSpectralAnalyzerAdvanced::UpdateGraphs() {
  const int32_t version = m_postProcessor.GetDisplay().version;
  m_postProcessor.Update();
  const PostProcessor::Display& display = m_postProcessor.GetDisplay();
  bool isNew = display.version != version || (display.settings.sonogramEnabled && m_sonogram.HasNews());
  float highest = 0;
  // Two rounds, because the highest level of all shown graphs must be known before the first of
  // them can be given it.
  for (MSpectrumGraphModel* graph : m_graphs)
    if (graph->GetAppearance().isShown) highest = std::max(highest, graph->Update(m_postProcessor));
  const bool isNormalized = display.settings.normalize && highest > 0.000001f;
  // The |= calls UpdateLevels even when something is new already; with || the remaining graphs
  // would be left out.
  for (MSpectrumGraphModel* graph : m_graphs)
    if (graph->GetAppearance().isShown) isNew |= graph->UpdateLevels(m_postProcessor, isNormalized ? highest : 1);
  return isNew;
}

void MSpectralAnalyzerAdvanced::AddGraph(MSpectrumGraphModel* graph) {
  MLockGuard guard(lock);
  m_addedGraphs.push_back(graph);
  m_graphs.push_back(graph);
}

bool MSpectralAnalyzerAdvanced::CopySpectrum(int32_t kind, MStream& data) {
  MLockGuard guard(lock);
  const auto isOn = [](const MSpectrumCurveSettings& curve) { return curve.enabled; };
  // With no curve on, this gives kSpectrumKinds, which the next check turns down before it is used
  // as an index.
  if (kind < 0)
    kind = static_cast<int32_t>(std::find_if(settings.curves.begin(), settings.curves.end(), isOn) -
                                settings.curves.begin());
  if (kind >= kSpectrumKinds || !settings.curves[kind].enabled) return false;
  MSpectrum spectrum;
  m_postProcessor.GetReader().GetSpectrum(m_mainSource, static_cast<MSpectrumKind>(kind),
                                          settings.GetLimited().deharmonize, spectrum);
  MXMLItem item("FerrasqueSpectrum");
  ExchangeFloatArray1024(spectrum, {true, &item});
  item.SaveToStream(data, false, "utf-8");
  return true;
}

void MSpectralAnalyzerAdvanced::PasteComparison(MStream& data) {
  MXMLItem item("FerrasqueSpectrum");
  // Read before the lock is taken and the settings are touched: when it throws, they stay as they
  // were.
  item.LoadFromStream(data);
  MLockGuard guard(lock);
  ExchangeFloatArray1024(settings.comparisonCurve, {false, &item});
  settings.comparison.enabled = true;
  ApplyDisplaySettings();
}

void MSpectralAnalyzerAdvanced::FeedInput(const float* const* channels, int32_t n, int32_t channelCount) {
  if (!IsRunning()) return;
  FeedChannels(channels, n, channelCount, m_mainSource);
  if (settings.channelMode == MSpectralAnalyzerChannelMode::LeftAndRight && channelCount > 1)
    m_analyzer.Feed(m_secondSource, channels[1], n);
}

void MSpectralAnalyzerAdvanced::FeedSilence(int32_t n) {
  if (!IsRunning()) return;
  m_analyzer.Feed(m_mainSource, nullptr, n);
  if (settings.channelMode == MSpectralAnalyzerChannelMode::LeftAndRight) m_analyzer.Feed(m_secondSource, nullptr, n);
  for (const AddedSource& added : m_addedSources)
    if (!added.source->isDetached) m_analyzer.Feed(*added.source, nullptr, n);
}

void MSpectralAnalyzerAdvanced::FeedChannels(const float* const* channels, int32_t n, int32_t channelCount,
                                             MSpectralAnalysisSource& source) {
  // All modes but Mix and Right take the first channel, and so does a single channel in any mode.
  if (channelCount < 2 || settings.channelMode != MSpectralAnalyzerChannelMode::Mix) {
    const bool isRight = channelCount > 1 && settings.channelMode == MSpectralAnalyzerChannelMode::Right;
    return m_analyzer.Feed(source, channels[isRight], n);
  }
  constexpr int32_t kChunk = 512;
  float mix[kChunk];
  for (int32_t done = 0; done < n; done += kChunk) {
    const int32_t count = std::min(n - done, kChunk);
    std::fill_n(mix, count, 0.0f);
    // A null channel adds nothing but still counts in the divisor: a stereo signal with only the
    // left one comes out at half its level.
    for (int32_t i = 0; i < channelCount; ++i)
      if (channels[i]) AddScaledVector(mix, channels[i] + done, count, 1.0f / static_cast<float>(channelCount));
    m_analyzer.Feed(source, mix, count);
  }
}
