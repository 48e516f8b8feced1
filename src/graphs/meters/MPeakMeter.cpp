/*
 * Keeps a set of meters that show the same window of channels, and implements the meter they are
 * built on. The audio thread hands peaks to a meter, which maps the channel to a bar, feeds it and
 * raises a stored maximum. The window thread later turns that state into ranges and texts in
 * UpdateDisplay. The set holds the meters only weakly and passes sample rate, channel count and
 * resets on to those that still exist. Clicks and the channel menu go back from a meter to the
 * set, so that they can affect all of them.
 */
#include "graphs/meters/MPeakMeter.h"

#include "core/text/Translate.h"
#include "graphs/meters/MFixedSize.h"
#include "graphs/meters/meterAxes.h"
#include "graphs/meters/meterKinds.h"
#include "graphs/pixels.h"
#include "gui/layouts/layouts.h"
#include "values/units.h"
#include "widgets/buttons/MButton.h"
#include "widgets/labels/MStatic.h"
#include "widgets/menus/MMenu.h"

namespace {

// An infinite level would never fall again.
constexpr double kLargestValue = 1e15;

}  // namespace

// =====================================================================================================================
// The set

MPeakMeter::MPeakMeter(Form form) : m_form(form), m_totalChannels(GetBarCount()), m_shownChannels(GetBarCount()) {}

// A new meter is brought up to the set's present state at once. It would otherwise miss the sample
// rate, because SetSampleRate passes on changes only.
template <class Meter, class... Arguments>
MPeakMeter::Item& MPeakMeter::CreateMeter(MLayout& layout, const MString& title, Arguments... arguments) {
  Item& meter = layout.Add<Meter>(title, *this, arguments...);
  m_meters.emplace_back(&meter);
  meter.SetSampleRate(m_sampleRate);
  meter.UpdateChannelVisibility();
  meter.UpdateDisplay();
  return meter;
}

// Entries whose control is gone stay in the list and are skipped, so no meter has to sign off. The
// cast holds because only CreateMeter adds entries.
template <class Visit>
void MPeakMeter::ForEachMeter(Visit visit) {
  for (const MWeakControl& meter : m_meters) {
    if (meter.Get()) visit(static_cast<Item&>(*meter.Get()));
  }
}

MPeakMeter::Item& MPeakMeter::CreatePeakMeter(MLayout& layout, const MString& title) {
  return CreateMeter<PeakMeter>(layout, title);
}

MPeakMeter::Item& MPeakMeter::CreateGainReductionMeterLogarithmic(MLayout& layout, const MString& title, double rangeDb,
                                                                  MStdColor color) {
  return CreateMeter<GainReductionMeterLogarithmic>(layout, title, color, rangeDb);
}

MPeakMeter::Item& MPeakMeter::CreateGainRangeMeter(MLayout& layout, const MString& title, double minimumDb,
                                                   double maximumDb) {
  return CreateMeter<GainRangeMeter>(layout, title, minimumDb, maximumDb);
}

MControl& MPeakMeter::CreateAxisdB(MLayout& layout, Side side) { return layout.Add<AxisdB>("", m_form, side); }

MControl& MPeakMeter::CreateAxisdBLogarithmic(MLayout& layout, Side side, double minimumDb, double maximumDb,
                                              int32_t step) {
  // Without a step the range is cut into about four parts: 24 dB give a step of 6. The lower limit
  // of 1 keeps a very small range from ending with a step of zero.
  if (step <= 0) step = std::max(RoundPixel((maximumDb - minimumDb) / 4), 1);
  return layout.Add<AxisdBLogarithmic>("", m_form, side, minimumDb, maximumDb, step);
}

void MPeakMeter::SetChannelCount(int32_t total) {
  total = std::max(total, 0);
  if (std::exchange(m_totalChannels, total) == total) return;
  m_shownChannels = std::min(total, GetBarCount());
  // Moves the window back so that it ends within the channels. With two bars and the first shown
  // channel at 4, shrinking from 6 channels to 5 moves it to 3. The shown count must be set
  // before, as it is used here.
  m_firstShownChannel = std::min<int32_t>(m_firstShownChannel, total - m_shownChannels);

  MControl* window = nullptr;
  ForEachMeter([&](Item& meter) {
    meter.UpdateChannelVisibility();
    window = meter.root;
  });
  // Done once after the loop, when all meters have changed their bars, and only for a window that
  // is realized. The root of the last meter visited stands for all.
  if (window && window->flags.realized) window->UpdateMinimalSize();
}

