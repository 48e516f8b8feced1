/*
 * Edits an analyser's settings in a window, with presets for the whole and for the prefiltering
 * curve. Each bound control carries a reach, which says how much of the analyser has to follow:
 * the setter stores it in m_reach, and the callback of m_bindings passes it to Apply and then
 * calls Actualise. Colours and the prefiltering envelope are no single values, so they have their
 * own handlers, which write under the lock and call Apply after releasing it. Actualise brings the
 * controls back in line with the settings, whoever changed them.
 */
#include "dsp/editor/analyzer/MAdvancedSettings.h"

#include <bit>

#include "core/text/Translate.h"
#include "dsp/editor/analyzer/MColorMapEditor.h"
#include "dsp/editor/analyzer/analyzerHelp.h"
#include "dsp/editor/analyzer/comparison.h"
#include "dsp/editor/analyzer/frequencyAxis.h"
#include "graphs/MGraphEditor.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "io/xml/MXMLExchange.h"
#include "presets/editor/MPresetBar.h"
#include "values/MValue2Pow.h"
#include "values/MValueEnum.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/colors/MColorButton.h"
#include "widgets/tabs/MSelector.h"
#include "widgets/tabs/MTabSet.h"

using namespace AnalyzerHelp;

namespace {

constexpr int32_t kRefreshMs = 100;
// Indexed by the same kind as the curves in the settings, so the order has to match theirs. A
// missing name would compile and leave a null pointer. AddProcessorRow translates them.
constexpr const char* kCurveNames[kSpectrumKinds] = {"Average", "Average (infinite)", "Maximum", "Maximum (infinite)"};

// The bounds are fractions, not percent: a most of 0.2 ends the range at 20%.
MValueHolder Percents(double usual, double most = 1) { return std::make_unique<MValuePercents>(usual, 0, most); }
MValueHolder Gain(double usual, double least, double most) { return std::make_unique<MValueGain>(usual, least, most); }

// The setting holds the exponent while the control shows the power. For the FFT size the usual 12
// reads as 4096 and the range 10 to 18 as 1024 to 262144; an overlap of 2 reads as 4x.
MValueHolder PowerOfTwo(int32_t usual, int32_t least, int32_t most, const char* format) {
  auto value = std::make_unique<MValue2Pow>(usual, least, most);
  value->format = format;
  return value;
}

// This is the floor of the level axis, whose top is 0. As the range ends at -30, the control
// cannot make that axis empty.
MValueHolder Resolution() {
  auto value = std::make_unique<MValueNumber<int32_t>>(-60, -180, -30);
  value->inc = 1;
  value->maxinc = 10;
  value->format = "{+0.2} dB";
  return value;
}

// Each panel gets a layout of its own on the page, so that the panels follow one another and do
// not share a grid.
MControl& AddPanel(MControl& page, const char* name, const char* caption) {
  MControl& panel = page.AddLayout<MLayoutTop>().Add<MPanel>(name, MPanel::Framed);
  panel.SetCaption(Translate(caption));
  return panel;
}

}  // namespace

MAdvancedSettings::MAdvancedSettings(MSpectralAnalyzerAdvanced& analyser, MValueControlKind controlKind, bool full)
    : MWindow(nullptr, "AnalyzerSettings", Translate("Analyzer settings")),
      m_analyser(analyser),
      m_settings(analyser.settings),
      m_controlKind(controlKind),
      m_bindings(analyser.lock,
                 [this] {
                   // The setter installed by Bind has just stored the reach of this edit, so a
                   // change to the picture alone does not go through ApplySettings.
                   Apply(m_reach);
                   // One edit can change what other controls show: switching a curve on has to
                   // bring up its options.
                   Actualise();
                 }),
      m_prefiltering(m_settings.prefiltering, analyser.lock),
      m_frequencies(kSpectrumWorld.min, kSpectrumWorld.max) {
  {
    const MLockGuard guard(analyser.lock);
    m_settings.Clamp();  // to what the controls can show
  }
  SaveOnlyPlacement();
  minClientSizeX = 300;
  MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);
  m_presetBar.CreatePresetBar(true, false);
  AddSwitches(full);
  AddMainValues(full);

  auto& tabs = AddLayout<MLayoutTop>().Add<MTabSet>("Header", MTabSet::FitAllButtons);
  tabs.SetHelpText(Translate(kTabs));
  auto& pages = AddLayout<MLayoutSwitch>();
  MControl& settingsPage = pages.Add<MContainer>("Settings");
  AddBasicPanel(settingsPage);
  AddAppearancePanel(settingsPage);
  AddSonogramPanel(settingsPage);
  MControl& prefilteringPage = pages.Add<MPanel>("Prefilter", MPanel::Framed);
  FillPrefilteringPage(prefilteringPage);
  tabs.AddTab({Translate("Settings"), MContentDataRef::kCentered}, &settingsPage);
  tabs.AddTab({Translate("Prefiltering"), MContentDataRef::kCentered}, &prefilteringPage);

  // Needs the finished pages: it dereferences m_colors, which AddSonogramPanel sets, and walks the
  // rows that AddAppearancePanel collects.
  Actualise();
  SetTimer(kRefreshMs);
}

