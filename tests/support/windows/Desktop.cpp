/*
 * Plays the user by feeding input to the backend and then calling Settle, which pumps messages
 * until nothing more happens. The held keys, the held button and the last press lie in State,
 * where mouse and keyboard operations share them. When a click opens a modal window, the click
 * does not return; the idle hook calls AnswerModalWindow, which runs the next queued answer, and
 * that may click in turn. Answers must therefore be queued before the action, and the input code
 * must bear being entered again from within Settle.
 */
#include "support/windows/Desktop.h"

#include <gtest/gtest.h>

#include <deque>

#include "core/MException.h"
#include "graphics/MBitmap.h"
#include "gui/content/MControlContent.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MControlInvalidator.h"
#include "gui/controls/MWindowData.h"
#include "gui/system/MWindows.h"
#include "io/files/MModuleData.h"
#include "io/streams/MStdFileStream.h"
#include "io/xml/MXMLItem.h"
#include "styles/MTexturedStyle.h"
#include "support/UserFolder.h"
#include "support/print.h"
#include "widgets/InstallWidgets.h"

namespace {

constexpr int32_t kDoubleClickMs = 500;

POINT OnScreen(const Spot& spot) {
  const MPoint corner = spot.control->GetScreenPosition();
  return {corner.x + spot.point.x, corner.y + spot.point.y};
}

// Parents come before their children, so the scope itself is first. With showingOnly, a hidden
// control cuts off everything below it.
void Collect(MControl& control, bool showingOnly, std::vector<MControl*>& controls) {
  if (showingOnly && !control.flags.visible) return;
  controls.push_back(&control);
  for (MControl* child : control.children) Collect(*child, showingOnly, controls);
}

// Each level is indented by two blanks. A hidden control still gets its line, but its children are
// left out.
void DescribeTree(MControl& control, int depth, std::string& text) {
  const MRect rect = control.GetRect();
  text += std::string(2 * depth, ' ') + Utf8(control.name) + " " + std::to_string(rect.left) + "," +
          std::to_string(rect.top) + " " + std::to_string(rect.Width()) + "x" + std::to_string(rect.Height());
  if (const MString shown = Desktop::TextOf(control); !shown.IsEmpty()) text += " \"" + Utf8(shown) + "\"";
  text += !control.flags.visible ? " hidden\n" : control.IsEnabled() ? "\n" : " disabled\n";
  if (!control.flags.visible) return;
  for (MControl* child : control.children) DescribeTree(*child, depth + 1, text);
}

// The key that types a character on an American keyboard, where it is plain which one that is.
int32_t KeyOf(char16_t c) {
  // A letter key goes by its capital: 'c' gives 'C'. A character such as '!' ends below with 0, no
  // key.
  if (c >= u'a' && c <= u'z') return c - u'a' + 'A';
  const bool isItsOwn = (c >= u'A' && c <= u'Z') || (c >= u'0' && c <= u'9') || c == u' ';
  return isItsOwn ? c : 0;
}

}  // namespace

struct Desktop::State {
  void HoldKeys(uint8_t keys) {
    constexpr std::pair<uint8_t, int32_t> kKeys[] = {
        {MModifierCtrl, VK_CONTROL}, {MModifierAlt, VK_MENU}, {MModifierShift, VK_SHIFT}};
    for (const auto& [bit, key] : kKeys) {
      // The exclusive or leaves the bits that change: from Ctrl to Ctrl and Shift, just Shift goes
      // down and Ctrl is not pressed again.
      if ((keys ^ heldKeys) & bit) keys& bit ? backend.PressKey(key) : backend.ReleaseKey(key);
    }
    heldKeys = keys;
  }

  // A hand takes a moment: a window that has just gone would swallow the input otherwise.
  void WaitForHiddenWindows() {
    if (!windows->IsHideGuardOver()) backend.AdvanceClock(MWindows::kHideGuardMs);
  }

  UserFolder folder;
  MemoryBackend backend;
  MModuleData module;
  // Declared after the module, to which it is given a pointer: members are destroyed last first,
  // so the module outlives it.
  std::unique_ptr<MWindows> windows;
  std::vector<std::unique_ptr<MControl>> kept;
  std::deque<std::function<void(MControl&)>> answers;

  uint8_t heldKeys = 0;
  std::optional<MouseButton> heldButton;
  // Far enough outside that a first press at 0, 0 does not count as near: the distance is 200.
  POINT lastPress = {-100, -100};
  uint64_t lastPressTime = 0;
};

