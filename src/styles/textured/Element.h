// An element is one thing that the textured style paints, such as the face of a button or a selected row. It has an
// image for each state of the control; an image is a texture, a coloured rectangle, or the one over the other.
//
//   <image borderx="8" cornersize="4">                       keys pass from the element to its states,
//     <normal color="505458FF"/>
//     <hl hcorner="3"><image id="face"/></hl>                and from a state to its textures
//   </image>
#pragma once

#include <array>
#include <vector>

#include "graphics/drawer/MDrawer.h"
#include "styles/MTexturedStyle.h"

// How a picture is laid out and tinted.
struct MTextureKeys {
  MSize minimalSize;  // of the rectangles that it is used for
  MPoint corner;      // what is kept as it is; the rest fills the rectangle
  MBitmapFill horizontalFill = MBitmapFill::Stretch;
  MBitmapFill verticalFill = MBitmapFill::Stretch;
  MBitmapFill fill = MBitmapFill::Stretch;
  std::array<uint8_t, 4> changeColorToMain{};
  bool colorizeWithSaturation = true;
};

struct MStateKeys {
  MSize size;  // that of the first texture, when there is one
  bool minimalSizeByCorners = false;
  int32_t cornerSize = 0;
  MColorOp op = MColorOp::Alphablend;
  uint8_t alpha = 255;  // of the textures
  MColor color;
  MColor rectangleColor;  // the outline
  MPoint rectangleBorder;
  int32_t gradient = 16;
};

struct MTexturedStyle::Texture : MTextureKeys {
  MSize GetSize() const { return {bitmap.GetWidth(), bitmap.GetHeight()}; }

  MBitmap bitmap;
};

struct MTexturedStyle::StateImage : MStateKeys {
  void Draw(MDrawer& drawer, const MRect& rect, uint8_t opacity) const;
  // The texture keeps its proportions, and is never enlarged. See MFitFlags.
  void DrawFitted(MDrawer& drawer, const MRect& rect, int32_t flags, uint8_t opacity) const;
  // At its own height, and cut off at the bottom of the rectangle.
  void DrawClippedToHeight(MDrawer& drawer, const MRect& rect, uint8_t opacity) const;
  uint8_t GetTextureOpacity(uint8_t opacity) const { return MColor(0, 0, 0, alpha).Faded(opacity).alpha; }

  bool present = false;
  std::vector<Texture> textures;  // the first one that fits is drawn
};

struct MTexturedStyle::Element {
  enum State { Normal, Focused, Highlighted, FocusedHighlighted, Clicked, ClickedHighlighted, Disabled, kStateCount };

  // Replaces what has been read before. A damaged description throws.
  void Load(const MXMLItem& item, const MBaseStyle& style);

  // For a set of MDrawState. An image that the definition leaves out falls back on a plainer one; an alpha doesn't.
  const StateImage& SelectState(uint8_t drawState) const;
  uint8_t SelectAlpha(uint8_t drawState) const;

  void Draw(MDrawer& drawer, const MRect& rect, uint8_t drawState) const;
  void DrawFitted(MDrawer& drawer, const MRect& rect, int32_t flags, uint8_t drawState) const;
  void DrawClippedToHeight(MDrawer& drawer, const MRect& rect, uint8_t drawState) const;

  MSize GetMinimalSize() const;
  // Of the first texture of the normal state; nothing without one.
  MSize GetTextureSize() const;

  std::array<StateImage, kStateCount> states;
  std::array<uint8_t, kStateCount> alphas{};
  MSize border;
  MPoint contentOffset;
};
