/*
 * Runs the selector, a directory tree joined with a file list, on folders below C:/lib. A test
 * writes its extra files first and then calls Start, which builds the selector and waits for its
 * first reading. From there clicks in the tree change the list, and creating, renaming and
 * deleting are checked in the rows as well as on the drive. A replaced mkdir notes the folders
 * made on the test's own thread.
 */
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <filesystem>

#include "io/files/MFile.h"
#include "support/DriveFolder.h"
#include "support/windows/choosing.h"
#include "widgets/WidgetTest.h"
#include "widgets/edits/MEdit.h"
#include "widgets/files/MDirectoryTreeControl.h"
#include "widgets/files/MFileListBox.h"
#include "widgets/files/MFileSelector.h"

// The folders that this thread has made.
static thread_local std::vector<std::string> g_madeFolders;
// Forwards to the C library through RTLD_NEXT, as a plain call would come back here. Just the last
// part of the path is noted, so a test needs no host path to compare.
extern "C" [[gnu::visibility("default")]] int mkdir(const char* path, mode_t mode) noexcept {
  g_madeFolders.push_back(std::filesystem::path(path).filename());
  return reinterpret_cast<decltype(&mkdir)>(dlsym(RTLD_NEXT, "mkdir"))(path, mode);
}

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

class FileSelector : public WidgetTest, public DriveFolder {
 protected:
  void Start(const MString& root = "C:/lib") {
    selector = &column.Add<MFileSelector>("selector", root, &filters);
    selector->SetMinClientSize(500, 300);
    Open(window);
    selector->Refresh();
    Settle();
  }
  MDirectoryTreeControl& Tree() const { return selector->GetTree(); }
  MFileListBox& List() const { return selector->GetList(); }
  void AnswerText(const MString& text) {
    WhenModal([this, text](MControl& dialog) {
      FindAll<MEdit>(dialog)[0]->SetText(text);
      Click(Find(dialog, "Ok"));
    });
  }

  FileSelector() {
    for (const char* file : {"lib/Drums/kick.wav", "lib/Drums/Old/a.wav", "lib/bass/low.wav", "lib/take1.wav",
                             "lib/Zither.WAV", "lib/notes.txt"}) {
      Write(file);
    }
    filters.Append(std::make_unique<MFileFilter>());
    filters[0]->extensions.Append("wav");
  }

  MFileFilterList filters;
  // Null until Start has run, so Tree and List may not be called before it.
  MFileSelector* selector = nullptr;
};

TEST_F(FileSelector, ListFollowsTheTree) {
  Start();
  const int& changes = Count(selector->DirectoryChangeEvent);
  const int& choices = Count(selector->FileChooseEvent);
  EXPECT_THAT(RowTexts(Tree()), ElementsAre("Root", "bass", "Drums"));
  EXPECT_THAT(RowTexts(List()), ElementsAre("take1", "Zither"));
  EXPECT_TRUE(Tree().GetRoot()->FindChild("bass")->IsLeaf());

  Click(RowSpot(Tree(), "Drums"));
  DoubleClick(RowSpot(List(), "kick"));
  EXPECT_EQ(List().GetCurrentItemPath(), "C:/lib/Drums/kick.wav");
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(choices, 1);

  // The folder goes without the tree's knowledge, so its row is still there to click. The list
  // then is disabled and empty instead of keeping old files.
  MFile::DeleteDirectory("C:/lib/bass");
  Click(RowSpot(Tree(), "bass"));
  EXPECT_FALSE(List().IsEnabled());
  EXPECT_THAT(RowTexts(List()), IsEmpty());
}

TEST_F(FileSelector, PathsTellNamesApartThatDifferInCase) {
  Write("lib/drums/Kick.wav");
  Write("lib/drums/kick.wav");
  Start();
  for (const char* name : {"kick.wav", "Kick.wav"}) {
    // The folder missing doesn't exist, so the selector settles for its parent and still looks for
    // the file there. That parent has to be drums and not the fixture's Drums, which holds a
    // kick.wav too.
    selector->SetPath("drums/missing", name);
    EXPECT_EQ(List().GetCurrentItemPath(), MString("C:/lib/drums/") + name);
  }
}

