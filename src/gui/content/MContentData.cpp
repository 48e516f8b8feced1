/*
 * Measures and draws a content from one of three sources, tried in this order: a draw function, an
 * object such as rich text, and last a text with an image. For the last, GetParts gathers the
 * text, the size of the image and the spacing, and Parts::Join adds them up, so that the measures
 * share one layout. Sizes are not kept: a call works them out anew from the drawer and, where
 * there is one, the text provider. Draw measures only when the alignment is not LeftTop, then
 * takes off the borders, clips, and hands over to the source.
 */
#include "gui/content/MContentData.h"

#include "graphics/MAlphaMask.h"
#include "graphics/MBitmap.h"
#include "graphics/text/MFont.h"
#include "gui/MGuiServices.h"
#include "gui/content/textMeasures.h"
#include "gui/xml/attributes.h"

namespace {

// Left and top keep all of the room in their direction.
MRect AlignRectangle(MAlignment alignment, MRect rect, MSize size) {
  // Bit 1 keeps the whole room, bit 2 moves to the far end, and neither centres. Both ends are
  // inclusive: for 0 to 99 and a length of 40, 60 are spare, so the far end gives 60 to 99 and the
  // centre 30 to 69.
  const auto align = [](int32_t bits, int32_t& first, int32_t& last, int32_t length) {
    if (bits & 1) return;
    const int32_t spare = last - first + 1 - length;
    first += bits & 2 ? spare : spare / 2;
    last = first + length - 1;
  };
  // The lowest two bits of the alignment are for the horizontal direction, the next two for the
  // vertical one.
  align(static_cast<int32_t>(alignment), rect.left, rect.right, size.width);
  align(static_cast<int32_t>(alignment) >> 2, rect.top, rect.bottom, size.height);
  return rect;
}

}  // namespace

// Text and image as a drawer has them.
struct MContentData::Parts {
  // Without an image its size and the spacing stay 0, so the sums below yield the text alone.
  MString text;
  bool hasImage = false;
  MSize image;
  int32_t spacing = 0;  // 0 without an image
  bool stacked = false;

  // Of the image and a text of this size.
  MSize Join(MSize textSize) const {
    // An image of 16 x 16, a spacing of 4 and a text of 50 x 12 make 50 x 32 when stacked, and 70
    // x 16 in a row.
    if (stacked) return {std::max(image.width, textSize.width), image.height + spacing + textSize.height};
    return {image.width + spacing + textSize.width, std::max(image.height, textSize.height)};
  }
  // What the image leaves to the text.
  int32_t TextWidthIn(int32_t width) const { return stacked ? width : width - image.width - spacing; }
  int32_t TextHeightIn(int32_t height) const { return stacked ? height - image.height - spacing : height; }
};

// --- What it shows

void MContentData::SetBorder(int32_t x, int32_t y) {
  m_hasOwnBorder = true;
  m_border = {static_cast<int16_t>(x), static_cast<int16_t>(y)};
}

void MContentData::SetText(const MString& text) {
  m_text = text;
  // The provider has precedence in GetText, so it has to go for the new text to show.
  m_textProvider = nullptr;
}

void MContentData::SetTextProvider(TextProvider provider) {
  // The empty string is there on purpose: layout and IsPlastic ask whether m_text is set, and a
  // provided text has to count as one.
  m_text = MString();
  m_textProvider = provider;
}

MString MContentData::GetText() const { return m_textProvider ? m_textProvider(*this) : m_text.value_or(MString()); }

void MContentData::SetImage(std::shared_ptr<MBitmap> bitmap) {
  // m_image keeps a plain pointer and the attachment keeps the bitmap alive, so replacing the
  // attachment later can leave the pointer dangling. The pointer is taken before the move empties
  // the argument.
  SetImage(bitmap.get());
  attachment = std::move(bitmap);
}

const MBitmap* MContentData::GetImage(MDrawer& drawer) const {
  if (const auto* bitmap = std::get_if<const MBitmap*>(&m_image)) return *bitmap;
  if (const auto* icon = std::get_if<MStdIcon>(&m_image)) return drawer.GetBitmap(*icon);
  if (const auto* bitmap = std::get_if<MStdBitmap>(&m_image)) return drawer.GetSecondaryBitmap(*bitmap);
  return nullptr;
}

