// Looking changes nothing: every window is opened as a user opens it, its pages, its menus of values and its help are
// looked at, all is closed again, and the stored state is what it was.
#include <deque>
#include <set>

#include "gui/system/MWindows.h"
#include "support/ByteStream.h"
#include "support/ProductEditorTest.h"
#include "widgets/menus/MMenu.h"
#include "widgets/tabs/MTabSet.h"
#include "widgets/values/MSwitcher.h"

namespace {

// Each click goes to the window in front, and names a control by its path or its text, or an entry of a menu. With
// "right " or "shift " before it, it is such a click. "(...)" is one that prepares the way, and may change the state.
struct Way {
  const char* title;
  std::vector<std::string> clicks;
  const char* window;  // its name; menus and boxes have none
};
void PrintTo(const Way& way, std::ostream* out) { *out << way.title; }

const Way kWays[] = {
    {"Editor", {}, "Vantorel Tessivar"},
    {"Presets", {"Presets"}, "Tessivarpresets"},
    {"PresetExport", {"Presets", "export"}, "ExportPresets"},
    {"PresetImport", {"Presets", "import"}, "ExportPresets"},
    {"Keyboard", {"Presets", "import", "path/Key"}, "Keyboard"},
    {"ChannelModes", {"L+R"}, "ChannelModeMenu"},
    {"Morph", {"Morph"}, "ABCDEditor"},
    {"ValueEntry", {"shift GainOut"}, "EditDialog"},

    {"MainMenu", {"Button6"}, "MixerModeMenu"},
    {"Settings", {"Button6", "Settings"}, "Settings"},
    {"Surround", {"Button6", "Settings", "SurroundSettings"}, "SurroundSettings"},
    {"MIDI", {"Button6", "MIDI settings"}, "MIDISettings"},
    {"Style", {"Button6", "Style"}, "MBaseStyleConfiguration"},
    {"Color", {"Button6", "Style", "maincoloreditor0"}, "maincoloreditor0Editor"},
    {"Support", {"Button6", "Contact support"}, "note"},
    {"Updates", {"Button6", "Check for updates"}, ""},
    {"Question", {"Button6", "Reset default editor size and style"}, ""},

    {"Band", {"type4"}, "EqBandSettingsDynamic"},
    {"BandAdvanced", {"type4", "Advanced"}, "EqBandAdvancedDynamicSettings"},
    {"HighPassSlopes", {"HPType"}, ""},
    {"LowPassSlopes", {"LPType"}, ""},
    {"Areas", {"Areas"}, "MEqualizerAreasEditor"},
    {"Analyser", {"Graph/Settings"}, "AnalyzerSettings"},
    {"AutoEqualizer", {"AutoEqualizer/Button0"}, "EqSettings"},
    {"AnalyseFile", {"(AutoEqualizer/Collapse)", "File"}, "AudioFileAnalysis"},
    {"LoadAnalysis", {"(AutoEqualizer/Collapse)", "Load"}, "SourceAnalysis"},

    {"ModulatorsMenu", {"LFOMenu"}, ""},
    {"ModulatorsPresets", {"LFOMenu", "Presets"}, "Quorrelspresets"},
    {"ModulatorMenu", {"lfo0/Menu"}, ""},
    {"Modulator", {"lfo0"}, "ModulatorEditor1"},
    {"ModulatorPresets", {"lfo0", "Button3#3"}, "Quorrelpresets"},
    {"ShapePresets", {"lfo0", "Presets"}, "MSignalGeneratorpresets"},
    {"Parameters", {"lfo0", "add"}, "ParameterSelector"},
    {"Shapes", {"lfo0", "right Viewer"}, "SignalTypeMenu"},
    {"AdvancedShape", {"lfo0", "Trackers/Advanced"}, "AdvancedShapeEditor"},
    {"CustomShape", {"lfo0", "edit"}, "signalenvelopeeditor"},
    {"Steps", {"lfo0", "edit#2"}, "StepSequencerEditor"},
    {"Harmonics", {"lfo0", "(ModeNormal#3)", "Generator"}, "MSignalGeneratorHarmonicsGenerator"},
    {"Detector", {"lfo0", "(Mode#2)", "AdvancedDetector"}, "AdvancedDetectorSettings"},
    {"EnvelopeMenu", {"lfo0", "edit", "right graph"}, "EnvelopeMenu"},
    {"EnvelopeUnits", {"lfo0", "edit", "right graph", "Menu"}, ""},
    {"EnvelopeSteps", {"lfo0", "edit", "right graph", "StepSequencer"}, "EnvelopeStepSequencerEditor"},

    {"MultiparameterMenu", {"multiparam0/Menu"}, ""},
    {"Multiparameter", {"multiparam0"}, "MultiParameterEditor1"},
    {"MultiparameterInfo", {"multiparam0", "Info"}, "EditDialogMultiLine"},
};

// A click on what opens a modal window returns only when that is closed. So the tour is a list of steps, and whichever
// loop has nothing to do takes the next.
// The fixture is the last base: the sanitizer distrusts a base that lies more than a megabyte into its object.
class EveryWindow : public testing::WithParamInterface<Way>, public ProductEditorTest {
 protected:
  using Step = std::function<void()>;

