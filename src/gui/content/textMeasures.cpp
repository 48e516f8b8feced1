#include "gui/content/textMeasures.h"

#include "graphics/text/MTextSource.h"

namespace {

constexpr int32_t kUnbounded = 1 << 30;

int32_t GetWidestWord(MFont& font, const MString& text) {
  int32_t widest = 0;
  int32_t word = 0;
  for (int32_t i = 0; i < text.Length(); ++i) {
    word = text[i] > ' ' ? word + font.GetAdvance(text[i]) : 0;
    widest = std::max(widest, word);
  }
  return widest;
}

}  // namespace

MSize TextSizeForWidth(MFont& font, const MString& text, int32_t width, int32_t flags) {
  MTextSource source(text, font);
  const MTextLayout layout({0, 0, width - 1, kUnbounded}, source, flags);
  return {layout.GetWidth(), layout.GetHeight()};
}

MSize TextNaturalSize(MFont& font, const MString& text) { return TextSizeForWidth(font, text, kUnbounded, 0); }

int32_t TextMinimalWidth(MFont& font, const MString& text, int32_t flags) {
  return flags & MTextSingleLine ? TextSizeForWidth(font, text, kUnbounded, flags).width : GetWidestWord(font, text);
}

int32_t TextWidthForHeight(MFont& font, const MString& text, int32_t height, int32_t flags) {
  int32_t enough = TextNaturalSize(font, text).width;
  if (flags & MTextSingleLine) return enough;
  for (int32_t narrow = GetWidestWord(font, text); enough - narrow > 1;) {
    const int32_t width = (narrow + enough) / 2;
    const MSize size = TextSizeForWidth(font, text, width, 0);
    if (size.height <= height) {
      enough = size.width;
    } else {
      narrow = width;
    }
  }
  return enough;
}

MString CutToWidth(MFont& font, const MString& text, int32_t width) {
  const int32_t lineEnd = text.IndexOf(u'\n');
  const MString line = lineEnd < 0 ? text : text.Mid(0, lineEnd);
  if (font.GetTextWidth(line) <= width) return text;
  int32_t length = 0;
  for (int32_t room = width - font.GetTextWidth("..."); length < line.Length(); ++length) {
    room -= font.GetAdvance(line[length]);
    if (room < 0) break;
  }
  const bool splitsPair = length > 0 && (line[length] & 0xFC00) == 0xDC00;
  return line.Mid(0, length - splitsPair) + "...";
}