Desktop::Desktop(Look look) : m_state(std::make_unique<State>()) {
  InstallWidgets();
  m_state->module.name = "Tessivar";
  m_state->backend.patienceMs = 60000;  // other threads may work for a window, and the machine be busy
  // This is how a modal window gets its answer while the click that opened it is still running.
  m_state->backend.onIdle = [this] { return AnswerModalWindow(); };
  SetLook(look);
}

Desktop::~Desktop() {
  if (!m_state->answers.empty()) ADD_FAILURE() << m_state->answers.size() << " modal windows never came";
  // Their controls may be bound to variables of the test's body, which are gone: no state is saved from them.
  for (const auto& window : m_state->kept) window->flags.autoSaveState = false;
  while (!m_state->kept.empty()) m_state->kept.pop_back();
  m_state->windows.reset();
}

// --- Windows

MControl& Desktop::Keep(std::unique_ptr<MControl> window) { return *m_state->kept.emplace_back(std::move(window)); }

void Desktop::Destroy(MControl& window) {
  std::erase_if(m_state->kept, [&](const auto& kept) { return kept.get() == &window; });
  Settle();
}

void Desktop::Open(MControl& window) {
  window.Show(kKeepOwner);
  Settle();
}

void Desktop::Resize(MControl& window, MSize size) {
  // Asked for 50 by 50, a window with a minimum of 200 by 100 gets 200 by 100.
  window.SetSize({std::max(size.width, window.minimalSizeX), std::max(size.height, window.minimalSizeY)});
  Settle();
}

void Desktop::LeaveProgram() {
  m_state->backend.FocusOtherProgram();
  Settle();
}

void Desktop::SetLook(Look look) {
  // Assigning below would build the new MWindows before deleting the old one; this way the two do
  // not exist side by side.
  m_state->windows.reset();
  auto style = std::make_unique<MTexturedStyle>();
  style->SetStyleFolder(PathFromNative(STYLE_FOLDER));
  MXMLItem settings;
  settings.SetAttribute("Style", look == Look::Dark ? "Default" : "Default (light)");
  style->LoadSettings(settings);
  m_state->windows = std::make_unique<MWindows>(&m_state->module, std::move(style));
  MControlInvalidatorThread::Get().StopAndWait();  // PassTime ticks in its place
}

// --- The mouse

void Desktop::MoveMouse(Spot spot, uint8_t keys) {
  // The keys go down before the move, so that it happens with them held. They stay down when this
  // returns, until another call changes them.
  m_state->HoldKeys(keys);
  m_state->backend.MoveMouse(OnScreen(spot));
  Settle();
}

void Desktop::MoveMouseBy(int32_t dx, int32_t dy, uint8_t keys) {
  m_state->HoldKeys(keys);
  // Asked anew each time, as a control may have put the pointer back since the last move.
  const POINT from = m_state->backend.GetMousePosition();
  m_state->backend.MoveMouse({from.x + dx, from.y + dy});
  Settle();
}

void Desktop::Press(Spot spot, uint8_t keys, MouseButton button) {
  State& state = *m_state;
  // The press that has opened the window which is being answered.
  if (state.heldButton == button) Release(keys, button);
  MoveMouse(spot, keys);
  state.WaitForHiddenWindows();
  const POINT at = state.backend.GetMousePosition();
  const bool isNear = std::abs(at.x - state.lastPress.x) + std::abs(at.y - state.lastPress.y) < 20;
  // Keeps two single clicks from becoming a double click. If the last press was 200 ms ago and 12
  // right and 7 down from here, the sum is 19, which is near, and the clock first moves on by 501
  // ms.
  if (isNear && state.backend.Now() - state.lastPressTime <= kDoubleClickMs) {
    state.backend.AdvanceClock(kDoubleClickMs + 1);
    Settle();
  }
  state.lastPress = at;
  state.lastPressTime = state.backend.Now();
  // Set before the button goes down. A modal window that opens during the Settle below is answered
  // inside it, and a Press of that answer must find the button held to let it go first.
  state.heldButton = button;
  state.backend.PressButton(button);
  Settle();
}

void Desktop::Release(uint8_t keys, MouseButton button) {
  m_state->HoldKeys(keys);
  // Cleared before the event goes out: the release may open a modal window, and a Press that
  // answers it must not release the button once more.
  m_state->heldButton.reset();
  m_state->backend.ReleaseButton(button);
  Settle();
  // The keys outlast the button, so that what the release sets off still sees them held.
  m_state->HoldKeys(0);
  Settle();
}

