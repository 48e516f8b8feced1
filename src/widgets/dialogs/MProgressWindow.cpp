/*
 * Turns an operation's reports into texts, bars and times, and runs the window thread's messages
 * from inside those reports, as the operation itself holds the thread. A report stores the
 * position in its level and calls Update, which redraws the bars and, not too often, pumps.
 * Cancelling goes the other way: the button or a stopping thread only sets m_isCancelled, and the
 * next report throws.
 */
#include "widgets/dialogs/MProgressWindow.h"

#include "core/text/MFormat.h"
#include "core/text/MLocale.h"
#include "core/text/Translate.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "platform/windows/clock.h"
#include "platform/windows/windowThread.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/messages.h"
#include "widgets/labels/MPanelGradient.h"
#include "widgets/labels/MProgressBar.h"

namespace {

constexpr uint64_t kPumpPeriodMs = 100;
constexpr int32_t kStatisticsPeriodMs = 1000;
constexpr int32_t kMargin = 8;

// With a minimum above the maximum the minimum wins, where std::clamp would be undefined. A
// position that is not a number gives the minimum too.
double Limit(double value, double minimum, double maximum) { return std::max(minimum, std::min(value, maximum)); }

}  // namespace

// --- The window

MProgressWindow::MProgressWindow(MControl* ownerControl, const MContentDataRef& text, const MProgressOptions& options)
    : MControl(nullptr, {}), m_startMs(GetTickCount64()) {
  const MString title = options.title.Length() > 0 ? options.title : Translate("Wait please...");
  captionButtons = MCaptionMinimize;
  CreateWindow(ownerControl, title);
  captionType = MCaptionType::None;
  flags.autoSaveState = false;
  flags.closeOnEscape = false;
  flags.adaptPassDone = false;
  flags.claimsClicks = false;  // any free spot moves it
  flags.windowBorder = true;

  AddTitle(title);
  AddLayout<MLayoutOccupyBorder>(kMargin, kMargin, kMargin, kMargin);
  auto& cancel = AddLayout<MLayoutBottom>().Add<MButton>(
      "cancel", MContentDataRef(Translate("Cancel"), MStdIcon::Cancel), [this] { AskToCancel(); });
  cancel.SetVisible(options.cancelButton);
  cancel.SetHelpText(Translate("<name>Cancel button</name> stops the operation, after asking you."));
  AddStatistics();
  AddLevels(text, options);

  // Only now, since this call and the two refreshes go through the pointers that AddStatistics and
  // AddLevels have filled.
  SetLevelCount(options.levelCount);
  RefreshBars();
  RefreshStatistics();
}

void MProgressWindow::AddTitle(const MString& title) {
  AddLayout<MLayoutTop>().Add<MPanelGradientBlack>("gradient", title).SetFont(MStdFont::Large3);
}

void MProgressWindow::AddStatistics() {
  auto& container = AddLayout<MLayoutBottom>().Add<MContainer>("StatisticsContainer");
  container.AddLayout<MLayoutLeft>().Add<MStatic>("image", MStdBitmap::Notice);
  auto& row = container.AddLayout<MLayoutHorizontal>();
  m_statistics = &row.Add<MStatic>("Statistics", "", MStatic::Stretched);
  m_statistics->minClientSizeX = 250;
  m_customStatistics = &row.Add<MStatic>("CustomStatistics", "", MStatic::Stretched);
}

void MProgressWindow::AddLevels(const MContentDataRef& text, const MProgressOptions& options) {
  auto& column = AddLayout<MLayoutVertical>();
  // All four are created whatever levelCount says, so a report to a hidden level finds its
  // controls, and SetLevelCount can show more later.
  for (Level& level : m_levels) {
    const bool isFirst = &level == &m_levels.front();
    level.text = &column.Add<MStatic>("info", isFirst ? text : "", MStatic::Stretched);
    level.text->SetLayoutBorder(10, 10);
    level.text->minClientSizeY = 40;
    level.bar = &column.Add<MProgressBar>("progress", options.minimum, options.maximum);
    level.bar->SetLayoutBorder(3, 3);
    level.position = isFirst ? options.position : options.minimum;
  }
}

void MProgressWindow::SetLevelCount(int32_t count) {
  m_levelCount = std::clamp(count, 1, kMostLevels);
  for (int32_t i = 0; i < kMostLevels; ++i) {
    m_levels[i].text->SetVisible(i < m_levelCount);
    m_levels[i].bar->SetVisible(i < m_levelCount);
  }
  UpdateMinimalSize();
}

void MProgressWindow::Show(MControl* newOwner) {
  MControl::Show(newOwner);
  Activate();
  UpdateWindow();
}