void MPeakMeter::SetSampleRate(double rate) {
  if (std::exchange(m_sampleRate, rate) == rate) return;
  ForEachMeter([&](Item& meter) { meter.SetSampleRate(rate); });
}

void MPeakMeter::ResetMaximum() {
  ForEachMeter([](Item& meter) { meter.ResetMaximum(); });
  UpdateDisplay();
}

void MPeakMeter::ResetLevels() {
  ForEachMeter([](Item& meter) { meter.ResetLevels(); });
  UpdateDisplay();
}

void MPeakMeter::UpdateDisplay() {
  ForEachMeter([](Item& meter) { meter.UpdateDisplay(); });
}

void MPeakMeter::FillChannelMenu(MMenu& menu) const {
  const int32_t shown = m_shownChannels;
  // One entry for each position of the window: 4 channels with 2 shown give 1 and 2, 2 and 3, 3
  // and 4. The numbers in the text count from one, but the entry's value is the first channel
  // counted from zero, as ShowChannelsFrom expects.
  for (int32_t first = 0; first + shown <= m_totalChannels; ++first) {
    MString text = Translate("Show channels ");
    for (int32_t i = 1; i <= shown; ++i) text = text + MString(i > 1 ? " &amp; " : "") + MString::FromInt64(first + i);
    menu.AddEntry(text, first == m_firstShownChannel ? MStdIcon::CheckBoxOn : MStdIcon::CheckBoxOff, first);
  }
}

void MPeakMeter::ShowChannelsFrom(int32_t first) {
  // A value that would move the window outside the channels is ignored and the old position stays.
  if (first >= 0 && first + m_shownChannels <= m_totalChannels) m_firstShownChannel = first;
}

// =====================================================================================================================
// One meter

MPeakMeter::Item::Item(MControl* parentControl, const MString& title, MPeakMeter& set)
    : MContainer(parentControl, title), m_set(set) {
  flags.useParentHelp = true;
  flags.enableSaveState = false;
  (set.m_form == Upright ? layoutRatioX : layoutRatioY) = 0;
  if (!title.IsEmpty()) AddTitle(title);
  if (set.m_form == Upright) AddValueBox();
  BuildBars();
}

// Defined here because destroying the menu's unique_ptr needs the complete MMenu type.
MPeakMeter::Item::~Item() = default;

void MPeakMeter::Item::AddTitle(const MString& title) {
  using Label = MFixedSize<MStatic>;
  const MContentDataRef text(title, MContentDataRef::kCentered);
  if (m_set.m_form == Upright) {
    AddLayout<MLayoutTop>().Add<Label>("name", MSize{0, kMeterEndHeight}, text.WithFont(MStdFont::Bold));
  } else {
    AddLayout<MLayoutLeft>().Add<Label>("name", MSize{kMeterEndWidth, 0}, text);
  }
}

// Only upright meters have this box, so m_valueBox also tells UpdateValueLabels whether there is
// one common maximum or one for each bar.
void MPeakMeter::Item::AddValueBox() {
  m_valueBox = &AddLayout<MLayoutBottom>().Add<MFixedSize<MButton>>("Content", MSize{kMeterEndWidth, kMeterEndHeight});
  m_valueBox->layoutRatioX = 100;
  m_valueBox->clickEvent.Connect(this, [this] { OnChannelClick(); });
  m_valueBox->rightClickEvent.Connect(this, [this] { ShowChannelMenu(); });
}

