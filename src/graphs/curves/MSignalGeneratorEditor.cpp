/*
 * Edits one signal generator through two panels, of which UpdateMode shows the one for the
 * generator's mode. A change from a control, the picture, a preset or a window is stored in the
 * settings and ends in OnValueChanged, which has the wave made anew, refreshes what is shown and
 * posts the change event. Actualise goes the other way, from the settings to the controls and the
 * open windows, and so also shows changes made elsewhere. The generator's lock is held just for
 * reading or writing settings and is released before OnValueChanged. Separate events tell
 * listeners what kind of setting the user has changed.
 */
#include "graphs/curves/MSignalGeneratorEditor.h"

#include "core/ShieldEntry.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "graphs/MGraphEditor.h"
#include "graphs/curves/AskForAudioFile.h"
#include "graphs/curves/MEnvelopeEditor.h"
#include "graphs/curves/MSignalGeneratorEditorAdvanced.h"
#include "graphs/curves/MSignalGeneratorEditorHarmonicsGenerator.h"
#include "graphs/curves/MSignalGeneratorViewer.h"
#include "graphs/curves/MStepSequencerEditor.h"
#include "graphs/curves/curvePictures.h"
#include "graphs/curves/generatorHelp.h"
#include "graphs/plots/MBarGraph.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "io/xml/MXMLItem.h"
#include "presets/editor/MPresetBar.h"
#include "values/UnitValues.h"
#include "values/typedText.h"
#include "widgets/builtInHelp.h"
#include "widgets/buttons/MButton.h"
#include "widgets/menus/MMenu.h"

namespace {

// The entries of the shape menu behind the shapes.
constexpr int32_t kPresetsItem = 100;
constexpr int32_t kRandomizeItem = 101;

// Takes the place of the full amount 1 when Ctrl is held while the harmonics are randomized.
constexpr double kSlightRandomization = 0.1;

// Hundredths of the way from one built-in shape to the next.
class ShapeValue : public MValueWithUnit<MValueStepDouble, FormatSignalGeneratorMix, ParseSignalGeneratorMix> {
 public:
  // The whole numbers are the pure shapes, so 2.25 lies a quarter of the way from shape 2 to shape
  // 3. The last shape is the upper limit, as there is none after it to mix with.
  ShapeValue() : MValueWithUnit(double{kDefaultShape}, 0.01, 0, kBuiltInShapeCount - 1) { SetSteps(0.01, 0.1); }
};

// One of the generator's arrays, as far as its harmonics go.
class HarmonicBars : public MBarGraph {
 public:
  HarmonicBars(MSignalGenerator& generator, float* values) : m_generator(generator), m_values(values) {}

  // Asked of the settings at each call, so the bars follow the Count tracker without being told.
  int32_t GetCount() const override {
    const MLockGuard guard(m_generator.lockRef);
    return m_generator.settings.harmonicCount;
  }
  double GetValue(int32_t bar) const override {
    const MLockGuard guard(m_generator.lockRef);
    return m_values[bar];
  }
  // Only stores the level or phase. The wave is made anew through the bars' changeEvent, which
  // AddBars connects to OnValueChanged.
  void SetValue(int32_t bar, double value) override {
    const MLockGuard guard(m_generator.lockRef);
    m_values[bar] = static_cast<float>(value);
  }

 private:
  MSignalGenerator& m_generator;
  float* const m_values;
};

// Gives back a link that is already attached, so that m_link is complete within the initializer
// list. m_bindings comes after it there and takes the lock from its target; the order of these
// members must stay.
MSignalGeneratorLink Attached(const MSignalGeneratorLink& given) {
  MSignalGeneratorLink link;
  link.Attach(given);
  return link;
}

// Passes each event of one source on with its parameters, so that listeners connect to the editor
// alone and need not know its controls and windows.
template <class Params>
void Forward(MEvent<Params>& from, MEvent<Params>& to) {
  from.Connect(&to, &MEvent<Params>::Forward);
}

}  // namespace

