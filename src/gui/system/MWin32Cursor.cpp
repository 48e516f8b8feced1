/*
 * Turns the picture of a cursor into a platform cursor and keeps that in the cursor's attachments,
 * whose entry owns the handle. Later calls find the entry and reuse the handle, even if the
 * picture has changed.
 */
#include "gui/system/MWin32Cursor.h"

#include "gui/system/MCursor.h"
#include "platform/windows/windows.h"

namespace {

constexpr uintptr_t kKey = 0x44433357;  // "W3CD"

CursorImage MakeImage(const MCursor& cursor) {
  const MBitmap& bitmap = *cursor.image;
  CursorImage image = {bitmap.GetWidth(), bitmap.GetHeight(), {cursor.hotX, cursor.hotY}, {}};
  for (int32_t y = 0; y < image.height; ++y) {
    for (int32_t x = 0; x < image.width; ++x) {
      const MColor pixel = bitmap.GetPixel(x, y);
      // Packed as alpha, red, green, blue from the top byte down: an opaque pixel of red 255,
      // green 128, blue 0 becomes 0xFFFF8000.
      image.pixels.push_back(
          pixel.alpha < cursor.minAlpha ? 0 : 0xFF000000 | pixel.red << 16 | pixel.green << 8 | pixel.blue);
    }
  }
  return image;
}

}  // namespace

HCURSOR MWin32Cursor::GetHandleOf(MCursor& cursor) {
  if (!cursor.image || cursor.image->IsEmpty()) return 0;
  auto* entry = cursor.attachments.Find(kKey);
  if (!entry) entry = cursor.attachments.Insert(kKey, std::make_unique<MWin32Cursor>(cursor));
  return entry ? static_cast<MWin32Cursor*>(entry->value.GetObject())->m_handle : 0;
}

MWin32Cursor::MWin32Cursor(const MCursor& cursor) : m_handle(CreateCursor(MakeImage(cursor))) {
  if (!m_handle) throw MException("", "Could not create system cursor.", MExceptionGeneral);
}

MWin32Cursor::~MWin32Cursor() { DestroyCursor(m_handle); }
