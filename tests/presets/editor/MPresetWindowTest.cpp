/*
 * Drives the preset bar and its window with real clicks and keys and checks the library file, the
 * lists on show and the value that was loaded. A test usually writes a library, opens the window
 * through the bar's button and clicks in it. Answers to dialogs are queued before the click that
 * brings them up, because that click doesn't come back until the dialog has been dealt with.
 * Settings, window and file are separate views of one state, so many tests change one and look at
 * another.
 */
#include <gmock/gmock.h>

#include "presets/TestLibrary.h"
#include "presets/editor/MPresetBar.h"
#include "presets/editor/MPresetTree.h"
#include "presets/onlineExchange.h"
#include "support/LoopbackServer.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"
#include "support/windows/zooming.h"
#include "widgets/lists/MListBox.h"
#include "widgets/trees/MTreeControlT.h"

namespace {

using testing::ElementsAre;

class PresetWindow : public WindowTest {
 protected:
  // Takes the whole document with its root element, so that a test can also write one that is cut
  // off. The folder doesn't exist at first and has to be made. The stream is a temporary, closed
  // at the end of its statement, so the bytes are in the file before anything reads it.
  void WriteLibrary(const std::string& contents) {
    const MString file = m_presets.library.GetLibraryFileName();
    std::filesystem::create_directories(PathToNative(GetPathDirectory(file)));
    std::ofstream(PathToNative(file)) << contents;
  }
  // Numbers are Air 0, Body 1 and Kick 2. Among the root's elements, index 2 is the folder Drums,
  // which some tests rely on.
  void WriteUsualLibrary() {
    WriteLibrary("<r>" + Preset("Air") + Preset("Body") + Folder("Drums", Preset("Kick") + Folder("Toms", "")) +
                 "</r>");
  }
  std::string Contents() const { return ::Describe(m_presets.library.Read()); }

  void OpenEditor(const MPresetBarOptions& options = {}) {
    m_editor = &MakeWindow("editor", "Editor");
    m_editor->SetMinClientSize(420, 60);
    m_bar = &AddPresetBar(*m_editor, m_presets, options);
    Open(*m_editor);
  }
  void ClickBar(const char* button, uint8_t keys = 0) { Click(FindCaptionButton(*m_editor, button), keys); }
  // Opens a plain editor if there is none. A test that needs options has to call OpenEditor first.
  void OpenPresets() {
    if (!m_editor) OpenEditor();
    ClickBar("presetbutton");
  }
  // Looked up on each call, since the window is closed and opened again within a test and a kept
  // reference would dangle.
  MControl& Window() { return FindWindow("Testpresets"); }
  MListBox& List() { return Find<MListBox>(Window(), "listbox"); }
  MTreeControlBase& Tree() { return Find<MTreeControlBase>(Window(), "tree"); }
  void ClickButton(const char* path) { Click(Find(Window(), path)); }
  // The text is captured by value because the handler runs after this function has returned.
  void AnswerText(const MString& text) {
    WhenModal([this, text](MControl&) {
      Type(text);
      PressKey(VK_RETURN);
    });
  }
  void AnswerError(const MString& text) {
    WhenModal([this, text](MControl& box) {
      EXPECT_THAT(Desktop::Describe(box), testing::HasSubstr(Utf8(text)));
      PressKey(VK_RETURN);
    });
  }

