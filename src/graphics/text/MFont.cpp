/*
 * Opens a font face through FreeType, sets its size and style, and turns its characters into alpha
 * masks with their offsets and advances. Loading comes first, then the size, because opening a
 * face resets the ascent that places glyphs in a line. Glyphs are rendered when first asked for
 * and kept in a cache, which is emptied whenever face, style or size changes. The measuring
 * methods go through the same glyph source or advances as drawing.
 */
#include "graphics/text/MFont.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>

#include "core/text/Translate.h"
#include "graphics/text/MTextSource.h"

namespace {

constexpr double kLargestSize = 0x7FFF;
// In whole pixels, while FreeType's outline boxes count 64ths.
constexpr FT_Pos kLongestGlyphSide = 4096;

// Null when there is nothing to draw. Faces that are made of bitmaps have one bit a pixel.
std::unique_ptr<MAlphaMask> MakeMask(const FT_Bitmap& bitmap) {
  const bool isMono = bitmap.pixel_mode == FT_PIXEL_MODE_MONO;
  if (bitmap.width == 0 || bitmap.rows == 0 || !(isMono || bitmap.pixel_mode == FT_PIXEL_MODE_GRAY)) return nullptr;

  auto mask = std::make_unique<MAlphaMask>();
  mask->SetSize(static_cast<int32_t>(bitmap.width), static_cast<int32_t>(bitmap.rows));
  for (int32_t y = 0; y < mask->GetHeight(); ++y) {
    // The pitch is the distance between rows in bytes, which can be more than the pixels need.
    const uint8_t* from = bitmap.buffer + ptrdiff_t{y} * bitmap.pitch;
    uint8_t* to = mask->GetRow(y);
    // The leftmost pixel is the highest bit: x = 10 looks at byte 1 with 0x80 >> 2 = 0x20.
    for (int32_t x = 0; x < mask->GetWidth(); ++x) to[x] = !isMono ? from[x] : from[x / 8] & 0x80 >> x % 8 ? 255 : 0;
  }
  mask->BuildSpans();
  return mask;
}

}  // namespace

void MFont::LoadFromFile(const MFontDescriptor& descriptor) {
  const MString path = descriptor.file;
  Close();
  Open(OpenFontFace(path));
  file = path;
}

void MFont::LoadFromMemory(const void* data, size_t size) {
  Close();
  Open(OpenFontFace(data, size));
  file.Clear();
}

// The style is applied last, as only the opened face tells what it lacks.
void MFont::LoadSystemFont(const MString& name, bool bold, bool italic, bool anyStyle) {
  LoadFromFile(FindSystemFont(name, bold, italic, anyStyle));
  ApplyStyle(bold, italic);
}

void MFont::Open(MFontFace face) {
  m_face = std::move(face);
  SetFromFace(*m_face);
  m_ascent = m_lineHeight = 0;
}

void MFont::Close() {
  ClearGlyphCache();
  m_face.reset();
}

void MFont::ApplyStyle(bool bold, bool italic) {
  ClearGlyphCache();
  const bool slants = italic && !isItalic;
  const bool widens = bold && !isBold;
  if (!slants && !widens) return;
  isItalic |= slants;
  isBold |= widens;
  // In 16.16 fixed point: 0x14000 widens to 1.25 times, 0x4000 shifts a point to the right by a
  // quarter of its height. Only a style the face lacks is imitated.
  FT_Matrix matrix = {widens ? 0x14000 : 0x10000, slants ? 0x4000 : 0, 0, 0x10000};
  FT_Set_Transform(m_face.get(), &matrix, nullptr);
}

// Negative sizes are pixels, others points, passed on in 64ths: 12.5 becomes 800. One negative and
// one positive value are refused. Sizes are checked before they are cast, and a refused one leaves
// `error` at 1, so it throws like a failure of FreeType.
void MFont::SetSizeD(double height, double width) {
  ClearGlyphCache();
  const bool isPixels = height < 0 || width < 0;
  const auto isPossible = [&](double size) {
    return isPixels ? size <= 0 && size >= -kLargestSize : size <= kLargestSize;
  };
  FT_Error error = 1;
  if (isPossible(height) && isPossible(width)) {
    error = isPixels ? FT_Set_Pixel_Sizes(m_face.get(), static_cast<FT_UInt>(-width), static_cast<FT_UInt>(-height))
                     : FT_Set_Char_Size(m_face.get(), static_cast<FT_F26Dot6>(width * 64),
                                        static_cast<FT_F26Dot6>(height * 64), 0, 0);
  }
  if (error != 0 || m_face->size->metrics.height <= 0) {
    throw MException("", Translate("Unable to accept required font size."), MExceptionGeneral);
  }

  const FT_Size_Metrics& metrics = m_face->size->metrics;
  m_ascent = static_cast<int32_t>(metrics.ascender / 64);
  const auto descent = static_cast<int32_t>(-metrics.descender / 64);
  // Each part is cut to whole pixels by itself, so the height may fall short: 1200 / 64 = 18, but
  // 1000 / 64 + 300 / 64 = 15 + 4 = 19. The larger one is taken.
  m_lineHeight = std::max(static_cast<int32_t>(metrics.height / 64), m_ascent + descent);
}

