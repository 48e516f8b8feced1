/*
 * Lets the user draw the steps of a sequence, either plain ones or those of a signal generator,
 * which also have shapes, a base switch and a lock. The controls write into the caller's sequence,
 * not into a copy. Edits through Edit, the bindings and the presets end in OnChanged, which
 * refreshes the window and posts the change event; drawn steps go through Graph::SetValue, and
 * their event is passed on from the graph. A copy taken at construction serves to cancel.
 */
#include "graphs/curves/MStepSequencerEditor.h"

#include <cmath>

#include "core/text/Translate.h"
#include "dsp/curves/MSignalGenerator.h"
#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/curves/MEnvelopeView.h"
#include "graphs/curves/curvePictures.h"
#include "graphs/pixels.h"
#include "graphs/plots/MBarGraph.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "io/xml/MXMLExchange.h"
#include "presets/editor/MPresetBar.h"
#include "values/MValueNumber.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/values/MTracker.h"

namespace {

constexpr const char* kBaseHelp =
    "<name>Base on 0%</name> lets the graph go from 0% to 100%, with shapes that rise from the bottom. Otherwise it "
    "goes from -100% to 100%, and the shapes begin in the middle.";
constexpr const char* kStepsHelp = "<name>Steps graph</name> lets you draw the value of each step with the mouse.";
constexpr const char* kShapedStepsHelp =
    "<name>Steps graph</name> lets you draw the value of each step with the mouse. The step also gets the selected "
    "shape.";

}  // namespace

// Bars, or the wave that steps with shapes make.
class MStepSequencerEditor::Graph : public MBarGraph {
 public:
  explicit Graph(MStepSequencerEditor& window) : m_window(window) {}

  void Paint(MGraphEditor& editor, MDrawer& drawer) override {
    if (!m_window.m_hasTypes) return MBarGraph::Paint(editor, drawer);
    m_waveform.resize(kCycleLength);
    // One cycle is rendered from a copy of the steps, so the lock is held only while copying.
    m_window.CopySteps().RenderSteps(m_waveform.data(), 1);

    const MRect plot = editor.GetPlot();
    const MDrawerClipGuard guard(drawer, plot, true);
    const MRect clip = drawer.GetClipRect();
    const MColor color = GetColor(drawer);
    const auto rowOf = [&](double fraction) { return plot.bottom - (plot.bottom - plot.top) * fraction; };
    const auto base = RoundPixel(rowOf(restValue));
    // Only the columns of the clip are drawn, but each finds its sample by its place in the whole
    // plot, so a partial repaint continues the same curve.
    for (int32_t x = clip.left; x <= clip.right; ++x) {
      const float sample = m_waveform[(x - plot.left) * kCycleLength / plot.Width()];
      // Samples are limited to -1 to 1 and mapped to a fraction of the height: -1 gives 0, 0 gives
      // 0.5 and 1 gives 1.
      const MPointD at{static_cast<double>(x), rowOf((std::clamp(sample, -1.0f, 1.0f) + 1) / 2)};
      drawer.DrawVerticalLine(x, RoundPixel(at.y), base, color.Faded(100), MColorOp::Alphablend);
      if (x == clip.left) drawer.MoveToD(at);
      drawer.LineToD(at, color, MColorOp::Alphablend);
    }
  }

 private:
  // The count as of the last Actualise, not the live one, so that the bars change together with
  // the labels below them.
  int32_t GetCount() const override { return m_window.m_shownCount; }
  double GetValue(int32_t index) const override { return m_window.CopySteps().values[index]; }
  void SetValue(int32_t index, double value) override {
    {
      const MLockGuard guard(m_window.m_lock);
      m_window.m_steps.SetStep(index, value, m_window.m_currentType);
    }
    // Posted after the lock is released, and only if the step was given a shape. Plain steps have
    // no shape buttons, so their type stays kNoType.
    if (m_window.m_currentType != kNoType)
      m_window.stepTypeChanged.Post(&g_EventProcessor, {nullptr, &m_window, index});
  }

  MStepSequencerEditor& m_window;
  std::vector<float> m_waveform;
};

MStepSequencerEditor::MStepSequencerEditor(const MString& name, const MString& caption, MStepSequence& steps,
                                           const Scale& scale)
    : MStepSequencerEditor(name, caption, steps, scale, nullptr) {}

