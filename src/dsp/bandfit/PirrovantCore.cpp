/*
 * Measures how two sounds are spread over the frequencies, keeps the results in m_target and
 * m_source, and sets the equalizer's bands to their difference. BeginAnalysis switches the bands
 * off, FeedAnalyzers or AnalyseSound then feeds m_analysisSource, and EndAnalysis takes the
 * measured spectrum over and switches the bands on again; a source can also be drawn or set from
 * outside. Fit goes from ComputeDifference through Restrict to the matcher and SetBands. The state
 * is guarded by analyser.lock, which methods take again while their callers hold it, so it has to
 * be re-entrant; the bands have the equalizer's own lock.
 */
#include "dsp/bandfit/PirrovantCore.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/events/PostToUI.h"
#include "core/rounding.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "dsp/samples/resample.h"
#include "dsp/simd/vectors.h"
#include "io/files/MFile.h"
#include "io/xml/MXMLExchangeDocument.h"
#include "values/ExchangeEnum.h"

namespace {

constexpr char kNotAnalysed[] = "You have to analyse your recording first using Analyse button.";

}  // namespace

PirrovantCore::PirrovantCore(OmbrellProcessor& equalizer) : m_equalizer(equalizer) {
  spaceInMixLimit.format = "{+0.2} dB";
  transformation.Reset(0, 1);
  sourceEnvelope.minX = MBandPoint::kMinX;
  sourceEnvelope.maxX = MBandPoint::kMaxX;
  // As deep as the picture can reach.
  sourceEnvelope.minY = MSpectrumDisplaySettings{.resolutiondB = INT32_MIN}.GetLimited().resolutiondB;
  sourceEnvelope.maxY = 0;
  // The first drawing is a plateau at 0 dB from x = 2 (100 Hz) to x = 3 (1000 Hz) that falls off
  // to both ends. The indices of the inserts keep the points in ascending order of x.
  sourceEnvelope.AddEndPoints(-20, -40);
  sourceEnvelope.points.Insert(1, new MEnvelope::Point(2, 0));
  sourceEnvelope.points.Insert(2, new MEnvelope::Point(3, 0));
  analyser.AddSource(&m_analysisSource, MSpectrumKind::AverageInfinite);
  for (MSpectrumGraphModel* graph :
       std::initializer_list<MSpectrumGraphModel*>{&m_liveGraph, &m_targetGraph, &m_sourceGraph})
    analyser.AddGraph(graph);
}

// Also serves as the general refresh: methods that changed the state call it with m_sampleRate, so
// that the graphs follow and statesChanged is posted. A rate of 0 or less leaves m_sampleRate as
// it was.
void PirrovantCore::SetSampleRate(double sampleRate) {
  {
    MLockGuard guard(analyser.lock);
    if (sampleRate > 0) m_sampleRate = sampleRate;
    if (smoothness) analyser.settings.smoothness = *smoothness;
    UpdateGraphs();
  }
  analyser.SetSampleRate(sampleRate);
  PostToUI(statesChanged, {});
}

// While something is measured, the live graph stands alone, in the colour of the sound it is for.
// While drawing, the stored source is hidden, as the envelope takes its place.
void PirrovantCore::UpdateGraphs() {
  m_liveGraph.appearance.isShown = IsAnalysing();
  m_liveGraph.appearance.color = IsAnalysingSource() ? kSourceColor : kTargetColor;
  m_targetGraph.appearance.isShown = !IsAnalysing() && m_target.isDefined;
  m_targetGraph.appearance.color = kTargetColor;
  m_targetGraph.SetSpectrum(m_target.spectrum);
  m_sourceGraph.appearance.isShown = !IsAnalysing() && !m_isDrawing && m_source.isDefined;
  m_sourceGraph.appearance.color = kSourceColor;
  m_sourceGraph.SetSpectrum(m_source.spectrum);
}

