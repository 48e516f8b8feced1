/*
 * Moves bytes, text, streams and XML items to and from the system's clipboard. The writers all end
 * in WriteClipboardData and the readers in ReadBytes; these two open the clipboard and turn a
 * refusal into an exception through Fail. XML items pass through a memory stream, and streams
 * through a shared buffer.
 */
#include "gui/system/clipboard.h"

#include <cstring>

#include "core/text/Translate.h"
#include "gui/system/nativeTypes.h"
#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLItem.h"
#include "platform/windows/clipboardData.h"

namespace {

// Fetches the system's reason first, before the work on the message can disturb the last error.
[[noreturn]] void Fail(const char* what) {
  const MString reason = GetLastErrorText();
  throw MException("", Translate(what) + reason, MExceptionGeneral);
}

std::string ReadBytes(uint32_t format) {
  if (!OpenClipboard()) Fail("Error accessing clipboard. ");
  std::optional<std::string> data = GetClipboardData(format);
  if (!data) Fail("No data present in clipboard. ");
  return std::move(*data);
}

// Up to the first zero, which another program may leave out.
template <class Unit>
MString ReadText(uint32_t format) {
  const std::string bytes = ReadBytes(format);
  MString text;
  // Only whole units count: 5 bytes read as char16_t give 2 units, and the last byte is ignored.
  for (size_t at = 0; at + sizeof(Unit) <= bytes.size(); at += sizeof(Unit)) {
    Unit unit;
    // Copied rather than cast, since the bytes of a string need not be aligned for the unit.
    std::memcpy(&unit, &bytes[at], sizeof(Unit));
    if (unit == 0) break;
    text.AppendChar(unit);
  }
  return text;
}

}  // namespace

uint32_t RegisterClipboardFormatByName(const MString& name) { return RegisterClipboardFormatW(ToNativeText(name)); }

void WriteClipboardData(uint32_t format, const MSharedBuffer& buffer) {
  if (buffer.Size() <= 0) return;
  if (!OpenClipboard()) Fail("Error opening system clipboard. ");
  if (!SetClipboardData(format, std::string(buffer.Data(), buffer.Data() + buffer.Size()))) {
    Fail("Error accessing clipboard. ");
  }
}

void ReadClipboardData(uint32_t format, MSharedBuffer& buffer) {
  const std::string bytes = ReadBytes(format);
  // Reached only after a successful read, so a failure leaves the caller's buffer as it was.
  buffer = MSharedBuffer::Copy(bytes.data(), static_cast<int32_t>(bytes.size()));
}

void WriteClipboardText(const MString& text) { WriteClipboardData(CF_UNICODETEXT, text.CopyToWideBuffer(true)); }

MString GetClipboardText() {
  try {
    return ReadText<char16_t>(CF_UNICODETEXT);
  } catch (const MException&) {
    // Any MException of the first read leads here; one from this second read reaches the caller.
    // Each byte is appended as a unit of its own, without a code page.
    return ReadText<uint8_t>(CF_TEXT);
  }
}

void WriteClipboardStream(uint32_t format, MMemoryStream& stream) {
  stream.Compact();
  WriteClipboardData(format, stream.GetSharedBuffer());
}

void ReadClipboardStream(uint32_t format, MMemoryStream& stream) {
  MSharedBuffer buffer;
  ReadClipboardData(format, buffer);
  stream.ShareBuffer(buffer);
}

void SaveXMLItemToClipboard(uint32_t format, const MXMLItem& item) {
  MMemoryStream stream;
  item.SaveToStream(stream, false, "utf-8");
  WriteClipboardStream(format, stream);
}

void LoadXMLItemFromClipboard(uint32_t format, MXMLItem& item) {
  MMemoryStream stream;
  // Throws before the item is touched when the clipboard has no such data.
  ReadClipboardStream(format, stream);
  item.LoadFromStream(stream);
}
