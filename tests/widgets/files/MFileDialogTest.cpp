/*
 * Drives the file dialog with simulated clicks and keys and checks the path it returns, what it
 * remembers for the next time and which folders it touches on the calling thread. The asking calls
 * return when the dialog ends, so a test first registers what will happen inside. The files lie in
 * a host folder that the program sees as drive C:. Replacements of opendir, fdopendir and stat
 * note their paths in a list for each thread.
 */
#include <dirent.h>
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <filesystem>

#include "io/files/MFile.h"
#include "support/DriveFolder.h"
#include "support/windows/choosing.h"
#include "support/windows/zooming.h"
#include "widgets/WidgetTest.h"
#include "widgets/edits/MEdit.h"
#include "widgets/files/MDirectoryTreeControl.h"
#include "widgets/files/MFileDialog.h"
#include "widgets/files/MFileListBox.h"

// Where this thread has been.
static thread_local std::vector<std::string> g_visits;
// Notes the path, then forwards to the next definition of that name, the one in the C library.
// RTLD_NEXT matters: a plain call would end in the replacement again and recurse without end. The
// unnamed pointer only lets the compiler deduce the type for the cast.
template <class Function, class... Arguments>
static auto Visit(const std::string& path, const char* name, Function*, Arguments... arguments) {
  g_visits.push_back(path);
  return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name))(arguments...);
}
extern "C" [[gnu::visibility("default")]] DIR* opendir(const char* path) {
  return Visit(path, "opendir", &opendir, path);
}
// A descriptor carries no path, so the link below /proc/self/fd has to tell it. With the error
// code a failed lookup gives an empty path instead of an exception, and the visit is still noted.
extern "C" [[gnu::visibility("default")]] DIR* fdopendir(int descriptor) {
  std::error_code unknown;
  const auto path = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(descriptor), unknown);
  return Visit(path, "fdopendir", &fdopendir, descriptor);
}
extern "C" [[gnu::visibility("default")]] int stat(const char* path, struct stat* result) noexcept {
  return Visit(path, "stat", static_cast<int (*)(const char*, struct stat*) noexcept>(&stat), path, result);
}

namespace {

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

class FileDialog : public WidgetTest, public DriveFolder {
 protected:
  FileDialog() {
    MFile::CreatePath(GetDataFolder());
    for (const char* file : {"music/a.wav", "music/B.AIF", "music/c.txt", "music/take2.wav", "other/x.wav"})
      Write(file);
    Open(window);
  }

  std::optional<MString> AskToSave() { return AskForFileToSave(window, "save", "Save", {wave}); }
  std::optional<MString> AskToOpen() { return AskForFileToOpen(window, "open", "Open", {audio, wave, all}); }

  static MFileListBox& List(MControl& dialog) { return Find<MFileListBox>(dialog, "FileList"); }
  void EnterPath(MControl& dialog, const MString& path) {
    auto& edit = Find<MEdit>(dialog, "path");
    Click(edit);
    edit.SelectAll();
    Type(path);
    PressKey(VK_RETURN);
  }
  // Registers the answer to a box that opens later, so it must stand before the action that causes
  // the box. Text and answer are captured as copies because the lambda runs after this method has
  // returned.
  void ExpectBox(const MString& text, const MString& answer = "Button0") {
    WhenModal([=, this](MControl& box) {
      EXPECT_TRUE(ShowsText(box, text)) << Describe(box);
      Click(Find(box, answer));
    });
  }