MStepSequencerEditor::MStepSequencerEditor(const MString& name, const MString& caption, MSignalGenerator& generator)
    : MStepSequencerEditor(name, caption, generator.settings.steps, {}, &generator) {}

// Both public constructors end here; a null generator means plain steps without a lock or shapes.
// The order of the members matters: CopySteps needs m_steps and m_lock, and m_same is set before
// the copy, so that a state loaded in between counts as a different one.
MStepSequencerEditor::MStepSequencerEditor(const MString& name, const MString& caption, MStepSequence& steps,
                                           const Scale& scale, MSignalGenerator* generator)
    : MWindow(nullptr, name, caption),
      m_steps(steps),
      m_lock(generator ? generator->lockRef : nullptr),
      m_hasTypes(generator),
      m_same(generator ? generator->stateLoads : nullptr),
      m_saved(CopySteps()),
      m_bindings(m_lock, [this] { OnChanged(); }),
      m_graph(std::make_unique<Graph>(*this)) {
  SetCaptionType(MCaptionType::Normal);
  SetCaptionButtons(MCaptionHelp);
  SaveOnlyPlacement();

  auto& count = Add<MTracker>("Count", std::make_unique<MValueNumber<int32_t>>(
                                           MStepSequence{}.count, MStepSequence::kMinCount, MStepSequence::kMaxCount));
  count.SetHelpText(Translate("<name>Number of steps</name> defines into how many steps the period is divided."));
  AddLabeledControl(Translate("Number of steps"), m_bindings.Bind(count, m_steps.count));
  if (m_hasTypes) {
    m_baseButton = &AddCaptionButton("StepBaseLowest", Translate("Base on 0%"), MCaptionButton::Switch);
    m_baseButton->infoText = Translate(kBaseHelp);
    // The click only stores the flag. Actualise, reached through Edit, then notices the difference
    // and calls UpdateBase.
    m_baseButton->clickEvent.Connect(this, [this] { Edit([this] { m_steps.baseLowest = m_baseButton->IsOn(); }); });
  }

  // Set before the graph is added below, as the editor takes its ranges from the graph.
  m_graph->range = {scale.min, scale.max};
  m_graph->restValue = scale.base;
  m_graph->itemEvent.Connect(this, [this](MOnItemParams<int32_t>* step) { stepChanged.Forward(step); });
  m_graph->changeEvent.Connect(this, [this] { PostChangeEvent(); });
  SetPercentRange(m_percentAxis, scale.min, scale.max);
  m_graphEditor = &AddClient<MGraphEditor>("graph");
  m_graphEditor->AddGraph(*m_graph, MGraphEditor::TakeRanges);
  m_graphEditor->SetMinClientSize(300, 200);
  m_graphEditor->SetHelpText(Translate(m_hasTypes ? kShapedStepsHelp : kStepsHelp));
  m_graphEditor->options.zoomX = m_graphEditor->options.zoomY = false;
  m_graphEditor->bottomAxis.renderer = &m_stepLabels;
  m_graphEditor->leftAxis.renderer = &m_percentAxis;
  if (scale.text) {
    constexpr int32_t kLabels = 6;
    for (int32_t i = 0; i < kLabels; ++i) {
      // Six labels stand at even distances, both ends included: a scale from 0 to 10 gets 0, 2, 4,
      // 6, 8 and 10.
      const double place = static_cast<double>(i) / (kLabels - 1);
      m_textAxis.AddLabel(place, scale.text(std::lerp(scale.min, scale.max, place)));
    }
    m_graphEditor->leftAxis.renderer = &m_textAxis;
    m_graphEditor->leftAxis.text = scale.text;
  }

  // The button alone takes the changes back: a window is also cancelled when the user turns to the host.
  MButton& cancel = *MOkCancelButtons::Create(*this).cancel;
  // The button gets no modal value of its own, because OnCancel first puts the steps back and then
  // closes with Cancel itself.
  cancel.modalValue = MModalValue::None;
  cancel.clickEvent.Connect(this, [this] { OnCancel(); });

  AddPresetBar(*this, presets, {.random = true});
  // LoadPreset only fills the steps; the refresh and the change event come from here.
  presets.presetChanged.Connect(this, [this] { OnChanged(); });
  if (m_hasTypes) {
    AddTypeButtons();
    AddRandomButtons();
    UpdateBase(m_saved.baseLowest);
  }
  Actualise();
}

