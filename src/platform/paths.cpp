#include "platform/paths.h"

#include <array>
#include <climits>
#include <cstdint>

namespace {

void AppendUtf8(std::string& out, uint32_t c) {
  if (c < 0x80) {
    out += static_cast<char>(c);
    return;
  }
  const int tails = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  constexpr uint8_t kLead[] = {0, 0xC0, 0xE0, 0xF0};
  out += static_cast<char>(kLead[tails] | c >> 6 * tails);
  for (int i = tails - 1; i >= 0; --i) out += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
}

// File names on this system are bytes. One that is no UTF-8 keeps its bytes as units U+DC80 to U+DCFF, so that the way
// back gives the same name.
constexpr char16_t kRawByte = 0xDC00;

// Paths are used until the very end of the module, so this has no destructor.
std::array<char, PATH_MAX> g_DriveRoot = {};

}  // namespace

void SetDriveRoot(std::string_view folder) { g_DriveRoot[folder.copy(g_DriveRoot.data(), g_DriveRoot.size() - 1)] = 0; }

std::string ToNativePath(std::u16string_view path) {
  const bool hasDrive = path.size() >= 2 && path[1] == u':' && ((path[0] | 32) >= u'a' && (path[0] | 32) <= u'z');
  if (hasDrive) path.remove_prefix(2);
  std::string native = hasDrive ? g_DriveRoot.data() : "";
  for (size_t i = 0; i < path.size(); ++i) {
    const char16_t unit = path[i];
    if (unit >= 0xD800 && unit <= 0xDBFF && i + 1 < path.size() && path[i + 1] >= 0xDC00 && path[i + 1] <= 0xDFFF) {
      AppendUtf8(native, ((unit - 0xD800u) << 10) + (path[++i] - 0xDC00u) + 0x10000);
    } else if (unit >= kRawByte + 0x80 && unit <= kRawByte + 0xFF) {
      native += static_cast<char>(unit - kRawByte);
    } else {
      AppendUtf8(native, unit);
    }
  }
  return hasDrive && native.empty() ? "/" : native;
}

std::u16string FromNativePath(std::string_view path) {
  const std::string_view root = g_DriveRoot.data();
  const bool isOnDrive =
      path.starts_with(root) && (path.size() == root.size() ? !root.empty() : path[root.size()] == '/');
  if (isOnDrive) path.remove_prefix(root.size());
  std::u16string result = isOnDrive ? u"C:" : u"";
  for (size_t i = 0; i < path.size();) {
    const auto lead = static_cast<uint8_t>(path[i]);
    const int tails = lead < 0x80             ? 0
                      : (lead & 0xE0) == 0xC0 ? 1
                      : (lead & 0xF0) == 0xE0 ? 2
                      : (lead & 0xF8) == 0xF0 ? 3
                                              : -1;
    uint32_t c = tails <= 0 ? lead : lead & (0x3F >> tails);
    bool isWhole = tails >= 0 && i + tails < path.size();
    for (int t = 1; isWhole && t <= tails; ++t) {
      const auto tail = static_cast<uint8_t>(path[i + t]);
      isWhole = (tail & 0xC0) == 0x80;
      c = c << 6 | (tail & 0x3F);
    }
    constexpr uint32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
    if (!isWhole || c < kSmallest[tails] || c > 0x10FFFF || (c >= 0xD800 && c <= 0xDFFF)) {
      result += static_cast<char16_t>(kRawByte + lead);
      ++i;
      continue;
    }
    if (c > 0xFFFF) {
      result += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
      result += static_cast<char16_t>(0xDC00 + ((c - 0x10000) & 0x3FF));
    } else {
      result += static_cast<char16_t>(c);
    }
    i += tails + 1;
  }
  return result;
}
