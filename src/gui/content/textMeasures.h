// How much room a plain text takes in a font. For the flags see MTextFlags.
#pragma once

#include "core/text/MString.h"
#include "graphics/geometry.h"

class MFont;

// In its own lines, none of them wrapped.
MSize TextNaturalSize(MFont& font, const MString& text);
// Wrapped into the width: the widest line, and the height.
MSize TextSizeForWidth(MFont& font, const MString& text, int32_t width, int32_t flags);
// Of the widest word, or of all of a text that stays in one line.
int32_t TextMinimalWidth(MFont& font, const MString& text, int32_t flags);
// For a single line: the text itself, or as much of it as the width has room for, with three dots behind it.
MString CutToWidth(MFont& font, const MString& text, int32_t width);
// The least width, give or take a pixel, at which the text is no higher than that.
int32_t TextWidthForHeight(MFont& font, const MString& text, int32_t height, int32_t flags);
