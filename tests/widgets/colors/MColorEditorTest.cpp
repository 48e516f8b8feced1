/*
 * Edits a colour by mouse, trackers, hexadecimal text, palette buttons and clipboard, and compares
 * the variable with what the controls show. The fixture hands the editor the address of its member
 * color, so an edit can be read there at once. Several expected values rest on the field's
 * geometry, in which one unscaled pixel is one step from 0 to 255. The last test does without the
 * fixture and reaches a modal editor through a button.
 */
#include "gui/system/clipboard.h"
#include "support/windows/zooming.h"
#include "widgets/WidgetTest.h"
#include "widgets/colors/MColorButton.h"
#include "widgets/colors/MColorEditor.h"
#include "widgets/edits/MEdit.h"
#include "widgets/values/MTracker.h"

namespace {

class ColorEditor : public WidgetTest {
 protected:
  ColorEditor() { Open(window); }
  MString Shown(const char* tracker) { return Find<MTracker>(editor, tracker).GetValue()->ToString(); }

  // The editor is given this variable's address, so color must be declared before it. The alpha of
  // 200 differs from full opacity to show whether an edit keeps it.
  MColor color = {255, 128, 0, 200};
  MColorEditor& editor = column.Add<MColorEditor>("editor", &color);
  MControl& field = Find(editor, "field");
  MEdit& hex = Find<MEdit>(editor, "hex");
};

TEST_F(ColorEditor, FieldAndStripEditTheVariableAndKeepItsAlpha) {
  const int& changes = Count(editor.changeEvent);
  Click({field, 264, 255});  // the strip's lower end: red
  // The drag ends above and to the right of the field, which counts as its corner of full
  // saturation and value. The alpha of 200 is the C8 in the text.
  Drag({field, 100, 100}, {field, 260, -20});
  EXPECT_EQ(color, MColor(255, 0, 0, 200));
  EXPECT_EQ(hex.GetText(), "FF0000C8");
  EXPECT_EQ(Shown("Green"), "0");
  EXPECT_GT(changes, 0);

  // Clicking the label makes the strip stand for the value. Its top is 255, so y = 127 gives 255 -
  // 127 = 128.
  Click(Find(editor, "Valuelabel"));
  Click({field, 280, 127});
  EXPECT_EQ(color, MColor(128, 0, 0, 200));
}

TEST_F(ColorEditor, FieldGrowsWithTheStyle) {
  ZoomStyle(*this, 2);
  EXPECT_GE(field.GetHeight(), 512);
  Click({field, 2 * 264, 511});
  // At twice the size this spot means saturation 128 and value 255 - 55 = 200. Red becomes 200,
  // and the others 200 * (255 - 128) / 255 = 99.6, cut to 99.
  Drag({field, 2 * 100, 2 * 100}, {field, 2 * 128, 2 * 55});
  EXPECT_EQ(color, MColor(200, 99, 99, 200));
}

TEST_F(ColorEditor, BlackAndGreyKeepWhatTheyLeaveOpen) {
  const MString hue = Shown("Hue");
  // Black has no hue or saturation of its own, so the editor must remember both instead of
  // computing them from the colour.
  Find<MTracker>(editor, "Value").SetPosition(0);
  Settle();
  EXPECT_EQ(color, MColor(0, 0, 0, 200));
  EXPECT_EQ(Shown("Hue"), hue);
  EXPECT_EQ(Shown("Saturation"), "255");

  Click(*FindAll<MColorButton>(editor)[0]);
  EXPECT_EQ(color, MColor(128, 128, 128));
  EXPECT_EQ(Shown("Hue"), hue);
  EXPECT_EQ(Shown("Saturation"), "0");
}

TEST_F(ColorEditor, EveryStepOfAComponentCounts) {
  // The components differ by 8 at most, so a single step of hue or saturation can vanish in
  // rounding. Trackers set again from the rounded colour would lose such steps.
  color = {40, 36, 32};
  // The variable was written directly, so the editor has to be given it again to show the new
  // colour.
  editor.SetColor(&color);
  for (const char* component : {"Hue", "Saturation", "Value"}) {
    const double before = MString::ToDouble(Shown(component));
    for (int i = 0; i < 3; ++i) Wheel(Find(editor, component), -1);
    EXPECT_EQ(MString::ToDouble(Shown(component)), before - 3) << component;
  }
}

TEST_F(ColorEditor, HexadecimalTextIsTakenWhenItIsComplete) {
  Click(hex);
  hex.SelectAll();
  Type("FF000");
  EXPECT_EQ(color, MColor(255, 128, 0, 200));
  // The sixth digit completes the colour, and FF is added as its alpha. The added digits are
  // replaced by what is typed next, so 40 makes the alpha 64.
  Type("0");
  EXPECT_EQ(hex.GetText(), "FF0000FF");
  Type("40");
  EXPECT_EQ(color, MColor(255, 0, 0, 64));
}

TEST_F(ColorEditor, ClipboardCarriesTheAlpha) {
  auto& other = Load<MColorEditor>(Element("coloreditor", {{"color", "00FF00"}}));
  // The clipboard holds no colour yet, so this paste must leave the green as it is.
  other.PasteFromClipboard();
  EXPECT_EQ(other.GetRGBColor(), MColor(0, 255, 0));
  editor.CopyToClipboard();
  other.PasteFromClipboard();
  EXPECT_EQ(other.GetRGBColor(), color);

  MXMLItem document;
  LoadXMLItemFromClipboard(RegisterClipboardFormatByName("VantorelColor"), document);
  EXPECT_EQ(document.name + ":" + document.text, "MColor:FF8000C8");
}

TEST_F(WidgetTest, ColorSelectButtonFollowsItsEditorUntilThatIsCancelled) {
  MColor color = {10, 20, 30};
  auto& button = column.Add<MColorSelectButton>("colour", &color);
  Open(window);
  // The first pair copies color before anything has changed it, so cancelling is expected to bring
  // back 10, 20, 30. The case with Ok changes it for good and therefore comes last.
  for (const auto& [answer, result] : {std::pair("buttoncancel", color), {"buttonok", MColor(255, 0, 0)}}) {
    WhenModal([&, name = answer](MControl& editor) {
      Click(*FindAll<MColorButton>(editor)[1]);
      // The variable already follows the editor while the dialog is open, so Cancel has something
      // to undo.
      EXPECT_EQ(color, MColor(255, 0, 0));
      Click(Find(editor, name));
    });
    Click(button);
    EXPECT_EQ(color, result);
  }
}

}  // namespace