void MFont::ClearGlyphCache() {
  for (MList<CachedGlyph>& glyphs : m_glyphs) glyphs.Clear();
}

// Characters are spread over several lists by remainder, each kept in order. Glyphs are held by
// pointer, so a returned reference survives later insertions, but not a change of size, style or
// face. Failed glyphs are cached too and not tried again.
const MFontGlyph& MFont::GetGlyph(char16_t character) {
  MList<CachedGlyph>& glyphs = m_glyphs[character % m_glyphs.size()];
  const int32_t place = glyphs.FindPlace([&](const CachedGlyph& cached) { return cached.character - character; });
  if (place == glyphs.Count() || glyphs[place].character != character) {
    glyphs.Insert(place, {character, std::make_unique<MFontGlyph>(RenderGlyph(character))});
  }
  return *glyphs[place].glyph;
}

MFontGlyph MFont::RenderGlyph(char16_t character) const {
  FT_Face face = m_face.get();
  // Many faces know no tab and would show a box.
  if (character == '\t' && FT_Get_Char_Index(face, character) == 0) character = ' ';

  MFontGlyph glyph;
  if (FT_Load_Char(face, character, FT_LOAD_FORCE_AUTOHINT) != 0) return glyph;
  const FT_GlyphSlot slot = face->glyph;
  // A damaged font can draw a letter thousands of times as large as its size says.
  FT_BBox box = {};
  // Measured before rendering, so that no huge bitmap is ever made. For glyphs without an outline
  // the box stays empty and passes.
  if (slot->format == FT_GLYPH_FORMAT_OUTLINE) FT_Outline_Get_CBox(&slot->outline, &box);
  if (std::max(box.xMax - box.xMin, box.yMax - box.yMin) / 64 > kLongestGlyphSide ||
      FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) {
    return glyph;
  }
  glyph.advanceX = static_cast<int32_t>(slot->advance.x / 64);
  glyph.advanceY = static_cast<int32_t>(slot->advance.y / 64);
  glyph.left = slot->bitmap_left;
  // FreeType counts upwards from the baseline, a line downwards from its top: ascent 15 and
  // bitmap_top 11 give 4.
  glyph.top = m_ascent - slot->bitmap_top;
  glyph.mask = MakeMask(slot->bitmap);
  return glyph;
}

int32_t MFont::GetTextWidth(const MString& text) {
  int32_t width = 0;
  for (int32_t i = 0; i < text.Length(); ++i) width += GetAdvance(text[i]);
  return width;
}

void MFont::MeasureText(const MString& text, int32_t& width, int32_t& height) {
  constexpr int32_t kEndless = 0x7FFFFFFC;
  MTextSource source(text, *this);
  const MTextLayout layout({0, 0, kEndless, kEndless}, source, 0);
  width = layout.GetWidth();
  height = layout.GetHeight();
}

// Counts characters from the start until one would pass the maximum or a line ends. With advances
// of 7 and a maximum of 20 it returns 2 and a width of 14. Characters that take no room are
// counted as well.
int32_t MFont::CountFittingChars(const MString& text, int32_t maximumWidth, int32_t* width) {
  int32_t reached = 0;
  int32_t count = 0;
  for (; count < text.Length() && text[count] != '\n'; ++count) {
    const int32_t advance = TakesTextRoom(text[count]) ? GetAdvance(text[count]) : 0;
    if (reached + advance > maximumWidth) break;
    reached += advance;
  }
  if (width) *width = reached;
  return count;
}

int32_t MFont::FindLineBreak(const MString& text, int32_t maximumWidth, int32_t* width) {
  MTextSource source(text, *this);
  const MTextLine line = MeasureTextLine(source, maximumWidth);
  if (width) *width = line.width;
  return line.itemCount;
}