// Defined here and not in the header, where Graph is incomplete and its unique_ptr could not be
// destroyed.
MStepSequencerEditor::~MStepSequencerEditor() = default;

void MStepSequencerEditor::AddTypeButtons() {
  auto& panel = AddLayout<MLayoutLeft>().Add<MContainer>("Types");
  MLayout* layout = &panel.AddLayout<MLayoutTop>();
  for (int32_t type = 0; type < kStepShapeCount; ++type) {
    // Shape 0 stands alone in the row on top; those from 1 on fill a grid of four columns.
    if (type == 1) layout = &panel.AddLayout<MLayoutGrid>(4);
    auto& button = layout->Add<MButton>("Type" + MString::FromInt64(type), MakeStepShapeIcon(type, *this),
                                        [this] { Invalidate(); });
    button.JoinGroup(&m_currentType, type);
    button.unswitchable = true;
    button.SetHelpText(Translate("<name>Step shapes</name> are what you draw into the steps of the graph."));
    // The buttons share one help text, so only the first is listed in the help of the parent.
    button.flags.listedInParentHelp = type == 0;
  }
}

void MStepSequencerEditor::AddRandomButtons() {
  auto& row = AddLayout<MLayoutTop>();
  row.Add<MButton>("RandomValues", Translate("Random values"), [this] { Edit([this] { m_steps.RandomizeValues(); }); })
      .SetHelpText(Translate("<name>Random values button</name> gives each step a random value."));
  row.Add<MButton>("RandomShapes", Translate("Random shapes"), [this] { Edit([this] { m_steps.RandomizeShapes(); }); })
      .SetHelpText(Translate("<name>Random shapes button</name> gives each step a random shape."));
}

MStepSequence MStepSequencerEditor::CopySteps() const {
  const MLockGuard guard(m_lock);
  return m_steps;
}

// The change runs with the lock held, so it should be short. OnChanged waits until the lock is
// released, since Actualise takes it again and listeners run their own code.
void MStepSequencerEditor::Edit(const std::function<void()>& change) {
  {
    const MLockGuard guard(m_lock);
    change();
  }
  OnChanged();
}

void MStepSequencerEditor::OnChanged() {
  Actualise();
  PostChangeEvent();
}

// If another state was loaded since the window opened, the lambda returns early and the steps stay
// as they are, but the window still refreshes and closes. Otherwise values, shapes and count go
// back to the saved copy, while baseLowest keeps its present setting.
void MStepSequencerEditor::OnCancel() {
  Edit([this] {
    if (!m_same) return;
    const bool baseLowest = m_steps.baseLowest;
    m_steps = m_saved;
    m_steps.baseLowest = baseLowest;
  });
  Close(MModalValue::Cancel);
}

// Needs m_baseButton, so it is only for steps with shapes. The percent axis is relabelled from 0
// or from -1 up to 1; the stored values are not converted.
void MStepSequencerEditor::UpdateBase(bool baseLowest) {
  m_graph->restValue = baseLowest ? -1 : 0;
  SetPercentRange(m_percentAxis, baseLowest ? 0 : -1, 1);
  m_baseButton->SetOn(baseLowest);
  Relayout();
}

void MStepSequencerEditor::Actualise() {
  m_bindings.Refresh();
  const MStepSequence steps = CopySteps();
  if (std::exchange(m_shownCount, steps.count) != steps.count) m_stepLabels.SetRange(0, steps.count, 1);
  // The sign of restValue records which base is shown. Plain steps are left out, because their
  // restValue comes from the caller's scale and may be negative for other reasons.
  if (m_hasTypes && steps.baseLowest != (m_graph->restValue < 0)) UpdateBase(steps.baseLowest);
  m_graphEditor->Invalidate();
}

// Both directions use MStepSequence::StorePreset: true writes to the item, false reads from it.
// Writing works on a copy, so the lock is not held during it; reading fills the live steps and
// holds the lock throughout.
void MStepSequencerEditor::StorePreset(MXMLItem& preset) { CopySteps().StorePreset({true, &preset}, m_hasTypes); }

bool MStepSequencerEditor::LoadPreset(MXMLItem& preset) {
  const MLockGuard guard(m_lock);
  m_steps.StorePreset({false, &preset}, m_hasTypes);
  return true;
}
