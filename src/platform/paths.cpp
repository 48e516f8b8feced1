#include "platform/paths.h"

#include <array>
#include <climits>

#include "platform/utf8Text.h"

namespace {

// Paths are used until the very end of the module, so this has no destructor.
std::array<char, PATH_MAX> g_DriveRoot = {};

}  // namespace

void SetDriveRoot(std::string_view folder) { g_DriveRoot[folder.copy(g_DriveRoot.data(), g_DriveRoot.size() - 1)] = 0; }

std::string ToNativePath(std::u16string_view path) {
  const bool hasDrive = path.size() >= 2 && path[1] == u':' && ((path[0] | 32) >= u'a' && (path[0] | 32) <= u'z');
  if (hasDrive) path.remove_prefix(2);
  std::string native = hasDrive ? g_DriveRoot.data() : "";
  native += ToUtf8(path);
  return hasDrive && native.empty() ? "/" : native;
}

std::u16string FromNativePath(std::string_view path) {
  const std::string_view root = g_DriveRoot.data();
  std::u16string result = path.starts_with('/') ? u"C:" : u"";
  if (path.starts_with(root) && (path.size() == root.size() || path[root.size()] == '/'))
    path.remove_prefix(root.size());
  return result + FromUtf8(path);
}
