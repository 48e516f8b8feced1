/*
 * Turns format numbers into the names by which a backend reads and writes the clipboard, and does
 * the transfer on the window thread. Registered names share one list, and a number is the index in
 * it plus 0xC000, so names are not removed. Unicode text is UTF-16 for callers and UTF-8 for the
 * backend.
 */
#include "platform/windows/clipboardData.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <mutex>
#include <vector>

#include "platform/utf8Text.h"
#include "platform/windows/WindowCore.h"

namespace {

constexpr uint32_t kFirstRegisteredFormat = 0xC000;

constinit std::mutex g_namesMutex;
constinit std::vector<std::string> g_names;

std::string GetFormatName(uint32_t format) {
  if (format == CF_UNICODETEXT) return std::string(WindowBackend::kTextFormat);
  if (format == CF_TEXT) return std::string(WindowBackend::kLatin1Format);
  const std::lock_guard lock(g_namesMutex);
  // Unsigned: an unknown number below 0xC000 wraps to a huge index and gets the empty name, which
  // callers take as a failure.
  const size_t index = format - kFirstRegisteredFormat;
  return index < g_names.size() ? g_names[index] : std::string();
}

std::string UnitsToUtf8(const std::string& bytes) {
  // An odd last byte is dropped: 5 bytes make 2 units. The text then ends at its first zero, so a
  // terminator isn't written.
  std::u16string text(bytes.size() / sizeof(char16_t), 0);
  std::memcpy(text.data(), bytes.data(), text.size() * sizeof(char16_t));
  return ToUtf8(text.c_str());
}

std::string Utf8ToUnits(const std::string& bytes) {
  const std::u16string text = FromUtf8(bytes);
  return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)};
}

}  // namespace

uint32_t RegisterClipboardFormatW(const std::u16string& name) {
  const std::string text = ToUtf8(name);
  const std::lock_guard lock(g_namesMutex);
  const size_t index = std::find(g_names.begin(), g_names.end(), text) - g_names.begin();
  if (index == g_names.size()) g_names.push_back(text);
  return kFirstRegisteredFormat + static_cast<uint32_t>(index);
}

bool OpenClipboard() {
  if (HasWindowThread()) return true;
  errno = ENODEV;
  return false;
}

bool SetClipboardData(uint32_t format, std::string data) {
  const std::string name = GetFormatName(format);
  if (format == CF_UNICODETEXT) data = UnitsToUtf8(data);
  // Without a core this answers false, which is reported as EIO.
  const bool isWritten = !name.empty() && WindowCore::OnWindowThread([&](WindowCore& core) {
    return core.GetBackend().WriteClipboard(name, std::move(data));
  });
  if (!isWritten) errno = name.empty() ? EINVAL : EIO;
  return isWritten;
}

std::optional<std::string> GetClipboardData(uint32_t format) {
  const std::string name = GetFormatName(format);
  std::optional<std::string> data;
  if (!name.empty()) {
    data = WindowCore::OnWindowThread([&](WindowCore& core) { return core.GetBackend().ReadClipboard(name); });
  }
  if (!data) errno = ENODATA;
  return data && format == CF_UNICODETEXT ? Utf8ToUnits(*data) : data;
}
