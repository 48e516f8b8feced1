/*
 * Sizes, places and draws the things in a rich text that are not text. Layout and Measure answer
 * from GetNaturalSize; Paint resolves the wanted size against its area, lets Place settle each
 * direction by itself and hands the resulting rectangle to the subclass in DrawObject. Paint works
 * all this out anew and uses nothing that Layout stored, so both need the attributes to be read
 * first.
 */
#include "richtext/MSTMLObject.h"

#include <cmath>
#include <optional>

#include "graphics/MBitmap.h"
#include "richtext/MSTML.h"
#include "richtext/MSTMLAttributes.h"
#include "richtext/shading.h"

namespace {

// One direction of the place of an object, both ends included.
struct Span {
  int64_t first, last;
};

// `wanted` is in pixels. The object is never smaller than its natural size, unless the area cuts it.
Span Place(Span area, int64_t natural, int64_t wanted, bool atStart, bool atEnd) {
  const int64_t room = area.last - area.first + 1;
  // The wanted length is cut to the room here, a longer natural length only in the result below.
  // In an area from 0 to 99, 250 wanted pixels become 100.
  const int64_t length = std::max(natural, std::min(room, wanted));
  int64_t first = area.first;
  // Centred, a length of 51 in 0 to 99 starts at (0 + 99 - 51) / 2 = 24, with 24 pixels before it
  // and 25 behind.
  if (length < room && !atStart) first = atEnd ? area.last - length + 1 : (area.first + area.last - length) / 2;
  return {std::max(first, area.first), std::min(first + length - 1, area.last)};
}

}  // namespace

void MSTMLObject::ReadPlacementAttributes(const MSTMLAttributes& attributes) {
  attributes.Read("width", m_wantedWidth);
  attributes.Read("height", m_wantedHeight);
  attributes.Read("align", m_alignment);
  attributes.Read("valign", m_verticalAlignment);
}

int32_t MSTMLObject::Layout(const MSTMLContext& context, int32_t, int32_t) {
  m_height = GetNaturalSize(context).height;
  // A percentage refers to the height of the area, which is known only in Paint, so it adds
  // nothing here.
  if (!IsPercentage(m_wantedHeight)) m_height = std::max(m_height, context.ResolveHeight(m_wantedHeight));
  return m_height;
}

int32_t MSTMLObject::Measure(const MSTMLContext& context, int32_t, int32_t& usedWidth) {
  const MSize natural = GetNaturalSize(context);
  usedWidth = natural.width;
  return natural.height;
}

void MSTMLObject::Paint(const MSTMLContext& context, const MRect& rect, bool inverted) {
  const MSize natural = GetNaturalSize(context);
  // A size that is not given stays natural. Percentages count both ends: an area from 0 to 199 has
  // 200 pixels.
  MSize wanted = natural;
  if (IsGiven(m_wantedWidth)) {
    wanted.width = IsPercentage(m_wantedWidth) ? PercentOf(rect.right - rect.left + 1, m_wantedWidth.number)
                                               : context.ResolveWidth(m_wantedWidth);
  }
  if (IsGiven(m_wantedHeight)) {
    wanted.height = IsPercentage(m_wantedHeight) ? PercentOf(rect.bottom - rect.top + 1, m_wantedHeight.number)
                                                 : context.ResolveHeight(m_wantedHeight);
  }
  const Span x = Place({rect.left, rect.right}, natural.width, wanted.width,
                       m_alignment == MHorizontalObjectLayout::Left, m_alignment == MHorizontalObjectLayout::Right);
  const Span y =
      Place({rect.top, rect.bottom}, natural.height, wanted.height, m_verticalAlignment == MVerticalObjectLayout::Top,
            m_verticalAlignment == MVerticalObjectLayout::Bottom);
  DrawObject(context, ClampRect(x.first, y.first, x.last, y.last), inverted);
}

// --- Lines

void MSTMLLine::ReadAttributes(const MSTMLAttributes& attributes) {
  ReadPlacementAttributes(attributes);
  attributes.ReadDecimal("size", m_size);
  attributes.Read("color", m_color);
  attributes.ReadDecimal("alpha", m_alpha);
  attributes.ReadDecimal("hspace", m_horizontalSpace);
  attributes.ReadDecimal("vspace", m_verticalSpace);
}

MSize MSTMLLine::GetNaturalSize(const MSTMLContext&) const {
  // The defaults give 2 * 6 + 1 = 13 pixels in width, one of them for the line itself. 64 bits
  // keep large attributes from overflowing before they are clamped.
  return {ClampPixels(2 * int64_t{m_horizontalSpace} + 1), ClampPixels(m_size + 2 * int64_t{m_verticalSpace})};
}

void MSTMLLine::DrawObject(const MSTMLContext& context, const MRect& rect, bool inverted) const {
  const MColor color = context.GetColor(m_color).Faded(m_alpha);
  if (color.alpha == 0) return;
  const int64_t space = m_horizontalSpace;
  const int64_t top = (int64_t{rect.top} + rect.bottom - m_size) / 2;
  context.drawer.FillRectangle(ClampRect(rect.left + space, top, rect.right - space, top + m_size - 1),
                               inverted ? color.Inverted() : color, MColorOp::Alphablend);
}