void MContentData::SetRichText(std::unique_ptr<MContentObject> document) {
  Reset();
  SetCustomObject(std::move(document));
}

void MContentData::SetRichTextSource(const MString& markup) {
  // The flags are read for the parser before SetRichText resets them to their defaults.
  SetRichText(g_GuiServices.parseRichText(markup, (textFlags & MTextSingleLine) != 0));
}

void MContentData::Reset() {
  // Assigning a fresh content also drops the attachment, the own border and the text flags, not
  // just what is shown.
  MContentData empty;
  empty.alignment = alignment;
  *this = empty;
}

void MContentData::LoadFromXML(MXMLItem& element) {
  // Markup wins over text and pictures, and an icon wins over a bitmap. Font and alignment follow
  // afterwards, because setting markup resets the font.
  if (const auto markup = FindTextAttribute(element, "stml")) {
    SetRichTextSource(*markup);
  } else {
    if (const auto text = FindTextAttribute(element, "text")) SetText(*text);
    if (const auto icon = FindTextAttribute(element, "icon")) {
      SetImageIndex(FindIdentifier<MStdIcon>(*icon));
    } else if (const auto bitmap = FindTextAttribute(element, "bitmap")) {
      SetSecondaryImageIndex(FindIdentifier<MStdBitmap>(*bitmap));
    }
  }
  if (const auto name = FindTextAttribute(element, "font")) font = FindIdentifier<MStdFont>(*name);
  if (const auto name = FindTextAttribute(element, "alignment")) alignment = ParseAlignment(*name);
  // These two count only in a content that has borders of its own already.
  if (const auto x = FindIntAttribute(element, "borderx")) m_border.width = static_cast<int16_t>(*x);
  if (const auto y = FindIntAttribute(element, "bordery")) m_border.height = static_cast<int16_t>(*y);
  ReadSizeAttribute(element, "spacebetweentextandbitmap", minimalSpacing);
}

bool MContentData::IsEmpty() const {
  // An image set to a null pointer still counts as one here, while a provider that answers an
  // empty text does not count.
  return std::holds_alternative<std::monostate>(m_image) && !GetObject() && !m_draw && GetText().IsEmpty();
}

bool MContentData::IsPlastic() const {
  if (const MContentObject* object = GetObject()) return object->IsPlastic();
  // An image alone has a fixed size; a text can wrap unless it is held to a single line.
  return m_text && !(textFlags & MTextSingleLine);
}

// --- What the style adds

MSize MContentData::GetBorder(MDrawer& drawer) const {
  if (m_hasOwnBorder) return m_border;
  return {drawer.GetMetric(MStdMetric::XBorderInMContent), drawer.GetMetric(MStdMetric::YBorderInMContent)};
}

int32_t MContentData::GetSpacing(MDrawer& drawer) const {
  return std::max(minimalSpacing,
                  drawer.GetMetric(IsStacked() ? MStdMetric::YSpaceInMContent : MStdMetric::XSpaceInMContent));
}

MFont& MContentData::GetFont(MDrawer& drawer) const {
  MFont* found = drawer.GetFont(font);
  if (!found) throw MException("", "The drawer has no such font.", MExceptionGraphics);
  return *found;
}

MColor MContentData::GetTextColor(MDrawer& drawer) const {
  return (textColor == kOwnTextColor ? ownTextColor : drawer.GetColor(textColor)).Faded(textOpacity);
}

MContentData::Parts MContentData::GetParts(MDrawer& drawer) const {
  Parts parts;
  parts.text = GetText();
  parts.stacked = IsStacked();
  const MBaseBitmap* image = GetImage(drawer);
  // GetImage answers null for a mask, so its size has to come from the variant itself.
  if (const auto* mask = std::get_if<const MAlphaMask*>(&m_image)) image = *mask;
  if (image) {
    parts.hasImage = true;
    parts.image = {image->GetWidth(), image->GetHeight()};
    parts.spacing = GetSpacing(drawer);
  }
  return parts;
}

// --- Measuring