  TestSettings m_settings;
  // Refers into m_settings, which therefore has to be declared before it.
  MPresetManagerBase& m_presets = m_settings.presets;
  MWindow* m_editor = nullptr;
  MPresetBar* m_bar = nullptr;
};

TEST_F(PresetWindow, BeginsEmptyAndWritesNothing) {
  OpenEditor({.random = true});
  SavePicture(*m_editor, "preset-bar");
  for (const char* button : {"presetprevious", "presetnext", "Random"}) ClickBar(button);
  // With Ctrl the button doesn't open the window, which is why the plain click comes after this
  // check.
  ClickBar("presetbutton", MModifierCtrl);
  EXPECT_FALSE(IsOpen("Testpresets"));
  OpenPresets();
  EXPECT_THAT(RowTexts(Tree()), ElementsAre("Default"));
  for (const char* button : {"tree/rename", "tree/delete", "listbox/load", "listbox/replace", "listbox/delete"}) {
    EXPECT_FALSE(Find(Window(), button).IsEnabled()) << button;
  }
  // Neither the buttons nor the open window may create the file.
  EXPECT_FALSE(std::filesystem::exists(PathToNative(m_presets.library.GetLibraryFileName())));
}

TEST_F(PresetWindow, KeepsItsSizeWhenItIsMeasuredAgainWithAnEmptyFolder) {
  OpenPresets();
  const MSize size = Window().GetSize();
  // Two rounds, so that a size that grows a little with each measuring shows up.
  for (int round = 0; round < 2; ++round) ZoomStyle(*this, 1);
  EXPECT_EQ(Window().GetSize(), size);
}

TEST_F(PresetWindow, ComesBackMaximized) {
  OpenPresets();
  Window().Maximize();
  Settle();
  const MRect screen = g_Windows->GetWindowSystem().GetWindowRect(Window());
  ClickButton("closebutton");
  OpenPresets();
  EXPECT_EQ(g_Windows->GetWindowSystem().GetWindowRect(Window()), screen);
  Window().Restore();
  // No other size was ever chosen, so leaving the maximized state has to give the minimal one and
  // not the screen's.
  EXPECT_EQ(Window().GetSize(), (MSize{Window().minimalSizeX, Window().minimalSizeY}));
}

TEST_F(PresetWindow, LoadsAddsReplacesAndDeletes) {
  WriteUsualLibrary();
  // Number 2 is Kick, so the window opens on Drums instead of the top level.
  SetPresetNumber(m_presets, 2);
  OpenPresets();
  EXPECT_THAT(RowTexts(List()), ElementsAre("Kick")) << "the current preset's folder";
  Click(RowSpot(Tree(), "Default"));
  DoubleClick(RowSpot(List(), "Body"));
  EXPECT_EQ(m_settings.value, "Body");
  EXPECT_EQ(m_presets.GetCurrentPreset().GetIndex(), 1);
  SavePicture(Window(), "preset-window");

  m_settings.value = "changed";
  AnswerModal("Yes");
  ClickButton("listbox/replace");
  EXPECT_FALSE(IsOpen("Testpresets"));
  // Going to Air and back loads Body from the file again, which proves that "changed" was stored
  // there and isn't just left over in the settings.
  ClickBar("presetprevious");
  EXPECT_EQ(m_settings.value, "Air");
  ClickBar("presetnext");
  EXPECT_EQ(m_settings.value, "changed");

  OpenPresets();
  // A name that looks like markup has to be kept and shown letter by letter.
  AnswerText("<b>Mine");
  ClickButton("listbox/add");
  // The new preset joins the top level and so gets number 2, before Kick, which moves to 3.
  EXPECT_EQ(m_presets.GetCurrentPreset().GetIndex(), 2);

  OpenPresets();
  EXPECT_EQ(RowTexts(List())[List().GetCurrentIndex()], "<b>Mine");
  // A second instance writes to the same file while the window shows the older state. Deleting
  // must work on the file as it is now, or "Theirs" would be lost.
  TestSettings().presets.AddPreset("Theirs");
  Click(RowSpot(List(), "Air"));
  AnswerModal("No");
  ClickButton("listbox/delete");
  AnswerModal("Yes");
  ClickButton("listbox/delete");
  EXPECT_EQ(Contents(), "Body Drums[Kick Toms[]] <b>Mine Theirs");
  EXPECT_THAT(RowTexts(List()), ElementsAre("Body", "<b>Mine", "Theirs"));
}

TEST_F(PresetWindow, OpensOnTheLoadedPresetWhateverIsRenamedAndDeleted) {
  WriteUsualLibrary();
  SetPresetNumber(m_presets, 2);
  OpenPresets();
  AnswerText("Percussion");
  // Acts on Drums, which is selected because it holds the current preset.
  ClickButton("tree/rename");
  Click(RowSpot(Tree(), "Default"));
  Click(RowSpot(List(), "Air"));
  AnswerModal("Yes");
  ClickButton("listbox/delete");
  ClickButton("closebutton");

  OpenPresets();
  m_settings.value = "mine";
  WhenModal([this](MControl& box) {
    // With its folder renamed and Air deleted, Kick has moved from 2 to 1, yet it must still be
    // the one offered for replacing.
    EXPECT_THAT(Utf8(TextOf(Find(box, "Info"))), testing::EndsWith("Kick"));
    Click(FindByText(box, "Yes"));
  });
  ClickButton("listbox/replace");
  EXPECT_EQ(Contents(), "Body Percussion[Kick Toms[]]");
  m_settings.value = "";
  m_presets.LoadPreset(1);
  EXPECT_EQ(m_settings.value, "mine");

  // Nobody has loaded any.
  SetPresetNumber(m_presets, 0);
  OpenPresets();
  EXPECT_FALSE(Find(Window(), "listbox/replace").IsEnabled());
  PressKey(VK_DOWN);
  EXPECT_EQ(List().GetCurrentIndex(), 0);
  EXPECT_TRUE(Find(Window(), "listbox/replace").IsEnabled());
}

TEST_F(PresetWindow, StoresWhatWasConfirmedAndTellsWhatCannotBeDone) {
  WriteUsualLibrary();
  OpenPresets();
  Click(RowSpot(Tree(), "Drums"));
  // Made from a library that is gone after this statement.
  const MPresetFolder drums(*m_presets.library.Read().GetSubItems()[2]);
  m_presets.library.RenameFolder(drums, "Percussion");  // in another instance
  m_settings.value = "mine";
  AnswerModal("Yes");
  ClickButton("listbox/replace");
  // Drums no longer exists under that name, so the confirmed sound is added to the top level as
  // Kick, with number 2, instead of being dropped or written over the one in Percussion.
  EXPECT_EQ(Contents(), "Air Body Percussion[Kick Toms[]] Kick");
  EXPECT_EQ(m_presets.GetCurrentPreset().GetIndex(), 2);
  m_settings.value = "";
  m_presets.LoadPreset(2);
  EXPECT_EQ(m_settings.value, "mine");

  OpenPresets();
  Click(RowSpot(Tree(), "Percussion"));
  m_presets.library.RenameFolder(MPresetFolder(*m_presets.library.Read().GetSubItems()[2]), "Drums");
  // Two dialogs follow each other: the answer to the error is queued while the question is still
  // open, then Return confirms the question.
  WhenModal([this](MControl&) {
    AnswerError("Another instance");
    PressKey(VK_RETURN);
  });
  ClickButton("tree/delete");
  EXPECT_EQ(Contents(), "Air Body Drums[Kick Toms[]] Kick");
}

TEST_F(PresetWindow, MakesRenamesAndDeletesFolders) {
  WriteUsualLibrary();
  OpenPresets();
  Click(RowSpot(Tree(), "Drums"));
  AnswerText("Snares");
  ClickButton("tree/add");
  AnswerText("Claps");
  // The new folder is selected once it is made, so the renaming goes to Snares. After the deletion
  // Drums is selected again, as its Kick in the list shows.
  ClickButton("tree/rename");
  EXPECT_THAT(RowTexts(Tree()), ElementsAre("Default", "Drums", "Toms", "Claps"));
  AnswerModal("Yes");
  ClickButton("tree/delete");
  EXPECT_EQ(Contents(), "Air Body Drums[Kick Toms[]]");
  EXPECT_THAT(RowTexts(List()), ElementsAre("Kick"));
}

TEST_F(PresetWindow, MovesPresetsThroughFilesButTakesNoDamagedOne) {
  const TemporaryFolder folder;
  WriteUsualLibrary();
  OpenPresets();
  Click(RowSpot(Tree(), "Drums"));
  AnswerFileDialog(*this, folder.Path("kit.mpresets"));
  ClickButton("tree/export");

  Click(RowSpot(Tree(), "Toms"));
  // Both files have to be refused with nothing taken from them; the contents at the end of the
  // test would show any remains.
  const std::pair<std::string, const char*> damaged[] = {{" \n", "The XML does not contain any elements."},
                                                         {"<r>" + Preset("a"), "cut off"}};
  for (const auto& [bytes, message] : damaged) {
    AnswerFileDialog(*this, folder.Write("damaged.mpresets", bytes));
    AnswerError(message);
    ClickButton("tree/import");
  }
  AnswerFileDialog(*this, folder.Path("kit.mpresets"));
  AnswerModal("Yes");
  ClickButton("tree/import");
  // The contents of Drums arrive in Toms without a folder Drums around them.
  EXPECT_EQ(Contents(), "Air Body Drums[Kick Toms[Kick Toms[]]]");
}

TEST_F(PresetWindow, OpensOnADamagedLibraryAndLeavesItAlone) {
  // Damaged in several ways: the root is never closed, a folder has no name, and "XY" isn't hex.
  // What can be read is still listed.
  const std::string cutOff =
      "<r LastOnlineExchange=\"x\"><Directory/>" + Preset("Air") + "<preset name=\"Bad\" compressed=\"1\">XY</preset>";
  WriteLibrary(cutOff);
  // An address on this machine, so that no exchange reaches the real server.
  m_presets.exchangeAddress = "http://127.0.0.1:1/";
  AnswerError("Testpresets.xml\" is damaged.");
  OpenPresets();
  EXPECT_THAT(RowTexts(List()), ElementsAre("Air", "Bad"));
  AnswerError("Invalid character");
  DoubleClick(RowSpot(List(), "Bad"));
  EXPECT_EQ(std::filesystem::file_size(PathToNative(m_presets.library.GetLibraryFileName())), cutOff.size());
}

TEST_F(PresetWindow, SelectsThePresetAlsoBehindOnesThatDoNotFit) {
  WriteLibrary("<r>" + Preset("a") + Preset("b") + Preset("c") + Preset("d") + "</r>");
  SetPresetNumber(m_presets, 2);
  // "a" is left out, so the rows are b, c, d. Preset 2 is then row 1; taking its number for a row
  // would select "d".
  OpenEditor({.content = [](MXMLItem& preset, MControl&) -> std::optional<MContentDataRef> {
    if (preset.GetRequiredAttribute("name") == "a") return std::nullopt;
    return preset.GetRequiredAttribute("name");
  }});
  OpenPresets();
  EXPECT_EQ(RowTexts(List())[List().GetCurrentIndex()], "c");
}

TEST_F(PresetWindow, ExchangesOnlineWhenThatIsDue) {
  const std::string offer = "<r>" + Preset("Gift", "ExchangeIndex=\"1\"") + "</r>";
  MXMLItem digits;
  // The server's answer is the document written as hex digits.
  digits.SetBinaryValue(offer.data(), static_cast<int32_t>(offer.size()), true);
  LoopbackServer server({"HTTP/1.0 200 OK\r\n\r\n" + Utf8(digits.text)});
  m_presets.exchangeAddress = "http://127.0.0.1:" + MString::FromInt64(server.port) + kPresetExchangePath;
  OpenPresets();
  EXPECT_THAT(RowTexts(List()), ElementsAre("Gift"));
}

TEST_F(PresetWindow, GoesWithItsEditorAlsoWhileItAsks) {
  WriteUsualLibrary();
  OpenPresets();
  // The editor is destroyed inside the dialog's own handler, so the code that waits for the answer
  // returns into a window that is gone. It must add nothing.
  WhenModal([this](MControl&) { Destroy(*m_editor); });
  ClickButton("listbox/add");
  EXPECT_TRUE(OpenWindows().empty());
  EXPECT_EQ(Contents(), "Air Body Drums[Kick Toms[]]");
}

TEST_F(PresetWindow, KeepsItsFolderWhenItIsOpenedAgainWhileItShows) {
  WriteUsualLibrary();
  OpenPresets();
  Click(RowSpot(Tree(), "Drums"));
  // No preset is current, so a window set up afresh would show the top level and lose the chosen
  // folder.
  m_bar->OpenWindow();
  Settle();
  EXPECT_THAT(RowTexts(List()), ElementsAre("Kick"));
}

TEST_F(PresetWindow, ComesByWayOfTheMenuWhereTheBarHasOne) {
  OpenEditor({.opensMenu = true});
  // With an empty library the button leads straight to the window, without a menu.
  OpenPresets();
  ClickButton("closebutton");

  WriteUsualLibrary();
  AnswerMenu(*this, {"Body"});
  ClickBar("presetbutton");
  EXPECT_EQ(m_settings.value, "Body");
  AnswerMenu(*this, {"Add"});
  AnswerText("Mine");
  ClickBar("presetbutton");
  EXPECT_EQ(Contents(), "Air Body Drums[Kick Toms[]] Mine");
  // The picture is taken in the handler because choosing an entry closes the menu.
  WhenModal([this](MControl& menu) {
    SavePicture(menu, "preset-menu");
    ChooseFromMenu(*this, {"Edit"});
  });
  ClickBar("presetbutton");
  EXPECT_TRUE(IsOpen("Testpresets"));
}

}  // namespace