  EveryWindow() {
    // The forms for the maker open only where there is a web service. Nobody listens at this one.
    MAudioPlugin::SetConfigurationAttribute("WebHost", "127.0.0.1:1");
    MAudioPlugin::SetSurround(true);
  }

  void Walk(std::vector<Step> steps) {
    DoNext(std::move(steps));
    GetBackend().onIdle = [this] { return TakeStep(), true; };
    while (!m_steps.empty()) TakeStep();
  }
  void DoNext(std::vector<Step> steps) { m_steps.insert(m_steps.begin(), steps.begin(), steps.end()); }

  MControl& Front() { return *OpenWindows().back(); }
  std::string State() {
    ByteStream stream;
    SaveState().SaveToStream(stream, false, "utf-8");
    return stream.bytes;
  }

  void ClickOn(std::string what) {
    const auto take = [&](std::string_view start) {
      return what.starts_with(start) && (what.erase(0, start.size()), true);
    };
    if (take("(")) {
      what.pop_back();
      DoNext({[this] { state = State(); }});
    }
    if (take("right ")) return RightClick(Aim(what));
    if (take("shift ")) return Click(Aim(what), MModifierShift);
    Click(Aim(what));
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

  void CloseDownTo(size_t count) {
    if (OpenWindows().size() <= count) return;
    DoNext({[=, this] { CloseDownTo(count); }});
    MControl& window = Front();
    if (dynamic_cast<MMenu*>(&window)) return PressKey(VK_ESCAPE);
    GetBackend().RequestClose(g_Windows->GetWindowSystem().GetNativeWindowHandle(window));
    Settle();
  }

  std::string state = State();

 private:
  void TakeStep() {
    try {
      if (m_steps.empty() || ++m_stepCount > 1000) throw std::runtime_error("This stays open:\n" + Describe(Front()));
      PassTime(1);
      const Step step = std::move(m_steps.front());
      m_steps.pop_front();
      step();
    } catch (const std::exception& error) {
      ADD_FAILURE() << error.what();
      m_steps.clear();
      Editor().EndModalLoops();
    }
    g_Windows->GetWindowSystem().WakeUIThread();
  }

  static Spot TabSpot(MTabSet& tabs, int32_t index) {
    const MRect tab = tabs.GetTabRect(index);
    return {tabs, (tab.left + tab.right) / 2, (tab.top + tab.bottom) / 2};
  }

  // "name#2" is the second of that name, or the second tab of a tab set.
  Spot Aim(const std::string& what) {
    MControl& window = Front();
    if (auto* menu = dynamic_cast<MMenu*>(&window)) return RowSpot(*menu, what.c_str());
    if (what.find('/') != what.npos) return Find(window, what.c_str());
    const size_t mark = what.find('#');
    const MString name = MString::CopyCString(what.substr(0, mark).c_str());
    int32_t number = mark == what.npos ? 1 : std::stoi(what.substr(mark + 1));
    for (MControl* control : FindAll<MControl>(window)) {
      if (control->name != name) continue;
      if (auto* tabs = dynamic_cast<MTabSet*>(control)) return TabSpot(*tabs, number - 1);
      if (--number == 0) return *control;
    }
    return FindByText(window, name);
  }

  void LookAtMenus() {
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

  std::deque<Step> m_steps;
  int32_t m_stepCount = 0;
};

TEST_P(EveryWindow, OpensClosesAndChangesNothing) {
  const Way& way = GetParam();
  std::vector<Step> steps;
  for (const std::string& click : way.clicks) steps.push_back([=, this] { ClickOn(click); });
  steps.push_back([&] {
    EXPECT_EQ(OpenWindows().size() > 1, !way.clicks.empty());
    const std::string name = Utf8(Front().name);
    // Who has no name gets a number.
    EXPECT_EQ(name.find_first_not_of("0123456789") == name.npos ? "" : name, way.window);
    PassTime(100);
    LookAround();
  });
  steps.push_back([this] { CloseDownTo(1); });
  Walk(std::move(steps));
  PassTime(100);
  EXPECT_EQ(State(), state);
}

INSTANTIATE_TEST_SUITE_P(, EveryWindow, testing::ValuesIn(kWays), [](const auto& way) { return way.param.title; });

}  // namespace
