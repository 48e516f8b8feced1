/*
 * Drives the dialog that configures a style and checks the live style of the open window while the
 * dialog is still up. What is to happen in a dialog is registered with WhenModal first and runs
 * inside the later call that opens it. The fixture keeps a copy of the main colours from before
 * the test, against which undoing and loading are measured.
 */
#include "support/TemporaryFolder.h"
#include "support/windows/choosing.h"
#include "widgets/WidgetTest.h"
#include "widgets/colors/MColorButton.h"
#include "widgets/colors/MStyleConfiguration.h"

namespace {

class StyleConfiguration : public WidgetTest {
 protected:
  StyleConfiguration() { Open(window); }
  // Works in an open configuration dialog. The answer for the colour editor is registered before
  // the click that opens it, and the second palette button there is red.
  void ChooseRed(MControl& dialog) {
    WhenModal([this](MControl& editor) {
      Click(*FindAll<MColorButton>(editor)[1]);
      Click(Find(editor, "buttonok"));
    });
    Click(Find(dialog, "maincoloreditor2"));
  }

  // A cast to a reference throws std::bad_cast if the window has a style of another type, so no
  // test runs with the wrong one.
  MTexturedStyle& style = dynamic_cast<MTexturedStyle&>(window.GetStyle());
  const MBaseStyle::MainColors colors = style.GetMainColors();
};

TEST_F(StyleConfiguration, ChangesApplyAtOnceAndCancelTakesAllBack) {
  const int32_t width = window.GetWidth();
  // This body does not run here but within the first EditConfiguration below, so the checks after
  // that call see the state after Cancel.
  WhenModal([&](MControl& dialog) {
    Click(RowSpot(Find<MStringListBox>(dialog, "styles"), "Default (light)"));
    EXPECT_EQ(style.GetStyleName(), "Default (light)");
    SavePicture(dialog, "style-light");
    ChooseRed(dialog);
    EXPECT_EQ(style.GetMainColors()[2], MColor(255, 0, 0));
    // The key goes to the control with the focus. The key and the wheel each add 0.1, from 1 to
    // 1.1 and then 1.2.
    Find(dialog, "resizex").SetFocus();
    PressKey(VK_UP);
    EXPECT_DOUBLE_EQ(style.GetZoomX(), 1.1);
    Wheel(Find(dialog, "resizex"), 1);
    EXPECT_DOUBLE_EQ(style.GetZoomX(), 1.2);
    EXPECT_GT(window.GetWidth(), width);
    Click(Find(dialog, "cancel"));
  });
  // The result does not tell Ok from Cancel: it is true here, where changes were cancelled, and
  // false below, where Ok follows no change.
  EXPECT_TRUE(style.EditConfiguration(&window));
  EXPECT_EQ(style.GetStyleName(), "Default");
  EXPECT_EQ(style.GetMainColors(), colors);
  EXPECT_EQ(style.GetZoomX(), 1);
  EXPECT_EQ(window.GetWidth(), width);

  AnswerModal("ok");
  EXPECT_FALSE(style.EditConfiguration(&window));
}

TEST_F(StyleConfiguration, TheHighlightOfSelectorsColorsThem) {
  // Saves the present settings, replaces the style's name and the fourth main colour in them, and
  // loads them back. The rest stays as it was, and the result is the highlight colour that the
  // style makes of them.
  const auto use = [&](const MString& name, const MColor& highlight) {
    MXMLItem settings;
    style.SaveSettings(settings);
    settings.SetAttribute("Style", name);
    settings.SetAttribute("maincolor3", highlight.ToHexText());
    style.Reconfigure([&] { style.LoadSettings(settings); });
    return style.GetColor(MStdColor::Highlight);
  };
  for (const MString& name : style.GetStyleNames()) {
    SCOPED_TRACE(testing::PrintToString(name));
    const MColor usual = use(name, colors[3]);
    for (const auto channel : {&MColor::red, &MColor::green, &MColor::blue}) {
      MColor pure(0, 0, 0);
      pure.*channel = 255;
      const MColor seen = use(name, pure);  // which is what a chosen cell is filled with
      for (const auto other : {&MColor::red, &MColor::green, &MColor::blue}) {
        if (other != channel) {
          // The chosen channel must be more than twice as strong as the others: 200 beside 90
          // would pass, 200 beside 100 would not.
          EXPECT_GT(seen.*channel, 2 * seen.*other);
        }
      }
    }
    // Going back to the first highlight must give the first result, so nothing of the pure colours
    // may linger.
    EXPECT_EQ(use(name, colors[3]), usual);
  }
}

TEST_F(StyleConfiguration, DefinitionsGoToFilesAndADamagedOneChangesNothing) {
  const TemporaryFolder folder;
  WhenModal([&](MControl& dialog) {
    SavePicture(dialog, "style-base");
    AnswerFileDialog(*this, folder.Path("mine.mrf"));
    // The definition is saved before red is chosen, so loading it later has to bring the earlier
    // colour back.
    Click(Find(dialog, "savedef"));
    ChooseRed(dialog);

    AnswerFileDialog(*this, folder.Write("damaged.mrf", "nonsense"));
    // Two answers are lined up before the click: the file dialog gets the damaged file, and the
    // message that follows is closed.
    AnswerModal("Close");
    Click(Find(dialog, "loaddef"));
    EXPECT_EQ(style.GetMainColors()[2], MColor(255, 0, 0));

    AnswerFileDialog(*this, folder.Path("mine.mrf"));
    Click(Find(dialog, "loaddef"));
    EXPECT_EQ(Find<MColorButton>(dialog, "maincoloreditor2").GetShownColor(), colors[2]);
    Click(Find(dialog, "ok"));
  });
  // The qualified name calls the version of the base class, even if the textured style overrides
  // it.
  EXPECT_TRUE(style.MBaseStyle::EditConfiguration(&window));
}

}  // namespace
