// Looking changes nothing: every window is opened as a user opens it, its pages, its menus of values and its help are
// looked at, all is closed again, and the stored state is what it was.
//
// Changing loses nothing: every control of every window is changed, and a new instance that gets the state shows what
// was set.
//
// Two tours see what happens when the host or another instance does something while a window is open, or closed.
//
// Two more type what the values show, and walk through the controls by keyboard alone. The last sees whether all
// fits on the screen and can be read there.
#include <gmock/gmock.h>

#include <deque>
#include <map>
#include <numeric>
#include <random>
#include <set>

#include "core/MRandom.h"
#include "gui/style/MStyle.h"
#include "gui/system/MWindows.h"
#include "presets/presetItems.h"
#include "product/editor/Way.h"
#include "richtext/help/helpPage.h"
#include "support/ByteStream.h"
#include "support/ProductEditorTest.h"
#include "support/WriteWave.h"
#include "support/contrast.h"
#include "support/seed.h"
#include "support/windows/zooming.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/dialogs/MProgressWindow.h"
#include "widgets/edits/MEdit.h"
#include "widgets/files/MFileDialog.h"
#include "widgets/labels/MPanelGradient.h"
#include "widgets/lists/MListBox.h"
#include "widgets/menus/MMenu.h"
#include "widgets/tabs/MSelector.h"
#include "widgets/tabs/MTabSet.h"
#include "widgets/trees/MTreeControlT.h"
#include "widgets/values/MSwitcher.h"

namespace {

// That there are words on how to use controls of its kind is not enough.
bool IsExplained(MControl& control) {
  const std::string page = Utf8(BuildHelpPage(control).markup);
  const auto has = [&](const char* title) { return page.find(title) != page.npos; };
  return !page.empty() && (has("Control meaning") || !has("General control usage"));
}

// A click on what opens a modal window returns only when that is closed. So the tour is a list of steps, and whichever
// loop has nothing to do takes the next.
class EveryWindow : public WindowTest, public testing::WithParamInterface<Way> {
 protected:
  using Step = std::function<void()>;

  EveryWindow() {
    OpenAllWays();
    if (IsOnStage()) WriteActivePresets(std::vector(2, MXMLItem("settings")));
    MakeProduct();
    state = State();
  }
  ~EveryWindow() override { g_CloseWindowsOnFocusLoss = false; }

  bool IsOnStage() const { return GetParam().place == Way::OnStage; }
  void MakeProduct(POINT corner = {20, 20}) {
    m_product.reset();
    MAudioPlugin::SetSurround(true);
    m_product = std::make_unique<HostedProduct>(static_cast<Desktop&>(*this), corner);
    if (IsOnStage()) m_product->plugin.SetChannelConfiguration(6, 6);
  }

  // Opens what the parameter leads to, does something there, and closes all again.
  void Visit(const Step& act) {
    std::vector<Step> steps;
    for (const std::string& step : GetParam().steps) steps.push_back([=, this] { Take(WayStep(step)); });
    steps.push_back([&] {
      EXPECT_TRUE(GetParam().EndsIn(Front())) << Describe(Front());
      PassTime(100);
      act();
    });
    steps.push_back([this] { CancelLongOperation(); });
    steps.push_back([this] { CloseDownTo(1); });
    Walk(std::move(steps));
    PassTime(100);
  }
  void Walk(std::vector<Step> steps) {
    DoNext(std::move(steps));
    GetBackend().onIdle = [this] { return !IsFolderBeingRead() && (TakeStep(), true); };
    GetBackend().onPoll = [this] { HoldUpLongOperation(); };
    while (!m_steps.empty()) TakeStep();
    GetBackend().onPoll = nullptr;
  }
  void DoNext(std::vector<Step> steps) { m_steps.insert(m_steps.begin(), steps.begin(), steps.end()); }

  MControl& Front() { return *OpenWindows().back(); }
  MControl* TryToFind(const MString& name) {
    const std::vector<MControl*> all = FindAll<MControl>(Front());
    const auto found = std::ranges::find(all, name, &MControl::name);
    return found == all.end() ? nullptr : *found;
  }
  std::string State() {
    ByteStream stream;
    m_product->SaveState().SaveToStream(stream, false, "utf-8");
    return stream.bytes;
  }

