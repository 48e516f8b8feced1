/*
 * Builds two pages, one with the numeric settings and one for the drawn attack and release, and
 * shows the resulting curve through a single graph object that is handed to the editor of the
 * current page. Edits from a value control, from drawing or from the pencil first recompute the
 * ADSR's envelope and then meet in OnValueChange. That calls Actualise, which refreshes the
 * controls, lets ShowEnvelope choose the curve and switches pages if needed, before the change
 * event goes out.
 */
#include "graphs/curves/MADSREditor.h"

#include "core/text/Translate.h"
#include "graphs/MGraphEditor.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "values/MValueScalePower.h"
#include "values/UnitValues.h"
#include "widgets/tabs/MSelector.h"

struct MADSREditor::Setting {
  enum Kind { Time, Level, Shape, Amount };

  const char* name;
  const char* longLabel;
  // A pointer to the member, so that one entry serves both to read the default from a fresh
  // MADSRSettings and to reach the live value in the ADSR.
  MShared<double> MADSRSettings::*field;
  Kind kind;
  const char* help;
  bool isBold = false;
  bool fillsRow = false;  // where there are two controls a row
};

namespace {

constexpr int32_t kGraphWidth = 250;
constexpr int32_t kSidePanelWidth = 150;
constexpr double kLongestTime = 10;

// Compared with the selector's index, so the order must stay that in which AddCustomPage adds the
// items.
enum Part : int32_t { kPreview, kAttack, kRelease };

constexpr char kAttackHelp[] = "<name>Attack</name> defines how long the envelope takes to reach its maximum.";
constexpr char kReleaseHelp[] =
    "<name>Release</name> defines how long the envelope takes to return to silence once it is released.";
constexpr char kGraphHelp[] = "<name>Envelope graph</name> shows the resulting envelope.";
constexpr char kCustomShapeHelp[] =
    "<name><img icon=pencil> button</name> enables custom shape mode, which lets you draw your own attack and release "
    "stages using the envelope system. Both parts are then automatically connected to form the resulting envelope.";
constexpr char kSelectorHelp[] =
    "<name>Selector</name> lets you select current part of the custom envelope. <value>Preview</value> displays the "
    "resulting envelope. <value>Attack</value> lets you edit attack part of the envelope and <value>Release</value> "
    "lets you edit the release part.";

}  // namespace

// The initialisers run in the order of the declarations in the class: m_ownADSR has to come before
// m_adsr, which may refer to it, and m_adsr before m_bindings, which takes its lock.
MADSREditor::MADSREditor(MControl* parent, const MString& name, MADSR* adsr, const MADSREditorOptions& options)
    : MPanel(parent, name, Framed),
      m_ownADSR(adsr ? nullptr : std::make_unique<MADSR>()),
      m_adsr(adsr ? *adsr : *m_ownADSR),
      m_bindings(m_adsr.lock, [this] { OnValueChange(); }),
      m_captionHost(options.captionHost ? *options.captionHost : *this) {
  flags.enableSaveState = false;
  m_adsr.UpdateEnvelope();

  m_customShapeButton = &m_captionHost.AddCaptionButton("CustomShape", MStdIcon::Pencil, MCaptionButton::Switch);
  m_customShapeButton->infoText = Translate(kCustomShapeHelp);
  m_customShapeButton->clickEvent.Connect(this, [this] { OnCustomShapeChange(); });

  m_graph.onChange.Connect(this, [this] { OnDrawn(); });

  m_pages = &AddLayout<MLayoutSwitch>();
  AddNormalPage(options);
  AddCustomPage(options);
  // Comes last because it needs both pages, the pencil and the selector. As m_shownPage is still
  // null, this first call puts the graph into a page.
  Actualise();
}