// Members are destroyed before the base class, which would otherwise still hold the children. The
// prefiltering editor, for one, uses the graph and the axis renderers that are members here.
MAdvancedSettings::~MAdvancedSettings() {
  DeleteChildren();  // they refer to members
}

// --- Controls and settings

template <class T>
void MAdvancedSettings::Bind(MBindings::Copy copy, T& setting, Reach reach, const char* help) {
  // Has to come before the copy is moved into the binding below. A null help leaves the control's
  // text as it is.
  if (help) copy.control.SetHelpText(Translate(help));
  // The getter and the setter keep a reference to the setting, so it has to outlive the binding.
  // The callers pass fields of the analyser's settings.
  m_bindings.BindCopy(
      std::move(copy), [&setting] { return setting; },
      [this, &setting, reach](T edited) {
        setting = edited;
        // A single slot is enough because the callback for this edit reads it before another
        // control can be edited: both happen in the window's thread.
        m_reach = reach;
      });
}

// The control's name is made from the untranslated label without its spaces, so "Time resolution"
// becomes "Timeresolution" in every language. Changing a label therefore also changes the name by
// which the control is known.
template <class T>
void MAdvancedSettings::AddValue(MControl& panel, MValueControlKind kind, const char* label, MValueHolder value,
                                 T& setting, Reach reach, const char* help) {
  MString controlName = label;
  controlName.ReplaceChar(u' ', "");
  Bind(AddValueControl(panel, kind, Translate(label), controlName, std::move(value)), setting, reach, help);
}

// Without the lock, which the host waits for when it saves.
void MAdvancedSettings::Apply(Reach reach) {
  // Feeding matches neither test: for freezing, or measuring while hidden, the written setting is
  // enough. Picture takes the lighter way through the display settings, and Measuring has the
  // analyser apply its settings as a whole.
  if (reach == Picture) m_analyser.ApplyDisplaySettings();
  if (reach == Measuring) m_analyser.ApplySettings();
}

// --- Above the tabs

void MAdvancedSettings::AddSwitches(bool full) {
  MLayout& row = AddLayout<MLayoutTop>();
  const auto add = [&](const char* buttonName, const char* text, MStdIcon icon) -> MButton& {
    auto& button = row.Add<MButton>(buttonName, MContentDataRef(Translate(text), icon));
    button.minClientSizeY = 32;
    return button;
  };
  if (full) Bind(add("enabled", "Enable", MStdIcon::Enable), m_settings.enabled, Measuring, kEnable);
  Bind(add("freeze", "Freeze", MStdIcon::Pause), m_settings.freeze, Feeding, kFreeze);
  Bind(add("normalize", "Normalize", MStdIcon::Process), m_settings.normalize, Picture, kNormalize);
}

