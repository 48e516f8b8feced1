/*
 * Turns one seeded stream of random numbers into small input actions and plays them one by one
 * through the backend. Move takes the next action from the queue. When there is none, Plan looks
 * at the open windows and queues either a step of the current way, an attempt to leave the window
 * or a gesture on one control. Three sets of counters, for visited windows, touched controls and
 * tried ways, pull the draws towards what has been done least. Windows and controls are looked up
 * only while planning; the queued actions hold points, keys, files and native handles.
 */
#include "product/editor/CarelessUser.h"

#include <cxxabi.h>

#include "gui/controls/MControlInvalidator.h"
#include "gui/system/MWindows.h"
#include "support/print.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/MProgressWindow.h"
#include "widgets/edits/MEdit.h"
#include "widgets/menus/MMenu.h"

namespace {

constexpr int32_t kKeys[] = {VK_TAB,    VK_RETURN, VK_SPACE, VK_LEFT, VK_RIGHT,  VK_UP,     VK_DOWN,
                             VK_HOME,   VK_END,    VK_PRIOR, VK_NEXT, VK_DELETE, VK_INSERT, VK_BACK,
                             VK_ESCAPE, VK_F1,     'A',      'C',     'V',       'X'};
constexpr std::pair<uint8_t, int32_t> kModifiers[] = {
    {MModifierCtrl, VK_CONTROL}, {MModifierShift, VK_SHIFT}, {MModifierAlt, VK_MENU}};
constexpr const char16_t* kTexts[] = {u"0",   u"-1",    u"0.5", u"12",   u"1e30",      u"-99999999999", u"nan",
                                      u"inf", u"3 kHz", u"C#4", u"Kick", u"<b>&{0}%s", u"a/b",          u"žluť 音"};

// The demangled name comes from malloc, so free has to release it. The typeid of a reference gives
// the class of the object itself, not MControl.
std::string ClassOf(const MControl& control) {
  const std::unique_ptr<char, decltype(&free)> name(
      abi::__cxa_demangle(typeid(control).name(), nullptr, nullptr, nullptr), free);
  return name.get();
}

// Without the numbers, which tell windows of one kind apart.
std::string KindOf(const MControl& control) {
  // "type4" and "type12" both become "type", and so share one counter.
  std::string name = Utf8(control.name);
  std::erase_if(name, [](char c) { return c >= '0' && c <= '9'; });
  return name.empty() ? ClassOf(control) : ClassOf(control) + " " + name;
}

// What only holds other controls is hit often enough by a slip.
std::vector<MControl*> TargetsIn(MControl& window) {
  std::vector<MControl*> controls = Desktop::FindAll<MControl>(window);
  std::erase_if(controls, [&](MControl* control) {
    const bool isIdle =
        !control->IsEnabled() || !control->flags.acceptsInput || control->controlType == MControlType::Empty;
    return control != &window && (isIdle || control->visibleRect.IsEmpty());
  });
  return controls;
}

}  // namespace

// The action leaves the queue before it runs. It may open a modal window whose loop calls Move
// again, and that call has to find the next action, not this one.
void CarelessUser::Move() {
  if (m_plan.empty()) Plan();
  const std::function<void()> move = std::move(m_plan.front());
  m_plan.pop_front();
  move();
}

// Queues at least the step of the clock, so Move finds something to run even when no window is
// open.
void CarelessUser::Plan() {
  m_plan.push_back([this, pause = OneIn(8) ? 20 : 600] {
    m_backend.AdvanceClock(pause);
    MControlInvalidatorThread::Get().Tick();
  });
  const std::vector<MControl*> open = m_desktop.OpenWindows();
  if (open.empty()) return;
  if (!m_way && OneIn(20)) ChooseWay();
  if (m_way && PlanStepOfWay(*open.back())) return;
  // PlanStepOfWay says false only when no step is left. Taking the way out here makes its end
  // count once, and only if the front window is the one where it should end.
  const std::optional<size_t> way = std::exchange(m_way, {});
  const bool hasArrived = way && AllWays()[*way].EndsIn(*open.back());

  // Nobody likes to wait.
  const bool isStraying = !hasArrived && OneIn(dynamic_cast<MProgressWindow*>(open.back()) ? 3 : 30);
  MControl& window = *(isStraying ? DrawFrom(open) : open.back());
  const std::string kind = KindOf(window);
  // Rare is a kind seen less than the average. With 10 kinds and 200 plans the average is 20, so a
  // 15th visit is still rare: 15 * 10 < 200.
  const bool isRare = ++m_visits[kind] * m_visits.size() < ++m_plans;
  const bool isNew = open.size() > std::exchange(m_openWindows, open.size());
  // The last touch seems to have led to a window seldom seen. Its control starts again from 0, so
  // that it is soon chosen again.
  if (isNew && isRare && m_lastTouched) *m_lastTouched = 0;

  const std::vector<MControl*> controls = TargetsIn(window);
  if (controls.empty()) return;
  if (hasArrived) {
    // He stays longer where he has seldom been. With 40 controls he leaves one time in 48 while
    // the window is rare, and one time in 18 later.
    ++m_tries[*way].arrivals;
  } else if (window.IsFloatingWindow() && OneIn(8 + controls.size() / (isRare ? 1 : 4))) {
    return PlanLeaving(window);
  }
  PlanWithKeys(OneIn(6) ? DrawFrom(kModifiers).first : 0, [&] { PlanGesture(ChooseControl(controls, kind)); });
}