void Desktop::Click(Spot spot, uint8_t keys) {
  Press(spot, keys);
  Release(keys);
}

void Desktop::RightClick(Spot spot, uint8_t keys) {
  Press(spot, keys, MouseButton::Right);
  Release(keys, MouseButton::Right);
}

void Desktop::MiddleClick(Spot spot, uint8_t keys) {
  Press(spot, keys, MouseButton::Middle);
  Release(keys, MouseButton::Middle);
}

void Desktop::DoubleClick(Spot spot, uint8_t keys) {
  Click(spot, keys);
  m_state->HoldKeys(keys);
  m_state->heldButton = MouseButton::Left;
  // Goes straight to the backend, because Press would move the clock past the double-click time.
  m_state->backend.PressButton(MouseButton::Left);
  Settle();
  Release(keys);
}

void Desktop::Drag(Spot from, Spot to, uint8_t keys, MouseButton button) {
  // Worked out before the press, which may move or delete the target.
  const POINT end = OnScreen(to);
  Press(from, keys, button);
  m_state->backend.MoveMouse(end);
  Settle();
  Release(keys, button);
}

void Desktop::DragBy(Spot from, int32_t dx, int32_t dy, uint8_t keys, MouseButton button) {
  Press(from, keys, button);
  MoveMouseBy(dx, dy, keys);
  Release(keys, button);
}

void Desktop::Wheel(Spot spot, int32_t notches, uint8_t keys) {
  MoveMouse(spot, keys);
  m_state->WaitForHiddenWindows();
  m_state->backend.TurnWheel(notches);
  m_state->HoldKeys(0);
  Settle();
}

bool Desktop::Drop(Spot spot, const std::vector<MString>& files) {
  // Read before the drop, which may change or delete the control. The files are dropped whatever
  // the flag says.
  const bool isWelcome = spot.control->root->flags.acceptsDroppedFiles;
  MoveMouse(spot);
  std::vector<std::string> native;
  for (const MString& file : files) native.push_back(PathToNative(file));
  m_state->backend.DropFiles(native);
  Settle();
  return isWelcome;
}

// --- The keyboard

void Desktop::PressKey(int32_t key, uint8_t keys) {
  std::u16string text;
  const bool isLetter = key >= 'A' && key <= 'Z';
  // Text goes along when the key types a character by itself: 'A' gives "a", and with Shift "A".
  // Key 112 has the code of 'p', but KeyOf makes that 'P', so it brings no text. The last test is
  // needed because KeyOf answers 0 for "no key", which would match a key of 0.
  if (!(keys & (MModifierCtrl | MModifierAlt)) && key == KeyOf(static_cast<char16_t>(key)) && key != 0) {
    text = static_cast<char16_t>(isLetter && !(keys & MModifierShift) ? key - 'A' + 'a' : key);
  }
  m_state->HoldKeys(keys);
  m_state->backend.PressKey(key, text);
  Settle();
  m_state->backend.ReleaseKey(key);
  m_state->HoldKeys(0);
  Settle();
}

void Desktop::Type(const MString& text) {
  for (int32_t i = 0; i < text.Length(); ++i) {
    // The character travels as text, so one without a plain key still arrives, with key 0. No
    // Shift is pressed for capitals.
    m_state->backend.PressKey(KeyOf(text[i]), {text[i]});
    m_state->backend.ReleaseKey(KeyOf(text[i]));
    Settle();
  }
}

// --- Time

void Desktop::PassTime(int32_t milliseconds) {
  for (int32_t i = 0; i < milliseconds; ++i) {
    m_state->backend.AdvanceClock(1);
    // Ticks fall on multiples of kTickMs on the backend's clock, not counted from this call. If it
    // were 10, passing 10 ms from 1003 would tick once, at 1010.
    if (m_state->backend.Now() % MControlInvalidatorThread::kTickMs == 0) MControlInvalidatorThread::Get().Tick();
    Settle();
  }
}

void Desktop::Settle() {
  // The events that run behind the last message may have made more work.
  for (int quiet = 0, rounds = 0; quiet < 2; ++rounds) {
    if (rounds == 10000) throw std::runtime_error("the windows never come to rest");
    // Any message starts the count again: rounds with 3, 0, 1, 0 and 0 messages make five in all.
    quiet = m_state->windows->GetWindowSystem().ProcessMessages() > 0 ? 0 : quiet + 1;
  }
}