MSignalGeneratorEditor::MSignalGeneratorEditor(MControl* parent, const MString& name, const MSignalGeneratorLink& link,
                                               MValueControlKind kind, Width width)
    : MControl(parent, name),
      m_link(Attached(link)),
      m_kind(kind),
      m_bindings(m_link.target->lockRef, [this] { OnValueChanged(); }) {
  flags.tabStop = false;
  flags.enableSaveState = m_link.local != nullptr;  // somebody else's generator keeps its own settings
  m_presetBar = &AddPresetBar(*this, GetGenerator().presets, {.random = true});
  // A preset changes the settings without going through Edit, so the wave, the controls and the
  // listeners are brought up to date from here.
  GetGenerator().presets.presetChanged.Connect(this, [this] { OnValueChanged(); });

  AddModeButtons();
  auto& panels = AddLayout<MLayoutSwitch>();
  // The place in m_modes must be the value of the mode, because AddModeButton and UpdateMode use
  // that value as the index.
  m_modes[0].panel = &panels.Add<MContainer>("ModeNormal");
  m_modes[1].panel = &panels.Add<MContainer>("ModeHarmonics");
  AddNormalPanel(*m_modes[0].panel, width == Width::Default ? kind == MValueControlKind::Button : width == Width::Wide);
  AddHarmonicsPanel(*m_modes[1].panel);
  // Needs the buttons and panels of both modes. As m_shownMode is still -1, this first call shows
  // one panel and hides the other.
  Actualise();
}

// A modal window of its own may be running.
MSignalGeneratorEditor::~MSignalGeneratorEditor() {
  // The window stands on the stack of OnEditCustomShape and cannot be deleted from here. Once its
  // loop ends, ShowModal returns there, and the life guard keeps the rest of that method from
  // touching the destroyed editor.
  if (m_customShapeWindow) m_customShapeWindow->EndModalLoops();
}

// --- Building

void MSignalGeneratorEditor::AddModeButtons() {
  auto& column = AddLayout<MLayoutLeft>();
  AddModeButton(column, MSignalGeneratorMode::Normal, generator_help::kShapeButton);
  // Goes one way, from the wave to the harmonics: the table of the present wave is turned into
  // levels and phases. Both steps run under the lock that Edit takes, so the table cannot change
  // between them. The mode itself stays as it is.
  m_convertButton = &column.Add<MButton>("ModeNormal", MStdIcon::Down, [this] {
    Edit([this] { GetGenerator().SetHarmonicsFromWaveform(GetGenerator().GetTable()); });
  });
  m_convertButton->layoutRatioY = 0;
  m_convertButton->SetHelpText(Translate(generator_help::kConvertButton));
  AddModeButton(column, MSignalGeneratorMode::Harmonics, generator_help::kHarmonicsButton);
}

void MSignalGeneratorEditor::AddModeButton(MLayout& column, MSignalGeneratorMode mode, const char* help) {
  Mode& shown = m_modes[static_cast<size_t>(mode)];
  shown.image = MakeModeImage(mode, *this);
  // A click changes just the setting. The switched button and the visible panel follow from it in
  // UpdateMode, the same way as when a preset or the host changes the mode.
  shown.button = &column.Add<MButton>("ModeNormal", MContentDataRef("", &shown.image, MStdColor::Text),
                                      [this, mode] { Edit([&] { GetGenerator().settings.mode = mode; }); });
  shown.button->switchable = true;
  // UpdateMode derives the switched state from settings.mode, so the button has nothing of its own
  // to keep.
  shown.button->flags.enableSaveState = false;
  shown.button->SetHelpText(Translate(help));
}

