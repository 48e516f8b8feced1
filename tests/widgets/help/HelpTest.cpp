/*
 * Checks help texts on their way from the controls of a small window to the help dialog and to
 * exported HTML. BuildHelpPage collects the markup, F1 or the caption button shows it in a modal
 * dialog, and a button there or GenerateDocumentation writes the page and its pictures. Since the
 * dialog is modal, its answers are registered before it opens. The function that opens files on
 * the desktop is replaced during each test and puts its targets into g_Opened.
 */
#include <gmock/gmock.h>

#include <set>
#include <sstream>

#include "graphics/MBitmap.h"
#include "gui/MGuiServices.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MPanel.h"
#include "gui/controls/MWindowData.h"
#include "gui/layouts/layouts.h"
#include "gui/system/MWindows.h"
#include "io/files/MFile.h"
#include "io/files/MModuleData.h"
#include "platform/launch.h"
#include "platform/windows/keys.h"
#include "richtext/help/helpPage.h"
#include "richtext/help/helpTags.h"
#include "support/DriveFolder.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"
#include "widgets/buttons/MButton.h"
#include "widgets/help/helpCommands.h"
#include "widgets/labels/MStatic.h"
#include "widgets/lists/MListBox.h"

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

std::vector<std::string> g_Opened;

// A file that can't be opened gives an empty string and no error, so a check that something is
// missing needs another one that something is there.
std::string Read(const fs::path& path) { return (std::ostringstream() << std::ifstream(path).rdbuf()).str(); }

std::set<std::string> FilesIn(const fs::path& folder) {
  std::set<std::string> names;
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (entry.path().extension() == ".png") names.insert(entry.path().lexically_relative(folder));
  }
  return names;
}

class Help : public WindowTest {
 protected:
  Help() {
    g_Opened.clear();
    window.SetHelpText("<name>Band</name> is one of the filters of the equalizer.");
    window.AddCaptionButton("Save", MStdIcon::Save).infoText =
        "<name><img icon=save> button</name> saves the band as a preset.";
    panel.SetCaption("Dynamics");
    panel.flags.partOfParentHelp = true;
    reset.SetHelpText(
        u"<name>Reset</name> brings the band back to <value>Default</value>, whatever the <reference>dynamics"
        u"</reference> have made of it: café, 1 €.<p><example>For example, try it after a long session of boosting "
        u"and cutting, when nothing sounds right any more.</example><shortcut>Ctrl+R</shortcut>");
    list.SetHelpText("<name>Shapes</name> lists the shapes that the band can have.");
    list.SetMinClientSize(200, 60);
    Open(window);
  }
  ~Help() override { g_OpenWithDesktop = m_opener; }

  // The page begins with the definitions of the tag sets, which are cut off here. The markup is no
  // path: PathToNative just turns it into a std::string.
  static std::string PageOf(MControl& control) {
    return PathToNative(BuildHelpPage(control).markup.Mid(GetHelpTagSets().Length()));
  }
  // The help is that of the control under the mouse, so the pointer has to move there before the
  // key.
  void PressF1(MControl& control, uint8_t keys = 0) {
    MoveMouse(control);
    PressKey(VK_F1, keys);
  }

  MWindow& window = MakeWindow("Vantorel Band", "Band");
  MLayout& top = window.AddLayout<MLayoutTop>();
  MStatic& label = top.Add<MStatic>("label", "No help here");
  MPanel& panel = window.AddLayout<MLayoutTop>().Add<MPanel>("panel", MPanel::Framed);
  MButton& reset = panel.AddLayout<MLayoutTop>().Add<MButton>("reset", "Reset");
  MListBox& list = window.AddLayout<MLayoutTop>().Add<MListBox>("list");