void MAdvancedSettings::AddMainValues(bool full) {
  const MValueControlKind kind = m_controlKind;
  // A labelled value takes two cells, so six columns put the three values of the full window in
  // one row. Trackers need the width, and a lone opacity needs no more than two.
  AddLayout<MLayoutGrid>(kind != MValueControlKind::Tracker && full ? 6 : 2);
  AddValue(*this, kind, "Opacity", Percents(0.5), m_settings.alpha, Picture, kOpacity);
  if (full) {
    AddValue(*this, kind, "Averaging", std::make_unique<MValueTimeMS>(0.1, 0, 1), m_settings.averageLength, Measuring,
             kAveraging);
    AddValue(*this, kind, "Smoothness", Percents(0.01, 0.2), m_settings.smoothness, Picture, kSmoothness);
  }

  AddLayout<MLayoutGrid>(2);
  auto& view = Add<MSelector>("ViewType");
  for (const char* text : {"Normal", "1/3 oct", "1 oct"}) view.AddItem({Translate(text), MContentDataRef::kCentered});
  AddLabeledControl(Translate("View type"), view);
  Bind(view, m_settings.viewType, Picture, kViewType);
}

// --- The page "Settings"

void MAdvancedSettings::AddBasicPanel(MControl& page) {
  MControl& panel = AddPanel(page, "Basic", "Basic settings");
  MSpectralAnalyzerSettings& s = m_settings;

  MLayout& boxes = panel.AddLayout<MLayoutTop>();
  Bind(boxes.Add<MCheckBox>("SuperResolution", Translate("Super-resolution mode")), s.superResolution, Measuring,
       kSuperResolution);
  Bind(boxes.Add<MCheckBox>("MaximizedSmoothing", Translate("Analytical smoothing")), s.maximizedSmoothing, Picture,
       kAnalyticalSmoothing);
  Bind(boxes.Add<MCheckBox>("EnableWhenHidden", Translate("Enable when hidden")), s.enableWhenHidden, Feeding,
       kEnableWhenHidden);

  const MValueControlKind kind = m_controlKind;
  // Eight values take sixteen cells: two rows with eight columns, four rows with four.
  panel.AddLayout<MLayoutGrid>(kind == MValueControlKind::Knob ? 8 : 4);  // four rows of knobs outgrow a small screen
  AddValue(panel, kind, "Slope", Gain(3, -9, 9), s.slope, Picture, kSlope);
  AddValue(panel, kind, "Deharmonize", Percents(0), s.deharmonize, Picture, kDeharmonize);
  AddValue(panel, kind, "Decay", Percents(0), s.decay, Picture, kDecay);
  AddValue(panel, kind, "Gain", Gain(0, -48, 48), s.gain, Picture, kGain);
  AddValue(panel, kind, "Resolution", Resolution(), s.resolutiondB, Picture, kResolution);
  AddValue(panel, kind, "Time resolution", Percents(0), s.timeResolution, Measuring, kTimeResolution);
  AddValue(panel, kind, "Peak detection", Percents(0), s.peakDetection, Measuring, kPeakDetection);
  AddValue(panel, kind, "Peak threshold", Gain(-40, -100, 0), s.peakDetectionThreshold, Measuring, kPeakThreshold);

  panel.AddLayout<MLayoutGrid>(4);
  // The type of the setting is left open because two of the switchers edit enumerations and the
  // other two exponents. Their settings shape the measurement itself, so the reach is fixed to
  // Measuring.
  const auto addSwitcher = [&](const char* label, const char* switcherName, MValueHolder value, auto& setting,
                               const char* help) {
    auto& switcher = panel.Add<MSwitcher>(switcherName, std::move(value));
    panel.AddLabeledControl(Translate(label), switcher);
    Bind(switcher, setting, Measuring, help);
  };
  addSwitcher("Channel mode", "ChannelMode",
              std::make_unique<MValueEnum<MSpectralAnalyzerChannelMode>>(MSpectralAnalyzerChannelMode::Mix),
              s.channelMode, kChannelMode);
  addSwitcher("Overlap", "Overlap", PowerOfTwo(2, 0, 12, "{0}x"), s.overlapPow, kOverlap);
  addSwitcher("FFT size", "FFTSize", PowerOfTwo(12, 10, 18, "{0}"), s.fftSizePow, kFFTSize);
  addSwitcher("Window type", "WindowType", std::make_unique<MValueEnum<MSignalWindowType>>(MSignalWindowType::Hann),
              s.windowType, kWindowType);
}