// The order of the calls fills the grid row by row. A plain setting takes two cells, a source
// three because of its Edit button. Five columns hold shape and custom shape, then smoothness and
// step sequencer. With three columns each has its own row, where a plain setting spans the two
// cells after its label, and smoothness moves to the end.
void MSignalGeneratorEditor::AddNormalPanel(MControl& panel, bool isWide) {
  auto& trackers = panel.AddLayout<MLayoutTop>().Add<MContainer>("Trackers");
  auto& side = trackers.AddLayout<MLayoutRight>();
  auto& grid = trackers.AddLayout<MLayoutGrid>(isWide ? 5 : 3);
  const auto percents = [] { return std::make_unique<MValuePercents>(0.0, 0, 1); };
  const auto addSource = [&](const char* sourceName, const char* label, MShared<double> Settings::*depth,
                             const char* help, MButton::Handler edit) {
    AddSetting(trackers, sourceName, label, depth, percents()).SetHelpText(Translate(help));
    auto& button = grid.Add<MButton>("edit", Translate("Edit"), std::move(edit));
    button.layoutRatioX = 0;
    button.SetHelpText(Translate(generator_help::kEditButton));
  };
  const auto addSmoothness = [&] {
    MControlValue& smoothness = AddSetting(trackers, "Smoothness", "Smoothness", &Settings::smoothness, percents());
    smoothness.SetHelpText(Translate(generator_help::kSmoothness));
    if (!isWide) grid.SetHSpan(smoothness, 2);
  };

  MControlValue& shape = AddSetting(trackers, "Shape", "Main shape", &Settings::shape, std::make_unique<ShapeValue>());
  shape.textEntryAllowed = false;
  shape.SetHelpText(Translate(generator_help::kMainShape));
  // The kind given to the constructor decides which control was made, and only a tracker has this
  // button to turn off.
  if (auto* tracker = dynamic_cast<MTracker*>(&shape)) tracker->hasValueButton = false;
  if (!isWide) grid.SetHSpan(shape, 2);
  addSource("EnvelopeDepth", "Custom shape", &Settings::envelopeDepth, generator_help::kCustomShape,
            [this] { OnEditCustomShape(); });
  if (isWide) addSmoothness();
  addSource("StepDepth", "Step sequencer", &Settings::stepDepth, generator_help::kSteps,
            [this] { OpenStepSequencer(); });
  if (!isWide) addSmoothness();
  side.Add<MButton>("Advanced", Translate("Advanced"), [this] { OnAdvanced(); })
      .SetHelpText(Translate(generator_help::kAdvancedButton));

  auto& viewer = panel.AddClient<MSignalGeneratorViewer>("Viewer", MSignalGeneratorLink{&GetGenerator()});
  viewer.minClientSizeY = 150;  // as high as the first layout makes it, for the harmonics
  viewer.SetHelpText(Translate(generator_help::kWave));
  // Lets the picture change the phase setting itself. The change then takes two ways: changeEvent
  // has the wave made anew, and phaseChanged goes out to the editor's listeners.
  viewer.phase = &GetGenerator().settings.operations.phase;
  viewer.changeEvent.Connect(this, [this] { OnValueChanged(); });
  viewer.rightClickEvent.Connect(this, [this] { ShowShapeMenu(); });
  Forward(viewer.phaseChanged, phaseChanged);
}

// The control is connected twice. Its binding writes the setting under the lock and calls
// OnValueChanged, while the forwarded changeEvent tells listeners that one of the main values was
// changed by the user. The setting is given as a member pointer, so it is always one of this
// generator's.
MControlValue& MSignalGeneratorEditor::AddSetting(MControl& panel, const char* settingName, const char* label,
                                                  MShared<double> Settings::*setting, MValueHolder value) {
  MControlValue& control = AddSimpleValueControl(panel, m_kind, Translate(label), settingName, std::move(value));
  m_bindings.Bind(control, GetGenerator().settings.*setting);
  Forward(control.changeEvent, valuesChanged);
  return control;
}