 private:
  // Installs the replacement while the fixture is built and keeps the former function, which the
  // destructor puts back for other tests. The lambda can become a plain function pointer only
  // without captures, hence the global list.
  DesktopOpener* m_opener = std::exchange(g_OpenWithDesktop, [](const std::string& target, bool) {
    g_Opened.push_back(target);
    return 0;
  });
};

TEST_F(Help, PageListsWhatLiesBelowTheControl) {
  window.SetHelpText("W");
  window.captionButtonList[0]->infoText = "C";
  reset.SetHelpText("R");
  list.SetHelpText("L");
  const std::string line = "<justify><s/></justify>";
  // The window comes first, then its caption button and the controls in their layout order. The
  // panel has no text and adds no entry, but the button inside it is listed.
  EXPECT_THAT(PageOf(window),
              testing::StartsWith(line + "W" + line + "C" + line + "R" + line + "L<p/><p><i><cgreen>Move"));

  window.captionButtonList[0]->visible = false;
  reset.SetVisible(false);
  list.flags.listedInParentHelp = false;
  EXPECT_EQ(PageOf(window), line + "W");
  list.flags.listedInParentHelp = true;
  window.flags.helpEnabled = false;
  // Without help enabled the window keeps its own text, but the list is left out even though it is
  // listed again.
  EXPECT_EQ(PageOf(window), line + "W");
}

TEST_F(Help, PageTellsOfTheKindOfControlAndFollowsToTheParent) {
  EXPECT_THAT(PageOf(list), testing::ContainsRegex("^<center.*Control meaning.*Shapes.*<p/><center.*General control "
                                                   "usage.*<li>.*</li></td></tr>$"));
  list.SetHelpText({});
  EXPECT_THAT(PageOf(list), testing::StartsWith("<center invert=1 singleline=1><l2>General control usage"));

  list.SetHelpText("Hidden");
  list.flags.useParentHelp = true;
  window.flags.helpEnabled = false;
  // The page passes to the window and takes its text, though help is disabled there, and the
  // list's own text stays out.
  EXPECT_EQ(BuildHelpPage(list).control, &window);
  EXPECT_THAT(PageOf(list), testing::AllOf(HasSubstr("<name>Band"), HasSubstr("<li>"), Not(HasSubstr("Hidden"))));
}

TEST_F(Help, KeyAndCaptionButtonOpenThePage) {
  const auto look = [&](const char* picture) {
    WhenModal([=, this](MControl& help) {
      EXPECT_EQ(help.GetTitle(), "Information");
      EXPECT_EQ(help.GetWindowData().owner, &window);
      EXPECT_LT(Find(help, "Generate").originX, Find(help, "okbutton").originX);
      SavePicture(help, picture);
      Click(Find(help, "okbutton"));
    });
  };
  look("help-list");
  PressF1(list, MModifierShift);
  look("help-window");
  Click(Find(window, "Help"));
  EXPECT_TRUE(g_Opened.empty());
  EXPECT_FALSE(fs::exists(PathToNative(ResolveRelativePath("Documentations", GetDataFolder()))));
}

TEST_F(Help, LongPageScrollsToItsEnd) {
  MString text;
  for (int i = 0; i < 40; ++i) text.Append("<p>" + reset.helpText);
  // Two magenta paragraphs mark the end of the text, to be found by color in the picture.
  reset.SetHelpText(text + "<p fill=FF00FF>.<p fill=FF00FF><l4>");
  WhenModal([&](MControl& help) {
    MControl& viewer = Find(help, "viewer");
    for (int i = 0; i < 10; ++i) Wheel(viewer, -50);
    EXPECT_FALSE(Find(viewer, "hscrollbar").IsEnabled());
    SavePicture(help, "help-long");
    bool isEndShown = false;
    const MBitmap picture = Picture(viewer);
    for (int32_t y = 0; y < picture.GetHeight(); ++y) {
      const MColor pixel = picture.GetPixel(picture.GetWidth() / 2, y);
      // Accepts magenta of any brightness: equal red and blue with hardly any green. FF00FF
      // passes, and so would a darker 800080.
      isEndShown |= pixel.green < 10 && pixel.red > 0 && pixel.red == pixel.blue;
    }
    EXPECT_TRUE(isEndShown);
    PressKey(VK_ESCAPE);
  });
  PressF1(reset);
}

