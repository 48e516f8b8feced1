/*
 * Describes a font from an open FreeType face and puts such descriptions in order. The name takes
 * up whatever style the two flags can't express, so comparing names alone already tells a
 * condensed family from the normal one.
 */
#include "graphics/text/MFontDescriptor.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>

#include "core/containers/MStringList.h"

namespace {

// Whether the name of a style says no more than the two flags do.
bool IsUsualStyle(const MString& style) {
  static const MString kWords[] = {"regular", "book", "italic", "oblique", "bold"};
  MStringList words;
  style.Split(' ', words);
  return std::all_of(words.begin(), words.end(), [](const MString& word) {
    return std::any_of(std::begin(kWords), std::end(kWords),
                       [&](const MString& usual) { return MLocale::CompareNoCase(word, usual) == 0; });
  });
}

}  // namespace

void MFontDescriptor::SetFromFace(const FT_FaceRec_& face) {
  name = MString::CopyCStringOrEmpty(face.family_name);
  const MString style = MString::CopyCStringOrEmpty(face.style_name);
  // "Bold Italic" adds nothing to the name, while a single unusual word brings in the whole style:
  // "Condensed Bold" gives "DejaVu Sans Condensed Bold".
  if (!IsUsualStyle(style)) name = name + " " + style;
  isBold = face.style_flags & FT_STYLE_FLAG_BOLD;
  isItalic = face.style_flags & FT_STYLE_FLAG_ITALIC;
}

int32_t MFontDescriptor::Compare(const MFontDescriptor& other) const {
  if (const int32_t order = MLocale::CompareNoCase(name, other.name)) return order;
  // Counts styles: plain 0, both 2. Bold alone and italic alone tie.
  return (isBold - other.isBold) + (isItalic - other.isItalic);
}