  const MFileFilter audio = MakeFileFilter("Audio", {"wav", "aif"});
  const MFileFilter wave = MakeFileFilter("Wave", {"wav"});
  const MFileFilter all = MakeFileFilter("All", {});
};

TEST_F(FileDialog, OpensAFileAndRemembersWhereItWas) {
  WhenModal([&](MControl& dialog) {
    ExpectBox("You have to select a file.");
    Click(Find(dialog, "ok"));
    ExpectBox("Sorry, this directory is not accessible.");
    EnterPath(dialog, "C:/gone");
    EnterPath(dialog, "C:/music");
    // Audio is the first filter, which hides c.txt. Neither matching nor sorting looks at case:
    // B.AIF passes as aif and stands behind a.wav, where plain byte order would put it first.
    EXPECT_THAT(RowTexts(List(dialog)), ElementsAre("a.wav", "B.AIF", "take2.wav"));
    Click(FindByText(dialog, "Audio (aif;wav)"));
    ChooseFromMenu(*this, {"All"});
    DoubleClick(RowSpot(List(dialog), "c.txt"));
  });
  EXPECT_EQ(AskToOpen(), "C:/music/c.txt");

  WhenModal([&](MControl& dialog) {
    EnterPath(dialog, "C:/other");
    Click(Find(dialog, "cancel"));
  });
  EXPECT_EQ(AskToOpen(), std::nullopt);

  AnswerModal("ok");
  EXPECT_EQ(AskToOpen(), "C:/music/c.txt");
}

TEST_F(FileDialog, TakesItsShareOfTheScreenAtAnyZoom) {
  GetBackend().monitors = {{0, 0, 3840, 2160}};
  ZoomStyle(*this, 2);
  WhenModal([&](MControl& dialog) {
    // The shares are of real pixels, so zoom 2 does not double them: 3840 / 3 = 1280 for the
    // dialog and 3840 / 4 = 960 for the box.
    EXPECT_EQ(dialog.GetWidth(), 3840 / 3);
    WhenModal([&](MControl& box) {
      EXPECT_EQ(box.GetWidth(), 3840 / 4);
      Click(Find(box, "Button0"));
    });
    Click(Find(dialog, "ok"));
    Click(Find(dialog, "cancel"));
  });
  AskToOpen();
}

TEST_F(FileDialog, SavingAsksBeforeOverwriting) {
  WhenModal([&](MControl& dialog) {
    Type("nowhere");
    ExpectBox("You have to select a file.");
    PressKey(VK_RETURN);

    EnterPath(dialog, "C:/music");
    auto& name = Find<MEdit>(dialog, "filename");
    name.SetText("");
    ExpectBox("You have to select a file.");
    Click(Find(dialog, "ok"));

    // With a single extension in the filter the rows leave it out, so take2 stands for take2.wav.
    // The Audio filter has two extensions and shows them.
    Click(RowSpot(List(dialog), "take2"));
    EXPECT_EQ(name.GetText(), "take2");
    ExpectBox("Are you sure you want to rewrite file \"/music/take2.wav\"?", "Button1");
    Click(Find(dialog, "ok"));
    AnswerModal("Yes");
    Click(Find(dialog, "ok"));
  });
  EXPECT_EQ(AskToSave(), "C:/music/take2.wav");

  AnswerFileDialog(*this, "C:/other/new.wav");
  EXPECT_EQ(AskToSave(), "C:/other/new.wav");

  // Only a whole path leads elsewhere. These are names.
  for (const char* name : {"2: Mix", "C: minor", "C:minor", "D:", "::"}) {
    WhenModal([&](MControl& dialog) {
      EnterPath(dialog, "C:/music");
      Find<MEdit>(dialog, "filename").SetText(name);
      Click(Find(dialog, "ok"));
    });
    // The current folder goes in front and the extension of the filter behind, so D: becomes
    // C:/music/D:.wav.
    EXPECT_EQ(AskToSave(), MString("C:/music/") + name + ".wav");
  }
}

TEST_F(FileDialog, ShowsAndTakesPathsAsTheDesktopWritesThem) {
  WhenModal([&](MControl& dialog) {
    Find<MDirectoryTreeControl>(dialog, "DirectoryTree").SetRootPath("C:/music", true);
    Settle();
    EXPECT_EQ(Find<MEdit>(dialog, "path").GetText(), "/music");
    // The host's path of a folder is accepted and turned into the drive's, as the result
    // C:/other/x.wav shows. The refusal belongs to the dot entered after it and leaves the dialog
    // in other.
    EnterPath(dialog, MString(Native().c_str()) + "/other");
    ExpectBox("Sorry, this directory is not accessible.");
    EnterPath(dialog, ".");  // the host's working directory
    Click(Find(dialog, "ok"));
  });
  EXPECT_EQ(AskToOpen(), "C:/other/x.wav");
}

TEST_F(FileDialog, RemembersAPlaceBelowAnotherRoot) {
  WhenModal([&](MControl& dialog) {
    Find<MDirectoryTreeControl>(dialog, "DirectoryTree").SetRootPath("C:", true);
    EnterPath(dialog, "other");
    Click(Find(dialog, "ok"));
  });
  EXPECT_EQ(AskToOpen(), "C:/other/x.wav");
  AnswerModal("ok");
  EXPECT_EQ(AskToOpen(), "C:/other/x.wav");

  MFile::DeleteDirectory("C:/other");
  // Answers are used up in the order of their registration: the box about the missing folder comes
  // first, then the dialog itself.
  ExpectBox("Sorry, this directory is not accessible.");
  AnswerModal("cancel");
  EXPECT_EQ(AskToOpen(), std::nullopt);
}

// One on a server may answer now and hang the next time, and all windows would stand still.
TEST_F(FileDialog, LeavesAllFoldersToOtherThreads) {
  MFile::CreatePath("C:/music/old/older");
  g_visits.clear();
  // A search on this thread proves that the replacements see the library's visits. Without it the
  // empty list at the end would say nothing.
  MStringList names;
  MFile::FindFiles(true, true, "", "C:/music", false, names);
  ASSERT_THAT(g_visits, Contains(Native().string() + "/music"));
  g_visits.clear();

  for (const bool isOpenedAgain : {false, true}) {
    WhenModal([&](MControl& dialog) {
      auto& tree = Find<MDirectoryTreeControl>(dialog, "DirectoryTree");
      // The bool counts as 0 or 1: the row older is missing in the first round and has to be there
      // in the second, since the tree keeps its open folders.
      EXPECT_EQ(std::ranges::count(RowTexts(tree), MString("older")), isOpenedAgain)
          << "The tree is not as it was left";
      for (const char* shortcut : {"1", "2", "3", "0"}) Click(Find(tree, shortcut));
      Click(Find(tree, "Drives"));
      ChooseFromMenu(*this, {"File system"});
      EnterPath(dialog, "/other");
      EXPECT_THAT(RowTexts(List(dialog)), ElementsAre("x.wav"));
      EnterPath(dialog, "/music");
      for (const char* folder : {"music", "old", "music", "music", "old"}) {
        Click(RowSpot(tree, folder));
        Click(ExpandBoxSpot(tree, folder));
      }
      Click(RowSpot(tree, "older"));
      EXPECT_THAT(RowTexts(List(dialog)), IsEmpty());
      Click(RowSpot(tree, "music"));
      Click(Find(dialog, "filter"));
      ChooseFromMenu(*this, {"All"});
      EXPECT_THAT(RowTexts(List(dialog)), Contains("c.txt"));
      Click(RowSpot(List(dialog), "c.txt"));
      Click(Find(dialog, "ok"));
    });
    EXPECT_EQ(AskToOpen(), "C:/music/c.txt");
  }
  std::erase_if(g_visits, [&](const std::string& path) { return path.starts_with(PathToNative(GetDataFolder())); });
  EXPECT_THAT(g_visits, IsEmpty());
}

TEST_F(FileDialog, KeptPresetsHoldAgainstWhatIsRemembered) {
  AnswerFileDialog(*this, "C:/other/x.wav");
  AskToOpen();

  // It has the same name as the dialog asked for above, so it meets the remembered C:/other/x.wav,
  // and the values set with Keep have to win.
  MFileDialog dialog("open", MFileDialog::OpenFile, "Open", {audio});
  dialog.SetPath("C:/music", MFileDialog::Keep);
  dialog.SetFileName("take2.wav", MFileDialog::Keep);
  AnswerModal("ok");
  dialog.ShowModal(&window);
  EXPECT_EQ(dialog.GetSelectedPath(), "C:/music/take2.wav");
}

TEST_F(FileDialog, StaysBelowItsRootAndSurvivesAFaultyState) {
  MFileDialog dialog("open", MFileDialog::OpenFile, "Open", {wave, all}, {.rootPath = "C:/music"});
  Restore(dialog, {{"filterindex", "77"}, {"FileName", "c.txt"}});
  ExpectBox("Sorry, this directory is not accessible.");
  // This folder exists but lies outside the root, so it is refused with the box and the path stays
  // in C:/music.
  dialog.SetPath("../other", MFileDialog::Keep);
  EXPECT_EQ(dialog.GetSelectedPath(), "C:/music/c.txt");
}

}  // namespace