// --- The ways

std::vector<std::string> CarelessUser::GetMissedWays() const {
  std::vector<std::string> titles;
  for (size_t i = 0; i < m_tries.size(); ++i) {
    if (m_tries[i].arrivals == 0) titles.push_back(AllWays()[i].title);
  }
  return titles;
}

// A way may be barred for a while, by the host or by what he has done himself. Then he soon tries it again.
void CarelessUser::ChooseWay() {
  // An arrival weighs as much as three more starts: 5 starts without arrival (5) go before 2
  // starts with 2 arrivals (8). The search begins at a random way, so equal ones don't come up in
  // a fixed order.
  const auto wear = [&](size_t way) { return m_tries[way].starts + 3 * m_tries[way].arrivals; };
  m_way = Draw(m_tries.size());
  for (size_t i = 0, first = *m_way; i < m_tries.size(); ++i) {
    if (const size_t other = (first + i) % m_tries.size(); wear(other) < wear(*m_way)) m_way = other;
  }
  ++m_tries[*m_way].starts;
  m_windowsToClose = 12;
  m_steps.assign(AllWays()[*m_way].steps.begin(), AllWays()[*m_way].steps.end());
  m_steps.push_front("?ActivePresets/Edit");
}

// False at the way's end.
bool CarelessUser::PlanStepOfWay(MControl& front) {
  // Closes one floating window per plan, at most 12, and then sets out even if one is still in
  // front.
  if (front.IsFloatingWindow() && m_windowsToClose-- > 0) {
    dynamic_cast<MMenu*>(&front) ? PlanKey(VK_ESCAPE) : PlanClosing(front);
    return true;
  }
  // From the first step on nothing more is closed, or he would shut the windows that the way
  // itself opens.
  m_windowsToClose = 0;
  if (m_steps.empty()) return false;
  // One step per plan, since the next one must be aimed at what this one brings up. A barred way
  // also returns true, so that Plan doesn't take it for an end.
  try {
    PlanStep(WayStep(m_steps.front()), front);
    m_steps.pop_front();
  } catch (const std::runtime_error&) {
    m_way.reset();  // it is barred
  }
  return true;
}

void CarelessUser::PlanStep(const WayStep& step, MControl& front) {
  const std::optional<Spot> spot = step.Aim(front);
  // A step without a spot queues nothing and counts as done.
  if (!spot) return;
  if (step.action == WayStep::Close) return PlanClosing(front);
  const MPoint corner = spot->control->GetScreenPosition();
  const POINT point = {corner.x + spot->point.x, corner.y + spot->point.y};
  m_plan.push_back([=, this] { m_backend.MoveMouse(point); });
  if (step.action == WayStep::Drop) return m_plan.push_back([this] { m_backend.DropFiles({m_files.front()}); });
  PlanWithKeys(step.keys,
               [&] { PlanClick(step.action == WayStep::RightClick ? MouseButton::Right : MouseButton::Left); });
}

// --- Gestures

void CarelessUser::PlanWithKeys(uint8_t keys, const std::function<void()>& plan) {
  // The plan runs at once, between the two loops, so it may refer to the caller's locals. Each key
  // pressed here is released behind everything that the plan has queued.
  for (const auto& [bit, key] : kModifiers) {
    if (keys & bit) m_plan.push_back([this, key = key] { m_backend.PressKey(key); });
  }
  plan();
  for (const auto& [bit, key] : kModifiers) {
    if (keys & bit) m_plan.push_back([this, key = key] { m_backend.ReleaseKey(key); });
  }
}

MControl& CarelessUser::ChooseControl(const std::vector<MControl*>& controls, const std::string& window) {
  MControl* chosen = nullptr;
  int32_t* fewest = nullptr;
  // Keeps the least touched of a few random draws: 12 for 40 controls, and never fewer than 2, so
  // something is always chosen. Controls of one kind share a counter, but those in a caption go by
  // their full name.
  for (int32_t i = 0; i < std::ssize(controls) / 4 + 2; ++i) {
    MControl* control = DrawFrom(controls);
    const bool isInCaption = control->parent && control->parent->name == "CaptionPanel";
    int32_t& touches = m_touches[window + "/" + (isInCaption ? Utf8(control->GetFullName()) : KindOf(*control))];
    if (!fewest || touches < *fewest) chosen = control, fewest = &touches;
  }
  // There is more to do on a graph than on a button.
  *fewest += chosen->GetHeight() > 100 && chosen->children.Count() < 3 ? 1 : 4;
  // Points into the map, whose elements stay where they are when others are added.
  m_lastTouched = fewest;
  return *chosen;
}

