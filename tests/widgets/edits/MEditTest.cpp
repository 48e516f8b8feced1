/*
 * Drives single-line, multi-line and combo edits by keyboard, mouse, clipboard, menus and the
 * keyboard window, and compares text, selection and scroll position. In many tests the fixture's
 * Show makes the edit and opens the window, after which keys reach the edit without a click.
 * Others set up the controls themselves because they need a second control, a loaded element or a
 * certain order. A typed letter often serves to show where the caret or the selection was.
 */
#include "core/MException.h"
#include "gui/system/clipboard.h"
#include "support/windows/choosing.h"
#include "widgets/WidgetTest.h"
#include "widgets/buttons/MButton.h"
#include "widgets/edits/MComboEdit.h"
#include "widgets/edits/MMultiLineEdit.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

using Range = MEdit::Range;

class Edit : public WidgetTest {
 protected:
  template <class T = MEdit>
  T& Show(const MString& text) {
    T& edit = column.Add<T>("edit", text);
    // A multi-line edit gets a height of 80, which gives its lines and scroll bars room. This has
    // to be done before the window is opened.
    if (edit.IsMultiLine()) edit.SetMinClientSize(0, 80);
    Open(window);
    return edit;
  }
  // x counts from the left of the client area and may lie outside it, which the tests use for
  // drags that leave the edit.
  static Spot At(MEdit& edit, int32_t x) { return {edit, edit.clientRect.left + x, edit.clientRect.top + 3}; }
  static MString Repeated(const MString& text, int count) {
    MString result;
    while (count-- > 0) result.Append(text);
    return result;
  }
  void Choose(MEdit& edit, const MString& entry) {
    RightClick(edit);
    ChooseFromMenu(*this, {entry});
  }
};

TEST_F(Edit, KeysMoveSelectAndDelete) {
  constexpr uint8_t kShift = MModifierShift;
  const struct {
    const char* what;
    std::vector<std::pair<int32_t, uint8_t>> keys;
    const char* expected;  // when x is typed afterwards
  } cases[] = {
      {"backspace at the start", {{VK_BACK, 0}}, "xabc"},
      {"delete at the end", {{VK_END, 0}, {VK_DELETE, 0}}, "abcx"},
      {"backspace", {{VK_END, 0}, {VK_BACK, 0}}, "abx"},
      {"delete", {{VK_RIGHT, 0}, {VK_DELETE, 0}}, "axc"},
      {"typing replaces", {{VK_RIGHT, 0}, {VK_END, kShift}}, "ax"},
      {"left leaves a selection", {{VK_RIGHT, 0}, {VK_END, kShift}, {VK_LEFT, 0}}, "axbc"},
      {"right leaves a selection", {{VK_END, 0}, {VK_HOME, kShift}, {VK_RIGHT, 0}}, "abcx"},
      {"selection shrunk to nothing", {{VK_END, 0}, {VK_LEFT, kShift}, {VK_RIGHT, kShift}, {VK_BACK, 0}}, "abx"},
      {"all", {{'A', MModifierCtrl}}, "x"},
      {"tabulator", {{VK_TAB, MModifierCtrl}}, "\txabc"},
  };
  auto& edit = Show("");
  // Each case starts with abc and the caret in front of it. For "left leaves a selection", bc is
  // selected and Left goes to its start, so the x lands after the a: axbc.
  for (const auto& [what, keys, expected] : cases) {
    edit.SetText("abc");
    PressKey(VK_HOME);
    for (const auto& [key, modifiers] : keys) PressKey(key, modifiers);
    Type("x");
    EXPECT_EQ(edit.GetText(), expected) << what;
  }
}

TEST_F(Edit, MousePlacesAndSelects) {
  auto& edit = Show(u"Übung-abc");
  // Both points are to the right of the text, so this puts the caret at its end and selects
  // nothing.
  Drag(At(edit, 200), At(edit, 201));
  Type("d");
  EXPECT_EQ(edit.GetText(), u"Übung-abcd");
  // The word ends at the hyphen, and its first letter counts as one character, so the range is 0
  // to 5.
  DoubleClick(At(edit, 12));
  EXPECT_EQ(edit.GetSelection(), (Range{0, 5}));
  // The drag starts behind the text and ends left of the edit, which selects all 10 characters.
  Drag(At(edit, 200), At(edit, -30));
  EXPECT_EQ(edit.GetSelection(), (Range{0, 10}));
}