// --- Modal windows

void Desktop::WhenModal(std::function<void(MControl& window)> act) { m_state->answers.push_back(std::move(act)); }

void Desktop::AnswerModal(const MString& button) {
  // The text is copied, since this runs later, when the window is there. The search leaves out the
  // window itself, whose title may equal the button's text, and ends with the click, which may
  // delete the other controls in the list.
  WhenModal([this, button](MControl& window) {
    for (MControl* control : ShowingControls(window)) {
      if (control != &window && (TextOf(*control) == button || control->name == button)) return Click(*control);
    }
    throw std::runtime_error("no \"" + Utf8(button) + "\" in\n" + Describe(window));
  });
}

bool Desktop::AnswerModalWindow() {
  const auto isWaiting = [](const MControl* window) {
    return window->flags.windowOpen && !window->flags.openedModeless &&
           window->GetWindowData().modalResult == MModalValue::None;
  };
  const std::vector<MControl*> open = OpenWindows();
  // Searched from the back, where the windows with the most owners are, so a box opened by a
  // dialog is answered before the dialog.
  const auto found = std::find_if(open.rbegin(), open.rend(), isWaiting);
  if (found == open.rend()) return false;
  MControl& window = **found;
  // Tells after the answer whether the window still exists.
  const MLifeGuard alive(window);

  std::string failure = "Nobody expected this window";
  // Whoever clicks "Reset" and says no more wants just that.
  if (m_state->answers.empty() && Describe(window).find("Are you sure you want to reset") != std::string::npos)
    AnswerModal("Yes");
  if (!m_state->answers.empty()) {
    failure = "The answer has left this window open";
    const auto act = std::move(m_state->answers.front());
    // Removed before it runs: the answer may open another modal window, which comes back here and
    // needs the next one.
    m_state->answers.pop_front();
    try {
      act(window);
    } catch (const std::exception& e) {
      ADD_FAILURE() << e.what();
    } catch (const MException& e) {
      ADD_FAILURE() << Utf8(e.GetMessage());
    }
  }
  // The guard is asked first, as isWaiting reads the window, which may be deleted.
  if (alive && isWaiting(&window)) {
    ADD_FAILURE() << failure << ":\n" << Describe(window);
    window.CloseTree();
  }
  // The loop looks at its window only after a message.
  m_state->windows->GetWindowSystem().WakeUIThread();
  return true;
}

// --- Finding

std::vector<MControl*> Desktop::OpenWindows() const {
  std::vector<MControl*> open;
  for (MControl* window : m_state->windows->GetWindowList()) {
    if (window->IsWindowVisible()) open.push_back(window);
  }
  // A window may be older than its owner, but is opened later.
  const auto depth = [](const MControl* window) {
    int owners = 0;
    while ((window = window->GetWindowData().owner)) ++owners;
    return owners;
  };
  // A main window has depth 0, its dialog 1, a box of that dialog 2. Windows of equal depth keep
  // their order in the list.
  std::ranges::stable_sort(open, {}, depth);
  return open;
}

MControl& Desktop::TopWindow() const {
  const std::vector<HWND> shown = m_state->backend.GetShownWindows();
  for (MControl* window : OpenWindows()) {
    // The last window the backend shows is taken as the top one. If it is none of the open
    // windows, the search ends in the exception below.
    if (m_state->windows->GetWindowSystem().GetNativeWindowHandle(*window) == shown.back()) return *window;
  }
  throw std::runtime_error("no window is open");
}

MControl& Desktop::FindWindow(const MString& nameOrTitle) const {
  std::string others;
  for (MControl* window : OpenWindows()) {
    if (window->name == nameOrTitle || window->caption == nameOrTitle) return *window;
    others += "\n" + Utf8(window->name) + " \"" + Utf8(window->caption) + "\"";
  }
  throw std::runtime_error("no window \"" + Utf8(nameOrTitle) + "\" among" + others);
}

bool Desktop::IsOpen(const MString& nameOrTitle) const {
  return std::ranges::any_of(OpenWindows(), [&](const MControl* window) {
    return window->name == nameOrTitle || window->caption == nameOrTitle;
  });
}