POINT CarelessUser::ChoosePoint(MControl& control) {
  const MPoint corner = control.GetScreenPosition();
  // At least 1, because Draw divides by it.
  const int32_t width = std::max(control.GetWidth(), 1), height = std::max(control.GetHeight(), 1);
  // The points of graphs start out at half height.
  return {corner.x + Draw(width), corner.y + (OneIn(4) ? height / 2 : Draw(height))};
}

void CarelessUser::PlanGesture(MControl& control) {
  const POINT point = ChoosePoint(control);
  m_plan.push_back([=, this] { m_backend.MoveMouse(point); });
  const bool wantsClick = dynamic_cast<MButton*>(&control) || dynamic_cast<MMenu*>(&control);
  if (wantsClick && !OneIn(4)) return PlanClick(MouseButton::Left);
  if (dynamic_cast<MEdit*>(&control) && OneIn(2)) return PlanTyping();

  // Plain left clicks have 5 of the 16 cases. Buttons, menus and edits come here only when they
  // didn't get their usual treatment above.
  switch (Draw(16)) {
    case 0:
    case 1: return PlanClick(MouseButton::Right);
    case 2: return PlanClick(MouseButton::Middle);
    case 3:
    case 4: return PlanClick(MouseButton::Left), PlanClick(MouseButton::Left);
    case 5:
    case 6:
    case 7: return PlanDrag(point);
    case 8: return m_plan.push_back([this, notches = Draw(21) - 10] { m_backend.TurnWheel(notches); });
    case 9:
      PlanClick(MouseButton::Left);
      for (int32_t i = Draw(4); i >= 0; --i) PlanKey(DrawFrom(kKeys));
      return;
    case 10:
      if (OneIn(2)) return PlanTyping();
      return m_plan.push_back([this, file = DrawFrom(m_files)] { m_backend.DropFiles({file}); });
    default: return PlanClick(MouseButton::Left);
  }
}

// Two moves, so that the host can get in between press and release.
void CarelessUser::PlanClick(MouseButton button) {
  m_plan.push_back([=, this] { m_backend.PressButton(button); });
  m_plan.push_back([=, this] { m_backend.ReleaseButton(button); });
}

void CarelessUser::PlanDrag(POINT from) {
  const MouseButton button = OneIn(6) ? MouseButton::Right : MouseButton::Left;
  const int32_t reach = OneIn(5) ? 900 : 60;
  m_plan.push_back([=, this] { m_backend.PressButton(button); });
  // One to three moves, each measured from the start and not from the last point, so the drag
  // stays within its reach.
  for (int32_t i = Draw(3); i >= 0; --i) {
    const POINT to = {from.x + Draw(2 * reach) - reach, from.y + Draw(2 * reach) - reach};
    m_plan.push_back([=, this] { m_backend.MoveMouse(to); });
    // The other fingers don't keep still.
    if (OneIn(12)) PlanKey(DrawFrom(kKeys));
    // The other button, as a click of the same one would end the drag early.
    if (OneIn(20)) PlanClick(button == MouseButton::Left ? MouseButton::Right : MouseButton::Left);
  }
  m_plan.push_back([=, this] { m_backend.ReleaseButton(button); });
}

void CarelessUser::PlanKey(int32_t key, std::u16string text) {
  m_plan.push_back([=, this] {
    m_backend.PressKey(key, text);
    m_backend.ReleaseKey(key);
  });
}

void CarelessUser::PlanTyping() {
  // The click is there to give the control the focus. The text then comes with key 0, and one time
  // in four no Return follows it.
  PlanClick(MouseButton::Left);
  if (OneIn(2)) PlanClick(MouseButton::Left);
  PlanKey(0, DrawFrom(kTexts));
  if (!OneIn(4)) PlanKey(VK_RETURN);
}

void CarelessUser::PlanLeaving(MControl& window) {
  if (OneIn(8)) return m_plan.push_back([this] { m_backend.FocusOtherProgram(); });
  if (OneIn(2)) return PlanKey(VK_ESCAPE);
  PlanClosing(window);
}

// Also when it has been dragged off the screen.
void CarelessUser::PlanClosing(MControl& window) {
  // The handle is fetched now, as the control may be gone when the move is made.
  const HWND handle = g_Windows->GetWindowSystem().GetNativeWindowHandle(window);
  m_plan.push_back([=, this] { m_backend.RequestClose(handle); });
}
