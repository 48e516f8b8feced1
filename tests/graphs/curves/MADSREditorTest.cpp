/*
 * Drives the envelope editor with clicks and slider moves and compares the curve in its graph, the
 * settings in the model and the values of a played note with what is expected. The fixture
 * inherits the model ahead of WindowTest, so the model is built first and still exists while the
 * windows are torn down. The change event counts into the model, and a test that cares about later
 * changes alone sets the count back to 0.
 */
#include "graphs/curves/MADSREditor.h"
#include "graphs/curves/plotSpots.h"
#include "support/windows/WindowTest.h"
#include "widgets/tabs/MSelector.h"

namespace {

struct ADSRModel {
  MADSR adsr;
  int changes = 0;
};

class ADSREditorTest : protected ADSRModel, public WindowTest {
 protected:
  ADSREditorTest() {
    window.SetMinClientSize(480, 340);
    editor.SetCaption("Envelope");
    editor.changeEvent.Connect(&window, [this] { ++changes; });
    Open(window);
  }
  MGraphEditor& Graph() { return *FindAll<MGraphEditor>(editor).at(0); }
  // Looked up anew at each call, because the pencil and the selector change which curve the graph
  // holds.
  const MEnvelope& Shown() { return *dynamic_cast<MEnvelopeGraph&>(*Graph().GetGraphs().at(0)).envelope; }
  void ClickPencil() { Click(FindCaptionButton(editor, "CustomShape")); }

  MWindow& window = MakeWindow();
  MADSREditor& editor = window.AddClient<MADSREditor>("ADSR", &adsr);
};

TEST_F(ADSREditorTest, ShowsTheWholeCurveOfTheSettings) {
  SavePicture(window, "adsr");
  EXPECT_EQ(PlacesOf(Shown(), 12), (Places{{0, 0}, {1 / 12.0, 1}, {2 / 12.0, 0.5}, {7 / 12.0, 0.5}, {1, 0}}));
  // A double click adds a point to a drawn curve, but this one follows from the settings and keeps
  // its five.
  DoubleClick(InPlot(Graph(), 0.5, 0.9));
  EXPECT_EQ(Shown().points.Count(), 5);

  Find<MControlValue>(editor, "Sustain").SetPosition(1);
  Settle();
  EXPECT_EQ(Shown().points.Count(), 4);
  EXPECT_EQ(changes, 1);
}

TEST_F(ADSREditorTest, WritesOnlyWhatWasEditedAndShowsWhatOthersSet) {
  // Set without telling the editor, so the move of Attack shows whether other settings are
  // overwritten too. Position 0.5 means 0.625 for both.
  adsr.settings.decay = 0.625;
  Find<MControlValue>(editor, "Attack").SetPosition(0.5);
  Settle();
  EXPECT_DOUBLE_EQ(adsr.settings.attack, 0.625);
  EXPECT_EQ(adsr.settings.decay, 0.625);
  EXPECT_DOUBLE_EQ(Find<MControlValue>(editor, "Decay").GetValue()->Get01(), 0.5);

  adsr.customShape = true;
  editor.Actualise();
  Settle();
  EXPECT_TRUE(Find(editor, "EditorCustom").IsShowing());
  EXPECT_GT(Graph().GetPlot().Width(), 300);
}

TEST_F(ADSREditorTest, TheDrawnAttackOutlivesThePencil) {
  ClickPencil();
  EXPECT_TRUE(adsr.customShape);
  Click(Find(editor, "Selector"));  // "Attack" is in the middle
  EXPECT_EQ(PlacesOf(Shown()), (Places{{0, 0}, {0.5, 1}, {1, 0.5}}));
  DoubleClick(InPlot(Graph(), 0.25, 0.9));
  SavePicture(window, "adsr-custom");
  ClickPencil();
  EXPECT_FALSE(adsr.customShape);
  ClickPencil();
  EXPECT_EQ(PlacesOf(adsr.envelopeAttack), (Places{{0, 0}, {0.25, 0.9}, {0.5, 1}, {1, 0.5}}));
  EXPECT_EQ(&Shown(), &adsr.envelopeAttack);
}

TEST_F(ADSREditorTest, TheDrawnAttackIsHeardAtOnce) {
  const auto play = [this] {
    MADSRPlayhead playhead;
    adsr.NoteOn(playhead, 0);
    std::vector<double> values(20);
    for (double& value : values) value = adsr.Advance(playhead, 1);
    return values;
  };
  adsr.timeFactor = 100;
  adsr.settings.attack = 0.1;
  ClickPencil();
  Click(Find(editor, "Selector"));
  changes = 0;
  Drag(InPlot(Graph(), 0.5, 1), InPlot(Graph(), 0.5, 0.2));
  EXPECT_GT(changes, 0);
  const std::vector<double> heard = play();
  // Had the drag left this update undone, the second playing would differ from the first.
  adsr.UpdateEnvelope();
  EXPECT_EQ(play(), heard);
  // An attack of 0.1 at a time factor of 100 lasts 10 steps, so index 5 is its middle, where the
  // point was dragged to 0.2.
  EXPECT_NEAR(heard[5], 0.2, 0.02);
}

TEST_F(ADSREditorTest, TheGraphMayStandBesideTheControls) {
  MWindow& other = MakeWindow("other");
  auto& beside = other.AddClient<MADSREditor>("ADSR", nullptr, MADSREditorOptions{MValueControlKind::Knob, true, true});
  Open(other);
  SavePicture(other, "adsr-side");
  MControl& attack = Find(beside, "Attack");
  EXPECT_GE(Find(beside, "envelope").originX, attack.originX + attack.GetWidth());
  EXPECT_TRUE(ShowsText(beside, "Attack shape"));
}

}  // namespace
