// How the sections lay their elements into a control.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "graphics/drawer/MDrawer.h"
#include "styles/textured/Sections.h"

namespace {

constexpr int32_t kCentred = 0;  // of MFitFlags

// A value's position may be anything, and not even a number.
double Limited(double position) { return position > 0 ? std::min(position, 1.0) : 0; }

// What is round stays round, and grows as the height of its control does.
MSize ZoomedEvenly(MSize size, MDrawer& drawer) { return {drawer.ScaleY(size.width), drawer.ScaleY(size.height)}; }

}  // namespace

void MTexturedStyle::CaptionedSection::DrawBackground(MDrawer& drawer, const MRect& rect, MCaptionType captionType,
                                                      uint8_t state) const {
  const Caption* caption = FindCaption(captionType);
  // The background is painted either first, over the full height and beneath the caption, or last,
  // only below it. Without a caption it always takes the full height.
  const bool startsBelow = caption && caption->backgroundUnderCaption;
  if (!startsBelow) image.Draw(drawer, rect, state);
  if (!caption) return;
  // The bottom row is included. An image height of 24 puts the caption's last row at 23, and a
  // background that starts below it begins at row 24, so the two do not overlap.
  caption->image.DrawClippedToHeight(drawer, {rect.left, rect.top, rect.right, caption->imageHeight - 1}, state);
  if (startsBelow) image.Draw(drawer, {rect.left, caption->imageHeight, rect.right, rect.bottom}, state);
}

void MTexturedStyle::CheckBoxSet::Draw(MDrawer& drawer, const MRect& rect, int32_t boxWidth,
                                       const MCheckBoxFace::Look& look, uint8_t state) const {
  image.Draw(drawer, rect, state);
  // The box stands at the left edge and is as high as the control. Its content is fitted into it
  // and centred.
  const MRect box = {0, 0, boxWidth, rect.bottom};
  // A picture in the look takes the place of the mark, whatever the check state is.
  if (look.image) {
    drawer.DrawBitmapFitted(box, *look.image, look.image->GetBounds(), kCentred, look.imageOpacity,
                            MColorOp::Alphablend);
  } else {
    const Element& mark = look.state == MCheckBoxState::Off ? off : look.state == MCheckBoxState::Grayed ? grayed : on;
    mark.DrawFitted(drawer, box, kCentred, state);
  }
}

void MTexturedStyle::SliderSection::DrawBar(MDrawer& drawer, MRect rect, const MValueFace::Look& look,
                                            uint8_t state) const {
  // The button needs both a width from the section and a look that asks for it.
  if (const auto width = GetValueButtonWidth(rect.Width()); width && look.valueButton) {
    valueButton.Draw(drawer, {rect.right - *width, rect.top, rect.right, rect.bottom}, state);
    // `rect` is a copy, and from here on it is the bar without the button. With a right edge of
    // 199 and a width of 40 the button starts at column 159 and the bar ends at 158.
    rect.right -= *width + 1;
  }

  const int32_t span = rect.right - 2 * borderSize - rect.left;
  // For a bar from 0 to 158 with a border of 5 the span is 148, so position 0.5 lies in column 74
  // + 5 = 79.
  const auto columnOf = [&](double position) { return static_cast<int32_t>(span * Limited(position)) + borderSize; };
  // With a second value the selector reaches from the first to the second. With a single one it
  // reaches from the start of the bar to that value.
  const int32_t first = columnOf(look.second ? look.position : 0);
  const int32_t last = columnOf(look.second.value_or(look.position));

  // Both elements cover the whole bar, and each shows in its own columns.
  const auto drawColumns = [&](const Element& element, int32_t left, int32_t right) {
    // Intersecting with the current clip keeps a partial repaint from painting outside its area. A
    // range that is empty or outside the clip is skipped.
    const MRect visible = drawer.GetClipRect().Intersect({left, rect.top, right, rect.bottom});
    if (visible.IsEmpty()) return;
    const MDrawerClipGuard clip(drawer, visible, false);
    element.Draw(drawer, rect, state);
  };
  // An overlay lies on the complete image. Otherwise the image is left out beneath the selector,
  // so it can't show through a translucent one.
  if (selectorOverlay) {
    image.Draw(drawer, rect, state);
  } else {
    drawColumns(image, rect.left, first - 1);
    drawColumns(image, last + 1, rect.right);
  }
  drawColumns(selector, first, last);
}

// --- Dials

MPointD MTexturedStyle::DialSection::GetDirection(double position) const {
  using std::numbers::pi;
  // `baseAngle` is the gap on each side of the lowest point. With pi / 4, position 0 points to the
  // lower left, 0.5 straight up and 1 to the lower right, as y grows downwards.
  const double angle = baseAngle + (2 * pi - 2 * baseAngle) * Limited(position) - pi / 2;
  return {-std::cos(angle), -std::sin(angle)};
}

void MTexturedStyle::DialSection::DrawRotator(MDrawer& drawer, MSize size, double position, uint8_t state) const {
  // The dial is centred in the height that the value button leaves free: 80 with a button of 16
  // puts the centre at row 32.
  const MPoint centre = {size.width / 2, (size.height - valueButton.states[Element::Normal].size.height) / 2};
  const MSize fitted = FitSizeIntoBox(image.GetTextureSize(), size.width, size.height);
  const MPoint radius = {fitted.width / 2, fitted.height / 2};
  image.Draw(drawer, {centre.x - radius.x, centre.y - radius.y, centre.x + radius.x, centre.y + radius.y}, state);
  DrawSelector(drawer, centre, radius, position, state);
}

void MTexturedStyle::DialSection::DrawKnob(MDrawer& drawer, MSize size, double position, uint8_t state) const {
  // The dial is not stretched to the height of the knob, which would make an oval of it.
  const MSize natural = ZoomedEvenly(image.GetTextureSize(), drawer);
  // A knob lower than the dial squeezes it, and a higher one only centres it.
  const int32_t height = std::min(size.height, natural.height), top = (size.height - height) / 2;
  image.Draw(drawer, {0, top, natural.width - 1, top + height - 1}, state);
  valueButton.Draw(drawer, {0, 0, size.width - 1, size.height - 1}, state);
  // Half of the painted size, so the selector follows an ellipse when the dial has been squeezed.
  const MPoint radius = {natural.width / 2, height / 2};
  DrawSelector(drawer, {radius.x, top + radius.y}, radius, position, state);
}

void MTexturedStyle::DialSection::DrawSelector(MDrawer& drawer, MPoint centre, MPoint radius, double position,
                                               uint8_t state) const {
  const MPointD direction = GetDirection(position);
  // The distance is cut to whole pixels before the ratio is applied: 14.2 with a ratio of 0.5
  // gives 7.
  const auto offset = [&](double distance) { return static_cast<int32_t>(std::trunc(distance) * selectorRatio); };
  const MSize size = ZoomedEvenly(selector.GetTextureSize(), drawer);
  // Half the selector's size is taken off, so that its middle and not its corner lies on the
  // computed point.
  const int32_t left = centre.x + offset(radius.x * direction.x) - size.width / 2;
  const int32_t top = centre.y + offset(radius.y * direction.y) - size.height / 2;
  selector.Draw(drawer, {left, top, left + size.width - 1, top + size.height - 1}, state);
}
