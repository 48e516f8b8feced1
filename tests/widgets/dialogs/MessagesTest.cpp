/*
 * Opens message boxes and a question, and checks their titles, keys, cursor and size. Showing a
 * box blocks until it is closed, so each test registers with WhenModal or AnswerModal what to do
 * in it before opening it. The fixture opens the parent window first.
 */
#include "gui/controls/MWindowData.h"
#include "gui/system/MWindows.h"
#include "widgets/WidgetTest.h"
#include "widgets/dialogs/messages.h"
#include "widgets/edits/MEdit.h"

namespace {

class MessagesTest : public WidgetTest {
 protected:
  MessagesTest() { Open(window); }
};

TEST_F(MessagesTest, BoxesHaveTheirTitlesAndCloseOnEscape) {
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"Information", [&] { ShowInformationMessage("Text", &window); }},
      {"Error", [&] { ShowErrorMessage(MException("", "Text", MExceptionGeneral), nullptr); }},
      {"Own", [&] { ShowErrorMessage("Text", &window, "Own"); }},
  };
  for (const auto& test : cases) {
    WhenModal([&](MControl& box) {
      EXPECT_EQ(box.GetTitle(), test.first);
      EXPECT_TRUE(ShowsText(box, "Text"));
      PressKey(VK_ESCAPE);
    });
    test.second();
  }
}

TEST_F(MessagesTest, QuestionWaitsForYesOrNo) {
  for (const bool answer : {true, false}) {
    AnswerModal(answer ? "Yes" : "No");
    // The default is the opposite of the button clicked, so the result must come from the click.
    EXPECT_EQ(AskQuestion("Sure?", &window, !answer), answer);

    WhenModal([&](MControl&) {
      // Escape must leave the question open, as it is neither Yes nor No. Return then takes the
      // default, which is the last argument of the call below.
      PressKey(VK_ESCAPE);
      EXPECT_TRUE(IsOpen("Question"));
      PressKey(VK_RETURN);
    });
    EXPECT_EQ(AskQuestion("Sure?", &window, answer), answer);
  }
}

TEST_F(MessagesTest, BusyCursorPausesWhileABoxIsOpen) {
  // The guard keeps the waiting cursor for the whole test. The box suspends it and has to put it
  // back when it closes.
  const MGlobalCursorGuard busy(MStdCursor::Wait);
  WhenModal([&](MControl&) {
    EXPECT_EQ(g_Windows->GetGlobalCursor(), MWindows::kNoCursor);
    PressKey(VK_RETURN);
  });
  ShowErrorMessage("Text", &window);
  EXPECT_EQ(g_Windows->GetGlobalCursor(), MStdCursor::Wait);
}

TEST_F(MessagesTest, ABoxIsAsHighAsItsTextAndFitsTheScreen) {
  // The texts run from 7 pieces to 300, which is 8400 characters and tests the limit of the
  // screen. The last is 440 characters without a space, so it cannot be wrapped between words.
  const struct {
    const char* piece;
    int count;
    bool isRich;
  } cases[] = {{"The file could not be read. ", 7, false},
               {"The file could not be read. ", 40, false},
               {"The file could not be read. ", 40, true},
               {"The file could not be read. ", 300, false},
               {"/Recordings", 40, false}};
  for (const auto& test : cases) {
    SCOPED_TRACE(testing::Message() << test.count << " x " << test.piece);
    MString message;
    for (int i = 0; i < test.count; ++i) message.Append(test.piece);
    WhenModal([&](MControl& box) {
      auto& text = Find(box, "Info");
      // Asks for the height that the text needs at its present width. The box must give it that
      // much, and less than 40 pixels more.
      const int32_t needed = text.ComputePlasticExtent(MPlasticGiven::Width, text.GetWidth());
      EXPECT_LE(needed, text.GetHeight());
      EXPECT_LT(text.GetHeight(), needed + 40);
      // An intersection equal to the box itself means that no part of it lies outside the work
      // area.
      EXPECT_EQ(box.GetRect().Intersect(box.GetScreenWorkArea()), box.GetRect());
      PressKey(VK_RETURN);
    });
    ShowErrorMessage(test.isRich ? MContentDataRef::FromRichText(message) : MContentDataRef(message), &window);
  }
}

TEST_F(MessagesTest, TheEnterThatOpensABoxDoesNotAnswerIt) {
  auto& edit = column.Add<MEdit>("path");
  edit.enterEvent.Connect(&window, [&] { ShowErrorMessage("Text", &window); });
  edit.SetFocus();
  WhenModal([&](MControl& box) {
    // The box was opened by pressing Return, so the key comes up while the box is there. That must
    // not count as an answer; a new press does.
    GetBackend().ReleaseKey(VK_RETURN);
    Settle();
    EXPECT_EQ(box.GetWindowData().modalResult, MModalValue::None);
    PressKey(VK_RETURN);
  });
  PressKey(VK_RETURN);
}

}  // namespace