TEST_F(Edit, LimitsHoldForTypingAndPasting) {
  auto& edit = Show("");
  const int& changes = Count(edit.changeEvent);
  // An edit of one line cannot hold a line break, so its two characters become two spaces. The
  // whole paste counts as one change.
  WriteClipboardText("a\r\nb");
  PressKey('V', MModifierCtrl);
  EXPECT_EQ(edit.GetText(), "a  b");
  EXPECT_EQ(changes, 1);

  edit.SetMaxLength(3);
  edit.SetFilter(&MCharFilter::IntegerFilter);
  PressKey('A', MModifierCtrl);
  Type("1");
  EXPECT_EQ(edit.GetText(), "a  ");
  // The x is filtered out and the rest cut to three characters, giving -12. Backspace leaves -1,
  // the y is refused, the 7 fits and the 8 is too much.
  WriteClipboardText("-1x234");
  PressKey('V', MModifierCtrl);
  PressKey(VK_BACK);
  Type("y78");
  EXPECT_EQ(edit.GetText(), "-17");

  edit.SetReadOnly(true);
  // Selecting and copying still work when the edit is read-only, as the clipboard shows, while
  // pasting and deleting do nothing.
  for (const int32_t key : {'A', 'C', 'V'}) PressKey(key, MModifierCtrl);
  PressKey(VK_BACK);
  EXPECT_EQ(edit.GetText(), "-17");
  EXPECT_EQ(GetClipboardText(), "-17");
}

TEST_F(Edit, ContextMenuCutsPastesAndClears) {
  auto& edit = Show("kick");
  // The new text differs from the old in case alone and must still be taken: the pasted part has a
  // capital K.
  edit.SetText("Kick");
  edit.SetSelection(0, 2);
  Choose(edit, "Cut");
  PressKey(VK_END);
  Choose(edit, "Paste");
  EXPECT_EQ(edit.GetText(), "ckKi");
  Choose(edit, "Clear");
  EXPECT_EQ(edit.GetText(), "");
}

TEST_F(Edit, FailedPasteDeletesNothing) {
  auto& edit = Show("keep");
  edit.SelectAll();
  AnswerModal("Close");
  // The selection may be deleted only once the clipboard has given a text. Otherwise a paste that
  // fails would empty the edit.
  PressKey('V', MModifierCtrl);
  EXPECT_EQ(edit.GetText(), "keep");
}

TEST_F(Edit, SecretIsNeitherCopiedNorSaved) {
  // The end of the selection lies far behind the text and is limited to its length of 6.
  auto& edit = Load<MEdit>(Element("edit", {{"text", "secret"}, {"showchar", "*"}, {"selectionend", "99"}}));
  Open(window);
  WriteClipboardText("other");
  PressKey('C', MModifierCtrl);
  EXPECT_EQ(edit.GetSelection(), (Range{0, 6}));
  EXPECT_EQ(edit.GetDisplayText(), "******");
  EXPECT_EQ(GetClipboardText(), "other");
  EXPECT_EQ(Saved(edit, "text"), "missing");
}

TEST_F(Edit, LoadedStateBringsTheCaretInside) {
  auto& edit = Show<MMultiLineEdit>("one\ntwo");
  // This leaves the caret at 7. The restored text has one character, so the caret must come back
  // to 1 for the b to follow the a.
  edit.SelectAll();
  Restore(edit, {{"text", "a"}});
  Type("b");
  EXPECT_EQ(Saved(edit, "text"), "ab");
}

TEST_F(Edit, EnterGoesToTheDefaultButtonUnlessSomebodyListens) {
  auto& edit = column.Add<MEdit>("edit");
  auto& ok = column.Add<MButton>("ok", "Ok");
  ok.SetDefaultButton();
  const int& clicks = Count(ok.clickEvent);
  Open(window);
  PressKey(VK_RETURN);
  // Count connects a listener, which is what keeps the second Return from the button. It must
  // therefore come after the first Return.
  const int& enters = Count(edit.enterEvent);
  PressKey(VK_RETURN);
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(enters, 1);
}

