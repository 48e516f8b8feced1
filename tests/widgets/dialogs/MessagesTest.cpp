#include "gui/system/MWindows.h"
#include "widgets/WidgetTest.h"
#include "widgets/dialogs/messages.h"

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
    EXPECT_EQ(AskQuestion("Sure?", &window, !answer), answer);

    WhenModal([&](MControl&) {
      PressKey(VK_ESCAPE);
      EXPECT_TRUE(IsOpen("Question"));
      PressKey(VK_RETURN);
    });
    EXPECT_EQ(AskQuestion("Sure?", &window, answer), answer);
  }
}

TEST_F(MessagesTest, BusyCursorPausesWhileABoxIsOpen) {
  const MGlobalCursorGuard busy(MStdCursor::Wait);
  WhenModal([&](MControl&) {
    EXPECT_EQ(g_Windows->GetGlobalCursor(), MWindows::kNoCursor);
    PressKey(VK_RETURN);
  });
  ShowErrorMessage("Text", &window);
  EXPECT_EQ(g_Windows->GetGlobalCursor(), MStdCursor::Wait);
}

TEST_F(MessagesTest, LongMessageWrapsAndFits) {
  MString words;
  for (int i = 0; i < 40; ++i) words.Append("The file could not be read. ");
  WhenModal([&](MControl& box) {
    auto& text = Find(box, "Info");
    EXPECT_LE(text.ComputePlasticExtent(MPlasticGiven::Width, text.GetWidth()), text.GetHeight());
    EXPECT_LT(box.GetWidth(), box.GetScreenWorkArea().Width() / 2);
    PressKey(VK_RETURN);
  });
  ShowErrorMessage(words, &window);
}

}  // namespace