// A layout neither runs other windows' handlers nor tells of a cancellation: only the operation's reports may.
void MProgressWindow::Realign() {
  MControl::Realign();
  SetTimer(kStatisticsPeriodMs);
  RefreshBars();
  RefreshStatistics();
}

void MProgressWindow::AskToCancel() {
  if (AskQuestion(Translate("Are you sure you want to cancel the operation?"), this, MDefaultNo)) m_isCancelled = true;
}

// --- Reports

void MProgressWindow::CheckCancelled() const {
  if (m_isCancelled) throw MException("", Translate("Processing has been cancelled."), MExceptionGeneral);
}

void MProgressWindow::SetLevel(const MContentDataRef& text, double minimum, double maximum, double position,
                               int32_t level) {
  CheckCancelled();
  if (level == 0 && position == minimum) m_startMs = GetTickCount64();
  position = Limit(position, minimum, maximum);

  const Level& target = m_levels.at(level);
  target.text->SetContent(text);
  // Compared with the stored position, not with the bar's value, which includes the part of the
  // deeper levels. A new text alone leaves the deeper levels as they are.
  if (position != target.position || minimum != target.bar->GetMinimum() || maximum != target.bar->GetMaximum()) {
    target.bar->SetRange(minimum, maximum, position);
    MoveLevel(level, position);
  }
  Update();
}

void MProgressWindow::SetPosition(double position, int32_t level) {
  CheckCancelled();
  const Level& target = m_levels.at(level);
  position = Limit(position, target.bar->GetMinimum(), target.bar->GetMaximum());
  if (position == target.bar->GetMinimum()) m_startMs = GetTickCount64();
  // An unchanged position pumps nothing: at 10 of 10, Advance(1) asks for 11, is limited to 10 and
  // ends here.
  if (position == target.position) return;
  MoveLevel(level, position);
  Update();
}

// Adds to the position without the deeper part: a bar that shows 2.5 because its deeper level is
// half done goes to 3, not to 3.5.
void MProgressWindow::Advance(double delta, int32_t level) { SetPosition(m_levels.at(level).position + delta, level); }

void MProgressWindow::SetText(const MContentDataRef& text, int32_t level) {
  CheckCancelled();
  m_levels.at(level).text->SetContent(text);
  Pump();
}

// Without the reset a finished deeper level would count twice: going from 2 to 3 would show 4
// until the deeper one reports again.
void MProgressWindow::MoveLevel(int32_t level, double position) {
  m_levels[level].position = position;
  for (int32_t i = level + 1; i < kMostLevels; ++i) m_levels[i].position = m_levels[i].bar->GetMinimum();
}

// --- Showing them

void MProgressWindow::Update() {
  RefreshBars();
  const uint64_t now = GetTickCount64();
  if (now - m_lastPumpMs < kPumpPeriodMs) return;
  // Set before pumping, so that a position report made by a handler within the pump doesn't pump
  // again at once.
  m_lastPumpMs = now;
  RefreshStatistics();
  Pump();
}

void MProgressWindow::Pump() {
  UpdateWindow();
  ProcessMessages();
  if (IsWindowThreadStopping()) m_isCancelled = true;
}

void MProgressWindow::RefreshBars() {
  // From the innermost shown level outwards, each ratio is added to the level before it. With
  // level 0 at 3 of 0 to 10 and level 1 at 2 of 0 to 4, level 1 gives 0.5, so level 0 shows 3.5
  // and its ratio is 0.35.
  double deeperPart = 0;
  for (int32_t i = m_levelCount - 1; i >= 0; --i) {
    m_levels[i].bar->SetValue(m_levels[i].position + deeperPart);
    deeperPart = m_levels[i].bar->GetPositionRatio();
  }
}

void MProgressWindow::RefreshStatistics() {
  const auto elapsed = static_cast<int64_t>((GetTickCount64() - m_startMs) / 1000);
  MString estimated;
  MString remaining;
  // Just after the start this would divide by almost nothing, so the estimate stays blank. After
  // 30 seconds at 0.25 the total is 120, and 90 remain. The limit of 1 keeps the remaining time
  // from going below zero.
  if (const double done = std::min(m_levels[0].bar->GetPositionRatio(), 1.0); done > 1e-8) {
    const auto total = static_cast<int64_t>(static_cast<double>(elapsed) / done);
    estimated = MLocale::FormatDuration(total);
    remaining = MLocale::FormatDuration(total - elapsed);
  }
  m_statistics->SetContent({Format(Translate("Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"),
                                   MLocale::FormatDuration(elapsed), estimated, remaining),
                            MContentDataRef::kWrapped});
  if (customStatistics.Length() > 0) m_customStatistics->SetContent({customStatistics, MContentDataRef::kWrapped});
}
