/*
 * Converts paths between the form with a drive letter and the native one, in both directions.
 */
#include <gtest/gtest.h>

#include "platform/paths.h"

namespace {

TEST(Paths, CrossTheBorderAndComeBackUnchanged) {
  EXPECT_EQ(ToNativePath(u"C:/home/é 😀"), "/home/é 😀");
  EXPECT_EQ(ToNativePath(u"C:"), "/");
  EXPECT_EQ(FromNativePath("/"), u"C:/");
  EXPECT_EQ(FromNativePath("relative"), u"relative");
  // Bytes that aren't valid UTF-8 must survive the way there and back, or such files couldn't be
  // opened.
  for (const char* native : {"/home/é 😀", "/no \xFF utf8 \xC3", "/overlong \xC0\xAF", "/half \xED\xA0\x80"}) {
    EXPECT_EQ(ToNativePath(FromNativePath(native)), native);
  }
}

TEST(Paths, FollowTheRootOfTheDrive) {
  SetDriveRoot("/tmp/root");
  EXPECT_EQ(ToNativePath(u"C:/a"), "/tmp/root/a");
  EXPECT_EQ(FromNativePath("/tmp/root/a"), u"C:/a");
  EXPECT_EQ(FromNativePath("/tmp/root"), u"C:");
  EXPECT_EQ(FromNativePath("/tmp/rooted"), u"C:/tmp/rooted");
  // The root outlives this test, so it is taken back.
  SetDriveRoot("");
}

}  // namespace
