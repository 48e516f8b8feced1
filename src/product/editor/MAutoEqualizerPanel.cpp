/*
 * Turns clicks and dropped files into calls to the core, and the core's state back into enabled
 * and switched buttons. The click handlers change the core but no button; its statesChanged event
 * leads to Actualise, which sets all of them afresh. File work asks for a path, waits for a reader
 * or writer and hands what was read to the core; it runs inside Try, as equalizing does. The drawn
 * curve is edited in m_drawing, a copy that is written to the core and reread from it.
 */
#include "product/editor/MAutoEqualizerPanel.h"

#include <bit>

#include "core/containers/MStringList.h"
#include "core/text/Translate.h"
#include "dsp/bandfit/PirrovantCore.h"
#include "dsp/editor/analyzer/frequencyAxis.h"
#include "graphics/MBitmap.h"
#include "graphs/MGraphEditor.h"
#include "graphs/curves/AskForAudioFile.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "gui/system/MWindows.h"
#include "product/editor/MAutoEqSettingsWindow.h"
#include "product/editor/autoEqHelp.h"
#include "richtext/MSTMLContent.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/MProgressWindow.h"
#include "widgets/dialogs/messages.h"
#include "widgets/files/fileCommands.h"

using namespace AutoEqHelp;

namespace {

// Shared by all instances.
template <uint32_t argb>
const MBitmap* GetSwatch() {
  // One bitmap for each colour, made at the first call and kept until the program ends, so the
  // contents may hold bare pointers to it.
  static const MBitmap swatch = [] {
    constexpr auto color = std::bit_cast<MColor>(argb);
    MBitmap made(10, 10);
    made.Fill(color);
    made.RectangleOutline<MColorOp::Alphablend>({0, 0, 9, 9}, color.GetContrastColor());
    return made;
  }();
  return &swatch;
}

// Pictures get numbers from 0 in the order of the list: {target, source} registers the target's
// swatch as 0 and the source's as 1. The order therefore has to fit the markup.
MContentDataRef MakeContent(const char* markup, std::initializer_list<const MBitmap*> pictures) {
  auto text = std::make_unique<MSTMLContent>(Translate(markup));
  uint32_t number = 0;
  for (const MBitmap* picture : pictures) text->document.RegisterPicture(number++, picture);
  return MContentDataRef(std::move(text));
}

}  // namespace

// Analyses a file that is dropped on it.
class MAutoEqualizerPanel::MButtonAnalyse final : public MButton {
 public:
  MButtonAnalyse(MControl* parentControl, const MString& buttonName, MContentDataRef shown, MAutoEqualizerPanel& panel,
                 bool isSource)
      : MButton(parentControl, buttonName, std::move(shown)), m_panel(panel), m_isSource(isSource) {
    flags.acceptsDroppedFiles = root->flags.acceptsDroppedFiles = true;
  }

  // Takes the first file and ignores the rest. A disabled button refuses the drop, so a file can't
  // start an analysis that Actualise has ruled out at the moment.
  bool DropFiles(const MStringList& files) override {
    if (files.Count() == 0 || !IsEnabled()) return false;
    m_panel.AnalyseFile(files[0], m_isSource);
    return true;
  }

 private:
  MAutoEqualizerPanel& m_panel;
  const bool m_isSource;
};

MAutoEqualizerPanel::MAutoEqualizerPanel(MControl* parentControl, const MString& panelName, PirrovantCore& core,
                                         MGraphEditor& graph, MValueControlKind controlKind,
                                         std::function<void(bool)> showEqualizer)
    : MCollapsiblePanel(parentControl, panelName, Translate("Automatic equalizer")),
      m_core(core),
      m_showEqualizer(std::move(showEqualizer)),
      m_drawing(core.sourceEnvelope, core.analyser.lock) {
  SetHelpText(Translate(kPanel));
  MCaptionButton& settings = AddCaptionButton("settings", Translate("Settings"));
  settings.infoText = Translate(
      "<name>Settings button</name> opens the settings of the automatic equalization, such as the frequencies "
      "and the number of bands that it may use.");
  // The window is a temporary that lives until ShowModal returns.
  settings.clickEvent.Connect(
      this, [this, controlKind] { Try([&] { MAutoEqSettingsWindow(m_core, controlKind).ShowModal(this); }); });
  AddMainButtons();
  AddSourceButtons();
  AddDrawGraph(graph);
  // Connected only after the building, as Actualise dereferences the buttons; the call below then
  // shows the state that the core is already in.
  core.statesChanged.Connect(this, [this] { Actualise(); });
  Actualise();
}

// --- Building

