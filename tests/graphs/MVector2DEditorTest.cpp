/*
 * Clicks on, loads and binds an editor for a direction, and checks that its value keeps the length
 * one.
 */
#include "graphs/InstallGraphs.h"
#include "graphs/MVector2DEditor.h"
#include "widgets/WidgetTest.h"

namespace {

using Vector2DEditorTest = WidgetTest;

TEST_F(Vector2DEditorTest, PointsAtTheMouse) {
  auto& editor = column.Add<MVector2DEditor>("vector");
  const int& changes = Count(editor.changeEvent);
  Open(window);
  const MPoint centre{(editor.clientRect.left + editor.clientRect.right) / 2,
                      (editor.clientRect.top + editor.clientRect.bottom) / 2};
  MoveMouse({editor, 5, 5});
  EXPECT_EQ(changes, 0);
  // The way from the centre is 9 to the right and 12 down, which is 15 long: 9 / 15 = 0.6 and 12 /
  // 15 = 0.8, with y growing downwards.
  Click({editor, centre.x + 9, centre.y + 12});
  EXPECT_DOUBLE_EQ(editor.GetValue().x, 0.6);
  EXPECT_DOUBLE_EQ(editor.GetValue().y, 0.8);
  EXPECT_GT(changes, 0);
  SavePicture(window, "vector");
  Click({editor, centre.x, centre.y});
  EXPECT_EQ(editor.GetValue().x, 0);
}

TEST_F(Vector2DEditorTest, WhateverItIsGivenGetsTheLengthOne) {
  InstallGraphs();
  for (const char* text : {"3,4", "3;4"}) {
    auto& editor = Load<MVector2DEditor>(Element("vector2deditor", {{"value", text}}));
    EXPECT_EQ(Saved(editor, "x"), "0.6") << text;
    // Setting y to 0 leaves (0.6, 0), which is stretched to (1, 0).
    Restore(editor, {{"y", "0"}});
    EXPECT_DOUBLE_EQ(editor.GetValue().x, 1);
  }
  MPointD outside{2, 0};
  // Binding writes the corrected value back into the variable.
  column.Add<MVector2DEditor>("bound").Bind(&outside);
  EXPECT_EQ(outside.x, 1);
}

}  // namespace