TEST_F(FileSelector, DirectoriesHaveTheirOwnLook) {
  MBitmap(16, 16).SaveToFile("C:/lib/Drums/.directoryicon");
  Write("lib/Drums/Old/.directoryicon", "damaged");
  Write("lib/Drums/.dirsettings", "<settings font=\"bold\"/>");
  Write("lib/bass/.dirsettings", "<<<");
  Start();
  MDirectoryTreeDynamic& drums = *Tree().GetRoot()->FindChild("Drums");
  MDirectoryTreeDynamic& bass = *Tree().GetRoot()->FindChild("bass");
  const auto width = [&](const MContentDataRef& content) {
    return content->GetMinimalSize(*MMeasureDrawer(window)).width;
  };
  EXPECT_GE(width(drums.GetContent()), width(MContentDataRef("Drums").WithFont(MStdFont::Bold)) + 16);
  // A damaged picture still takes 16 pixels beside the name, while broken settings, as in bass,
  // leave the plain look.
  EXPECT_GE(width(drums.FindChild("Old")->GetContent()), width("Old") + 16);
  EXPECT_EQ(width(bass.GetContent()), width("bass"));
}

// Anybody may have put them there, also in a folder for all users.
TEST_F(FileSelector, TheLookOfDirectoriesTakesNeitherTimeNorMemory) {
  for (const char* name : {"bass", "Drums"}) Write(std::string("lib/") + name + "/.dirsettings", "<a font=\"bold\"/>");
  // The same settings as in bass, now padded to 1 GiB, are ignored, so Drums gets no font.
  std::filesystem::resize_file(PathToNative("C:/lib/Drums/.dirsettings"), 1 << 30);
  for (const auto& [side, isShown] : {std::pair(256, true), {257, false}}) {
    // Neither folder has a picture of its own, so both take that of the folder above. Its side may
    // be 256 pixels but not 257.
    MBitmap(16, side).SaveToFile("C:/lib/.directoryicon");
    MVisitedFolders folders;
    const auto entries = folders.Find("C:/lib");
    ASSERT_TRUE(entries);
    const MVisitedFolders::Entry &bass = entries->at(0), &drums = entries->at(1);
    EXPECT_EQ(!bass.icon.IsEmpty(), isShown);
    EXPECT_TRUE(bass.icon == drums.icon) << "folders share a picture";
    EXPECT_EQ(bass.font, MStdFont::Bold);
    EXPECT_FALSE(drums.font);
  }

  const std::filesystem::path pack = PathToNative("C:/pack");
  for (int32_t i = 0; i < 300; ++i) std::filesystem::create_directories(pack / std::to_string(i));
  MBitmap(256, 256).SaveToFile("C:/pack/0/.directoryicon");
  for (int32_t i = 1; i < 300; ++i) {
    std::filesystem::create_hard_link(pack / "0/.directoryicon", pack / std::to_string(i) / ".directoryicon");
  }
  MVisitedFolders folders;
  const auto hasIcon = [](const MVisitedFolders::Entry& entry) { return !entry.icon.IsEmpty(); };
  // At 4 bytes a pixel a picture takes 256 * 256 * 4 = 256 KiB, so 256 of them fill the 64 MB and
  // the other 44 folders get none.
  EXPECT_EQ(std::ranges::count_if(*folders.Find("C:/pack"), hasIcon), 256) << "64 MB";
}