void MSignalGeneratorEditor::AddHarmonicsPanel(MControl& panel) {
  Settings& settings = GetGenerator().settings;
  auto& count = panel.Add<MTracker>("Count", std::make_unique<MValueNumber<int32_t>>(32, 1, Settings::kMaxHarmonics));
  count.SetHelpText(Translate("<name>Count</name> defines how many harmonics there are."));
  panel.AddLabeledControl(Translate("Count"), m_bindings.Bind(count, settings.harmonicCount));

  auto& buttons = panel.AddLayout<MLayoutLeft>();
  auto& generator = buttons.Add<MButton>("Generator", MStdIcon::Process, [this] { OnHarmonicsGenerator(); });
  generator.minClientSizeX = 32;
  generator.SetHelpText(Translate(generator_help::kGeneratorButton));
  buttons.Add<MButton>("Random", Translate("Randomize"), [this] { OnRandomizeHarmonics(); })
      .SetHelpText(Translate(generator_help::kRandomizeButton));

  auto& column = panel.AddLayout<MLayoutVertical>();
  AddBars(column, "Magnitudes", settings.magnitudes, generator_help::kMagnitudes, harmonicMagnitudeChanged);
  AddBars(column, "Phases", settings.phases, generator_help::kPhases, harmonicPhaseChanged);
}

// The array must belong to this generator's settings, since the bars keep the pointer and guard it
// with the generator's lock. Both bar editors use the same m_harmonicAxis, so one SetRange in
// Actualise relabels them together.
void MSignalGeneratorEditor::AddBars(MLayout& column, const char* barsName, float* values, const char* help,
                                     MEvent<MOnItemParams<int32_t>>& changed) {
  auto& editor = column.Add<MGraphEditor>(barsName);
  editor.options.zoomX = editor.options.zoomY = editor.options.labelsBelow = false;
  editor.SetControlType(MControlType::NoBackground);
  editor.bottomAxis.renderer = &m_harmonicAxis;
  editor.SetHelpText(Translate(help));
  auto& bars = editor.EmplaceGraph<HarmonicBars>(GetGenerator(), values);
  bars.changeEvent.Connect(this, [this] { OnValueChanged(); });
  Forward(bars.itemEvent, changed);
}

// --- Showing

void MSignalGeneratorEditor::Realign() {
  MControl::Realign();
  Actualise();
}

// Applies waiting changes first, so that the bindings, the mode and the windows below show the new
// values rather than those from before.
void MSignalGeneratorEditor::Actualise() {
  MSignalGenerator& generator = GetGenerator();
  // A modulator that is off leaves the host's changes waiting.
  generator.ApplyPendingUpdate();
  m_bindings.Refresh();
  // Mode and count are read under one lock and so belong to the same state. The lock is released
  // before any control is touched.
  const auto [mode, count] = [&] {
    const MLockGuard guard(generator.lockRef);
    return std::pair(generator.settings.mode, generator.settings.harmonicCount);
  }();
  // Relabels only when the count differs from the one last shown. It starts at 0, so a count of 32
  // gives the range 0 to 32 once, and later calls with 32 leave the axis alone.
  if (std::exchange(m_labelledCount, count) != count) m_harmonicAxis.SetRange(0, count, 1);
  UpdateMode(mode);
  // These windows stay allocated after closing, hence the test for an open one as well as for
  // null.
  for (MControl* window : {m_advancedWindow.get(), m_stepWindow.get(), m_harmonicsWindow.get()}) {
    if (window && window->flags.windowOpen) window->Actualise();
  }
  Invalidate();
}

void MSignalGeneratorEditor::UpdateMode(MSignalGeneratorMode mode) {
  const auto index = static_cast<int32_t>(mode);
  // Done even when the mode is the same, so that a click on the button of the shown mode leaves it
  // switched on. The costlier part below, with its new layout, runs only on a real change.
  for (int32_t i = 0; i < std::ssize(m_modes); ++i) m_modes[i].button->SetSwitched(i == index);
  if (std::exchange(m_shownMode, index) == index) return;
  for (int32_t i = 0; i < std::ssize(m_modes); ++i) m_modes[i].panel->SetVisible(i == index);
  m_convertButton->SetEnabled(mode == MSignalGeneratorMode::Normal);
  Relayout();
}

