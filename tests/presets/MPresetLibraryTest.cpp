/*
 * Checks how a preset library in an XML file is read, changed and saved while others change it
 * too. A test writes a file, takes entries and folders from a snapshot and makes changes through
 * them; these look up their target in the file as it is by then, and return false or throw when
 * refused. Contents gives the tree in short form, so F[a x:0] is a folder with two presets, the
 * second one stamped 0.
 */
#include <gmock/gmock.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>
#include <set>
#include <thread>

#include "io/streams/MMemoryStream.h"
#include "io/streams/MZLibStream.h"
#include "presets/TestLibrary.h"
#include "support/throws.h"

namespace {

using Library = TestLibrary;

// Asking for the count creates nothing; the folder comes with the first preset. In the file the
// name stays readable beside the compressed body, and decompressing restores the whole element.
TEST_F(Library, BeginsWithItsFirstPreset) {
  EXPECT_EQ(m_presets.GetPresetCount(), 0);
  EXPECT_FALSE(Exists("Vantorel"));
  EXPECT_EQ(m_presets.AddPreset("A").GetIndex(), 0);
  EXPECT_THAT(ReadBytes(), testing::MatchesRegex("<\\?xml version=\"1.0\" encoding=\"utf-8\"\\?>\n<Testpresets>\n"
                                                 "\t<preset compressed=\"1\" name=\"A\">\n\t\t78DA[0-9A-F]+\n"
                                                 "\t</preset>\n</Testpresets>\n"));
  MXMLItem settings;
  DecompressPresetItem(*m_library.Read().FindSubItem("preset"), settings);
  EXPECT_TRUE(IsSameItem(settings, ParseXML("<preset name=\"A\" v=\"1\"/>")));
}

TEST_F(Library, KeepsPresetsWithoutNamesPlain) {
  MPresetManagerT<TestSettings> colors(m_settings, "Test", MPresetNames::None);
  colors.AddPreset("ignored");
  EXPECT_THAT(ReadBytes(), testing::HasSubstr("<preset v=\"1\"/>"));
}

TEST_F(Library, ChangesWhatIsThereNowAndNotWhatAWindowSaw) {
  WriteLibrary(Preset("p1") + Preset("p2") + Folder("F", Preset("a")) + Folder("F", Preset("b")));
  m_library.CompressPresets();
  MXMLItem seen = m_library.Read();
  const MPresetEntry p1(*seen.GetSubItems()[0]);
  const MPresetFolder second(*seen.GetSubItems()[3]);
  const MPresetEntry b(*seen.GetSubItems()[3]->GetSubItems()[0]);

  TestSettings other;
  other.presets.AddPreset("q");
  EXPECT_TRUE(m_library.DeletePreset(p1));
  // Presets of a folder are numbered before those in its subfolders: p2, q, a, b, c are 0 to 4,
  // though q stands last in the file.
  EXPECT_EQ(m_presets.AddPreset("c", second).GetIndex(), 4);
  EXPECT_EQ(m_presets.StoreCurrentPreset(b)->GetIndex(), 3);
  EXPECT_TRUE(m_library.AddFolder(second, "G"));
  EXPECT_EQ(Contents(), "p2 F[a] F[b c G[]] q");

  const std::string before = ReadBytes();
  // By now p1 is gone and b has new contents, and the root can't be deleted. A refusal must leave
  // the bytes of the file alone.
  EXPECT_FALSE(m_library.DeletePreset(p1));
  EXPECT_FALSE(m_presets.StoreCurrentPreset(b)) << "it holds something else by now";
  EXPECT_FALSE(m_library.DeleteFolder({}));
  EXPECT_EQ(ReadBytes(), before);

  // Importing without a snapshot to compare replaces all that the folder holds, so b, c and G give
  // way to i. After the rename, the old handle no longer finds the folder.
  EXPECT_TRUE(m_library.ImportFolder(second, ParseXML(Folder("Other", Preset("i")))));
  EXPECT_TRUE(m_library.RenameFolder(second, "H"));
  EXPECT_FALSE(m_library.DeleteFolder(second));
  EXPECT_EQ(Contents(), "p2 F[a] H[i] q");
}

TEST_F(Library, TakesWhatIsNewAlsoWhenItsFolderIsGone) {
  WriteLibrary(Folder("F", Folder("G", "")));
  const MPresetFolder inner(*m_library.Read().GetSubItems()[0]->GetSubItems()[0]);
  // With G renamed, additions aimed at it land in F, the parent that is still there.
  m_library.RenameFolder(inner, "H");
  EXPECT_EQ(m_presets.AddPreset("a", inner).GetIndex(), 0);
  m_library.AddFolder(inner, "I");
  EXPECT_EQ(Contents(), "F[H[] a I[]]");
}

TEST_F(Library, ClearsNoFolderThatHoldsMoreThanWasSeen) {
  WriteLibrary(Preset("a") + Folder("F", Folder("G", "")));
  const MXMLItem seen = m_library.Read(), import = ParseXML(Folder("Other", Preset("i")));
  const MXMLItem& folder = *seen.GetSubItems()[1];
  MXMLItem now = seen;
  TestSettings().presets.AddPreset("theirs", MPresetFolder(*now.GetSubItems()[1]->GetSubItems()[0]));
  // The last argument is the folder as the caller saw it. F has the same direct children as
  // before, but G inside it has gained a preset, so the comparison must go all the way down.
  EXPECT_FALSE(m_library.DeleteFolder(MPresetFolder(folder), &folder));
  EXPECT_FALSE(m_library.ImportFolder(MPresetFolder(folder), import, &folder));
  EXPECT_FALSE(m_library.ImportFolder({}, import, &seen));
  EXPECT_EQ(Contents(), "a F[G[theirs]]");
}

TEST_F(Library, FindsWhatTheExchangeHasStamped) {
  for (const char* before : {"", "ExchangeIndex=\"5\""}) {
    SCOPED_TRACE(before);
    WriteLibrary(Preset("a") + Preset("b", before) + Folder("F", Preset("c", before)));
    m_library.CompressPresets();
    const MXMLItem seen = m_library.Read();
    // Stamping changes the presets after the snapshot was taken, yet b and F must still be found
    // by it. In the second round b and c carry an index beforehand.
    m_library.Update([](MXMLItem& root) {
      root.SetAttribute("LastOnlineExchange", "2026-12-24 18:00:00");
      return StampPresetsForExchange(root, true, "0") > 0;
    });
    EXPECT_TRUE(m_library.DeletePreset(MPresetEntry(*seen.GetSubItems()[1])));
    EXPECT_TRUE(m_library.DeleteFolder(MPresetFolder(*seen.GetSubItems()[2]), seen.GetSubItems()[2]));
    EXPECT_EQ(Contents(), "a:0");
  }
}

TEST_F(Library, TakesOnlyFilesOfItsOwnKind) {
  WriteLibrary(Preset("a") + Folder("F", Preset("b")));
  const MXMLItem own = m_library.Read();
  const MXMLItem exported = m_library.ExportFolder(*own.GetSubItems()[1]);
  for (const MXMLItem* good : {&own, &exported}) EXPECT_NO_THROW(m_library.CheckImport(*good));
  for (const char* good : {"<presets><preset/></presets>", "<Directory><preset/></Directory>",
                           "<directory><Directory/></directory>", "<testpresets><preset/></testpresets>"}) {
    EXPECT_NO_THROW(m_library.CheckImport(ParseXML(good))) << good;
  }
  EXPECT_THROW(MPresetLibrary("Other").CheckImport(exported), MException);
  // Root names may differ in case, but a shared beginning isn't enough: the library Tests refuses
  // Testpresets.
  EXPECT_THROW(MPresetLibrary("Tests").CheckImport(own), MException);
  // The right root without any presets is refused too, and a refused import leaves the library as
  // it was.
  for (const char* bad : {"<Otherpresets><preset/></Otherpresets>", "<html><body/></html>", "<Testpresets/>"}) {
    EXPECT_THROW(m_library.ImportFolder({}, ParseXML(bad)), MException) << bad;
  }
  EXPECT_EQ(Contents(), "a F[b]");
}

TEST_F(Library, KeepsTheBytesOfADamagedFile) {
  const std::string cutOff = "<Testpresets>" + Preset("a") + Preset("b"), broken = "<Testpresets></other>",
                    two = "<Testpresets></Testpresets>\n<Testpresets>" + Preset("a") + "</Testpresets>\n";
  m_folder.Write(kFile, cutOff);
  EXPECT_EQ(Contents(), "a b");
  // Compressing gives up on a damaged file, while adding a preset puts the old bytes aside and
  // saves what could be read.
  EXPECT_THROW(m_library.CompressPresets(), MException);
  EXPECT_EQ(ReadBytes(), cutOff);
  m_presets.AddPreset("c");
  EXPECT_EQ(Contents(), "a b c");

  m_folder.Write(kFile, broken);
  m_presets.AddPreset("d");
  EXPECT_EQ(ReadBytes(std::string(kFile) + ".damaged"), cutOff);
  EXPECT_EQ(ReadBytes(std::string(kFile) + ".damaged2"), broken);
  const auto status = std::filesystem::status(m_folder.Native() / (std::string(kFile) + ".damaged"));
  EXPECT_EQ(status.permissions(), std::filesystem::perms(0600)) << "it may come from a private file";

  m_folder.Write(kFile, two);
  m_presets.AddPreset("e");
  EXPECT_EQ(ReadBytes(std::string(kFile) + ".damaged3"), two);
  m_folder.Write(kFile, ReadBytes() + "<!-- mine -->\n");
  m_presets.AddPreset("f");
  EXPECT_FALSE(std::filesystem::exists(m_folder.Native() / (std::string(kFile) + ".damaged4")));
}

TEST_F(Library, StaysAsItWasWhenItCannotBeSaved) {
  WriteLibrary(Preset("a"));
  const std::string before = ReadBytes();
  const MXMLItem seen = m_library.Read();
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  // Writes past 20 bytes now fail. The hard limit stays, since raising it again takes privileges,
  // and SIGXFSZ is ignored because by default it would end the process.
  const rlimit small = {20, usual.rlim_max};
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  EXPECT_THROW(m_presets.StoreCurrentPreset(MPresetEntry(*seen.GetSubItems()[0])), MException);
  setrlimit(RLIMIT_FSIZE, &usual);
  std::signal(SIGXFSZ, handler);
  EXPECT_EQ(ReadBytes(), before);
}

TEST_F(Library, RefusesWhatCouldNotBeReadAgain) {
  WriteLibrary(Folder("F", Preset("a")));
  std::string nested;
  // Together with r this is 1000 levels deep; under the root and F it would be 1 + 1 + 999 = 1001.
  for (int i = 0; i < 999; ++i) nested = Folder("n", nested);
  const MPresetFolder folder(*m_library.Read().GetSubItems()[0]);
  EXPECT_THROW(m_library.ImportFolder(folder, ParseXML("<r>" + nested + "</r>")), MException);
  EXPECT_EQ(Contents(), "F[a]");
}

TEST_F(Library, TakesInTheFileOfAnOldVersion) {
  const std::string legacy =
      "<x>" + Preset("Bass") + Preset("bass2") + Folder("Drums", Preset("x") + Preset("y")) + "</x>";
  m_folder.Write("Testpresets.xml", legacy);
  EXPECT_EQ(Contents(), "") << "only into a library that is there";

  WriteLibrary(Preset("BASS") + Folder("drums", Preset("x")));
  // Reading merges the old file in. Names match regardless of case, so Bass gives way to BASS and
  // Drums joins drums; what is new gets the stamp 0.
  EXPECT_EQ(Contents(), "BASS drums[x y:0] bass2:0");
  EXPECT_EQ(ReadBytes("Testpresets.xml.merged"), legacy) << "Bass was left out";

  // BASS is the same in both files this time, so nothing is lost and the old file goes without a
  // copy.
  m_folder.Write("Testpresets.xml", "<x>" + Preset("BASS") + Preset("new") + "</x>");
  EXPECT_EQ(Contents(), "BASS drums[x y:0] bass2:0 new:0");
  EXPECT_FALSE(Exists("Testpresets.xml") || Exists("Testpresets.xml.merged2"));
}

// If both paths lead to one file, merging the old one into the new one and then removing it would
// destroy the only copy. Each block joins them in another way.
TEST_F(Library, StaysWhereALinkJoinsItsOldPlaceAndItsNewOne) {
  namespace fs = std::filesystem;
  const fs::path file = m_folder.Native() / kFile, old = m_folder.Native() / "Testpresets.xml";
  const std::string contents = "<x>" + Preset("a") + Preset("b") + "</x>";
  const auto expectBoth = [&](const char* way) {
    const MXMLItem seen = m_library.Read();
    ASSERT_EQ(Describe(seen), "a b") << way;
    EXPECT_TRUE(m_library.DeletePreset(MPresetEntry(*seen.GetSubItems()[0])));
    EXPECT_EQ(Contents(), "b") << way;
    fs::remove_all(file.parent_path());
    fs::remove(old);
  };
  m_folder.Write("Testpresets.xml", contents);
  fs::create_directory(file.parent_path());
  fs::create_symlink("../Testpresets.xml", file);
  expectBoth("the new one leads to the old one");

  m_folder.Write(kFile, contents);
  fs::create_symlink(file, old);
  expectBoth("the old one leads to the new one");

  m_folder.Write("Testpresets.xml", contents);
  fs::create_symlink(".", file.parent_path());
  expectBoth("the folder leads to the one above");

  m_folder.Write(kFile, contents);
  fs::create_hard_link(file, old);
  expectBoth("one file has two names");

  m_folder.Write("Testpresets.xml", contents);
  m_folder.Write(kFile);
  if (mount(old.c_str(), file.c_str(), nullptr, MS_BIND, nullptr) != 0) GTEST_SKIP() << "only root can mount";
  EXPECT_EQ(Contents(), "a b");
  umount(file.c_str());
  EXPECT_EQ(ReadBytes("Testpresets.xml"), contents);

  // The backup raises the link count to 2, while the mount shows the same directory entry under
  // both paths. A count above 1 therefore doesn't prove that removing one path leaves the other.
  fs::create_hard_link(old, m_folder.Native() / "backup.xml");
  ASSERT_EQ(mount(m_folder.Native().c_str(), file.parent_path().c_str(), nullptr, MS_BIND, nullptr), 0);
  EXPECT_EQ(Contents(), "a b");
  umount(file.parent_path().c_str());
}

TEST_F(Library, LosesNothingBetweenProcessesAndThreads) {
  // Leaving the function joins the jthreads, so all fifty presets are added before the child calls
  // _exit.
  const auto addFifty = [](const std::string& process) {
    std::vector<std::jthread> threads;
    for (const char* thread : {"a", "b"}) {
      threads.emplace_back([name = process + thread] {
        TestSettings settings;
        for (int i = 0; i < 25; ++i)
          settings.presets.AddPreset(MString::CopyCString((name + std::to_string(i)).c_str()));
      });
    }
  };
  // The second reaches the library by a link.
  const TemporaryFolder other;
  std::filesystem::create_directories(m_folder.Native() / "Vantorel");
  std::filesystem::create_directories(other.Native() / "Vantorel");
  std::filesystem::create_symlink(m_folder.Native() / kFile, other.Native() / kFile);
  std::set<pid_t> children;
  for (const char* process : {"1", "2"}) {
    const pid_t child = fork();
    if (child == 0) {
      if (*process == '2') setenv("XDG_DATA_HOME", other.Native().c_str(), 1);
      addFifty(process);
      _exit(0);
    }
    children.insert(child);
  }
  // Reads while the children write. exchange returns the count of the previous round, so a lost
  // preset or a half-written file would show as a drop. waitpid gives 0 for a child still running,
  // which keeps it in the set.
  for (int32_t seen = 0; !children.empty();) {
    MXMLItem root = m_library.ReadWhole();
    const int32_t count = CollectPresetItems(root).Count();
    EXPECT_GE(count, std::exchange(seen, count));
    std::erase_if(children, [](pid_t child) { return waitpid(child, nullptr, WNOHANG) == child; });
  }

  std::set<std::string> names;
  MXMLItem root = m_library.Read();
  for (const MXMLItem* preset : CollectPresetItems(root)) names.insert(Utf8(preset->GetRequiredAttribute("name")));
  EXPECT_EQ(names.size(), 100u);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder.Native() / "Vantorel"), {}), 2)
      << "and its lock";
}