TEST_F(Edit, LongLineFollowsTheCaretAndComesBack) {
  auto& edit = Show(Repeated("long text ", 30));
  PressKey(VK_END);
  // The text has 300 characters. With the caret at the end, the first one visible at the left edge
  // lies beyond 200.
  EXPECT_GT(edit.CharIndexAt(At(edit, 0).point), 200);
  EXPECT_EQ(edit.CharIndexAt(At(edit, edit.clientRect.Width()).point), 300);
  PressKey('A', MModifierCtrl);
  // One letter replaces the long text, so the edit has to scroll back to its start or the letter
  // would be out of sight.
  Type("a");
  EXPECT_EQ(edit.CharIndexAt(At(edit, 0).point), 0);
}

TEST_F(Edit, CaretBlinksWhileFocused) {
  auto& edit = column.Add<MEdit>("edit");
  column.Add<MButton>("other", "Other");
  Open(window);
  // The edit is empty, so the caret stands at the left of the client area and this pixel shows it.
  // The second reading, 200 ms later, falls in the dark half of the blinking.
  const MColor on = PixelAt(At(edit, 0));
  PassTime(200);
  const MColor off = PixelAt(At(edit, 0));
  EXPECT_NE(on, off);
  PressKey(VK_TAB);
  const MColor unfocused = PixelAt(At(edit, 0));
  PassTime(200);
  EXPECT_EQ(PixelAt(At(edit, 0)), unfocused);
}

TEST_F(Edit, WrappingLosesNoCharacter) {
  const MString word = Repeated("w", 100);
  auto& edit = Show<MMultiLineEdit>("ab " + word + "\n\nc\n");
  MString joined;
  // A line's range leaves out its line break and the space at which it was wrapped, so these are
  // missing from the joined text while the letters must all be there.
  for (const Range line : edit.GetLines()) joined.Append(edit.GetText().Mid(line.start, line.Length()));
  EXPECT_EQ(joined, "ab" + word + "c");
  EXPECT_EQ(edit.GetLines().front(), (Range{0, 2}));
  // The text has 107 characters and ends with a line break, which opens an empty last line at 107.
  EXPECT_EQ(edit.GetLines().back(), (Range{107, 107}));
  // Breaking at the space and at the line breaks gives 5 lines. More than that means that the long
  // word itself was divided.
  EXPECT_GT(edit.GetLines().size(), 5u);
}

TEST_F(Edit, LinesScrollWithTheCaretAndTheWheel) {
  auto& edit = Show<MMultiLineEdit>(Repeated("line\n", 40) + Repeated("wide ", 40));
  edit.SetWrapLines(false);
  auto& vertical = Find<MScrollBar>(edit, "VScrollBar");
  // Right goes to 1, Up has no line to go to, and Down keeps the column: the second line starts at
  // 5, so the caret is at 6.
  PressKey(VK_RIGHT);
  PressKey(VK_UP);
  PressKey(VK_DOWN);
  EXPECT_EQ(edit.GetCursorPos(), 6);
  for (int i = 0; i < 20; ++i) PressKey(VK_NEXT);
  EXPECT_EQ(edit.GetCursorPos(), 200);  // the w is wider than the l
  // There are 40 short lines and the wide one, so 41 lines less those on a page is the last scroll
  // position.
  EXPECT_EQ(vertical.GetScrollPosition(), 41 - vertical.GetRange().pageSize);
  PressKey(VK_END);
  EXPECT_GT(Find<MScrollBar>(edit, "HScrollBar").GetScrollPosition(), 0);
  PressKey(VK_HOME);
  Wheel(edit, 100);
  Click(At(edit, 0));
  EXPECT_EQ(edit.GetCursorPos(), 0);
}

TEST_F(Edit, ComboOffersItsItems) {
  MXMLItem element = Element("comboedit", {{"text", "kick"}});
  MXMLItem& items = *element.AddSubItem("items");
  for (const char* text : {"Kick", "Snare"}) items.AddSubItem("item")->SetAttribute("text", text);
  auto& combo = Load<MComboEdit>(element);
  const int& changes = Count(combo.changeEvent);
  Open(window);
  PressKey(VK_DOWN);
  ChooseFromMenu(*this, {"Kick"});
  EXPECT_EQ(combo.GetText(), "Kick");
  Click(Find(combo, "Menu"));
  ChooseFromMenu(*this, {"Snare"});
  EXPECT_EQ(combo.GetText(), "Snare");
  // Choosing an item changes the text without raising changeEvent.
  EXPECT_EQ(changes, 0);

  // An item without a text is an error, and loading it has to throw.
  items.AddSubItem("item");
  EXPECT_THROW(combo.LoadFromXML(element), MException);
}

