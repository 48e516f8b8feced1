/*
 * Asks for texts through modal and modeless dialogs, and for the value of a knob through a dialog
 * that the knob opens. A modal call returns after its dialog has closed, so the test registers its
 * input first and then reads the result and the text. The modeless dialog returns at once and
 * hands its text to a handler.
 */
#include "support/windows/typing.h"
#include "values/MValueNumber.h"
#include "widgets/WidgetTest.h"
#include "widgets/dialogs/MEditTextDialog.h"
#include "widgets/edits/MEdit.h"
#include "widgets/values/valueControls.h"

namespace {

using TextDialog = WidgetTest;

TEST_F(TextDialog, OnlyOkChangesTheText) {
  Open(window);
  MString text = "old";
  WhenModal([&](MControl& dialog) {
    SavePicture(dialog, "text-dialog");
    EXPECT_TRUE(ShowsText(dialog, "Enter new name"));
    Type("new");  // in place of the old one, which is selected
    PressKey(VK_RETURN);
  });
  EXPECT_TRUE(AskForText("Enter new name", text, &window, {.title = "Rename"}));
  EXPECT_EQ(text, "new");

  WhenModal([&](MControl& dialog) { Type("x"), Click(Find(dialog, "Cancel")); });
  EXPECT_FALSE(AskForText("Name", text, &window));
  WhenModal([&](MControl&) { Type("x"), PressKey(VK_ESCAPE); });
  EXPECT_FALSE(AskForText({}, text, &window));
  EXPECT_EQ(text, "new");

  // An empty text confirmed with Ok is an answer like others: the result is true and the text is
  // emptied, unlike after Cancel.
  AnswerTextDialog(*this, "");
  EXPECT_TRUE(AskForText("Name", text, &window));
  EXPECT_EQ(text, "");
}

TEST_F(TextDialog, PasswordShowsDotsAndAnswersTheText) {
  MString text;
  WhenModal([&](MControl& dialog) {
    Type("abc");
    EXPECT_EQ(Find<MEdit>(dialog, "Editor").GetDisplayText(), u"\u25CF\u25CF\u25CF");
    PressKey(VK_RETURN);
  });
  // The dialog needs no parent, and this test has not opened a window either. The dots affect the
  // display alone, as the answer is the typed text.
  EXPECT_TRUE(AskForText("Password", text, nullptr, {.password = true}));
  EXPECT_EQ(text, "abc");
}

TEST_F(TextDialog, ModelessCallsItsHandlerForOkAlone) {
  Open(window);
  std::vector<MString> answers;
  const auto ask = [&] {
    auto dialog = AskForMultiLineTextModeless("Notes", "b", [&](const MString& text) { answers.push_back(text); },
                                              &window, {.title = "Notes"});
    Settle();
    return dialog;
  };
  // The flag is set just while the dialog is being opened and is off again before the program
  // loses the focus.
  g_CloseWindowsOnFocusLoss = true;
  auto dialog = ask();
  g_CloseWindowsOnFocusLoss = false;
  LeaveProgram();
  EXPECT_TRUE(IsOpen("EditDialogMultiLine")) << "with what was typed";
  Click(Find(*dialog, "Cancel"));
  EXPECT_TRUE(answers.empty());

  dialog = ask();
  // The old text is not selected here, unlike in the dialog for one line. The caret stands before
  // the b, so a, a line break and a tabulator go in front of it.
  Type("a");
  Click(Find(*dialog, "Enter"));
  Click(Find(*dialog, "Tab"));
  SavePicture(*dialog, "text-dialog-lines");
  Click(Find(*dialog, "Ok"));
  EXPECT_EQ(answers, std::vector<MString>{"a\n\tb"});
}

TEST_F(TextDialog, EntersTheValueOfAControl) {
  int32_t count = 3;
  auto& knob = column.Add<MKnob>("count", std::make_unique<MValueNumber<int32_t>>(&count, 0, 100));
  // Count gives a reference to a running count, so it is taken before the value is typed and read
  // afterwards.
  const int& changes = Count(knob.changeEvent);
  Open(window);
  TypeValue(*this, knob, "42");
  EXPECT_EQ(count, 42);
  EXPECT_EQ(changes, 1);

  Click(knob, MModifierShift);
  SavePicture(TopWindow(), "text-dialog-value");
  // The old value is selected when the dialog opens, so the 7 replaces 42 instead of making 427.
  Click(Find(TopWindow(), "Numbers/7"));
  PressKey(VK_RETURN);
  EXPECT_EQ(count, 7);
}

// Its first click has opened the dialog, which closes when another window gets the keyboard.
TEST_F(TextDialog, StaysOpenAfterADoubleClick) {
  g_CloseWindowsOnFocusLoss = true;
  auto& knob = column.Add<MKnob>("count", std::make_unique<MValueNumber<int32_t>>(3, 0, 100));
  Open(window);
  window.MoveWindowOnScreen({0, 0});
  DoubleClick(Spot::Across(knob, 0.9, 0.5));
  EXPECT_TRUE(IsOpen("EditDialog"));
  // The flag is global and would otherwise stay set for the tests that follow.
  g_CloseWindowsOnFocusLoss = false;
}

}  // namespace