void MPeakMeter::Item::BuildBars() {
  const bool isUpright = m_set.m_form == Upright;
  MLayout& layout = AddLayout<MLayoutClient>(isUpright ? MLayoutClient::Orientation::Horizontal
                                                       : MLayoutClient::Orientation::Vertical);
  std::optional<MBarMeter::Caption> captionBox;
  if (!isUpright) captionBox = MBarMeter::Caption{.size = {kMeterEndWidth, kMeterEndHeight}};

  // Bars are made for the largest number that can be shown, whatever the channel count is now.
  // UpdateChannelVisibility merely hides the surplus, so the indices into m_bars stay valid when
  // channels come and go.
  for (int32_t i = 0; i < m_set.GetBarCount(); ++i) {
    MBarMeter& bar = layout.Add<MBarMeter>(MString("Channel") + MString::FromInt64(i), captionBox);
    bar.flags.useParentHelp = true;
    bar.notifyEvent.Connect(this, [this] { OnChannelClick(); });
    bar.rightClickEvent.Connect(this, [this] { ShowChannelMenu(); });
    m_bars.push_back(&bar);
  }
}

// --- The audio thread

void MPeakMeter::Item::AddPeak(int32_t channel, double value, int32_t samples) {
  Take(&Item::Feed, channel, value, samples);
}

void MPeakMeter::Item::AddSecondPeak(int32_t channel, double value, int32_t samples) {
  Take(&Item::FeedSecond, channel, value, samples);
}

void MPeakMeter::Item::Take(double (Item::*feed)(int32_t, double, int32_t), int32_t channel, double value,
                            int32_t samples) {
  const int32_t bar = channel - m_set.m_firstShownChannel;
  // Channels outside the window are dropped here, so callers may pass all of them. With the first
  // shown channel at 2, channel 3 goes to bar 1 and channel 1 gives -1. NaN has to be caught
  // before the clamp, which would let it through.
  if (bar < 0 || bar >= m_set.m_shownChannels || std::isnan(value)) return;
  const double magnitude = (this->*feed)(bar, std::clamp(value, -kLargestValue, kLargestValue), samples);
  // Upright meters collect all bars in the first maximum, for their single value box.
  std::atomic<double>& maximum = m_maxima[m_set.m_form == Upright ? 0 : bar];
  if (magnitude > maximum) maximum = magnitude;
}

// --- The window thread

MString MPeakMeter::Item::FormatValue(double value) const { return FormatDecibelsNumber(value); }

void MPeakMeter::Item::ResetMaximum() {
  for (std::atomic<double>& maximum : m_maxima) maximum = 0;
}

void MPeakMeter::Item::UpdateChannelVisibility() {
  // Taken before the loop so that it covers the visibility changes of all bars.
  const MRootRedrawGuard guard(*this);
  for (int32_t i = 0; i < m_set.GetBarCount(); ++i) m_bars[i]->SetVisible(i < m_set.m_shownChannels);
}

void MPeakMeter::Item::UpdateDisplay() {
  for (int32_t i = 0; i < m_set.m_shownChannels; ++i) UpdateRanges(i);
  UpdateValueLabels();
  Invalidate();
}

void MPeakMeter::Item::UpdateValueLabels() {
  for (size_t i = 0; i < (m_valueBox ? 1 : m_bars.size()); ++i) {
    const double maximum = m_maxima[i];
    // Storing the new value and comparing the old one in one step means that a text is formatted
    // and assigned only when its maximum has changed, not at each refresh.
    if (std::exchange(m_shownMaxima[i], maximum) == maximum) continue;
    const MContentDataRef text(FormatValue(maximum),
                               m_valueBox ? MContentDataRef::kCentered : MContentDataRef::kOneLine);
    if (m_valueBox) {
      m_valueBox->AssignContent(text);
    } else {
      m_bars[i]->SetCaptionContent(text);
    }
  }
}

void MPeakMeter::Item::OnChannelClick() {
  // A plain click resets the whole set, which also refreshes the display. With Ctrl only this
  // meter is reset, so it has to refresh itself below.
  if (!(GetInputState() & MModifierCtrl)) return m_set.ResetMaximum();
  ResetMaximum();
  UpdateDisplay();
}

void MPeakMeter::Item::ShowChannelMenu() {
  // When all channels are shown there is no other position to choose.
  if (m_set.m_shownChannels == m_set.m_totalChannels) return;
  m_menu = std::make_unique<MMenu>();
  m_set.FillChannelMenu(*m_menu);
  // The handler reads the result from m_menu, so the menu is kept as a member and lives on after
  // this method returns. The next call replaces it.
  m_menu->closeEvent.Connect(this, [this] { m_set.ShowChannelsFrom(m_menu->GetResultValue()); });
  m_menu->Show(this);
}