TEST_F(Edit, KeyboardWindowHandsItsTextBackWhenClosed) {
  auto& edit = column.Add<MEdit>("edit", "", MEdit::WithKeyButton);
  const int& changes = Count(edit.changeEvent);
  Open(window);
  Click(Find(edit, "Key"));
  MControl& keyboard = FindWindow("Keyboard");
  // A capital comes by itself at the start and after an exclamation mark with a space. CapsLock
  // holds until NoCapsLock, BackSpace takes the B away, and the C right after the question mark
  // stays small.
  for (const char* key :
       {"H", "I", "Spacebar", "K", "!", "Spacebar", "K", "CapsLock", "A", "B", "BackSpace", "NoCapsLock", "?", "C"}) {
    Click(Find(keyboard, key));
  }
  SavePicture(keyboard, "keyboard");
  // The edit keeps its old text while keys are clicked. Closing hands over the whole text, as a
  // single change.
  EXPECT_EQ(edit.GetText(), "");
  Click(Find(keyboard, "Close"));
  EXPECT_EQ(edit.GetText(), "Hi k! KA?c");
  EXPECT_EQ(changes, 1);
}

TEST_F(Edit, KeyboardFollowsTheFilterAndStaysOnTheScreen) {
  auto& edit = Load<MEdit>(Element("edit", {{"filter", "INT"}}));
  Open(window);
  const MRect area = window.GetScreenWorkArea();
  // Puts the window near the lower right corner, where a keyboard placed beside the edit would
  // leave the screen unless it is moved.
  window.SetWindowPosition({area.right - 60, area.bottom - 60});
  edit.ShowKeyboard();
  Settle();
  MControl& keyboard = FindWindow("Keyboard");
  EXPECT_EQ(keyboard.GetRect().Intersect(area), keyboard.GetRect());
  EXPECT_FALSE(ShowsText(keyboard, "Q"));
  EXPECT_FALSE(ShowsText(keyboard, "Enter"));
  EXPECT_FALSE(FindByText(keyboard, ".").IsEnabled());
  EXPECT_TRUE(FindByText(keyboard, "-").IsEnabled());
}

TEST_F(WindowTest, HintShowsUntilTheEditHasTheFocus) {
  for (const Look look : {Look::Dark, Look::Light}) {
    SetLook(look);
    MWindow& window = MakeWindow();
    window.flags.autoSaveState = false;
    auto& column = window.AddLayout<MLayoutVertical>();
    // The first control gets the focus on opening, so the search edit is without it and shows its
    // hint.
    column.Add<MEdit>("name", "Warm vocals", MEdit::WithKeyButton).SetSelection(5, 11);
    auto& search = column.Add<MEdit>("search");
    search.hint = "Search";
    column.Add<MComboEdit>("combo", "Kick");
    auto& notes =
        column.Add<MMultiLineEdit>("notes", "Takes the boom out of close vocals, and adds a little air.\nMix");
    notes.SetMinClientSize(220, 70);
    notes.SetSelection(40, 61);
    Open(window);
    SavePicture(window, look == Look::Dark ? "edits-dark" : "edits-light");

    const auto isBlank = [&] {
      const int32_t y = search.GetHeight() / 2;
      for (int32_t x = 10; x < 40; ++x) {
        // Compares 30 pixels at half height with one at x = 100, which has to lie behind the
        // hint's text. A difference means that something is drawn there.
        if (PixelAt({search, x, y}) != PixelAt({search, 100, y})) return false;
      }
      return true;
    };
    EXPECT_FALSE(isBlank());
    PressKey(VK_TAB);
    EXPECT_TRUE(isBlank());
    // The next round builds its own window in the other look, so this one is removed first.
    Destroy(window);
  }
}

}  // namespace