// --- Editing

void MSignalGeneratorEditor::OnValueChanged() {
  // The wave comes before Actualise, which redraws the picture, and listeners hear of the change
  // last.
  GetGenerator().UpdateWaveformAside();
  Actualise();
  PostChangeEvent();
}

// The inner block ends the lock before OnValueChanged, which must run without it. The change
// itself must therefore not call OnValueChanged or Edit.
void MSignalGeneratorEditor::Edit(const std::function<void()>& change) {
  {
    const MLockGuard guard(GetGenerator().lockRef);
    change();
  }
  OnValueChanged();
}

void MSignalGeneratorEditor::OnRandomizeHarmonics() {
  Edit([this] {
    // The new generator settings and the harmonics made from them are stored under one lock, so
    // nobody who takes it finds one without the other.
    GetGenerator().RandomizeHarmonicsSettings(GetInputState() & MModifierCtrl ? kSlightRandomization : 1);
    GetGenerator().GenerateHarmonics();
  });
  harmonicsGeneratorChanged.Post(&g_EventProcessor, {nullptr, this});
}

// --- Windows and the menu

void MSignalGeneratorEditor::OnEditCustomShape() {
  MSignalGenerator& generator = GetGenerator();
  MEnvelopeEditor window("signalenvelopeeditor", Translate("Edit signal shape"), generator.settings.envelope,
                         generator.lockRef, MSameState(generator.stateLoads));
  window.changeEvent.Connect(this, [this] { OnValueChanged(); });
  Forward(window.changeEvent, customShapeChanged);
  // The editor may be destroyed while the modal loop runs. After ShowModal the guard is asked
  // before any member is used, even before the pointer to the window is cleared.
  const MLifeGuard alive(*this);
  m_customShapeWindow = &window;
  window.ShowModal(this);
  if (!alive) return;
  m_customShapeWindow = nullptr;
  OnValueChanged();
}

void MSignalGeneratorEditor::OpenStepSequencer() {
  // The former window goes before the new one is built, so two never edit the steps at once. Its
  // events are connected before it is shown.
  m_stepWindow.reset();
  auto window =
      std::make_unique<MStepSequencerEditor>("StepSequencerEditor", Translate("Step sequencer"), GetGenerator());
  window->changeEvent.Connect(this, [this] { OnValueChanged(); });
  Forward(window->stepChanged, stepChanged);
  Forward(window->stepTypeChanged, stepTypeChanged);
  m_stepWindow = std::move(window);
  m_stepWindow->Show(this);
}

void MSignalGeneratorEditor::OnAdvanced() {
  m_advancedWindow.reset();
  m_advancedWindow = std::make_unique<MSignalGeneratorEditorAdvanced>(*this);
  m_advancedWindow->Show(this);
}

// The settings hold only its path, and the file may be gone. The harmonics stay as they were stored.
void MSignalGeneratorEditor::ReadRememberedSample() {
  // Gives the remembered path only while no sample is loaded, and an empty string otherwise. It
  // takes the lock for this alone, so the file is read without holding it.
  const auto findPath = [this] {
    const MLockGuard guard(GetGenerator().lockRef);
    return GetGenerator().GetLoadedSample().length == 0 ? GetGenerator().settings.sampleFilePath : MString();
  };
  const MString path = findPath();
  if (path.IsEmpty()) return;
  ShieldEntry("MSignalGeneratorEditor::ReadRememberedSample", [&] {
    const auto sample = ReadAudioFile(*this, path);
    // Asks again after reading: if a sample was loaded or the path changed meanwhile, the one just
    // read is out of date and is dropped.
    if (sample && findPath() == path) GetGenerator().SetSample(path, sample, false);
  });
}