MSize MContentData::GetMinimalSize(MDrawer& drawer) const {
  const MSize border = GetBorder(drawer);
  if (m_draw) return {0, 2 * border.height};
  MSize size;
  if (MContentObject* object = GetObject()) {
    size = object->GetMinimalSize(drawer, font);
  } else if (const Parts parts = GetParts(drawer); !m_text) {
    // This asks whether a text was set, not whether it is empty: an empty one still gets the
    // height of a line, so a label keeps its height when its text is cleared.
    size = parts.image;
  } else {
    MFont& face = GetFont(drawer);
    size = parts.Join(parts.text.IsEmpty() ? MSize{0, face.GetLineHeight()} : TextNaturalSize(face, parts.text));
  }
  // A content without width gets no side borders either, but the borders above and below still
  // count.
  return {size.width > 0 ? size.width + 2 * border.width : size.width, size.height + 2 * border.height};
}

int32_t MContentData::GetMinimalWidth(MDrawer& drawer) const {
  if (m_draw) return 0;
  const int32_t borders = 2 * GetBorder(drawer).width;
  if (MContentObject* object = GetObject()) return object->GetMinimalWidth(drawer, font) + borders;
  const Parts parts = GetParts(drawer);
  if (parts.text.IsEmpty()) return parts.image.width + borders;
  // Only the width of the sum is used, so the height of the text can be given as 0.
  return parts.Join({TextMinimalWidth(GetFont(drawer), parts.text, textFlags), 0}).width + borders;
}

int32_t MContentData::GetHeight(MDrawer& drawer) const {
  if (m_draw) return 0;
  const int32_t borders = 2 * GetBorder(drawer).height;
  if (MContentObject* object = GetObject()) return object->GetHeight(drawer, font) + borders;
  const Parts parts = GetParts(drawer);
  if (parts.text.IsEmpty()) return parts.image.height + borders;
  return parts.Join(TextNaturalSize(GetFont(drawer), parts.text)).height + borders;
}

int32_t MContentData::GetWidthForHeight(MDrawer& drawer, int32_t height) const {
  if (m_draw) return 0;
  const MSize border = GetBorder(drawer);
  const int32_t borders = 2 * border.width;
  height -= 2 * border.height;
  if (MContentObject* object = GetObject()) return object->GetWidthForHeight(drawer, font, height) + borders;
  const Parts parts = GetParts(drawer);
  if (parts.text.IsEmpty()) return parts.image.width + borders;
  // A stacked image takes its share of the height first: of 40, with borders of 2, an image of 16
  // and a spacing of 4, the text gets 16.
  const int32_t textWidth = TextWidthForHeight(GetFont(drawer), parts.text, parts.TextHeightIn(height), textFlags);
  return parts.Join({textWidth, 0}).width + borders;
}

int32_t MContentData::GetHeightForWidth(MDrawer& drawer, int32_t width, int32_t* usedWidth) const {
  // Set at once, so that the early return for a draw function leaves a defined value.
  if (usedWidth) *usedWidth = 0;
  if (m_draw) return 0;
  const MSize border = GetBorder(drawer);
  width -= 2 * border.width;
  MSize size;
  if (MContentObject* object = GetObject()) {
    size = object->GetSizeForWidth(drawer, font, width);
  } else if (const Parts parts = GetParts(drawer); parts.text.IsEmpty()) {
    size = parts.image;
  } else {
    size = parts.Join(TextSizeForWidth(GetFont(drawer), parts.text, parts.TextWidthIn(width), textFlags));
  }
  // The width that the content really takes, borders included, which may differ from the one
  // offered.
  if (usedWidth) *usedWidth = size.width + 2 * border.width;
  return size.height + 2 * border.height;
}

// --- Drawing

