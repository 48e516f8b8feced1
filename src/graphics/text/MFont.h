// A font at a size: renders each character once, keeps it, and measures text.
//
//   font.LoadSystemFont("DejaVu Sans", false, false, true);
//   font.SetSizeD(13, 0);
//
// Measuring fills the cache of glyphs too, so a font belongs to one thread, like the bitmaps that it is drawn into.
#pragma once

#include <array>

#include "core/containers/MList.h"
#include "graphics/MAlphaMask.h"
#include "graphics/text/fontEngine.h"

// A rendered character. All values are pixels.
struct MFontGlyph {
  int32_t advanceX = 0;
  int32_t advanceY = 0;
  int32_t left = 0;                  // from the pen to the mask
  int32_t top = 0;                   // from the top of the line to the mask
  std::unique_ptr<MAlphaMask> mask;  // null when there is nothing to draw
};

class MFont : public MFontDescriptor {
 public:
  // Each of these closes the face before; a font that isn't one throws. The size is set afterwards.
  void LoadFromFile(const MFontDescriptor& descriptor);
  // The data must stay as long as the font uses it.
  void LoadFromMemory(const void* data, size_t size);
  // Takes a font of the system, see FindSystemFont, and makes up the styles that it lacks. When there is none, it
  // throws and the font stays as it was.
  void LoadSystemFont(const MString& name, bool bold, bool italic, bool anyStyle);
  void Close();

  // Slants the glyphs when the face isn't italic, and widens them when it isn't bold.
  void ApplyStyle(bool bold, bool italic);
  // In pixels, or in whole pixels of the face's own measure when both are negative. Width 0 keeps the proportions.
  // Throws when the face can't have that size.
  void SetSizeD(double height, double width);

  int32_t GetAscent() const { return m_ascent; }
  int32_t GetLineHeight() const { return m_lineHeight; }

  // Valid until the size, the style or the face changes. A character that the face can't render is empty.
  const MFontGlyph& GetGlyph(char16_t character);
  // How far the pen moves behind the character.
  int32_t GetAdvance(char16_t character) { return GetGlyph(character).advanceX + characterSpacing; }

  // --- Measuring, in pixels

  // All characters in one line.
  int32_t GetTextWidth(const MString& text);
  // The text in its lines.
  void MeasureText(const MString& text, int32_t& width, int32_t& height);
  // How many characters fit into the width. A line feed ends the count.
  int32_t CountFittingChars(const MString& text, int32_t maximumWidth, int32_t* width = nullptr);
  // How many characters make up the first line when the text is broken behind its words to fit the width. The character
  // at which the line is broken counts, but takes no width. 0 when not even the first character fits.
  int32_t FindLineBreak(const MString& text, int32_t maximumWidth, int32_t* width = nullptr);

  int32_t characterSpacing = 0;  // added behind every character

 private:
  struct CachedGlyph {
    char16_t character;
    std::unique_ptr<MFontGlyph> glyph;
  };

  void Open(MFontFace face);
  void ClearGlyphCache();
  MFontGlyph RenderGlyph(char16_t character) const;

  MFontFace m_face;
  int32_t m_ascent = 0;
  int32_t m_lineHeight = 0;
  std::array<MList<CachedGlyph>, 64> m_glyphs;  // by the low bits of the character, each sorted
};