  void Take(const WayStep& step) {
    if (step.prepares) DoNext({[this] { state = State(); }});
    const std::optional<Spot> spot = step.Aim(Front());
    if (!spot) return;
    switch (step.action) {
      case WayStep::RightClick: return RightClick(*spot);
      case WayStep::Drop: return void(Drop(*spot, {WriteWave(m_folder, Sine(440, 0.5, 20000))}));
      case WayStep::Close: return CloseFront();
      default: return Click(*spot, step.keys);
    }
  }

  void ExpectSameWhenPaintedAgain(MControl& window) {
    const MBitmap first = Picture(window);
    window.Invalidate();
    Settle();
    const MBitmap second = Picture(window);
    EXPECT_TRUE(std::equal(first.GetRow(0), first.GetRow(0) + first.GetWidth() * first.GetHeight(), second.GetRow(0)));
  }

  void LookAround() {
    MControl& window = Front();
    if (dynamic_cast<MMenu*>(&window)) return;
    std::vector<Step> steps = {[this] { LookAtMenus(); }};
    for (MTabSet* tabs : FindAll<MTabSet>(window)) {
      // It ends on the page that it began with.
      for (int32_t i = 1; i <= tabs->GetItemCount(); ++i) {
        const int32_t page = (tabs->GetSelection() + i) % tabs->GetItemCount();
        steps.push_back([=, this] {
          Click(TabSpot(*tabs, page));
          EXPECT_EQ(tabs->GetSelection(), page);
          LookAtMenus();
        });
      }
    }
    DoNext(std::move(steps));
  }

  // Changes whatever the window in front lets a user set, on all pages.
  void ChangeSettings() {
    OnEveryPage([this] { ChangePage(); });
  }
  using Settings = std::map<std::string, std::string>;
  void ReadSettings(Settings& settings) {
    OnEveryPage([&] {
      for (const auto& [name, control] : ListSettings()) settings[name] = SettingOf(*control);
    });
  }

  // On a busy machine that takes long enough to show. The window goes by itself.
  bool IsFolderBeingRead() { return dynamic_cast<MProgressWindow*>(&Front()) && ShowsText(Front(), "Reading folders"); }
  // Closing its window would let the operation go on.
  void CancelLongOperation() {
    if (!dynamic_cast<MProgressWindow*>(&Front()) || !Find(Front(), "cancel").IsShowing()) return;
    DoNext({[this] { Take(WayStep("cancel")); }, [this] { Take(WayStep("?Yes")); }});
  }

  // What a value shows can be typed again, as people write it.
  void TypeBack(MControlValue& control, std::mt19937& random) {
    // At its ends a value may show the same: a hue of 255 is one of 0.
    const auto draw = [&] { return 0.02 + 0.96 * random() / 4294967296.0; };
    const auto setPosition = [&](double position) {
      control.SetPosition(position);
      Settle();
      return TextOf(control);
    };
    for (int i = 0; i < 5; ++i) {
      const MString shown = setPosition(draw());
      const double position = control.GetValue()->Get01();
      setPosition(draw());
      MString typed = shown;
      if (random() % 2) typed.ReplaceChar('.', ",");
      if (random() % 2 && !control.IsDiscrete()) typed.RemoveWhitespace();
      if (random() % 2) typed = " " + typed.ToLower() + " ";
      control.EnterText(typed);
      Settle();
      // The text is rounded.
      EXPECT_NEAR(control.GetValue()->Get01(), position, TextOf(control) == shown ? 1 : 0.05)
          << Utf8(control.GetFullName()) << " shows " << Utf8(shown) << ", takes " << Utf8(typed) << ", and shows "
          << Utf8(TextOf(control));
    }
  }

  bool ShowsKeyboard(MControl& stop) {
    const auto look = [&](MControl* focused) {
      stop.root->focusedControl = focused;
      stop.Invalidate();
      return Picture(stop);
    };
    const MBitmap without = look(stop.root), with = look(&stop);
    return !std::equal(with.GetRow(0), with.GetRow(0) + with.GetWidth() * with.GetHeight(), without.GetRow(0));
  }

