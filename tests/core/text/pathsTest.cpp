/*
 * Takes paths apart and puts them together, with expectations for both kinds of slash. Dots in
 * directory names must not pass for extensions, and leading parent steps are resolved against the
 * base.
 */
#include <gtest/gtest.h>

#include "core/text/paths.h"
#include "support/print.h"

namespace {

TEST(PathTexts, TakeAPathApart) {
  EXPECT_EQ(GetFileName("C:/a/b.txt"), "b.txt");
  EXPECT_EQ(GetFileName("C:\\a/b.txt"), "a/b.txt");  // a backslash wins over every slash
  EXPECT_EQ(GetPathDirectory("C:/a/b.txt"), "C:/a");
  EXPECT_EQ(GetPathDirectory("C:\\a/b"), "C:");
  EXPECT_EQ(GetPathDirectory("b.txt"), "");
  EXPECT_EQ(GetFileExtension("x\\archive.tar.gz"), "gz");
  EXPECT_EQ(GetFileExtension("C:/dir.old/file"), "");
  EXPECT_EQ(GetFileBaseName("C:/dir.old/file"), "file");
  EXPECT_EQ(GetFileBaseName("x/archive.tar.gz"), "archive.tar");
}

TEST(PathTexts, ChangeTheExtensionOfTheFileOnly) {
  EXPECT_EQ(StripFileExtension("C:/x/a.wav"), "C:/x/a");
  // A dot with nothing behind it is no extension and stays.
  EXPECT_EQ(StripFileExtension("C:/x/a."), "C:/x/a.");
  EXPECT_EQ(StripFileExtension("C:/x.y/a"), "C:/x.y/a");
  EXPECT_EQ(ReplaceFileExtension("C:/x/module.dll", "mrf"), "C:/x/module.mrf");
  EXPECT_EQ(ReplaceFileExtension("C:\\x.y\\module", "mrf"), "C:\\x.y\\module.mrf");
  EXPECT_EQ(ReplaceFileExtension("module", "mrf"), "module.mrf");
}

TEST(PathTexts, CombineResolvesLeadingParentSteps) {
  // Each leading .. takes one part off the base, even the drive: ../../../x uses up b, a and C:. A
  // base that is itself .. has nothing to take off, so the steps add up.
  const struct {
    const char *base, *relative, *combined;
  } cases[] = {
      {"C:/a/b", "c", "C:/a/b/c"}, {"C:/a/b/", "/c", "C:/a/b/c"}, {"C:/a/b", "../c", "C:/a/c"},
      {"C:/a/b", "..", "C:/a/"},   {"C:/a/b", "../../../x", "x"}, {"../x", "../y", "../y"},
      {"..", "../y", "../../y"},   {"C:/a", "./x", "C:/a/./x"},   {"", "x", "x"},
      {"C:/a", "", "C:/a"},        {"C:/a", "..x", "C:/a/..x"},
  };
  for (const auto& test : cases) {
    EXPECT_EQ(CombinePath(test.base, test.relative), test.combined) << test.base << " + " << test.relative;
  }
  EXPECT_EQ(ResolveRelativePath("../c.htm", "C:/a/b/page.htm"), "C:/a/c.htm");
}

TEST(PathTexts, RelativePathLeadsBackToTheDirectory) {
  EXPECT_EQ(GetRelativePath("C:/a/b", "C:/A/B"), "");
  EXPECT_EQ(GetRelativePath("C:/a/b/c", "C:/a"), "b/c");
  // Only C:/a is common, so two steps lead up from b/c before x.
  EXPECT_EQ(GetRelativePath("C:/a/x", "C:/a/b/c"), "../../x");
  EXPECT_EQ(GetRelativePath("D:/x", "C:/a"), "D:/x");
}

}  // namespace