void MAutoEqualizerPanel::AddMainButtons() {
  const MBitmap* source = GetSwatch<PirrovantCore::kSourceColor>();
  const MBitmap* target = GetSwatch<PirrovantCore::kTargetColor>();
  MLayout& row = AddLayout<MLayoutTop>();
  const auto setUp = [this](MButton& button, MStdFont stdFont, const char* help, MButton::Handler onClick) {
    button.SetFont(stdFont);
    button.SetHelpText(Translate(help));
    button.clickEvent.Connect(this, std::move(onClick));
    return &button;
  };
  m_analyseSource = setUp(row.Add<MButtonAnalyse>("analyse", MakeContent(kAnalyseSourceText, {source}), *this, true),
                          MStdFont::Large1, kAnalyseSource, [this] { m_core.ToggleSourceAnalysis(); });
  m_analyseTarget = setUp(row.Add<MButtonAnalyse>("analyse", MakeContent(kAnalyseTargetText, {target}), *this, false),
                          MStdFont::Large1, kAnalyseTarget, [this] { m_core.ToggleTargetAnalysis(); });
  m_equalize = setUp(row.Add<MButton>("equalize", MakeContent(kEqualizeText, {target, source})), MStdFont::Bold,
                     kEqualize, [this] { OnEqualize(false); });
  m_separate = setUp(row.Add<MButton>("equalize", MakeContent(kSeparateText, {target, source})), MStdFont::Bold,
                     kSeparate, [this] { OnEqualize(true); });
}

// The other ways to a source stand inside its button.
void MAutoEqualizerPanel::AddSourceButtons() {
  MLayout& grid = m_analyseSource->AddLayout<MLayoutRight>().Add<MPanel>("Other").AddLayout<MLayoutGrid>(2);
  const auto add = [&](const char* buttonName, const char* text, const char* help, void (MAutoEqualizerPanel::*on)()) {
    auto& button = grid.Add<MButton>(buttonName, Translate(text), [this, on] { (this->*on)(); });
    button.SetHelpText(Translate(help));
    return &button;
  };
  m_file = add("analyse", "File", kFile, &MAutoEqualizerPanel::OnAnalyseFile);
  m_load = add("LoadSourceAnalysis", "Load", kLoad, &MAutoEqualizerPanel::OnLoadSourceAnalysis);
  m_draw = add("DrawSourceAnalysis", "Draw", kDraw, &MAutoEqualizerPanel::OnDraw);
  m_save = add("SaveSourceAnalysis", "Save", kSave, &MAutoEqualizerPanel::OnSaveSourceAnalysis);
  m_analyseSource->flags.enableSaveState = m_analyseTarget->flags.enableSaveState = false;
}

void MAutoEqualizerPanel::AddDrawGraph(MGraphEditor& graph) {
  m_drawGraph.SetEnvelope(&m_drawing.envelope);
  m_drawGraph.foreground = true;
  m_drawGraph.fillRange = MEnvelopeGraph::kEverywhere;
  // x is the base-10 logarithm of the frequency: a point at x = 3 is labelled as 1000 Hz, and one
  // at x = 2 as 100 Hz.
  m_drawGraph.pointTextCallback = [](const MEnvelope::Point& point) {
    return FormatFrequencyLog10(point.x) + "\n" + FormatLevel(point.y);
  };
  m_drawGraph.onChange.Connect(this, [this] { m_drawing.Write(); });
  graph.InsertGraph(0, m_drawGraph);
}

// --- Showing

void MAutoEqualizerPanel::Actualise() {
  bool isAnalysing, isAnalysingSource, isDrawing, hasTarget, hasSource;
  int32_t lowestLevel;
  {
    // The states are read under one lock so that they fit together, and the lock is released
    // before a control is touched.
    const MLockGuard guard(m_core.analyser.lock);
    isAnalysing = m_core.IsAnalysing();
    isAnalysingSource = m_core.IsAnalysingSource();
    isDrawing = m_core.IsDrawing();
    hasTarget = m_core.GetTarget().isDefined;
    hasSource = m_core.GetSource().isDefined;
    lowestLevel = m_core.analyser.settings.GetLimited().resolutiondB;
  }
  const bool isIdle = !isAnalysing && !isDrawing;

  // Example: while the user draws and nothing is analysed, the source and Draw buttons are
  // enabled, Draw is switched on, and target, equalize, separate, file, load and save are
  // disabled. During a source analysis without drawing, only the source button is enabled, and
  // switched on, so that a click can end it.
  m_analyseTarget->SetEnabled(!isAnalysingSource && !isDrawing);
  m_analyseTarget->SetSwitched(isAnalysing && !isAnalysingSource);
  m_analyseSource->SetEnabled(!isAnalysing || isAnalysingSource || isDrawing);
  m_analyseSource->SetSwitched(isAnalysingSource);
  for (MButton* button : {m_equalize, m_separate}) button->SetEnabled(isIdle && hasTarget && hasSource);
  for (MButton* button : {m_file, m_load}) button->SetEnabled(isIdle);
  m_save->SetEnabled(isIdle && hasSource);
  m_draw->SetEnabled(!isAnalysing);
  m_draw->SetSwitched(isDrawing);

  // baseValue is read after SetFloor and Reread, so it is the lower end that they leave in the
  // envelope; the mapping is updated last, when the curve and its base are settled.
  m_drawing.SetFloor(lowestLevel);
  m_drawing.Reread(m_drawGraph);
  m_drawGraph.shown = isDrawing;
  m_drawGraph.baseValue = m_drawing.envelope.minY;
  if (MGraphEditor* graph = m_drawGraph.GetEditor()) m_drawGraph.UpdateMapping(*graph);
  m_showEqualizer(isIdle);
}