  void ExpectEachStopToShowTheKeyboard() {
    MControl& window = Front();
    std::set<const MControl*> stops;
    for (PressKey(VK_TAB); window.focusedControl && stops.insert(window.focusedControl).second; PressKey(VK_TAB)) {
      MControl& stop = *window.focusedControl;
      EXPECT_TRUE(ShowsKeyboard(stop)) << Utf8(stop.GetFullName()) << " looks as if it hadn't the keyboard";
    }
  }

  // Tries the keys on each control that Tab reaches, until it comes round.
  void WalkOn(const MControl* first, int32_t stops) {
    constexpr std::pair<int32_t, uint8_t> kKeys[] = {{VK_DOWN, 0},         {VK_HOME, 0},   {VK_SPACE, 0},
                                                     {'A', MModifierCtrl}, {VK_DELETE, 0}, {VK_BACK, 0}};
    constexpr int32_t kMostStops = 200;
    MControl& window = Front();
    PressKey(VK_TAB);
    MControl* stop = window.focusedControl;
    if (!stop || stop == first || stops == kMostStops) return;
    EXPECT_FALSE(stop->visibleRect.IsEmpty()) << Utf8(stop->GetFullName()) << " doesn't show";
    ExpectHelp(*stop);
    for (const auto& [key, modifiers] : kKeys) {
      const bool isUsedDown = window.DispatchEvent({.type = MSystemEvent::KeyDown, .modifiers = modifiers, .key = key});
      const bool isUsedUp = window.DispatchEvent({.type = MSystemEvent::KeyUp, .modifiers = modifiers, .key = key});
      EXPECT_TRUE(isUsedDown || !isUsedUp) << Utf8(stop->GetFullName()) << " lets the host have key " << key;
      if (window.focusedControl != stop || &Front() != &window) break;
    }
    const size_t count = OpenWindows().size();
    DoNext({[=, this] { CloseDownTo(count); }, [=, this] { WalkOn(first ? first : stop, stops + 1); }});
  }

  // As if the user had chosen the style before the editor opened.
  void WorkAt(Look look, double zoom, std::vector<RECT> monitors, size_t hostsMonitor = 0) {
    m_product.reset();
    SetLook(look);
    ZoomStyle(*this, zoom);
    const RECT monitor = monitors[hostsMonitor];
    GetBackend().monitors = std::move(monitors);
    MakeProduct({monitor.left + 20, monitor.top + 20});
  }
  // The host decides where the editor is.
  void ExpectWhole(MControl& window) {
    const MRect area = window.GetScreenWorkArea();
    const MPoint corner = window.IsFloatingWindow() ? window.GetScreenPosition() : MPoint{area.left, area.top};
    const MRect rect = window.GetOwnRect().MovedBy(corner);
    EXPECT_EQ(rect.Intersect(area), rect) << "on " << testing::PrintToString(area);
  }
  void ExpectWholeAndReadable(MControl& window) {
    ExpectWhole(window);
    const MBitmap picture = Picture(window);
    for (MControlContent* control : FindAll<MControlContent>(window)) {
      const MRect content = control->GetContentRect();
      const bool isScrolledOut = control->visibleRect.Intersect(content) != content;
      if (isScrolledOut || TextOf(*control).IsEmpty()) continue;
      const MMeasureDrawer drawer(*control);
      const int32_t borders = 2 * control->GetStyle().GetMetric(MStdMetric::XBorderInMContent);
      EXPECT_LE(control->GetContent()->GetMinimalWidth(*drawer) - borders, content.Width())
          << Utf8(control->GetFullName()) << " cuts " << Utf8(TextOf(*control));
      const bool hasPlainGround = !dynamic_cast<MPanelGradient*>(control);
      if (!control->IsEnabled() || !hasPlainGround) continue;
      EXPECT_GE(InkContrast(picture, content.MovedBy({control->originX, control->originY})), kReadable)
          << Utf8(control->GetFullName()) << " shows " << Utf8(TextOf(*control));
    }
  }

  // One to three, side by side or above each other.
  std::vector<RECT> DrawMonitors(std::mt19937& random) {
    constexpr MSize kSizes[] = {{1366, 768}, {1280, 1024}, {1920, 1080}, {2560, 1440}, {3840, 2160}};
    std::vector<RECT> monitors;
    POINT corner;
    for (size_t count = 1 + random() % 3; count > 0; --count) {
      const MSize size = kSizes[random() % std::size(kSizes)];
      monitors.push_back(RECT{0, 0, size.width, size.height}.MovedTo(corner));
      const RECT& last = monitors.back();
      corner = random() % 2 ? POINT{last.right, last.top} : POINT{last.left, last.bottom};
    }
    return monitors;
  }

