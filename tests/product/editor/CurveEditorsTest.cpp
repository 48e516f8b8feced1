// The editors of a modulator's wave and ADSR, on the real plug-in: what is heard, and what the host is told.
#include <numeric>

#include "graphs/curves/MADSREditor.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "graphs/curves/plotSpots.h"
#include "plugin/automation/ParameterSignalGenerator.h"
#include "plugin/editor/curveAutomation.h"
#include "support/ProductEditorTest.h"
#include "widgets/buttons/MButton.h"

namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pair;

// Opens the shape editors of the first LFO in a window of their own, connected to the real
// parameters, and reads what the host was told.
class CurveEditors : public ProductEditorTest {
 protected:
  CurveEditors() {
    m_window.SetMinClientSize(560, 320);
    // A menu or the step sequencer takes the focus during the tests, and the window has to outlast
    // that.
    m_window.flags.closeOnFocusLoss = false;
  }
  MSignalGeneratorEditor& OpenWave() {
    auto& editor = m_window.AddClient<MSignalGeneratorEditor>("Shape", MSignalGeneratorLink{&lfo.generator});
    ConnectEditor(editor, lfo.shapeAdapters);
    // The second connection is there on purpose: it must not make the host hear an edit twice.
    ConnectEditor(editor, lfo.shapeAdapters);
    Open(m_window);
    // Forgets what opening has sent, so that the tests see only their own edits.
    host.automation.clear();
    return editor;
  }
  // Empties the record as it reads it, so ask for LastValueOf first. The order of sending is kept
  // and takes part in the comparison.
  std::vector<int32_t> SentIndices() {
    std::vector<int32_t> indices;
    for (const auto& [index, value] : std::exchange(host.automation, {})) indices.push_back(index);
    return indices;
  }
  static std::vector<int32_t> IndicesOf(const AutomationAdapter& adapter) {
    std::vector<int32_t> indices(adapter.parameterCount);
    std::iota(indices.begin(), indices.end(), adapter.firstIndex);
    return indices;
  }

  MLFO& lfo = plugin.modulation.modulators[0];
  // As a member of the derived class it goes before the plug-in, and so do the editors that point
  // into the LFO.
  MWindow m_window{nullptr, "curves", "Curves"};
};

TEST_F(CurveEditors, TheChosenShapeIsHeard) {
  lfo.ChooseParameter(0, OmbrellAudioEffectPlugin::OutputGain);
  lfo.targets[0]->enabled = true;
  lfo.targets[0]->rangeMode = MRangeMode::Interval;
  lfo.targets[0]->value.continuous.value = 0.25;  // -12 dB to 0 dB
  lfo.targets[0]->maxValue.continuous.value = 0.5;
  lfo.frequency.continuous.value = 1;
  lfo.SetEnabled(true);

  // The shape is chosen by the menu alone; the sound then proves that it has reached the
  // generator.
  RightClick(Find(OpenWave(), "Viewer"));
  ChooseFromMenu(*this, {"Rectangle"});
  EXPECT_NEAR(PlaySine(1000, 0.1, 250), 0.1, 0.001);
  // The low half of the rectangle: 12 dB less turns 0.1 into 0.1 * 10^(-12/20) = 0.0251.
  EXPECT_NEAR(PlaySine(1000, 0.1, 500), 0.0251, 0.0005);
}

TEST_F(CurveEditors, TheHostHearsOfEachEditOnce) {
  using enum ParameterSignalGenerator::Part;
  const auto indexOf = [&](int32_t part, int32_t parameter) { return lfo.shapeAdapters[part]->firstIndex + parameter; };
  auto& editor = OpenWave();
  MControl& viewer = Find(editor, "Viewer");
  Press(viewer);
  MoveMouseBy(viewer.clientRect.Width() / 4, 0);
  Release();
  // Exactly one entry for press, move and release together, although the editor is connected
  // twice.
  EXPECT_THAT(host.automation, ElementsAre(Pair(indexOf(Transformations, 0), DoubleNear(0.625, 0.002))));
  host.automation.clear();

  Find<MControlValue>(editor, "StepDepth").SetPosition(0.5);
  Settle();
  EXPECT_EQ(host.LastValueOf(indexOf(Main, 2)), 0.5);
  // A change of one value sends the whole Main part, each parameter once and in the order of the
  // indices.
  EXPECT_EQ(SentIndices(), IndicesOf(*lfo.shapeAdapters[Main]));

  std::vector<MButton*> edits = FindAll<MButton>(editor);
  std::erase_if(edits, [](MButton* button) { return button->name != "edit"; });
  Click(*edits.at(1));
  MControl& steps = FindWindow("Step sequencer");
  Click(Find(steps, "Type3"));
  // The click falls into the second step, hence parameter 1 of both parts below. It sets the
  // height and the type that was picked before.
  Click(InPlot(Find<MGraphEditor>(steps, "graph"), 0.2, 0.75));
  EXPECT_NEAR(host.LastValueOf(indexOf(StepValues, 1)), 0.75, 0.01);
  EXPECT_NEAR(host.LastValueOf(indexOf(StepTypes, 1)), 3 / 37.0, 1e-9);
}

TEST_F(CurveEditors, AnEditOfTheADSRSendsAllOfIt) {
  auto& editor = m_window.AddClient<MADSREditor>("ADSR", &lfo.envelope.adsr);
  ConnectEditor(editor, *lfo.adsrAdapter);
  Open(m_window);
  host.automation.clear();
  Find<MControlValue>(editor, "Sustain").SetPosition(1);
  Settle();
  EXPECT_EQ(host.LastValueOf(plugin.FindParameterByID("LFO 1 - Envelope - Sustain")), 1);
  // Only Sustain was changed, but the host gets every parameter of the adapter, once each.
  EXPECT_EQ(SentIndices(), IndicesOf(*lfo.adsrAdapter));
}

}  // namespace