void MADSREditor::AddNormalPage(const MADSREditorOptions& options) {
  using S = MADSRSettings;
  // The order is that of the grid. With short labels a row holds two controls in four cells: Delay
  // skips the other two, so that Attack starts the next row and has its shape beside it.
  static constexpr Setting kSettings[] = {
      {"Delay", "Delay", &S::delay, Setting::Time,
       "<name>Delay</name> defines the time between the beginning and the attack stage.", false, true},
      {"Attack", "Attack", &S::attack, Setting::Time, kAttackHelp, true},
      {"AttackShape", "Attack shape", &S::attackShape, Setting::Shape,
       "<name>Attack shape</name> bends the attack stage."},
      {"Hold", "Hold", &S::hold, Setting::Time, "<name>Hold</name> defines how long the envelope stays at its maximum.",
       false, true},
      {"Decay", "Decay", &S::decay, Setting::Time,
       "<name>Decay</name> defines how long the envelope takes from its maximum to the sustain level.", true},
      {"DecayShape", "Decay shape", &S::decayShape, Setting::Shape, "<name>Decay shape</name> bends the decay stage."},
      {"Sustain", "Sustain", &S::sustain, Setting::Level,
       "<name>Sustain</name> defines the level at which the envelope stays until it is released.", true, true},
      {"Release", "Release", &S::release, Setting::Time, kReleaseHelp, true},
      {"ReleaseShape", "Release shape", &S::releaseShape, Setting::Shape,
       "<name>Release shape</name> bends the release stage."},
      {"Smoothing", "Smoothing", &S::smoothing, Setting::Amount,
       "<name>Smoothing</name> rounds the corners of the envelope."},
  };
  auto& page = m_pages->Add<MContainer>("EditorNormal");
  MGraphEditor& editor = AddGraphEditor(page);
  m_normal = {&page, &editor};
  if (options.sideGraph) {
    page.AddLayout<MLayoutRight>().AddControl(editor);
  } else {
    page.SetClientControl(&editor);
  }

  auto& grid = page.AddLayout<MLayoutGrid>(options.longLabels ? 2 : 4);
  for (const Setting& setting : kSettings) {
    const MControlValue& control = AddSetting(page, setting, options);
    if (setting.isBold) control.linkedLabel->SetFont(MStdFont::Bold);
    if (setting.fillsRow && !options.longLabels) grid.SkipCells(2);
  }
}

void MADSREditor::AddCustomPage(const MADSREditorOptions& options) {
  auto& page = m_pages->Add<MContainer>("EditorCustom");
  MControl* panel = &page;
  if (options.sideGraph) {
    panel = &page.AddLayout<MLayoutLeft>().Add<MPanel>("editorcustomcontainer");
    panel->minClientSizeX = kSidePanelWidth;
  }
  panel->AddLayout<MLayoutGrid>(options.sideGraph ? 2 : 4);
  // Bound to the same fields as on the normal page, so both pages show the same times.
  AddSetting(*panel, {"Attack", "Attack", &MADSRSettings::attack, Setting::Time, kAttackHelp}, options);
  AddSetting(*panel, {"Release", "Release", &MADSRSettings::release, Setting::Time, kReleaseHelp}, options);

  m_partSelector = &panel->AddLayout<MLayoutTop>().Add<MSelector>("Selector");
  m_partSelector->SetHelpText(Translate(kSelectorHelp));
  m_partSelector->vertical = options.sideGraph;
  for (const char* part : {"Preview", "Attack", "Release"}) m_partSelector->AddItem(Translate(part));
  // The pencil's handler serves here too, since it reads the state of the button and ShowEnvelope
  // reads the selection.
  m_partSelector->changeEvent.Connect(this, [this] { OnCustomShapeChange(); });

  m_custom = {&page, &AddGraphEditor(page)};
  page.SetClientControl(m_custom.editor);
}

MGraphEditor& MADSREditor::AddGraphEditor(MControl& container) {
  auto& editor = container.Add<MGraphEditor>("envelope");
  editor.minClientSizeX = kGraphWidth;
  editor.SetHelpText(Translate(kGraphHelp));
  editor.options = {.zoomX = false, .zoomY = false, .labelsBelow = false, .labelsLeft = false, .axisLines = false};
  editor.SetControlType(MControlType::NoBackground);
  return editor;
}