  void CloseDownTo(size_t count) {
    if (OpenWindows().size() <= count) return;
    DoNext({[=, this] { CloseDownTo(count); }});
    CloseFront();
  }
  void CloseFront() {
    MControl& window = Front();
    if (dynamic_cast<MMenu*>(&window)) return PressKey(VK_ESCAPE);
    GetBackend().RequestClose(g_Windows->GetWindowSystem().GetNativeWindowHandle(window));
    Settle();
  }

  std::string state;
  std::unique_ptr<HostedProduct> m_product;

 private:
  void TakeStep() {
    try {
      if (m_steps.empty() || ++m_stepCount > 5000) throw std::runtime_error("This stays open:\n" + Describe(Front()));
      PassTime(1);
      const Step step = std::move(m_steps.front());
      m_steps.pop_front();
      step();
    } catch (const std::exception& error) {
      ADD_FAILURE() << error.what();
      m_steps.clear();
      m_product->Editor().EndModalLoops();
    }
    g_Windows->GetWindowSystem().WakeUIThread();
  }

  // It would be over before anybody has looked at its window.
  void HoldUpLongOperation() {
    if (std::exchange(m_isHolding, true)) return;
    while (!m_steps.empty() && dynamic_cast<MProgressWindow*>(&Front()) && !IsFolderBeingRead()) TakeStep();
    m_isHolding = false;
  }

  static void ExpectHelp(MControl& control) {
    const bool isGroup = control.IsRoot() || control.flags.partOfParentHelp;
    EXPECT_TRUE(isGroup || IsExplained(control)) << "F1 does not say what it is for: " << Utf8(control.GetFullName());
  }
  void LookForHelp() {
    for (MControl* control : FindAll<MControl>(Front())) {
      const bool isOperated = control->flags.tabStop || dynamic_cast<MButton*>(control);
      if (isOperated && control->IsShowing()) ExpectHelp(*control);
      // A "?" in a title bar never opens an empty page.
      const bool isHelpButton = control->name == "Help" && control->parent->name == "CaptionPanel";
      if (isHelpButton && control->IsShowing()) {
        MControl& captioned = *control->parent->parent;
        EXPECT_FALSE(BuildHelpPage(captioned).markup.IsEmpty()) << Utf8(captioned.GetFullName());
      }
    }
  }

  void LookAtMenus() {
    LookForHelp();
    const size_t count = OpenWindows().size();
    std::vector<Step> steps;
    for (MSwitcher* switcher : FindAll<MSwitcher>(Front())) {
      if (!switcher->IsEnabled() || !switcher->IsDiscrete() || switcher->visibleRect.IsEmpty()) continue;
      steps.push_back([=, this] { Click(*switcher); });
      steps.push_back([=, this] { EXPECT_EQ(OpenWindows().size(), count + 1) << Utf8(switcher->GetFullName()); });
      steps.push_back([=, this] { CloseDownTo(count); });
    }
    steps.push_back([this] { PressKey(VK_F1); });
    steps.push_back([=, this] { CloseDownTo(count); });
    DoNext(std::move(steps));
  }

  void OnEveryPage(const Step& act) {
    std::vector<Step> steps = {act};
    for (MTabSet* tabs : FindAll<MTabSet>(Front())) {
      for (int32_t i = 0; i < tabs->GetItemCount(); ++i) {
        steps.push_back([=, this] {
          if (!tabs->visibleRect.IsEmpty()) Click(TabSpot(*tabs, i));
        });
        steps.push_back(act);
      }
    }
    DoNext(std::move(steps));
  }

