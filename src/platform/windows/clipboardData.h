// The desktop's clipboard. It holds one format at a time. A failure leaves its reason in errno.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

enum ClipboardFormat : uint32_t {
  CF_TEXT = 1,          // 8-bit characters
  CF_UNICODETEXT = 13,  // UTF-16, which may end with a zero
};

// Other processes know the format by this name. Any thread, and without a backend too.
uint32_t RegisterClipboardFormatW(const std::u16string& name);

// Whether there is a clipboard.
bool OpenClipboard();
bool SetClipboardData(uint32_t format, std::string data);
std::optional<std::string> GetClipboardData(uint32_t format);