MControlValue& MADSREditor::AddSetting(MControl& panel, const Setting& setting, const MADSREditorOptions& options) {
  const double initial = MADSRSettings{}.*setting.field;
  std::unique_ptr<MValueNumber<double>> number;
  switch (setting.kind) {
    case Setting::Time: number = std::make_unique<MValueTimeMS>(initial, 0, kLongestTime); break;
    case Setting::Level: number = std::make_unique<MValueVolume>(initial, 0, 1); break;
    case Setting::Shape: number = std::make_unique<MValuePercents>(initial, -1, 1); break;
    case Setting::Amount: number = std::make_unique<MValuePercents>(initial, 0, 1); break;
  }
  // Taken before the ownership moves on. Moving the pointer leaves the number where it is, so the
  // binding below can still use it, and it does so past the power scale that wraps times.
  MValueNumber<double>& copy = *number;
  std::unique_ptr<MValue> value = std::move(number);
  if (setting.kind == Setting::Time) value = std::make_unique<MValueScalePower<4>>(std::move(value));

  const auto kind = options.kind == MValueControlKind::Knob ? MValueControlKind::Button : options.kind;
  // The short label relies on the shape standing next to its stage. The control's name stays
  // distinct, as it comes from the setting.
  const char* label = setting.kind == Setting::Shape && !options.longLabels ? "Shape" : setting.longLabel;
  MControlValue& control = AddValueControl(panel, kind, Translate(label), setting.name, std::move(value));
  control.SetHelpText(Translate(setting.help));
  // The lambdas take `field` by value because the setting may be a temporary, as in AddCustomPage,
  // and is gone by the time they run.
  m_bindings.BindCopy(
      {control, [&copy] { return copy.Get(); }, [&copy](double shown) { copy.Set(shown); }},
      [this, field = setting.field] { return m_adsr.settings.*field; },
      [this, field = setting.field](double edited) {
        m_adsr.settings.*field = edited;
        m_adsr.UpdateEnvelope();
      });
  return control;
}

void MADSREditor::OnValueChange() {
  Actualise();
  RaiseChangeEvent();
}

void MADSREditor::OnDrawn() {
  m_adsr.UpdateEnvelope();
  OnValueChange();
}

void MADSREditor::OnCustomShapeChange() {
  {
    // The block releases the lock before OnValueChange, which takes it again in ShowEnvelope and
    // also runs the listeners.
    const MLockGuard guard(m_adsr.lock);
    m_adsr.customShape = m_customShapeButton->IsOn();
    m_adsr.UpdateEnvelope();
  }
  OnValueChange();
}

bool MADSREditor::ShowEnvelope() {
  const MLockGuard guard(m_adsr.lock);
  // Without the custom shape the selection is ignored, and the graph can only preview.
  const int32_t part = m_adsr.customShape ? m_partSelector->GetSelection() : kPreview;
  m_graph.interactive = part != kPreview;
  // The preview is the graph's own copy and needs no lock, while a drawn part belongs to the ADSR.
  m_graph.lock = part != kPreview ? m_adsr.lock : nullptr;
  if (part == kPreview) {
    // The whole curve fills the width, whatever the times are.
    MEnvelope& copy = m_graph.CreateOwnEnvelope() = m_adsr.GetEnvelope();
    // Scales times to 0 to 1: with a maxX of 2, a point at 0.5 moves to 0.25. An envelope of no
    // length is left as it is, which avoids dividing by zero.
    if (copy.maxX > 0) {
      for (MEnvelope::Point* point : copy.points) point->x /= copy.maxX;
      copy.minX /= copy.maxX;
    }
    copy.maxX = 1;
  } else if (MEnvelope& drawn = part == kAttack ? m_adsr.envelopeAttack : m_adsr.envelopeRelease;
             m_graph.envelope != &drawn) {
    // Reached only when the graph shows something else, so repeated calls of Actualise don't set
    // the same envelope again.
    m_graph.SetEnvelope(&drawn);
  }
  // Read under the same lock as the choice above, so that the page and the curve agree.
  return m_adsr.customShape;
}

void MADSREditor::Actualise() {
  m_bindings.Refresh();
  const bool isCustom = ShowEnvelope();
  const Page& page = isCustom ? m_custom : m_normal;
  // The new page is stored before the layouts below are redone, so a nested call through Realign
  // finds it current and doesn't switch again.
  if (std::exchange(m_shownPage, &page) != &page) {
    page.editor->AddGraph(m_graph, MGraphEditor::TakeRanges);
    // The custom shape may have been changed from outside, so the pencil has to follow it.
    m_customShapeButton->SetOn(isCustom);
    m_pages->SwitchTo(page.container, false);
    m_captionHost.Relayout();
    Relayout();
  }
  // Needed even when the page stays, since the curve or the size of the editor may have changed.
  m_graph.UpdateMapping(*page.editor);
  Invalidate();
}

void MADSREditor::Realign() {
  // The base class goes first, so that the mapping in Actualise is made for the new layout.
  MPanel::Realign();
  Actualise();
}