void PirrovantCore::Store(const MXMLExchange& exchange) {
  const auto exchangeAnalysis = [&](const char* name, Analysis& present) {
    analyser.lock->AssertHeld();
    // Storing works on the outcome in a copy, so a measurement or drawing that is under way is
    // saved without being ended.
    Analysis analysis = exchange.storing ? GetOutcome(present) : present;
    exchange.ExchangeValue(MString(name) + "Defined", analysis.isDefined);
    if (analysis.isDefined) {
      MXMLItem& item = *exchange.item->GetOrAddSubItem(name);
      if (exchange.storing) {
        ExchangeFloatArray1024(analysis.spectrum, {true, &item});
      } else {
        // The flag alone is not enough: without a readable spectrum the analysis counts as
        // undefined.
        analysis.isDefined = LoadSpectrum(item, analysis.spectrum);
      }
    }
    if (!exchange.storing) present = analysis;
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
  // Loading drops a running measurement or drawing without taking its result. The bands have to be
  // switched on here, because EndAnalysis, which does it otherwise, is not called.
  if (!exchange.storing) {
    m_isDrawing = false;
    m_analysed = nullptr;
    m_equalizer.processesBands = true;
  }
  exchangeAnalysis("TargetAnalysis", m_target);
  exchangeAnalysis("SourceAnalysis", m_source);
  int32_t bands = maxBands.Get();
  // Loading starts from the default instead of the present number, so that the setting from before
  // the load does not carry over.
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
  // Without this check GetOrAddSubItem would add an empty item while loading, and the envelope
  // would be read from that instead of staying as it is.
  if (exchange.storing || exchange.item->HasSubItem("AutoEqEnvelope"))
    transformation.Store({exchange.storing, exchange.item->GetOrAddSubItem("AutoEqEnvelope")});
  sourceEnvelope.Store({exchange.storing, exchange.item->GetOrAddSubItem("SourceAnalysisEnvelope")});
}

void PirrovantCore::FeedInput(const float* const* inputs, int32_t n, int32_t channelCount, bool isEditorOpen) {
  // The audio thread must not wait for the lock; when another thread has it, this block is left
  // out.
  const MTryLockGuard guard(analyser.lock);
  if (!guard) return;
  const bool isSeen = isEditorOpen || analyser.settings.enableWhenHidden;
  // The setting pre decides whether the display is fed here or in FeedAnalyzers, so a block is
  // never shown twice.
  if (isSeen && analyser.settings.pre) analyser.FeedInput(inputs, n, channelCount);
}

void PirrovantCore::FeedAnalyzers(const float* const* outputs, const float* const* sideChains, int32_t n,
                                  int32_t channelCount, bool isEditorOpen) {
  const MTryLockGuard guard(analyser.lock);
  if (!guard) return;
  const bool isSeen = isEditorOpen || analyser.settings.enableWhenHidden;
  const float* const* const channels = analyser.settings.useSideChain ? sideChains : outputs;
  if (isSeen && !analyser.settings.pre) analyser.FeedInput(channels, n, channelCount);
  // The measurement goes on even when the editor is closed. It pauses for the playing sound while
  // a file is analysed, since both would end up in the same m_analysisSource.
  if (IsAnalysing() && !m_analysisSource.isDetached) {
    analyser.FeedChannels(channels, n, channelCount, m_analysisSource);
  }
}

void PirrovantCore::ToggleAnalysis(bool isSource) {
  MLockGuard guard(analyser.lock);
  // A running analysis is ended whichever sound was asked for: asking for the source while the
  // target is measured finishes the target and begins nothing.
  if (IsAnalysing()) {
    EndAnalysis();
  } else {
    BeginAnalysis(isSource ? m_source : m_target);
  }
}

void PirrovantCore::BeginAnalysis(Analysis& analysis) {
  MLockGuard guard(analyser.lock);
  // Ending the drawing first puts the drawn curve into m_source, where it stays if the measurement
  // then hears nothing.
  if (m_isDrawing) SetDrawing(false);
  m_analysisSource.Reset();
  // A measurement that was already running is replaced here and its result is lost, as when a file
  // is analysed while the playing sound is measured.
  m_analysed = &analysis;
  // The sound is tapped after the equalizer, so active bands would colour the measurement.
  m_equalizer.processesBands = false;
  SetSampleRate(m_sampleRate);
}

bool PirrovantCore::EndAnalysis() {
  MLockGuard guard(analyser.lock);
  if (!IsAnalysing()) return true;
  // The pointer is cleared even when the sound was silent, so the analysis is over in either case
  // and SetSampleRate below shows the stored graphs again.
  const bool isSound = TakeMeasured(*std::exchange(m_analysed, nullptr));
  m_equalizer.processesBands = true;
  SetSampleRate(m_sampleRate);
  return isSound;
}

// Silence leaves the analysis as it was.
bool PirrovantCore::TakeMeasured(Analysis& analysis) {
  constexpr float kSilence = 1e-6f;
  MSpectrum measured;
  m_reader.GetSpectrum(m_analysisSource, MSpectrumKind::AverageInfinite, 0, measured);
  const bool isSound = FindPeakAbsolute(measured.data(), kSpectrumPoints) > kSilence;
  if (isSound) analysis = {measured, true};
  return isSound;
}

void PirrovantCore::AnalyseFile(const MString& path, bool isSource, MProgress& progress) {
  MSampleData sound;
  ReadFile(path, GetSampleRate(), sound, progress);
  AnalyseSound(sound, isSource, progress);
}

void PirrovantCore::ReadFile(const MString& path, double sampleRate, MSampleData& sound, MProgress& progress) {
  progress.SetText(Translate("Loading the file..."));
  sound.LoadFromFile(path);
  progress.SetText(Translate("Resampling..."));
  // The sound gets a whole number of samples per second, so a rate of 44099.6 becomes 44100.
  Resample(sound, static_cast<double>(RoundHalfUp(sampleRate)), false);
}

// Takes the lock for one step at a time instead of for the whole sound, so that the audio thread's
// attempts at it can succeed in between.
void PirrovantCore::AnalyseSound(const MSampleData& sound, bool isSource, MProgress& progress) {
  const auto locked = [&](auto action) {
    MLockGuard guard(analyser.lock);
    return action();
  };
  progress.SetText(Translate("Analysing..."));

  Analysis& analysis = isSource ? m_source : m_target;
  locked([&] {
    // This is checked before BeginAnalysis, so a sound that is too short changes nothing.
    if (sound.length < analyser.GetBlockLength())
      throw MException("", Translate("The file is too short to be analysed."), MExceptionGeneral);
    BeginAnalysis(analysis);
    // Set under the same lock as the beginning, so no block of the playing sound can slip in
    // between.
    m_analysisSource.isDetached = true;
  });
  try {
    constexpr int32_t kBlock = 2048;
    for (int32_t offset = 0; offset < sound.length; offset += kBlock) {
      progress.SetPosition(static_cast<double>(offset) / sound.length);
      const float* channels[MSampleData::kMaxChannels];
      for (int32_t i = 0; i < sound.channelCount; ++i) channels[i] = sound.channels[i] + offset;
      // The last block may be shorter: 5000 samples are fed as 2048, 2048 and 904.
      const int32_t count = std::min(sound.length - offset, kBlock);
      const MLockGuard guard(analyser.lock);
      analyser.FeedChannels(channels, count, sound.channelCount, m_analysisSource);
    }
  } catch (...) {
    // m_analysed stays set, which is why the measurement continues with the playing sound once it
    // is no longer detached.
    locked([&] { m_analysisSource.isDetached = false; });
    throw;
  }
  locked([&] {
    // Ending and attaching again share one lock, so playing sound can't get into the result. The
    // exception comes last, when the state is in order again; the former analysis is kept then.
    const bool isSound = EndAnalysis();
    m_analysisSource.isDetached = false;
    if (!isSound) throw MException("", Translate("The file contains no sound."), MExceptionGeneral);
  });
}

PirrovantCore::Analysis PirrovantCore::GetOutcome(const Analysis& analysis) {
  Analysis outcome = analysis;
  // The analyses are told apart by address, so the caller has to pass m_target or m_source itself
  // and not a copy. With silence the outcome remains the stored analysis.
  if (m_analysed == &analysis) {
    TakeMeasured(outcome);
  } else if (m_isDrawing && &analysis == &m_source) {
    outcome = GetDrawn();
  }
  return outcome;
}

// --- The source

void PirrovantCore::SetDrawing(bool isDrawing) {
  MLockGuard guard(analyser.lock);
  if (isDrawing) {
    // GetDrawn compares with this copy to see whether anything was drawn, so an end needs a
    // beginning before it.
    m_undrawn = sourceEnvelope;
  } else {
    m_source = GetDrawn();
  }
  m_isDrawing = isDrawing;
  SetSampleRate(m_sampleRate);
}

PirrovantCore::Analysis PirrovantCore::GetDrawn() const {
  // Without a source even an untouched envelope counts as drawn, because there is nothing to keep.
  const bool isDrawn = !m_source.isDefined || !sourceEnvelope.HasSamePoints(m_undrawn);
  return isDrawn ? Analysis{ComputeDrawnSpectrum(), true} : m_source;
}

MSpectrum PirrovantCore::ComputeDrawnSpectrum() const {
  MSpectrum spectrum;
  // The points lie evenly over log10 of the frequency with both ends included, so there is one
  // step less than there are points.
  MEnvelopeComputer(sourceEnvelope)
      .FillFloat(spectrum.data(), sourceEnvelope.minX,
                 (sourceEnvelope.maxX - sourceEnvelope.minX) / (kSpectrumPoints - 1), kSpectrumPoints);
  FromDecibels(spectrum);
  ApplySlope(spectrum, -analyser.settings.GetLimited().slope);  // it was drawn with the slope
  return spectrum;
}

MString PirrovantCore::GetFolder() {
  const MString folder = CombinePath(MFile::GetSystemPath(MFile::PathUserData), "Vantorel Pirrovant/Comparisons");
  try {
    MFile::CreatePath(folder);
  } catch (const MException&) {  // saving there will tell
  }
  return folder;
}

MSpectrum PirrovantCore::ReadSourceAnalysis(const MString& path) {
  MXMLExchangeDocument document;
  document.LoadFromFile(path);
  MSpectrum spectrum;
  if (!LoadSpectrum(document.root, spectrum))
    throw MException("", Format(Translate("{0} contains no source analysis."), ToShownPath(path)), MExceptionGeneral);
  return spectrum;
}

void PirrovantCore::SetSource(const MSpectrum& spectrum) {
  MLockGuard guard(analyser.lock);
  m_source = {spectrum, true};
  SetSampleRate(m_sampleRate);
}

// Takes the source as it stands. Unlike in Store, a drawing or measurement that is still going on
// does not count.
MXMLItem PirrovantCore::StoreSource() {
  MXMLExchangeDocument document("PirrovantSourceAnalysis");
  MLockGuard guard(analyser.lock);
  if (!m_source.isDefined) throw MException("", Translate(kNotAnalysed), MExceptionGeneral);
  ExchangeFloatArray1024(m_source.spectrum, document);
  return document.root;
}

// --- Equalization

MString PirrovantCore::Fit(bool isSeparating) {
  MSpectrum correction;
  BandMatcher::Parameters parameters;
  {
    MLockGuard guard(analyser.lock);
    // Only the target is required; a missing source counts as a flat curve at 0 dB.
    if (!m_target.isDefined) return Translate(kNotAnalysed);
    correction = ComputeDifference(isSeparating);
    // Looks at the whole difference, before Restrict cuts it down to the user's range.
    if (FindPeakAbsolute(correction.data(), kSpectrumPoints) < 0.01f) {
      MString text = Translate("There is nothing to equalize, because the analysis shows it is already perfect.");
      if (isSeparating) {
        text = text + "\n\n" +
               Translate(
                   "Since you are trying to separate, you may want to use Settings/Space in mix limit controller "
                   "to decrease requested separation limit.");
      }
      return text;
    }
    Restrict(correction);
    parameters = {m_sampleRate, maxBands.Get(), !disablePassNotch, algorithm.Get()};
  }
  // The search works on copies and without analyser.lock, because it can take long and nothing
  // would be measured meanwhile.
  SetBands(m_matcher.Fit(correction, parameters));
  changeEvent.Raise({});
  return {};
}

// What is missing from the target, in dB.
MSpectrum PirrovantCore::ComputeDifference(bool isSeparating) {
  const MSpectrum target = Prepare(m_target.spectrum);
  MSpectrum wanted = {};
  if (m_source.isDefined) wanted = Prepare(m_source.spectrum);
  if (isSeparating) {
    // Where the mix is louder than the limit, the target makes room for it.
    const auto limit = static_cast<float>(spaceInMixLimit.Get());
    // With a limit of -40, a mix at -10 allows the target -30, so a target at -5 gets -25 dB. A
    // mix at -60 is below the limit and allows 0, so the same target stays as it is.
    for (int32_t i = 0; i < kSpectrumPoints; ++i) wanted[i] = std::min(target[i], limit - std::max(wanted[i], limit));
  }
  SimdSubInPlace32f(target.data(), wanted.data(), kSpectrumPoints);
  // Not when separating, where becoming quieter is the purpose.
  if (!isSeparating) KeepLevel(target, wanted);
  return wanted;
}

// How loud the two recordings are means nothing: the target is to be as loud as before.
void PirrovantCore::KeepLevel(const MSpectrum& target, MSpectrum& correction) const {
  const MSpectrum& frequencies = GetSpectrumFrequencies();
  const auto [first, last] = GetRange();
  double before = 0, after = 0;
  for (int32_t i = first; i < last; ++i) {
    const double power = frequencies[i] * std::pow(10, target[i] / 10);  // the points lie the farther apart, the higher
    before += power;
    // Gains count as Restrict will cap them later; otherwise a boost that can't be reached would
    // push everything else down.
    after += power * std::pow(10, std::min<double>(correction[i], MBandPoint::kMaxGain) / 10);
  }
  // An empty range has no power, and the logarithm below would have no meaning.
  if (before <= 0 || after <= 0) return;
  // If the correction doubled the power, this is 3.01 dB, taken off every point.
  const auto excess = static_cast<float>(10 * std::log10(after / before));
  for (float& value : correction) value -= excess;
}

MSpectrum PirrovantCore::Prepare(const MSpectrum& measured) {
  MSpectrum spectrum = measured;
  // The kernel is a member that takes on the analyser's present radius, so the lock has to be
  // held.
  m_smoothing.SetRadius(analyser.settings.GetSmoothingRadius());
  if (m_smoothing.GetHalfLength() > 1)
    m_smoothing.ProcessBlockPadded(spectrum.data(), spectrum.data(), kSpectrumPoints, true);
  NormalizeCurve1024(spectrum);
  ToDecibels(spectrum);
  return spectrum;
}

// The points that are equalized; the second is behind the last one.
std::pair<int32_t, int32_t> PirrovantCore::GetRange() const {
  const MSpectrum& frequencies = GetSpectrumFrequencies();
  const auto begin = frequencies.begin(), end = frequencies.end();
  // Both limits belong to the range. The second search starts at the first point, so a lowest
  // frequency above the highest gives an empty range instead of a reversed one.
  const auto first = std::lower_bound(begin, end, lowestFrequency.Get());
  const auto last = std::upper_bound(first, end, std::min(highestFrequency.Get(), m_sampleRate / 2));
  return {first - begin, last - begin};
}

// To what the user allows.
void PirrovantCore::Restrict(MSpectrum& correction) const {
  // With a highest frequency of 20000, a rate of 32000 ends the range at 16000 and the last value
  // is carried on to the end; at 44100 the range ends at 20000 and 0 follows.
  const auto [firstPoint, lastPoint] = GetRange();
  const auto begin = correction.begin(), end = correction.end();
  const auto first = begin + firstPoint, last = begin + lastPoint;
  std::fill(begin, first, 0.0f);
  // Beyond half the sample rate anything will do, and what needs no band is best.
  std::fill(last, end, m_sampleRate / 2 < highestFrequency.Get() && first < last ? last[-1] : 0.0f);

  // Bands add up: where a recording has nothing but noise, they would raise that by a hundred decibels.
  const auto limit = [](float value) { return std::min(value, static_cast<float>(MBandPoint::kMaxGain)); };
  std::transform(begin, end, begin, limit);
  if (neverAmplify) {
    // The whole curve moves down and keeps its shape: 6, 0 and -3 become 0, -6 and -9.
    const float loudest = *std::max_element(begin, end);
    for (float& value : correction) value -= loudest;
  }

  const auto [low, high] = std::minmax_element(first, last);
  // The iterators may be read only after the range proved not to be empty. Past this line the
  // values differ, so largest is above 0 and can be divided by.
  if (first == last || *low == *high) return;
  const double largest = std::max(std::fabs(*low), std::fabs(*high));
  MEnvelopeComputer computer(transformation);
  // With a largest of 12, a value of -6 enters the envelope as 0.5; if that answers 0.25, the
  // result is -3. The limit is needed again because a small boost beside a deep cut can grow
  // beyond it.
  std::for_each(first, last, [&](float& value) {
    value = limit(static_cast<float>(std::copysign(largest * computer.GetValueAt(std::fabs(value) / largest), value)));
  });
}

// Bands without a fitted one are switched off but keep their other settings. Fitted ones beyond
// the equalizer's number of bands are left out.
void PirrovantCore::SetBands(const std::vector<BandMatcher::FittedBand>& fitted) {
  MLockGuard guard(m_equalizer.lock);
  for (size_t i = 0; i < m_equalizer.bands.size(); ++i) {
    MDynamicBandPoint& band = m_equalizer.bands[i];
    band.enabled = i < fitted.size();
    if (!band.enabled) continue;
    // Drops what the band was set to before, so it has to come ahead of the new values.
    band = {};
    band.type = fitted[i].type;
    // Bands lie on a logarithmic axis: 1000 Hz is 3.
    band.x = std::log10(fitted[i].frequency);
    band.y = fitted[i].gain;
    band.width = QToNormalized(fitted[i].q);
    if (GetFilterTypeInfo(BandTypeToFilterType(band.type)).hasOrder) band.order = BandMatcher::kOrder;
  }
  // Called once after the last band and still under the lock.
  m_equalizer.UpdateFilters();
}