TEST_F(Help, OnlyTheCaptionButtonSaysThatThereIsNone) {
  // No answer is registered, so a dialog opened by the key would fail the test.
  PressF1(label);
  WhenModal([&](MControl& help) {
    EXPECT_TRUE(ShowsText(help, "Sorry, no help is defined for this control."));
    EXPECT_FALSE(ShowsText(help, "View in web browser"));
    Click(Find(help, "okbutton"));
  });
  ShowControlHelp(MHelpMode::CaptionButton, label);
}

TEST_F(Help, FaultyMarkupIsReported) {
  reset.SetHelpText("a <b =");
  AnswerModal("Close");
  PressF1(reset);
}

// Some of these come with a stranger's preset.
TEST_F(Help, BrowserRunsNothingThatStandsInATextOrName) {
  const MString script = "<script>a()</script>";
  window.SetHelpText({});
  window.name = script;
  window.captionButtonList[0]->infoText = reset.helpText = "<name>" + script + "</name>" + script;
  AnswerModal("View in web browser");
  Click(Find(window, "Help"));
  // Just the opening bracket is replaced, which is why the expected text still has the closing
  // one.
  EXPECT_THAT(Read(g_Opened.at(0)), testing::AllOf(HasSubstr("&lt;script>a()"), Not(HasSubstr("<script"))));
}

TEST_F(Help, BrowserButtonWritesAndOpensThePage) {
  AnswerModal("View in web browser");
  Click(Find(window, "Help"));
  const fs::path folder = fs::path(PathToNative(GetDataFolder())).parent_path() / "Documentations/Band";
  ASSERT_THAT(g_Opened, ElementsAre(folder / "Band_documentation.htm"));
  const std::string page = Read(g_Opened[0]);
  EXPECT_THAT(page, HasSubstr("\n\n<h1>Band</h1>\n<img src=\"images/Vantorel Band.png\" align=\"center\" />\n\n<p>\n"));
  EXPECT_THAT(page, HasSubstr("/> button</h3>\n\n<p>\n<span class=\"name\">the button</span> saves"));
  EXPECT_THAT(page, HasSubstr("\n\n<h3><img src=\"images/Vantorel Band_panel_reset.png\" />\nReset</h3>\n<p>\n"));
  // The page has one byte for a character: é is E9 in Latin-1, while € lies beyond that at U+20AC
  // and is written as its decimal number, 8364.
  EXPECT_THAT(page, HasSubstr("caf\xE9, 1 &#8364;."));
  EXPECT_THAT(page, HasSubstr("<h2>Listbox</h2>\n\n<img src=\"images/controls/Vantorel Band_list.png\""));
  EXPECT_THAT(page, EndsWith("\n</body>\n"));
}

TEST_F(Help, NameOfAControlCannotLeadOutOfTheFolder) {
  reset.name = "./.Vantorel ";
  // The first answer starts the export from the help dialog, the second closes the message that
  // refuses the name.
  AnswerModal("View in web browser");
  AnswerModal("Close");
  PressF1(reset);
  EXPECT_TRUE(g_Opened.empty());
}

TEST_F(Help, ControlMayGoWhileItsPageIsOpen) {
  WhenModal([&](MControl& help) {
    // The fixture's reference is dead from here on, so nothing after this may use reset. The
    // dialog must notice that its control is gone and do nothing for the button.
    delete &reset;
    Click(Find(help, "Generate"));
  });
  PressF1(reset);
  EXPECT_TRUE(g_Opened.empty());
}