TEST_F(FileSelector, CreatesRenamesAndDeletesDirectories) {
  Start();
  Click(RowSpot(Tree(), "bass"));
  AnswerText("  Sub ");
  Click(Find(Tree(), "create"));
  EXPECT_EQ(selector->GetSelectedPath(), "C:/lib/bass/Sub");
  Click(ExpandBoxSpot(Tree(), "bass"));
  Click(ExpandBoxSpot(Tree(), "bass"));
  EXPECT_THAT(RowTexts(Tree()), Contains("Sub"));

  Click(RowSpot(Tree(), "bass"));
  AnswerText("Low");
  Click(Find(Tree(), "rename"));
  EXPECT_TRUE(DirectoryExists("C:/lib/Low/Sub"));
  EXPECT_EQ(List().GetCurrentItemPath(), "C:/lib/Low/low.wav");

  AnswerModal("No");
  Click(Find(Tree(), "delete"));
  EXPECT_TRUE(DirectoryExists("C:/lib/Low"));
  AnswerModal("Yes");
  Click(Find(Tree(), "delete"));
  EXPECT_FALSE(DirectoryExists("C:/lib/Low"));
  EXPECT_THAT(RowTexts(Tree()), ElementsAre("Root", "Drums"));
  // With its folder deleted the selection falls back to the root, whose files the list shows.
  EXPECT_THAT(RowTexts(List()), ElementsAre("take1", "Zither"));
}

// All windows would wait for a server that doesn't answer.
TEST_F(FileSelector, ChangesFoldersOnAnotherThread) {
  Start();
  // Made on this thread, this folder proves that the replacement notes anything at all, which
  // gives the absence of the other one below its meaning.
  MFile::CreateDirectory("C:/lib/here");
  EXPECT_THAT(g_madeFolders, Contains("here"));
  AnswerText("there");
  Click(Find(Tree(), "create"));
  EXPECT_TRUE(DirectoryExists("C:/lib/there"));
  EXPECT_THAT(g_madeFolders, Not(Contains("there")));
}

TEST_F(FileSelector, LeavesTheRootAndTheDrivesAlone) {
  Start("");
  for (const char* row : {"File system", "Root"}) {
    Click(RowSpot(Tree(), row));
    Click(Find(Tree(), "rename"));  // a question would fail the test
    Click(Find(Tree(), "delete"));
  }
  // The name is asked for first and the error comes after it, so the answers are registered in
  // that order. No folder can be made at the row Root.
  AnswerText("nowhere");
  AnswerModal("Close");
  Click(Find(Tree(), "create"));

  Click(Find(Tree(), "Drives"));
  ChooseFromMenu(*this, {"File system"});
  EXPECT_EQ(selector->GetRootPath(), "C:");
  EXPECT_TRUE(Tree().GetRoot()->FindChild("lib"));
}

TEST_F(FileSelector, RenamesAndDeletesFiles) {
  Start();
  AnswerText("zz top");
  // Nothing has been clicked: the first file, take1, is current from the start. The typed name
  // gets the old extension back.
  Click(Find(List(), "rename"));
  EXPECT_THAT(RowTexts(List()), ElementsAre("Zither", "zz top"));
  EXPECT_EQ(List().GetCurrentItemPath(), "C:/lib/zz top.wav");

  Write("lib/taken.wav");
  for (const char* refused : {"taken", ""}) {
    AnswerText(refused);
    AnswerModal("Close");
    Click(Find(List(), "rename"));
    EXPECT_TRUE(PathExists("C:/lib/zz top.wav"));
  }

  AnswerModal("Yes");
  Click(Find(List(), "delete"));
  EXPECT_FALSE(PathExists("C:/lib/zz top.wav"));
  // taken.wav is on the drive but not in the list: deleting takes out a row without reading the
  // folder again.
  EXPECT_THAT(RowTexts(List()), ElementsAre("Zither"));
}

TEST_F(FileSelector, ListPutsDirectoriesBehindFiles) {
  auto& list = column.Add<MFileListBox>("list", MFileListOptions{.directories = true});
  list.SetDirectory("C:/lib", nullptr);
  EXPECT_THAT(RowTexts(list), ElementsAre("notes.txt", "take1.wav", "Zither.WAV", "bass", "Drums"));
  list.SetSelected(3, false);
  // Row 3 is the folder bass, and a folder gives no item path.
  EXPECT_EQ(list.GetCurrentItemPath(), "");
  // A failed reading throws and also empties the list, so no rows of the former folder remain.
  EXPECT_THROW(list.SetDirectory("C:/gone", nullptr), MException);
  EXPECT_EQ(list.GetCount(), 0);
}

}  // namespace