  // Empty for a control that shows no setting.
  static std::string SettingOf(MControl& control) {
    if (auto* value = dynamic_cast<MControlValue*>(&control)) return Utf8(value->GetValue()->GetText());
    if (auto* box = dynamic_cast<MCheckBox*>(&control)) return box->IsChecked() ? "on" : "off";
    if (auto* selector = dynamic_cast<MSelector*>(&control)) return std::to_string(selector->GetSelection());
    if (auto* edit = dynamic_cast<MEdit*>(&control)) return Utf8("\"" + edit->GetText() + "\"");
    auto* button = dynamic_cast<MButton*>(&control);
    return button && button->switchable ? button->IsSwitched() ? "on" : "off" : "";
  }
  std::map<std::string, MControl*> ListSettings() {
    std::map<std::string, MControl*> controls;
    for (MControl* control : FindAll<MControl>(Front())) {
      if (SettingOf(*control).empty()) continue;
      std::string name = Utf8(control->GetFullName());
      while (controls.contains(name)) name += "'";
      controls[name] = control;
    }
    return controls;
  }
  // Each control once. A change may put others in the place of those that showed.
  void ChangePage() {
    const size_t count = OpenWindows().size();
    std::vector<Step> steps;
    for (const auto& [name, shown] : ListSettings()) {
      steps.push_back([=, this] {
        const auto controls = ListSettings();
        const auto found = controls.find(name);
        if (found == controls.end()) return;
        MControl& control = *found->second;
        if (!control.IsEnabled() || control.visibleRect.IsEmpty() || !m_changed.insert(name).second) return;
        if (name.ends_with("container_presets")) return;  // another slot has settings of its own
        if (auto* selector = dynamic_cast<MSelector*>(&control)) {
          const MRect other = selector->GetItemRect((selector->GetSelection() + 1) % selector->GetItemCount());
          return Click({control, (other.left + other.right) / 2, (other.top + other.bottom) / 2});
        }
        if (dynamic_cast<MEdit*>(&control)) return Click(control), Type("a");
        if (!dynamic_cast<MControlValue*>(&control)) return Click(control);
        const std::string before = SettingOf(control);
        const auto notches = static_cast<int32_t>(m_random() % 5 + 1);
        Wheel(control, notches);
        if (SettingOf(control) == before) Wheel(control, -notches);
      });
      steps.push_back([=, this] { CloseDownTo(count); });
    }
    DoNext(std::move(steps));
  }

  const uint32_t m_seed = GetSeed();
  const testing::ScopedTrace m_trace{__FILE__, __LINE__, "seed " + std::to_string(m_seed)};
  std::mt19937 m_random{m_seed};
  std::set<std::string> m_changed;