TEST_F(Help, ExportReplacesItsOwnPicturesAndNoOthers) {
  const TemporaryFolder folder;
  folder.Write("images/own.png");
  folder.Write("outside.png");
  // The list of pictures from an earlier export, here with an entry that leads out of the images
  // folder. The export may delete pictures of its own, but not this file.
  folder.Write("images/.exported", R"(<pictures><picture name="../outside.png"/></pictures>)");
  ASSERT_TRUE(GenerateDocumentation(window, folder.Path("page.htm")));
  std::set<std::string> files = FilesIn(folder.Native());
  EXPECT_TRUE(files.contains("images/own.png") && files.contains("outside.png"));

  reset.flags.listedInParentHelp = false;
  ASSERT_TRUE(GenerateDocumentation(window, folder.Path("page.htm")));
  // The result 1 proves that the first export had made this picture. The second has deleted it, as
  // its control is no longer listed, and left the others.
  EXPECT_EQ(files.erase("images/Vantorel Band_panel_reset.png"), 1u);
  EXPECT_EQ(FilesIn(folder.Native()), files);

  AnswerModal("Close");
  EXPECT_FALSE(GenerateDocumentation(window, folder.Path("missing/page.htm")));
}

TEST_F(Help, ExportFramesThePageWithWhatItFinds) {
  const DriveFolder drive;
  // Each file contains its own name, so the expected text shows which section went where.
  for (const char* name : {"INTRO", "EXTRA", "2", "OUTRO"}) drive.Write(std::string("GENDOC_") + name + ".txt", name);
  g_Windows->GetModule()->documentationExports.Append("C:/GENDOC_EXTRA.txt");
  const fs::path sections = fs::path(PathToNative(MModuleData::GetGlobalDataPath())) / "Doc";
  fs::create_directories(sections);
  for (const std::string name : {"DTAGS", "DBEGIN", "DBEGINMAIN", "DEND"})
    std::ofstream(sections / (name + ".txt")) << name;

  // A main window gets the DBEGINMAIN section and the control specification. The dialog further
  // down gets neither, so EXTRA2 is followed directly by DEND.
  window.flags.mainWindow = true;
  ASSERT_TRUE(GenerateDocumentation(window, "C:/page.htm"));
  EXPECT_THAT(Read(drive.Native() / "page.htm"),
              testing::ContainsRegex("</title>\nDTAGS\n.*<body>\nINTRODBEGIN\nDBEGINMAIN\n\n\n<h1>Tessivar</h1>.*"
                                     "EXTRA2\n\n\n\n<br /><h1>Control specification.*DEND\nOUTRO</body>\n$"));

  MWindow& dialog = Make<MWindow>(&window, "dialog", "Dialog");
  Open(dialog);
  ASSERT_TRUE(GenerateDocumentation(dialog, "C:/page.htm"));
  EXPECT_THAT(Read(drive.Native() / "page.htm"), HasSubstr("INTRODBEGIN\n\n\n<h1>dialog</h1>"));
  EXPECT_THAT(Read(drive.Native() / "page.htm"), HasSubstr("EXTRA2DEND"));
}

TEST_F(Help, ButtonWithAllKeysExportsOnTheLeftAndSavesAPictureOnTheRight) {
  const DriveFolder drive;
  // Number 00 is taken, so the picture must become 01.
  drive.Write("Tessivar00.png");
  AnswerFileDialog(*this, "C:/manual.htm");
  Click(Find(window, "Help"), MModifierKeys);
  EXPECT_TRUE(PathExists("C:/manual.htm"));
  EXPECT_FALSE(PathExists("C:/Tessivar01.png"));
  RightClick(Find(window, "Help"), MModifierKeys);

  MBitmap picture;
  picture.LoadPNGFile("C:/Tessivar01.png");
  EXPECT_EQ(picture.GetWidth(), window.GetWidth());
  EXPECT_EQ(g_Windows->GetGlobalCursor(), MWindows::kNoCursor);
}

}  // namespace