TEST(PresetItems, StandInFrontOfTheirFolders) {
  MXMLItem root = ParseXML("<r>" + Folder("A", Preset("p1")) + Preset("p2") +
                           Folder("B", Folder("C", Preset("p3")) + Preset("p4")) + Preset("p5") + "<Group>" +
                           Preset("p6") + "</Group></r>");
  std::string order;
  // Each level lists its presets before entering its folders: p2 and p5, then p1 in A, then p4
  // before p3 in B. Group is no folder, so p6 isn't collected.
  for (const MXMLItem* preset : CollectPresetItems(root)) order += Utf8(preset->GetRequiredAttribute("name"));
  EXPECT_EQ(order, "p2p5p1p4p3");
  EXPECT_EQ(StampPresetsForExchange(root, false, "0"), 5);
  EXPECT_EQ(StampPresetsForExchange(root, false, "0"), 0);
  root.AddSubItem(kPresetElement)->SetAttribute("v", "nameless");
  root.AddSubItem(kPresetElement)->SetAttribute("name", "p7");
  // These are the five from before and the two just added, named or not; a second pass finds
  // nothing left to do.
  EXPECT_EQ(CompressPresetItems(root), 7);
  EXPECT_EQ(CompressPresetItems(root), 0);
}

TEST(PresetItems, AreRefusedWhenTheirBodiesAreNone) {
  const auto decode = [](const std::string& body, bool deflates) {
    MXMLItem preset("preset"), settings;
    preset.SetAttribute("compressed", "1");
    preset.SetBinaryValue(body.data(), static_cast<int32_t>(body.size()), deflates);
    DecompressPresetItem(preset, settings);
    return settings.name;
  };
  // A body that isn't deflated is read as it is, despite the compressed mark.
  EXPECT_EQ(decode("<plain/>", false), "plain");
  for (const bool deflates : {false, true}) {
    EXPECT_THROWS(decode("", deflates), "The XML does not contain any elements.", MExceptionGeneral);
    EXPECT_THROW(decode("<preset><cut/>", deflates), MException);
  }
  // This is well-formed, but its 17 MiB of blanks deflate to very little, so the stored size gives
  // no warning of the inflated one.
  EXPECT_THROW(decode("<preset>" + std::string(17 << 20, ' ') + "</preset>", true), MException);
}

}  // namespace