// --- Rectangles

void MSTMLRectangle::ReadAttributes(const MSTMLAttributes& attributes) {
  ReadPlacementAttributes(attributes);
  attributes.Read("color", m_color);
  attributes.Read("bordercolor", m_borderColor);
}

void MSTMLRectangle::DrawObject(const MSTMLContext& context, const MRect& rect, bool) const {
  const bool isFramed = m_borderColor.alpha > 0;
  if (isFramed) context.drawer.Rectangle(rect, m_borderColor, MColorOp::Alphablend);
  // Used as a number, isFramed insets the filling by one pixel, so that a translucent frame does
  // not blend with it.
  if (m_color.alpha > 0) context.drawer.FillRectangle(InsetRect(rect, isFramed), m_color, MColorOp::Alphablend);
}

// --- Value bars

void MSTMLIndicator::ReadAttributes(const MSTMLAttributes& attributes) {
  ReadPlacementAttributes(attributes);
  attributes.Read("color", m_color);
  attributes.Read("bordercolor", m_borderColor);
  attributes.Read("value", m_value);
  attributes.Read("min", m_min);
  attributes.Read("max", m_max);
  attributes.Read("middle", m_middle);
}

void MSTMLIndicator::DrawObject(const MSTMLContext& context, const MRect& rect, bool) const {
  // In a range without any extent no value has a place.
  const auto placeOf = [&](double value) -> std::optional<int32_t> {
    const double offset = (rect.right - rect.left) * (value - m_min) / (m_max - m_min);
    // The negated comparison also catches NaN, which 0 / 0 gives in a range of no extent. What
    // passes is small enough for the cast.
    if (!(std::abs(offset) < kUnlimitedLength)) return std::nullopt;
    return ClampPixels(rect.left + static_cast<int64_t>(offset));
  };
  MDrawer& drawer = context.drawer;
  const auto middle = placeOf(m_middle);
  // The nested calls stay defined when min exceeds max, where std::clamp would not; the result is
  // then min.
  const auto end = placeOf(std::max(std::min(m_value, m_max), m_min));
  if (m_color.alpha > 0 && middle && end) {
    const int32_t top = rect.top + 1, bottom = rect.bottom - 1;
    // The bar may run either way: over 0 to 100, with a range from -1 to 1, the middle 0 lies at
    // 50 and the value -0.5 at 25, so 25 to 50 is filled. Top and bottom are sorted because they
    // change places in a rectangle of two rows.
    FillShaded(drawer, {std::min(*middle, *end), std::min(top, bottom), std::max(*middle, *end), std::max(top, bottom)},
               m_color);
  }
  if (m_borderColor.alpha == 0) return;
  drawer.Rectangle(InsetRect(rect, 1), m_borderColor, MColorOp::Alphablend);
  if (middle) {
    drawer.FillRectangle({*middle - 1, rect.top + 2, *middle + 1, rect.bottom - 2}, m_borderColor,
                         MColorOp::Alphablend);
  }
}

// --- Pictures

void MSTMLImage::ReadAttributes(const MSTMLAttributes& attributes) {
  ReadPlacementAttributes(attributes);
  // The list is walked in order, so the last attribute that names a source wins.
  for (const MAttribute& attribute : attributes.GetList()) {
    if (MSTMLAttributes::IsNamed(attribute, "id")) {
      m_source = attribute.value.ToFourCC();
    } else if (MSTMLAttributes::IsNamed(attribute, "number")) {
      m_source = static_cast<uint32_t>(MLocale::ParseInt64(attribute.value, 10));
    } else if (MSTMLAttributes::IsNamed(attribute, "icon")) {
      m_source = FindIdentifier<MStdIcon>(attribute.value);
    } else if (MSTMLAttributes::IsNamed(attribute, "bitmap")) {
      m_source = FindIdentifier<MStdBitmap>(attribute.value);
    }
  }
}

// Only the source is stored and the picture is looked up at every call, so a clone copies no
// bitmap.
const MBitmap* MSTMLImage::GetPicture(const MSTMLContext& context) const {
  if (const auto* key = std::get_if<uint32_t>(&m_source)) return context.document.FindImage(*key, context.drawer);
  if (const auto* icon = std::get_if<MStdIcon>(&m_source)) return context.drawer.GetBitmap(*icon);
  if (const auto* bitmap = std::get_if<MStdBitmap>(&m_source)) return context.drawer.GetSecondaryBitmap(*bitmap);
  return nullptr;
}

MSize MSTMLImage::GetNaturalSize(const MSTMLContext& context) const {
  const MBitmap* picture = GetPicture(context);
  return picture ? MSize{picture->GetWidth(), picture->GetHeight()} : MSize{0, 0};
}

void MSTMLImage::DrawObject(const MSTMLContext& context, const MRect& rect, bool) const {
  const MBitmap* picture = GetPicture(context);
  if (!picture) return;
  // The whole picture is scaled into the rectangle. Width and height were placed separately, so
  // its proportions may change, and too small an area shrinks it instead of cutting a part off.
  context.drawer.StretchBlt(rect, *picture, picture->GetBounds(), static_cast<uint8_t>(context.drawer.GetStateMetric()),
                            MColorOp::Alphablend);
}