// --- The buttons

void MAutoEqualizerPanel::Try(const std::function<void()>& action) {
  // The guard is made before the action, because the panel can go while a dialog in it is open.
  // The error is then dropped, for there is no owner left to show it on. Exceptions other than
  // MException pass through.
  const MLifeGuard alive(*this);
  try {
    action();
  } catch (const MException& error) {
    if (alive) ShowErrorMessage(error, this);
  }
}

void MAutoEqualizerPanel::OnEqualize(bool isSeparating) {
  Try([&] {
    // The inner lambda ends the wait cursor before the message appears. An empty notice means
    // there is nothing to tell.
    const MString notice = [&] {
      const MGlobalCursorGuard busy(MStdCursor::Wait);
      return isSeparating ? m_core.Separate() : m_core.Equalize();
    }();
    if (!notice.IsEmpty()) ShowInformationMessage(notice, this);
  });
}

void MAutoEqualizerPanel::OnDraw() { m_core.SetDrawing(!m_core.IsDrawing()); }

void MAutoEqualizerPanel::OnAnalyseFile() {
  if (const auto path = AskForAudioFile(*this, Translate("Analyse audio file"))) AnalyseFile(*path, true);
}

void MAutoEqualizerPanel::AnalyseFile(const MString& path, bool isSource) {
  Try([&] {
    // The reader shares the sound and has its own copies of the path and the sample rate, so it
    // needs neither this frame nor the panel while it runs.
    const auto sound = std::make_shared<MSampleData>();
    const auto read = [=, sampleRate = m_core.GetSampleRate()](MProgress& progress) {
      PirrovantCore::ReadFile(path, sampleRate, *sound, progress);
    };
    if (!WaitForAudioFile(*this, read)) return;
    const MGlobalCursorGuard busy(MStdCursor::Wait);
    PirrovantCore& core = m_core;
    MProgressWindow progress(this, Translate("Analysing..."));
    progress.Show();
    core.AnalyseSound(*sound, isSource, progress);
  });
}

std::optional<MString> MAutoEqualizerPanel::AskForAnalysisFile(bool isSaving) {
  constexpr char kName[] = "SourceAnalysis";
  const MString folder = PirrovantCore::GetFolder();
  const auto folders = VisitDialogFolders(*this, kName, {}, folder);
  if (!folders) return {};
  const MLifeGuard alive(*this);
  MFileDialog dialog(kName, isSaving ? MFileDialog::SaveFile : MFileDialog::OpenFile,
                     Translate(isSaving ? "Save source analysis" : "Load source analysis"),
                     {MakeFileFilter(Translate(PirrovantCore::kFileType), {PirrovantCore::kFileExtension})},
                     {.selector = {.folders = folders}});
  dialog.SetPath(folder, MFileDialog::UnlessRemembered);
  // Cancelling and losing the panel both give an empty result, so a caller that gets none must
  // return without touching a member.
  if (dialog.ShowModal(this) != MModalValue::Ok || !alive) return {};
  return dialog.GetSelectedPath();
}

void MAutoEqualizerPanel::OnLoadSourceAnalysis() {
  const auto path = AskForAnalysisFile(false);
  if (!path) return;
  Try([&] {
    // The spectrum is filled by the reader and goes to the core only after a successful wait, so a
    // failed or abandoned read leaves the present source as it was.
    const auto spectrum = std::make_shared<MSpectrum>();
    const auto read = [=] { *spectrum = PirrovantCore::ReadSourceAnalysis(*path); };
    if (WaitForFile(*this, read)) m_core.SetSource(*spectrum);
  });
}

void MAutoEqualizerPanel::OnSaveSourceAnalysis() {
  const auto path = AskForAnalysisFile(true);
  if (!path) return;
  Try([&] {
    // The source is turned into XML here, before the waiting starts, so the writer needs only the
    // finished item and not the core. The result of the wait is dropped because nothing follows
    // it.
    const auto stored = std::make_shared<MXMLItem>(m_core.StoreSource());
    static_cast<void>(WaitForFile(*this, [=] { stored->SaveToCompressedFile(*path, "utf-8"); }));
  });
}