void MAdvancedSettings::AddAppearancePanel(MControl& page) {
  MControl& panel = AddPanel(page, "Appearance", "Appearance");
  MLayout& columns = panel.AddLayout<MLayoutTop>();
  for (int32_t kind = 0; kind < kSpectrumKinds; ++kind) {
    // The copy button goes into the options that the row returns, so it disappears with them when
    // the curve is switched off. Its handler captures the kind by value, since the loop has moved
    // on by the time of a click.
    MControl& options = AddProcessorRow(columns, kCurveNames[kind], m_settings.curves[kind]);
    options.AddLayout<MLayoutTop>()
        .Add<MButton>("comparecopy", MStdIcon::ClipboardCopy,
                      [this, kind] { CopySpectrumToClipboard(m_analyser, kind); })
        .SetHelpText(Translate(kCompareCopy));
  }
  AddProcessorRow(columns, "Comparison", m_settings.comparison)
      .AddLayout<MLayoutTop>()
      .Add<MButton>("comparepaste", MStdIcon::ClipboardPaste, [this] { PasteComparisonFromClipboard(m_analyser); })
      .SetHelpText(Translate(kComparePaste));
}

MControl& MAdvancedSettings::AddProcessorRow(MLayout& columns, const char* rowName, MSpectrumCurveSettings& curve) {
  const bool isFirst = m_rows.empty();  // the others are alike, and need no place in the panel's help
  // Numbered by the rows built so far: Curve0, Curve1 and so on. The row is added to m_rows at the
  // end of this method, so the number and isFirst both speak of the rows before this one.
  MControl& cell = columns.Add<MContainer>(MString("Curve") + MString::FromInt64(std::ssize(m_rows)));
  auto& enable = cell.AddLayout<MLayoutTop>().Add<MButton>(
      "Enable", MContentDataRef(Translate(rowName), MStdIcon::Enable).WithTextFlags(MContentDataRef::kOneLine));
  enable.minClientSizeY = 24;
  Bind(enable, curve.enabled, Measuring, kCurveEnable);

  MControl& options = cell.AddLayout<MLayoutTop>().Add<MContainer>("Options");
  MLayout& column = options.AddLayout<MLayoutGrid>(1);
  const auto addBox = [&](const char* boxName, const char* text, bool& setting, const char* help) {
    auto& box = column.Add<MCheckBox>(boxName, Translate(text));
    box.flags.listedInParentHelp = isFirst;
    Bind(box, setting, Picture, help);
  };
  addBox("ShowPeaks", "Show peaks", curve.peaks, kShowPeaks);
  addBox("ShowColorValues", "Show sonogram", curve.showColorValues, kShowSonogram);
  addBox("ShowColorValuesFill", "Full sonogram", curve.showColorValuesFill, kFullSonogram);
  addBox("FillInterior", "Fill interior", curve.fill, kFillInterior);
  addBox("OverrideColor", "Override color", curve.overrideColor, kOverrideColor);
  auto& color = column.Add<MColorSelectButton>("Color");
  // The binding hands values over as double, which holds each 32-bit integer exactly, up to
  // 4294967295. The bits of the colour thus survive the way through the number and back, alpha
  // included.
  Bind({color, [&color] { return std::bit_cast<uint32_t>(color.GetShownColor()); },
        [&color](double argb) { color.SetColor(std::bit_cast<MColor>(static_cast<uint32_t>(argb))); }},
       curve.color, Picture, kCurveColor);
  enable.flags.listedInParentHelp = color.flags.listedInParentHelp = isFirst;
  // UpdateCurvePanels reads this pair to show the options just while the button is switched on.
  m_rows.push_back({&enable, &options});
  return options;
}

void MAdvancedSettings::AddSonogramPanel(MControl& page) {
  MControl& panel = AddPanel(page, "Sonogram", "Sonogram settings");
  m_colors = &panel.AddLayout<MLayoutTop>().Add<MColorMapEditor>("Colors");
  m_colors->SetHelpText(Translate(kColors));
  m_colors->AddPresetButtons(panel);
  // The colour map is a whole object, so it does not go through m_bindings. The inner block ends
  // before Apply, which has to run without the lock.
  m_colors->changeEvent.Connect(this, [this] {
    {
      const MLockGuard guard(m_analyser.lock);
      m_settings.colors = m_colors->GetColors();
    }
    Apply(Picture);
  });
  panel.AddLayout<MLayoutGrid>(2);
  AddValue(panel, MValueControlKind::Tracker, "Opacity", Percents(1), m_settings.sonogramAlpha, Picture,
           kSonogramOpacity);
}