  MModuleUse m_module;
  TemporaryFolder m_folder;
  std::deque<Step> m_steps;
  int32_t m_stepCount = 0;
  bool m_isHolding = false;
};

TEST_P(EveryWindow, OpensClosesAndChangesNothing) {
  Visit([this] {
    SavePicture(Front(), GetParam().title);
    ExpectSameWhenPaintedAgain(Front());
    LookAround();
  });
  EXPECT_EQ(State(), state);
}

// What the state leaves out on purpose.
bool IsLeftOut(const std::string& control) {
  static const testing::Matcher<std::string> names = testing::MatchesRegex(
      ".*SurroundActivated|"                   // is the user's, for all instances
      "SurroundSettings_.*|"                   // while the mode isn't "Surround"
      "EqSettings_disablepassnotch|"           // how the automatic equalizer works now
      "AnalyzerSettings_Smoothness|"           // follows the knob of the main window
      ".*Bandpass_CaptionPanel_.*|"            // listening in
      "MIDISettings_.*_CaptionPanel_Button.|"  // learning
      "StepSequencerEditor_Types_.*|"          // what the mouse draws
      "EnvelopeStepSequencerEditor_.*|"        // a tool, whose result counts
      ".*SampleAnalyzer_Log|"                  // what has been done
      "EditDialog.*|Keyboard_Edit|"            // not before "Ok"
      ".*CapsLock|.*coloreditor.*");           // nor these
  return names.Matches(control);
}

TEST_P(EveryWindow, ShowsInANewInstanceWhatWasSet) {
  const std::string title = GetParam().title;
  if (title == "Banks" || title == "DetectorBand")
    GTEST_SKIP() << "The way itself depends on what is changed at its end.";
  if (IsOnStage()) GTEST_SKIP() << "The performance view has no settings of its own.";
  Settings set, found;
  Visit([&] {
    if (dynamic_cast<MFileDialog*>(&Front())) return;
    DoNext({[&] { ReadSettings(set); }});
    ChangeSettings();
  });
  if (set.empty()) return;
  const MXMLItem saved = m_product->SaveState();
  MakeProduct();
  m_product->LoadState(saved);
  Visit([&] { ReadSettings(found); });
  for (const auto& [name, text] : set) {
    EXPECT_TRUE(found[name] == text || IsLeftOut(name)) << name << " was " << text << " and is " << found[name];
  }
}

TEST_P(EveryWindow, TakesWhatItsValuesShow) {
  std::mt19937 random(GetSeed());
  Visit([&] {
    // A number of banks makes and deletes the controls of the banks.
    std::vector<std::pair<MControlValue*, MLifeGuard>> controls;
    for (MControlValue* control : FindAll<MControlValue>(Front())) controls.emplace_back(control, *control);
    for (const auto& [control, alive] : controls) {
      const bool isNumber = alive && control->GetValue() && !control->GetValue(MControlValue::Which::Second);
      if (isNumber && control->IsEnabled() && control->textEntryAllowed) TypeBack(*control, random);
    }
  });
}

TEST_P(EveryWindow, IsWalkedThroughByKeyboardAlone) {
  Visit([this] {
    if (dynamic_cast<MMenu*>(&Front())) return;
    ExpectEachStopToShowTheKeyboard();
    WalkOn(nullptr, 0);
  });
}

TEST_P(EveryWindow, FitsOnTheScreenAndCanBeRead) {
  constexpr struct {
    Look look;
    double zoom;
    MSize screen;
  } kPlaces[] = {{Look::Light, 1, {1366, 768}}, {Look::Dark, 1.5, {1920, 1080}}, {Look::Light, 2, {3840, 2160}}};
  for (const auto& [look, zoom, screen] : kPlaces) {
    const testing::ScopedTrace place(__FILE__, __LINE__, "zoom " + std::to_string(zoom));
    WorkAt(look, zoom, {{0, 0, screen.width, screen.height}});
    Visit([this] { ExpectWholeAndReadable(Front()); });
#ifdef TESSIVAR_SANITIZE
    break;  // the same code would run again, and it is slow
#endif
  }
}

// The host changes programs while the window is open.
TEST_P(EveryWindow, LeavesAnotherSlotAloneWhenItIsCancelled) {
  MVantorelAudioEffectPlugin& plugin = m_product->plugin;
  g_RandomState = GetSeed();
  plugin.SelectPreset(2);
  plugin.GenerateRandomSettings(1);
  plugin.SelectPreset(0);
  const auto findCancel = [this] { return TryToFind("cancelbutton"); };
  Visit([&] {
    if (!findCancel() || dynamic_cast<MFileDialog*>(&Front())) return;
    DoNext({[&] { ChangeSettings(); }, [&] { plugin.SelectPreset(2); }, [&] { state = State(); },
            [&] { Click(*findCancel()); }, [&] { EXPECT_EQ(State(), state); }});
  });
}

// Several presets share their names, and another instance adds and deletes some while the window is closed.
TEST_P(EveryWindow, ReplacesOnlyThePresetThatWasLoaded) {
  const std::string window = GetParam().window;
  if (!window.ends_with("presets")) return;
  Visit([&] { DoNext({[this] { Take(WayStep("listbox/add")); }, [this] { Take(WayStep("?Ok")); }}); });
  const MPresetLibrary library(MString::CopyCString(window.substr(0, window.size() - 7).c_str()));
  MXMLItem settings;
  DecompressPresetItem(*library.Read().FindSubItem(kPresetElement), settings);

  std::mt19937 random(GetSeed());
  const auto markedAs = [&](int32_t mark) {
    MXMLItem preset = settings;
    preset.AddSubItem("Mark")->SetAttributeInt("Number", mark);
    if (preset.FindAttribute("name")) preset.SetAttribute("name", random() % 2 ? "Bass" : "Vocals");
    return preset;
  };
  const auto listMarks = [&] {
    std::multiset<int32_t> marks;
    MXMLItem root = library.Read(), preset;
    for (const MXMLItem* item : CollectPresetItems(root)) {
      DecompressPresetItem(*item, preset);
      const MXMLItem* mark = preset.FindSubItem("Mark");
      marks.insert(mark ? std::stoi(Utf8(mark->GetRequiredAttribute("Number"))) : -1);
    }
    return marks;
  };
  constexpr int32_t kPresets = 8;
  library.Update([&](MXMLItem& root) {
    root.ClearSubItems();
    MXMLItem& folder = *root.AddSubItem(kFolderElement);
    folder.SetAttribute("Name", "Mine");
    for (int32_t i = 0; i < kPresets; ++i)
      (i < kPresets / 2 ? root : folder).AddSubItem(kPresetElement)->CopyFrom(markedAs(i));
    return true;
  });

  const bool isDeleted = random() % 4 == 0, isInFolder = random() % 2;
  const auto loaded = static_cast<int32_t>(random() % (kPresets / 2) + (isInFolder ? kPresets / 2 : 0));
  std::multiset<int32_t> expected;
  const auto changeElsewhere = [&] {
    library.Update([&](MXMLItem& root) {
      const MList<MXMLItem*> presets = CollectPresetItems(root);
      for (int32_t i = 0; i < kPresets; ++i) {
        if (i == loaded ? isDeleted : random() % 3 == 0) presets[i]->Delete();
      }
      root.AddSubItem(kPresetElement)->CopyFrom(markedAs(kPresets));
      return true;
    });
    expected = listMarks();
    if (expected.erase(loaded) > 0) expected.insert(-1);
  };
  const std::vector<std::string>& way = GetParam().steps;
  const bool isInMenu = way.back() == "?Edit" || way.front() == "LFOMenu";
  Visit([&] {
    std::vector<Step> steps = {
        [&] { Click(RowSpot(Find<MTreeControlBase>(Front(), "tree"), isInFolder ? "Mine" : "Default")); },
        [&] { Find<MListBox>(Front(), "listbox").SetSelected(loaded % (kPresets / 2), true); },
        [&] { Take(WayStep("listbox/load")); }, [&] { CloseFront(); }, changeElsewhere};
    for (size_t i = way.size() - (isInMenu ? 2 : 1); i < way.size(); ++i) {
      steps.push_back([&, i] { Take(WayStep(way[i])); });
    }
    steps.push_back([&] { Take(WayStep("listbox/replace")); });
    steps.push_back([&] { Take(WayStep("?Yes")); });
    DoNext(std::move(steps));
  });
  EXPECT_EQ(listMarks(), expected) << "loaded " << loaded << (isDeleted ? ", which is gone" : "");
}

// While it is open, the user changes the zoom and back. Then it opens at another one.
TEST_P(EveryWindow, StaysWholeOnItsMonitorWhateverTheZoom) {
  constexpr double kZooms[] = {1, 1.2, 1.5, 2};
  constexpr double kLeastRows = 720;  // for the editor to show all that the ways lead over
  const std::string_view title = GetParam().title;
  std::mt19937 random(std::accumulate(title.begin(), title.end(), GetSeed()));  // other monitors for each window
  const auto drawZoom = [&](const RECT& monitor) {
    double zoom;
    do zoom = kZooms[random() % std::size(kZooms)];
    while (zoom * kLeastRows > monitor.Height());
    return zoom;
  };
  for (int32_t round = 0; round < 2; ++round) {
    const std::vector<RECT> monitors = DrawMonitors(random);
    const size_t hostsMonitor = random() % monitors.size();
    const double zoom = drawZoom(monitors[hostsMonitor]), otherZoom = drawZoom(monitors[hostsMonitor]);
    SCOPED_TRACE(testing::Message() << "seed " << GetSeed() << ", round " << round << ", zooms " << zoom << " and "
                                    << otherZoom);
    WorkAt(Look::Dark, zoom, monitors, hostsMonitor);
    Visit([&] {
      MControl& window = Front();
      ExpectWhole(window);
      ZoomStyle(*this, zoom);  // its contents may have changed since it was measured
      const MSize size = window.GetSize();
      for (const double between : {0.8, 1.5, 2.0}) {
        ZoomStyle(*this, between);
        ExpectWhole(window);
      }
      ZoomStyle(*this, zoom);
      EXPECT_EQ(window.GetSize(), size);
    });
    WorkAt(Look::Dark, otherZoom, monitors, hostsMonitor);
    Visit([&] { ExpectWhole(Front()); });
#ifdef TESSIVAR_SANITIZE
    break;  // it is slow
#endif
  }
}

INSTANTIATE_TEST_SUITE_P(, EveryWindow, testing::ValuesIn(AllWays()), [](const auto& way) { return way.param.title; });

}  // namespace
