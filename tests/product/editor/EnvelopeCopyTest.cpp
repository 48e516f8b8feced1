// The host loads a state while the user drags a point of an envelope that is edited as a copy.
#include "graphs/MGraphEditor.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "graphs/curves/MEnvelopeGraph.h"
#include "support/ProductEditorTest.h"

namespace {

// Plays one scenario on several envelopes: a load with the same points must not disturb a drag,
// and one with other points must end it.
class EnvelopeCopy : public ProductEditorTest {
 protected:
  // The original is looked up anew for every check, so no reference to it has to survive a load.
  void ExpectOnlyOtherPointsToEndADrag(MControl& control, const std::function<const MEnvelope&()>& original) {
    auto& editor = dynamic_cast<MEnvelopeEditorControl&>(control);
    const auto load = [&](const MXMLItem& state) { LoadState(state), PassTime(200); };
    const Spot spot = Spot::Across(editor.GetGraphEditor(), 0.3, 0.3);
    DoubleClick(spot);
    // The double click has added the point that is dragged below. A failure here leaves only this
    // function, and the calling test goes on.
    ASSERT_EQ(original().points.Count(), 3);
    const MXMLItem state = SaveState();
    const MEnvelope loaded = original();

    Press(spot);
    // The state was saved with just these points, so the drag goes on and the next move still
    // changes the original.
    load(state);
    MoveMouseBy(10, 10);
    EXPECT_FALSE(original().HasSamePoints(loaded)) << "the same points leave the drag alone";

    // The same state again, but the point has been moved since. Now the points differ, and the
    // drag has to end.
    load(state);
    // A new point may or may not lie where the dragged one did in memory.
    EXPECT_EQ(editor.GetGraph().GetDrag(), MEnvelopeGraph::Drag::None);
    // The button is still down, but neither the plug-in's envelope nor the editor's copy may
    // follow the mouse any more.
    MoveMouseBy(10, 10);
    Release();
    EXPECT_TRUE(original().HasSamePoints(loaded));
    EXPECT_TRUE(editor.GetGraph().envelope->HasSamePoints(loaded));
  }
};

TEST_F(EnvelopeCopy, OfTheAutomaticEqualizer) {
  // Set up before the click, which opens the modal window. The handler has to close it with the
  // button, or the click would not come back.
  WhenModal([&](MControl& window) {
    ExpectOnlyOtherPointsToEndADrag(
        Find(window, "envelope"), [&]() -> auto& { return Effect().autoEqualizer.transformation; });
    Click(Find(window, "okbutton"));
  });
  Click(FindCaptionButton(Find(Editor(), "AutoEqualizer"), "settings"));
}

TEST_F(EnvelopeCopy, OfABand) {
  // The fourth band, which is bands[3] below.
  Click(Find(Editor(), "type4"));
  WhenModal([&](MControl& window) {
    MControl& shape = Find(window, "GainShapeGraph");
    Click(FindCaptionButton(shape, "Enable"));
    ExpectOnlyOtherPointsToEndADrag(
        shape, [&]() -> auto& { return Effect().equalizer.bands[3].gainShape; });
    Click(Find(window, "okbutton"));
  });
  Click(FindByText(TopWindow(), "Advanced"));
}

TEST_F(EnvelopeCopy, HearsOfTheMenusSettings) {
  Click(Find(Editor(), "multiparam0"));
  auto& shape = *FindAll<MEnvelopeEditorControl>(TopWindow()).at(0);
  Click(FindCaptionButton(shape, "ShapeEnabled"));
  WhenModal([&](MControl& menu) {
    Click(Find(menu, "DrawingMode"));
    Click(Find(menu, "okbutton"));
  });
  // The menu changes a setting and no point, and this too must get from the copy to the original.
  RightClick(Spot::Across(shape.GetGraphEditor(), 0.7, 0.3));
  EXPECT_TRUE(plugin.modulation.multiParameters[0].targets[0]->shape.drawingMode);
}

// A modulator's window is closed by the load.
TEST_F(EnvelopeCopy, OfAMultiparametersTarget) {
  Click(Find(Editor(), "multiparam0"));
  MControl& shape = *FindAll<MEnvelopeEditorControl>(TopWindow()).at(0);
  Click(FindCaptionButton(shape, "ShapeEnabled"));
  // This window is not modal, so the scenario runs straight from the test.
  ExpectOnlyOtherPointsToEndADrag(
      shape, [&]() -> auto& { return plugin.modulation.multiParameters[0].targets[0]->shape; });
}

}  // namespace