void MContentData::Draw(MDrawer& drawer, const MRect& rect) const {
  MRect block = rect;
  if (alignment != MAlignment::LeftTop) {
    const MSize room = {rect.Width(), rect.Height()};
    // The height comes from the full width of the room, and the width is then what suffices for
    // that height. Both are held to the room, so a content that is too large does not start
    // outside of it.
    const int32_t height = GetHeightForWidth(drawer, room.width);
    const int32_t width = GetWidthForHeight(drawer, height);
    block = AlignRectangle(alignment, rect, {std::min(width, room.width), std::min(height, room.height)});
  }
  // Beside a picture a text stands as high as without one, whatever the halves of pixels.
  const bool isRow = !m_draw && !GetObject() && !IsStacked();
  const bool isInMiddle = alignment == MAlignment::LeftCenter || alignment == MAlignment::CenterCenter ||
                          alignment == MAlignment::RightCenter;
  if (isRow && isInMiddle && textFlags & MTextMiddle) {
    // The vertical part of the alignment is undone here, and the text flag centres the text in the
    // full height instead.
    block.top = rect.top;
    block.bottom = rect.bottom;
  }
  const MSize border = GetBorder(drawer);
  block = {block.left + border.width, block.top + border.height, block.right - border.width,
           block.bottom - border.height};

  // The clip is the whole rectangle rather than the block, since a text may run into the border.
  const MDrawerClipGuard clip(drawer, rect, true);
  if (m_draw) {
    m_draw(*this, drawer, block);
  } else if (MContentObject* object = GetObject()) {
    // An object learns of a colour only if the content has its own; otherwise it gets a default
    // MColor.
    object->Draw(drawer, font, block, textColor == kOwnTextColor ? GetTextColor(drawer) : MColor());
  } else {
    DrawTextAndImage(drawer, block);
  }
}

void MContentData::DrawTextAndImage(MDrawer& drawer, const MRect& rect) const {
  const Parts parts = GetParts(drawer);
  MRect textRect = rect;
  MRect imageRect = rect;
  // With no text set, the image has the whole rectangle; an empty text still keeps its place.
  if (parts.hasImage && m_text) {
    const auto [width, height] = parts.image;
    // Edges are inclusive. For 0 to 99, an image 16 wide and a spacing of 4, Left puts the image
    // at 0 to 15 and starts the text at 20; Right ends the text at 79 and starts the image at 84.
    switch (imagePlace) {
      case MImagePlace::Right:
        textRect.right -= width + parts.spacing;
        imageRect.left = rect.right - width + 1;
        break;
      case MImagePlace::Left:
        textRect.left += width + parts.spacing;
        imageRect.right = rect.left + width - 1;
        break;
      case MImagePlace::Below:
        textRect.bottom -= height + parts.spacing;
        imageRect.top = rect.bottom - height + 1;
        break;
      case MImagePlace::Above:
        textRect.top += height + parts.spacing;
        imageRect.bottom = rect.top + height - 1;
        break;
    }
  }
  if (!parts.text.IsEmpty()) {
    MFont& face = GetFont(drawer);
    // It may reach over the border, where it does no harm.
    const int32_t room = textRect.Width() + GetBorder(drawer).width * (textFlags & MTextCenter ? 2 : 1);
    // A wrapping text goes out whole; only a single line is cut to the room.
    const MString text = textFlags & MTextSingleLine ? CutToWidth(face, parts.text, room) : parts.text;
    drawer.AlignedTextOut(face, textRect, text, textFlags, GetTextColor(drawer), MColorOp::Alphablend);
  }
  if (parts.hasImage) DrawImage(drawer, imageRect);
}

void MContentData::DrawImage(MDrawer& drawer, const MRect& rect) const {
  const auto draw = [&](const MBitmap& bitmap, uint8_t opacity) {
    drawer.DrawBitmapFitted(rect, bitmap, bitmap.GetBounds(), imageFitFlags, opacity, MColorOp::Alphablend);
  };
  // The added 1 lets a metric of 255 leave the opacity as it is; 127 turns 255 into 127.
  const uint8_t opacity = static_cast<uint8_t>(imageOpacity * (drawer.GetStateMetric() + 1) / 256);
  if (const auto* mask = std::get_if<const MAlphaMask*>(&m_image)) {
    MBitmap tinted;
    (*mask)->ToBitmap(tinted, drawer.GetColor(tintColor).Faded(opacity));
    // The tint already carries the opacity, so applying it again would fade the mask twice.
    draw(tinted, 255);
  } else {
    // Not null, as DrawTextAndImage comes here only after GetParts found an image.
    draw(*GetImage(drawer), opacity);
  }
}
