/*
 * Sends text and XML items through the clipboard functions and checks what arrives. A
 * MemoryBackend stands in for the desktop while it lives, so a test creates it before the first
 * call that should succeed and looks into it for the raw bytes.
 */
#include <gmock/gmock.h>

#include "core/containers/MSharedBuffer.h"
#include "gui/system/clipboard.h"
#include "io/xml/MXMLItem.h"
#include "platform/windows/MemoryBackend.h"
#include "support/print.h"

namespace {

// False when nothing is thrown; an exception that is no MException passes through to the test.
template <class Work>
bool FailsWith(const char* start, Work work) {
  try {
    work();
  } catch (const MException& exception) {
    return exception.GetMessage().FindString(start) == 0;
  }
  return false;
}

TEST(ClipboardTest, TextGoesOutAsUtf8AndComesInInEitherForm) {
  MemoryBackend desktop;
  EXPECT_TRUE(FailsWith("No data present in clipboard. ", GetClipboardText));
  WriteClipboardText(u"Größe");
  EXPECT_EQ(desktop.ReadClipboard(WindowBackend::kTextFormat), "Größe");
  // Storing another format, even an empty one, must leave the earlier text readable.
  WriteClipboardData(RegisterClipboardFormatByName("VantorelColor"), MSharedBuffer());
  EXPECT_EQ(GetClipboardText(), MString(u"Größe"));

  desktop.WriteClipboard(WindowBackend::kLatin1Format, "caf\xE9");
  EXPECT_EQ(GetClipboardText(), MString(u"café"));
  // Text ends at the first zero byte, so "b" is dropped.
  desktop.WriteClipboard(WindowBackend::kTextFormat, std::string("a\0b", 3));
  EXPECT_EQ(GetClipboardText(), MString("a"));
}

TEST(ClipboardTest, NamedFormatsAreKeptApart) {
  const uint32_t color = RegisterClipboardFormatByName("VantorelColor");
  const uint32_t band = RegisterClipboardFormatByName("EqBand");
  EXPECT_EQ(RegisterClipboardFormatByName("VantorelColor"), color);
  MXMLItem item, pasted;
  item.name = "band";
  EXPECT_TRUE(FailsWith("Error opening system clipboard. ", [&] { SaveXMLItemToClipboard(band, item); }));

  MemoryBackend desktop;
  SaveXMLItemToClipboard(band, item);
  EXPECT_THAT(*desktop.ReadClipboard("EqBand"), testing::EndsWith("<band/>\n"));
  EXPECT_TRUE(FailsWith("No data present in clipboard. ", [&] { LoadXMLItemFromClipboard(color, pasted); }));
  LoadXMLItemFromClipboard(band, pasted);
  EXPECT_EQ(pasted.GetName(), MString("band"));

  // Both buffers start with the same byte; reading must give buffer new contents without changing
  // other.
  MSharedBuffer buffer = MSharedBuffer::Copy("x", 1);
  const MSharedBuffer other = buffer;
  ReadClipboardData(band, buffer);
  EXPECT_GT(buffer.Size(), 1);
  EXPECT_EQ(other.Size(), 1);
}

}  // namespace