void MSignalGeneratorEditor::OnHarmonicsGenerator() {
  const MLifeGuard alive(*this);
  ReadRememberedSample();
  // The editor may have gone while the file was read, so no member is touched before this test.
  if (!alive) return;
  m_harmonicsWindow.reset();
  m_harmonicsWindow = std::make_unique<MSignalGeneratorEditorHarmonicsGenerator>(*this, m_kind);
  m_harmonicsWindow->Show(this);
}

void MSignalGeneratorEditor::ShowShapeMenu() {
  m_shapeMenu = std::make_unique<MMenu>(nullptr, "SignalTypeMenu");
  MMenu& menu = *m_shapeMenu;
  menu.SetColumnCount(2);
  // The number of the shape is its entry's value, so kBuiltInShapeCount must not exceed
  // kPresetsItem, 100, or a shape would be taken for a command.
  for (int32_t shape = 0; shape < kBuiltInShapeCount; ++shape) {
    const std::shared_ptr<MBitmap> icon = MakeBuiltInShapeIcon(shape, *this);
    MContentDataRef content(EnumToString(static_cast<MSignalShape>(shape)), icon.get());
    // The content has only a plain pointer to the icon. The attachment shares its ownership and
    // keeps the bitmap alive as long as the content.
    content.MakeUnique().attachment = icon;
    menu.AddEntry(content.WithTextFlags(MContentDataRef::kOneLine), shape);
  }
  menu.AddSeparator();
  menu.AddSeparator();
  menu.AddEntry(Translate("Presets"), Translate("Shows preset manager window."), MStdIcon::Process, kPresetsItem);
  menu.AddEntry(Translate("Randomize"), Translate("Generates random settings using presets."), MStdIcon::Process,
                kRandomizeItem);
  menu.closeEvent.Connect(this, [this] { OnShapeMenuItem(m_shapeMenu->GetResultValue()); });
  menu.Show(this);
}

// A negative result chooses nothing and changes nothing. Item 3 sets the shape to exactly 3, the
// pure shape without any mix.
void MSignalGeneratorEditor::OnShapeMenuItem(int32_t item) {
  if (item == kPresetsItem) {
    m_presetBar->OpenWindow();
  } else if (item == kRandomizeItem) {
    m_presetBar->LoadRandomPreset();
  } else if (item >= 0) {
    Edit([&] { GetGenerator().settings.shape = item; });
  }
}

// --- Description, help and state

void MSignalGeneratorEditor::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  const MString* type = element.FindAttribute("type");
  if (!type) return;
  // An unknown name comes back as -1 and throws before the lock is taken, so the former shape
  // stays. Without the attribute the shape is left alone too.
  const auto shape = static_cast<int32_t>(FindIdentifier(*type, static_cast<MSignalShape>(-1)));
  if (shape < 0) {
    throw MException("", Format(Translate("Invalid caption type identifier to parse ({0})."), *type),
                     MExceptionGeneral);
  }
  const MLockGuard guard(GetGenerator().lockRef);
  GetGenerator().settings.shape = shape;
  GetGenerator().UpdateWaveform();
}

void MSignalGeneratorEditor::FillHelp(MXMLItem& help) {
  MControl::FillHelp(help);
  AddBuiltInHelp(help, "Signal-generator editor", generator_help::kEditor);
}

bool MSignalGeneratorEditor::SaveState(MXMLItem& state) {
  MControl::SaveState(state);
  const MLockGuard guard(GetGenerator().lockRef);
  return GetGenerator().SaveSettings(state.GetOrAddSubItem("value"));
}

// Reads the same "value" item that SaveState fills; the two names must stay equal.
void MSignalGeneratorEditor::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  GetGenerator().LoadSettings(state.GetOrAddSubItem("value"));
}
