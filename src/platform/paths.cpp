#include "platform/paths.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <climits>

#include "platform/utf8Text.h"

namespace {

// Ends with a 0. Paths are used until the very end of the module, so this has no destructor, and by threads that nobody
// waits for.
std::array<std::atomic<char>, PATH_MAX> g_DriveRoot = {};

std::string GetDriveRoot() {
  std::string root;
  for (char character; (character = g_DriveRoot[root.size()]) != 0;) root += character;
  return root;
}

}  // namespace

void SetDriveRoot(std::string_view folder) {
  const size_t length = std::min(folder.size(), g_DriveRoot.size() - 1);
  std::copy_n(folder.begin(), length, g_DriveRoot.begin());
  g_DriveRoot[length] = 0;
}

std::string ToNativePath(std::u16string_view path) {
  const bool hasDrive = path.size() >= 2 && path[1] == u':' && ((path[0] | 32) >= u'a' && (path[0] | 32) <= u'z');
  if (hasDrive) path.remove_prefix(2);
  std::string native = hasDrive ? GetDriveRoot() : "";
  native += ToUtf8(path);
  return hasDrive && native.empty() ? "/" : native;
}

std::u16string FromNativePath(std::string_view path) {
  const std::string root = GetDriveRoot();
  std::u16string result = path.starts_with('/') ? u"C:" : u"";
  if (path.starts_with(root) && (path.size() == root.size() || path[root.size()] == '/'))
    path.remove_prefix(root.size());
  return result + FromUtf8(path);
}
