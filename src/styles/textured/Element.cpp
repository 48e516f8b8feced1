/*
 * Paints an element in the look that suits the state of its control. The element picks an image
 * and, separately, an opacity from the draw state, and hands both to the image. The image then
 * looks for a texture that the rectangle has room for, draws it, and lays its coloured rectangle
 * and outline on top. The sizes that controls are given come from the normal state alone.
 */
#include "styles/textured/Element.h"

#include <algorithm>

#include "graphics/ShiftBrightness.h"
#include "graphics/drawer/MDrawer.h"

namespace {

using StateImage = MTexturedStyle::StateImage;

// The order of the list decides, so a texture with a large minimal size must stand before the
// smaller ones to be reached. With least widths of 40 and 10, a rectangle 20 wide gets the second.
// Null when none fits; the callers then draw the rectangle alone.
const MTexturedStyle::Texture* FindTexture(const StateImage& image, const MRect& rect) {
  for (const MTexturedStyle::Texture& texture : image.textures) {
    const MSize least = texture.minimalSize;
    if (least.width <= rect.Width() && least.height <= rect.Height()) return &texture;
  }
  return nullptr;
}

// The fill comes first so that the outline stays visible on it. Either is left out when its own
// alpha is 0. Round corners take precedence over the gradient, which is for square ones only.
void DrawRectangle(const StateImage& image, MDrawer& drawer, const MRect& rect, int32_t gradient, uint8_t opacity) {
  const bool isRound = image.cornerSize > 0;
  if (image.color.alpha != 0) {
    const MColor color = image.color.Faded(opacity);
    if (isRound) {
      drawer.FillRoundRectangle(rect, image.cornerSize, color, image.op);
    } else if (gradient == 0) {
      drawer.FillRectangle(rect, color, image.op);
    } else {
      drawer.FillRectangleGradientMirrored(rect, color, ShiftBrightness(color, static_cast<uint8_t>(gradient)),
                                           MGradient::Down, image.op);
    }
  }
  if (image.rectangleColor.alpha != 0) {
    if (isRound) {
      drawer.RoundRectangle(rect, image.cornerSize, image.rectangleColor.Faded(opacity), image.op);
    } else {
      drawer.Rectangle(rect, image.rectangleColor.Faded(opacity), image.op);
    }
  }
}

}  // namespace

// --- The image of one state

void MTexturedStyle::StateImage::Draw(MDrawer& drawer, const MRect& rect, uint8_t opacity) const {
  if (const Texture* texture = FindTexture(*this, rect)) {
    drawer.DrawBitmapNinePart(rect, texture->bitmap, texture->bitmap.GetBounds(), texture->corner, texture->fill,
                              texture->horizontalFill, texture->verticalFill, GetTextureOpacity(opacity), op);
  }
  // The border insets the fill and the outline, not the texture. Right and bottom are inclusive: a
  // border of 8, 2 turns 0, 0, 99, 19 into 8, 2, 91, 17.
  const auto [x, y] = rectangleBorder;
  DrawRectangle(*this, drawer, {rect.left + x, rect.top + y, rect.right - x, rect.bottom - y}, gradient, opacity);
}

void MTexturedStyle::StateImage::DrawFitted(MDrawer& drawer, const MRect& rect, int32_t flags, uint8_t opacity) const {
  if (const Texture* texture = FindTexture(*this, rect)) {
    drawer.DrawBitmapFitted(rect, texture->bitmap, texture->bitmap.GetBounds(), flags, GetTextureOpacity(opacity), op);
  }
  // A gradient of 0 asks for a plain fill, and the rectangle border isn't applied here.
  DrawRectangle(*this, drawer, rect, 0, opacity);
}

void MTexturedStyle::StateImage::DrawClippedToHeight(MDrawer& drawer, const MRect& rect, uint8_t opacity) const {
  const MDrawerClipGuard clip(drawer, rect, true);
  // The bottom is inclusive, hence the 1: from top 10, a height of 30 ends at 39. The texture is
  // chosen for this height, not for that of the rectangle, and the guard above cuts off what
  // sticks out.
  Draw(drawer, {rect.left, rect.top, rect.right, rect.top + size.height - 1}, opacity);
}

// --- The element

const StateImage& MTexturedStyle::Element::SelectState(uint8_t drawState) const {
  const bool enabled = drawState & MDrawEnabled, highlighted = drawState & MDrawHighlighted;
  const bool pressed = enabled && drawState & MDrawPressed, focused = enabled && drawState & MDrawFocused;
  // From the most specific to the plainest; the first that applies and is present wins. A pressed
  // and highlighted control without an image for both tries Clicked, then the focused ones if it
  // has the focus, then Highlighted. A disabled one can only get Disabled or Normal, as the other
  // candidates require it to be enabled.
  const std::pair<State, bool> candidates[] = {
      {Disabled, !enabled}, {ClickedHighlighted, pressed && highlighted},
      {Clicked, pressed},   {FocusedHighlighted, focused && highlighted},
      {Focused, focused},   {Highlighted, enabled && highlighted},
  };
  for (const auto& [state, applies] : candidates) {
    if (applies && states[state].present) return states[state];
  }
  return states[Normal];
}

// Takes the exact state, whether or not it has an image. A pressed control that falls back on the
// normal image is thus still drawn with the alpha of Clicked.
uint8_t MTexturedStyle::Element::SelectAlpha(uint8_t drawState) const {
  const bool highlighted = drawState & MDrawHighlighted;
  if (!(drawState & MDrawEnabled)) return alphas[Disabled];
  if (drawState & MDrawPressed) return alphas[highlighted ? ClickedHighlighted : Clicked];
  if (drawState & MDrawFocused) return alphas[highlighted ? FocusedHighlighted : Focused];
  return alphas[highlighted ? Highlighted : Normal];
}

void MTexturedStyle::Element::Draw(MDrawer& drawer, const MRect& rect, uint8_t drawState) const {
  SelectState(drawState).Draw(drawer, rect, SelectAlpha(drawState));
}

void MTexturedStyle::Element::DrawFitted(MDrawer& drawer, const MRect& rect, int32_t flags, uint8_t drawState) const {
  SelectState(drawState).DrawFitted(drawer, rect, flags, SelectAlpha(drawState));
}

void MTexturedStyle::Element::DrawClippedToHeight(MDrawer& drawer, const MRect& rect, uint8_t drawState) const {
  SelectState(drawState).DrawClippedToHeight(drawer, rect, SelectAlpha(drawState));
}

MSize MTexturedStyle::Element::GetMinimalSize() const {
  const StateImage& image = states[Normal];
  if (image.textures.empty()) return image.size;
  if (!image.minimalSizeByCorners) return image.textures.back().GetSize();
  MSize size;
  for (const Texture& texture : image.textures) {
    // Each direction is taken by itself: 10 by 30 and 20 by 8 give 20 by 30.
    size = {std::max(size.width, texture.minimalSize.width), std::max(size.height, texture.minimalSize.height)};
  }
  return size;
}

MSize MTexturedStyle::Element::GetTextureSize() const {
  const std::vector<Texture>& textures = states[Normal].textures;
  return textures.empty() ? MSize() : textures.front().GetSize();
}