// --- The page "Prefiltering"

void MAdvancedSettings::FillPrefilteringPage(MControl& page) {
  page.SetCaption(Translate("Prefiltering"));
  AddPresetBar(page, m_prefilteringPresets, {.opensMenu = true});
  page.AddLayout<MLayoutGrid>(2);
  AddValue(page, MValueControlKind::Tracker, "Depth", Percents(1), m_settings.depth, Measuring, kDepth);

  // The graph edits the window's copy, so dragging a point needs no lock. Each change is then
  // carried to the analyser's settings by WritePrefiltering.
  m_prefilteringGraph.SetEnvelope(&m_prefiltering.envelope);
  m_prefilteringGraph.fillRange = MEnvelopeGraph::kEverywhere;
  m_prefilteringGraph.onChange.Connect(this, [this] { WritePrefiltering(); });
  auto& editor = page.AddClient<MGraphEditor>("Prefiltering");
  editor.SetHelpText(Translate(kPrefilteringGraph));
  editor.SetMinClientSize(500, 300);
  editor.AddGraph(m_prefilteringGraph, MGraphEditor::TakeRanges);
  editor.bottomAxis.renderer = &m_frequencies;
  editor.bottomAxis.text = FormatFrequencyLog10;
  editor.leftAxis.renderer = &m_gains;
  editor.leftAxis.text = FormatLevel;
}

void MAdvancedSettings::WritePrefiltering() {
  {
    const MLockGuard guard(m_analyser.lock);
    m_prefiltering.Write();
  }
  // Stands outside the block for the sake of Apply's rule about the lock. The curve changes what
  // is measured, so the display settings alone would not do.
  Apply(Measuring);
}

// --- Presets

void MAdvancedSettings::StorePreset(MXMLItem& preset) {
  // The flag in the exchange is the direction: true writes the settings to the item, false in
  // LoadPreset reads them from it. The lock keeps other threads from changing them halfway.
  const MLockGuard guard(m_analyser.lock);
  m_settings.Store({true, &preset});
}

bool MAdvancedSettings::LoadPreset(MXMLItem& preset) {
  {
    const MLockGuard guard(m_analyser.lock);
    m_settings.Store({false, &preset});
  }
  // A preset can touch any setting, so the widest reach is taken. Actualise follows, because the
  // controls, the colours and the copy of the envelope still show the old state.
  Apply(Measuring);
  Actualise();
  PostChangeEvent();
  return true;
}

void MAdvancedSettings::PrefilteringPresetBase::StorePreset(MXMLItem& preset) {
  // Works on the window's copy, which belongs to this thread, and so takes no lock.
  window.m_prefiltering.envelope.Store({true, &preset});
}

bool MAdvancedSettings::PrefilteringPresetBase::LoadPreset(MXMLItem& preset) {
  window.m_prefiltering.envelope.Store({false, &preset});
  // Carries the loaded curve to the analyser, where it would otherwise be missing: the next Reread
  // would see no foreign change and leave the two different. The graph then gets the envelope
  // again, since it was changed behind its back.
  window.WritePrefiltering();
  window.m_prefilteringGraph.SetEnvelope(&window.m_prefiltering.envelope);
  window.Invalidate();
  return true;
}

// --- Showing

void MAdvancedSettings::Actualise() {
  m_bindings.Refresh();
  // The lambda returns a copy and releases the lock before SetColors starts, so the control is not
  // updated while other threads wait.
  m_colors->SetColors([this] {
    const MLockGuard guard(m_analyser.lock);
    return m_settings.colors;
  }());
  // Does nothing if the curve is still the agreed one, so an edit of another control does not
  // disturb the graph.
  m_prefiltering.Reread(m_prefilteringGraph);
  // Goes by the state of the enable buttons, which the refresh of the bindings above has just
  // brought up to date.
  UpdateCurvePanels();
}

void MAdvancedSettings::UpdateCurvePanels() {
  for (const auto& [enable, options] : m_rows) {
    // Rows already in the right state are skipped, so that the window's minimal size is worked out
    // again only when options appear or vanish.
    if (options->flags.visible == enable->IsSwitched()) continue;
    options->SetVisible(enable->IsSwitched());
    UpdateMinimalSize();
  }
}
