/*
 * Checks the levels that the panel shows, and that the plug-in holds pointers to its meters only
 * while the panel can be seen.
 */
#include "graphs/meters/MBarMeter.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/MMetersPanel.h"
#include "support/ProductEditorTest.h"

namespace {

using MetersPanel = ProductEditorTest;

TEST_F(MetersPanel, ShowsWhatGoesInAndOutAndIsFedOnlyWhileItShows) {
  auto& panel = Editor().AddLayout<MLayoutRight>().Add<MMetersPanel>("Meters", plugin, Editor());
  Editor().UpdateMinimalSize();
  Automate(2, 0.75);  // 12 dB more at the output
  PlaySine(1000, 0.1, 500);
  Click(Find(panel, "In/Content"));
  PlaySine(1000, 0.1);
  // Amplitude 0.1 is -20 dB, and the 12 dB of gain make it -8 at the output.
  EXPECT_EQ(TextOf(Find(panel, "In/Content")), "-20.0");
  EXPECT_EQ(TextOf(Find(panel, "Out/Content")), "-8.00");
  EXPECT_EQ(FindAll<MBarMeter>(Find(panel, "Out")).size(), 2u);
  SavePicture(panel, "meters-panel");

  CloseEditor();
  EXPECT_FALSE(plugin.meters.input);
  OpenEditor();
  PassTime(50);
  EXPECT_TRUE(plugin.meters.input);
  EXPECT_EQ(TextOf(Find(panel, "Out/Content")), "silence");
  // Deleting the panel in an open editor has to clear the pointers too, or the plug-in would feed
  // meters that are gone.
  delete &panel;
  EXPECT_FALSE(plugin.meters.input || plugin.meters.sideChain || plugin.meters.output);
}

}  // namespace