MControl& Desktop::FindByPath(MControl& scope, const MString& path) {
  std::vector<MControl*> all;
  // Starts with the children, so the scope itself is no match; hidden controls are.
  for (MControl* child : scope.children) Collect(*child, false, all);
  const auto find = [&](const MString& name) { return std::ranges::find(all, name, &MControl::name); };
  // A name may have a slash of its own.
  if (const auto whole = find(path); whole != all.end()) return **whole;
  // "a/b/c" is tried as one name, then as "a" with "b/c" below it. Just the first control named
  // "a" is searched, and a leading slash does not split.
  if (const int32_t slash = path.IndexOf(u'/'); slash > 0) {
    if (const auto first = find(path.Mid(0, slash)); first != all.end())
      return FindByPath(**first, path.Mid(slash + 1));
  }
  throw std::runtime_error("no control \"" + Utf8(path) + "\" in\n" + Describe(scope));
}

std::vector<MControl*> Desktop::ShowingControls(MControl& scope) {
  std::vector<MControl*> controls;
  Collect(scope, true, controls);
  std::erase_if(controls, [](const MControl* control) { return !control->IsShowing(); });
  return controls;
}

MControl& Desktop::FindShowingText(MControl& scope, const MString& text) {
  std::vector<MControl*> controls = ShowingControls(scope);
  // A dialog's title often is what one of its buttons says.
  if (!controls.empty()) std::rotate(controls.begin(), controls.begin() + 1, controls.end());
  // The scope now comes last and is answered only if nothing below it matches.
  for (MControl* control : controls) {
    if (TextOf(*control) == text) return *control;
  }
  throw std::runtime_error("no text \"" + Utf8(text) + "\" in\n" + Describe(scope));
}

MControl& Desktop::FindCaptionButton(MControl& captioned, const MString& name) {
  for (MCaptionButton* button : captioned.captionButtonList) {
    // A button for which the style has no control is passed over, as if its name did not match.
    MControl* real = button->name == name ? captioned.GetStyle().GetCaptionButtonControl(*button) : nullptr;
    if (real) return *real;
  }
  throw std::runtime_error("no caption button \"" + Utf8(name) + "\" on " + Utf8(captioned.name));
}

MString Desktop::TextOf(MControl& control) {
  const auto* showsContent = dynamic_cast<MControlContent*>(&control);
  // A control that shows content is judged by that alone: if it is null, the text is empty and the
  // caption is not tried.
  const MContentDataRef content = showsContent ? showsContent->GetContent() : control.GetCaptionContent();
  return content.IsNull() ? MString() : content->GetText();
}

bool Desktop::ShowsText(MControl& scope, const MString& text) {
  return std::ranges::any_of(ShowingControls(scope), [&](MControl* control) { return TextOf(*control) == text; });
}

std::string Desktop::Describe(MControl& scope) {
  std::string text;
  DescribeTree(scope, 0, text);
  return text;
}

// --- Looking

MBitmap Desktop::Picture(MControl& control) {
  Settle();
  const MPoint corner = control.GetScreenPosition();
  MBitmap picture(control.GetWidth(), control.GetHeight(), true);
  const std::vector<uint32_t> pixels =
      m_state->backend.ReadScreen({corner.x, corner.y, corner.x + picture.GetWidth(), corner.y + picture.GetHeight()});
  // Writes on from the first row into the next ones, so the bitmap's rows must follow each other
  // without gaps. 0xFFFF8000 becomes 255, 128, 0.
  std::ranges::transform(pixels, picture.GetRow(0),
                         [](uint32_t pixel) { return MColor(pixel >> 16 & 0xFF, pixel >> 8 & 0xFF, pixel & 0xFF); });
  return picture;
}

// Reads the whole control for one point; to look at many, call Picture once.
MColor Desktop::PixelAt(Spot spot) { return Picture(*spot.control).GetPixel(spot.point.x, spot.point.y); }

void Desktop::SavePicture(MControl& control, const std::string& name) {
  const char* folder = getenv("TESSIVAR_PICTURES");
  // Leaves before Picture, so without the variable nothing is settled either.
  if (!folder) return;
  const MBitmap picture = Picture(control);
  MStdFileStream file(PathFromNative(std::filesystem::absolute(folder).native() + "/" + name + ".png"),
                      MStdFileStream::ForSaving);
  picture.SavePNG(file);
}

MemoryBackend& Desktop::GetBackend() { return m_state->backend; }

MString Desktop::GetDataFolder() const { return m_state->module.GetDataPath(); }
