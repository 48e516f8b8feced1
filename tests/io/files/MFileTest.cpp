/*
 * Checks paths, listings, changes to the disk and the start of programs against a real temporary
 * folder, which each test gets anew from its fixture. The program's paths begin with a drive, and
 * "C:/" stands for the native root: "/d" is shown as "C:/d", and "C:/help/page.htm" is opened as
 * "/help/page.htm". Expected errors are compared with their full text, including the system's
 * reason. LaunchTest puts a recorder in place of the desktop and hands the real one back
 * afterwards.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <thread>

#include "core/MException.h"
#include "core/text/shownPath.h"
#include "io/files/MDirectoryEnumerator.h"
#include "io/files/MFile.h"
#include "platform/launch.h"
#include "support/TemporaryFolder.h"
#include "support/print.h"
#include "support/throws.h"

namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

std::vector<std::string> Texts(const MStringList& list) {
  std::vector<std::string> texts;
  for (const MString& text : list) texts.push_back(Utf8(text));
  return texts;
}

// Takes the enumerator by value, since reading uses it up. The slash after directories lets one
// comparison check both name and kind.
std::vector<std::string> Names(MDirectoryEnumerator entries) {
  std::vector<std::string> names;
  for (MDirectoryEnumerator::Entry entry; entries.Next(entry);) {
    names.push_back(Utf8(entry.name) + (entry.isDirectory ? "/" : ""));
  }
  return names;
}

class FileTest : public testing::Test {
 protected:
  TemporaryFolder m_folder;
};

TEST_F(FileTest, PathsAreMadeAbsolute) {
  // Separators are turned and the last one is dropped. "C:" gets none added, and an empty path
  // stays empty instead of becoming the current directory.
  EXPECT_EQ(MFile::NormalizePath("C:\\a\\b\\"), "C:/a/b");
  EXPECT_EQ(MFile::NormalizePath("C:"), "C:");
  EXPECT_EQ(MFile::NormalizePath(""), "");
  EXPECT_EQ(MFile::NormalizePath("a\\b"), GetCurrentDirectoryPath() + "/a/b");
  EXPECT_EQ(GetCurrentDirectoryPath().Mid(0, 3), "C:/");
}

TEST_F(FileTest, ExistenceTests) {
  const MString file = m_folder.Write("file");
  // The empty path is the level above the drives, whose listing is "C:/", so it exists.
  EXPECT_TRUE(PathExists("") && DirectoryExists("") && DirectoryExistsOnReadyVolume(""));
  // Any drive passes as a directory. Only the test for a ready volume finds out that Q: isn't
  // there.
  EXPECT_TRUE(DirectoryExists("Q:"));
  EXPECT_FALSE(DirectoryExistsOnReadyVolume("Q:"));
  EXPECT_TRUE(DirectoryExistsOnReadyVolume(m_folder.Path()));
  EXPECT_TRUE(PathExists(file));
  EXPECT_FALSE(DirectoryExists(file));
  EXPECT_FALSE(PathExists(file + "x"));
  // The link leads to itself, so looking it up fails for another reason than a missing file. Only
  // the latter may count as absent.
  std::filesystem::create_symlink("circle", m_folder.Native() / "circle");
  EXPECT_TRUE(PathExists(m_folder.Path("circle"))) << "nobody knows what is there";
}

TEST_F(FileTest, SystemFoldersFollowTheUsersSettings) {
  const std::string home = m_folder.Native();
  // Sets a variable, or removes it for null, and restores it at the end of the test, so that later
  // tests see the usual environment. The old value is copied, as setenv may invalidate what getenv
  // returned. One that was unset or empty ends up unset.
  const struct Variable {
    Variable(const char* name, const char* value) : name(name), old(getenv(name) ? getenv(name) : "") {
      value ? setenv(name, value, 1) : unsetenv(name);
    }
    ~Variable() { old.empty() ? unsetenv(name) : setenv(name, old.c_str(), 1); }
    const char* name;
    std::string old;
  } variables[] = {{"HOME", home.c_str()}, {"XDG_DATA_HOME", nullptr}, {"XDG_CONFIG_HOME", nullptr}};

  EXPECT_EQ(MFile::GetSystemPath(MFile::PathUserData), m_folder.Path(".local/share/Vantorel"));
  // There is no user-dirs.dirs yet, so the usual name below HOME applies. The file written further
  // down overrides it and has its $HOME replaced.
  EXPECT_EQ(MFile::GetSystemPath(MFile::PathUserDocuments), m_folder.Path("Documents"));
  EXPECT_EQ(MFile::GetSystemPath(MFile::PathUser), m_folder.Path());
  m_folder.Write(".config/user-dirs.dirs",
                 "# comment\nXDG_DOCUMENTS_DIR=\"$HOME/Dokumente\"\nXDG_DESKTOP_DIR=\"/d\"\n");
  EXPECT_EQ(MFile::GetSystemPath(MFile::PathDocuments), m_folder.Path("Dokumente"));
  EXPECT_EQ(MFile::GetSystemPath(MFile::PathUserDesktop), "C:/d");
  EXPECT_TRUE(DirectoryExists(MFile::GetSystemPath(MFile::PathTemp)));
  EXPECT_THROWS(MFile::GetSystemPath(MFile::PathDesktop), "Could not retrieve system path.", 0);
}

TEST_F(FileTest, FindFilesListsOneDirectorySorted) {
  m_folder.Write("b.txt");
  m_folder.Write("A.wav");
  m_folder.Write("sub/c.wav");
  // The base is what gets cut off the results: with "" they are full paths, with the folder itself
  // bare names, and with its parent they begin with the folder's name.
  const auto find = [&](bool directories, bool recursive, const MString& base, const MFileFilterList* types = nullptr) {
    MStringList list;
    MFile::FindFiles(directories, true, base, m_folder.Path(), recursive, list, types);
    return Texts(list);
  };
  const std::string root = Utf8(m_folder.Path());
  EXPECT_THAT(find(false, false, ""), ElementsAre(root + "/A.wav", root + "/b.txt"));
  EXPECT_THAT(find(true, false, m_folder.Path()), ElementsAre("A.wav", "b.txt", "sub"));
  const std::string name = m_folder.Native().filename();
  EXPECT_THAT(find(false, false, GetPathDirectory(m_folder.Path())), ElementsAre(name + "/A.wav", name + "/b.txt"));
  // Only the listing of a single directory is checked for its order.
  EXPECT_THAT(find(false, true, m_folder.Path()), UnorderedElementsAre("A.wav", "b.txt", "sub/c.wav"));

  MFileFilterList types;
  // An empty list of filters lets nothing through, while null means no filtering. A filter without
  // extensions lets everything through, hence the 3 files.
  EXPECT_THAT(find(false, true, m_folder.Path(), &types), ElementsAre());
  types.Append(std::make_unique<MFileFilter>());
  EXPECT_EQ(find(false, true, m_folder.Path(), &types).size(), 3u);
  types[0]->extensions.Append("aif");
  // Case doesn't matter: "WAV" finds A.wav and c.wav. The default extension is the first one,
  // "aif".
  types[0]->extensions.Append("WAV");
  EXPECT_THAT(find(false, true, m_folder.Path(), &types), UnorderedElementsAre("A.wav", "sub/c.wav"));
  EXPECT_EQ(GetDefaultExtension(types), "aif");

  // The path may also be a single file, which still has to pass the filter. Both calls add to the
  // same list, and only A.wav gets in.
  MStringList single;
  MFile::FindFiles(false, true, "", m_folder.Path("b.txt"), false, single, &types);
  MFile::FindFiles(false, true, "", m_folder.Path("A.wav"), false, single, &types);
  EXPECT_THAT(Texts(single), ElementsAre(root + "/A.wav"));
}

TEST_F(FileTest, ListingHoldsHiddenFilesAndEndsInALoopOfLinks) {
  // Names that merely begin like "." and ".." must not be skipped with them.
  for (const char* name : {".a", ".abc", "..x", "a/x"}) m_folder.Write(name);
  // The link leads back to the top. It is listed as a/loop, but nothing below it is, or the
  // listing would never end.
  std::filesystem::create_directory_symlink(m_folder.Native(), m_folder.Native() / "a/loop");
  EXPECT_THAT(Names({m_folder.Path(), true, true}), UnorderedElementsAre(".a", ".abc", "..x", "a/"));
  EXPECT_THAT(Names({"", true, false}), ElementsAre("C:/"));
  MStringList list;
  MFile::FindFiles(true, true, m_folder.Path(), m_folder.Path(), true, list);
  EXPECT_THAT(Texts(list), UnorderedElementsAre(".a", ".abc", "..x", "a", "a/x", "a/loop"));
  const MString missing = m_folder.Path("missing");
  EXPECT_THROWS(
      Names({missing, true, true}),
      "Could not access path \"" + ToShownPath(missing) + "\" to get file list. No such file or directory\r\n", 0);
}

TEST_F(FileTest, CreatesRenamesAndDeletes) {
  const MString deep = m_folder.Path("a/b/c");
  // The second call finds everything in place and succeeds as well.
  EXPECT_TRUE(MFile::CreatePath(deep) && MFile::CreatePath(deep));
  EXPECT_TRUE(DirectoryExists(deep));

  // The names differ by an accent alone and still have to count as two.
  const MString accented = m_folder.Write("Café"), plain = m_folder.Path("Cafe");
  MFile::RenameFile(accented, plain);
  EXPECT_TRUE(PathExists(plain) && !PathExists(accented));
  // Nothing is to be done when both names are equal, so even a missing file raises no error.
  MFile::RenameFile(m_folder.Path("missing"), m_folder.Path("missing"));
  // The system's plain rename would silently replace the file that is there. Here it is refused,
  // and both files stay.
  m_folder.Write("taken", "kept");
  const MString taken = m_folder.Path("taken");
  EXPECT_THROWS(
      MFile::RenameFile(plain, taken),
      "Could not rename file \"" + ToShownPath(plain) + "\" to \"" + ToShownPath(taken) + "\". File exists\r\n", 0);
  EXPECT_TRUE(PathExists(plain));
  // The error names the part of the path that is in the way, not the whole path asked for.
  EXPECT_THROWS(MFile::CreatePath(plain + "/x"),
                "Could not create path \"" + ToShownPath(plain) + "\". File exists\r\n", 0);

  // A file that is read-only goes too, as the right to delete comes from its folder.
  chmod(PathToNative(plain).c_str(), 0400);
  MFile::DeleteFile(plain);
  EXPECT_THROWS(MFile::DeleteFile(plain),
                "Could not delete file \"" + ToShownPath(plain) + "\". No such file or directory\r\n", 0);
  EXPECT_THROWS(MFile::DeleteFile(deep), "Could not delete file \"" + ToShownPath(deep) + "\". Is a directory\r\n", 0);
  EXPECT_THROWS(MFile::RemoveDirectory(m_folder.Path("a")),
                "Could not remove directory \"" + ToShownPath(m_folder.Path("a")) + "\". Directory not empty\r\n", 0);
  MFile::RemoveDirectory(deep);
  EXPECT_FALSE(PathExists(deep));
}

// What keeps a deletion from emptying the machine. The deletion itself is never tried on such paths.
TEST_F(FileTest, KnowsAWholeDriveUnderAnyName) {
  // Asked for with a slash at its end, the link counts as what it leads to, the root.
  std::filesystem::create_directory_symlink("/", m_folder.Native() / "link");
  for (const MString& path : {MString(), MString("C:"), MString("C:/"), MString("Q:"), MString("/"), MString("C://"),
                              MString("C:/tmp/.."), MString("C:/."), m_folder.Path("link/")}) {
    EXPECT_TRUE(MFile::IsWholeDrive(path)) << Utf8(path);
  }
  EXPECT_FALSE(MFile::IsWholeDrive(m_folder.Path()));
  EXPECT_FALSE(MFile::IsWholeDrive(m_folder.Path("missing")));
}

TEST_F(FileTest, DeletesADirectoryButNotWhatItsLinksLeadTo) {
  const MString kept = m_folder.Write("kept/file");
  m_folder.Write("gone/deep/file");
  std::filesystem::create_directory_symlink(m_folder.Native() / "kept", m_folder.Native() / "gone/link");
  std::filesystem::create_directory_symlink(m_folder.Native() / "kept", m_folder.Native() / "outer");

  const MString gone = m_folder.Path("gone");
  // With true the directory is emptied but stays, without it the directory goes as well.
  MFile::DeleteDirectory(gone, true);
  EXPECT_THAT(Names({gone, true, true}), ElementsAre());
  MFile::DeleteDirectory(gone);
  EXPECT_FALSE(PathExists(gone));
  // The slash makes the path mean the linked directory, whose contents would be lost, so this is
  // refused. Without the slash, only the link is removed.
  EXPECT_THROWS(MFile::DeleteDirectory(m_folder.Path("outer/"), true),
                "Could not remove directory \"" + ToShownPath(m_folder.Path("outer/")) + "\".", 0);
  MFile::DeleteDirectory(m_folder.Path("outer"));
  EXPECT_THAT(Names({m_folder.Path(), true, true}), ElementsAre("kept/"));
  EXPECT_TRUE(PathExists(kept));
  // Given a file, it deletes just that.
  MFile::DeleteDirectory(kept);
  EXPECT_FALSE(PathExists(kept));
}

// Takes over the desktop, so that no test opens a browser.
class LaunchTest : public FileTest {
 protected:
  LaunchTest() {
    s_opened.clear();
    // The hook is a plain function pointer, so the lambda can't capture anything and the record
    // has to be static. The constructor empties it for each test. "refused:" plays a desktop that
    // fails with ENOENT.
    g_OpenWithDesktop = [](const std::string& target, bool) {
      s_opened.push_back(target);
      if (target != "refused:") return 0;
      errno = ENOENT;
      return -1;
    };
  }
  ~LaunchTest() { g_OpenWithDesktop = m_real; }

  // Initialized before the constructor's body replaces the hook, so it holds the real one.
  DesktopOpener* m_real = g_OpenWithDesktop;
  static inline std::vector<std::string> s_opened;
};

TEST_F(LaunchTest, RunsProgramsAndOpensDocuments) {
  MStringList arguments;
  arguments.Append("-c");
  // The text has to arrive as one argument. Split at the spaces, sh would run a bare "exit" and
  // return 0 instead of 7.
  arguments.Append("exit 7; $(touch never)");
  EXPECT_EQ(MFile::Execute("sh", &arguments, "", true), 7);
  // Without waiting there is no exit code yet, which would be 0 for "true". The result is a
  // positive number instead.
  EXPECT_GT(MFile::Execute("true", nullptr, "", false), 0);
  EXPECT_TRUE(s_opened.empty());
  const MString document = m_folder.Write("a page.htm");
  EXPECT_EQ(MFile::Execute(document, nullptr, "", true), 0);
  EXPECT_THAT(s_opened, ElementsAre(PathToNative(document)));
  EXPECT_THROWS(MFile::Execute("refused:", nullptr, "", true),
                "Could not execute file \"refused:\". No such file or directory\r\n", 0);
}

TEST_F(LaunchTest, ProgramsTakeOverNeitherOpenFilesNorBlockedSignals) {
  // A descriptor from dup stays open across exec unless something closes it. "test" returns 1 when
  // the new process has no such descriptor.
  const int device = dup(STDERR_FILENO);
  EXPECT_EQ(StartProgram({"test", "-e", "/proc/self/fd/" + std::to_string(device)}, true), 1);
  close(device);

  // A new program inherits the blocked signals of the thread that starts it. A thread of its own
  // keeps the test's mask as it was. The temporary is joined at once, and grep returns 0 only if
  // the mask is all zeros.
  std::jthread([] {
    sigset_t all;
    sigfillset(&all);
    pthread_sigmask(SIG_BLOCK, &all, nullptr);
    EXPECT_EQ(StartProgram({"grep", "-q", "^SigBlk:.0*$", "/proc/self/status"}, true), 0);
  });
}

TEST_F(LaunchTest, AddressesGoToTheDesktopAsOneArgument) {
  MFile::ExecuteWWW("");
  MFile::ExecuteWWW("example.com/a b");
  MFile::ExecuteWWW("https://example.com/?q=1&r=$(id)");
  MFile::ExecuteWWW("C:/help/page.htm");
  MFile::ExecuteWWW("refused:");
  MFile::ExecuteMail("a@example.com", "");
  // The subject is encoded byte by byte as UTF-8: "é" becomes %C3%A9, "&" %26 and "=" %3D. Left as
  // they are, the last two would start a field of their own.
  MFile::ExecuteMail("a@example.com", u"é&cc=b");
  EXPECT_THAT(s_opened,
              ElementsAre("http://example.com/a b", "https://example.com/?q=1&r=$(id)", "/help/page.htm",
                          "refused:", "mailto: a@example.com", "mailto: a@example.com?subject=%C3%A9%26cc%3Db"));
}

}  // namespace
