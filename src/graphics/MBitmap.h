// A picture in memory, and everything that is drawn into it. Whatever the editor shows is computed here first.
//
// There are two forms. Most bitmaps hold 32-bit pixels (MColor). Some picture files have a palette, and one byte a
// pixel that says which of 256 colours it has: such a bitmap can be drawn, saved and have its colours changed, but
// nothing can be drawn into it.
//
// Drawing reports nothing: what lies outside the clip rectangle is left out, and what makes no sense draws nothing. No
// lock: a bitmap belongs to one thread at a time.
#pragma once

#include <array>
#include <cstring>
#include <memory>
#include <span>
#include <vector>

#include "core/containers/MList.h"
#include "graphics/MBaseBitmap.h"
#include "graphics/MColor.h"
#include "graphics/pixelops/MColorOp.h"

class MAlphaMask;
class MFont;
class MPixelImage;
class MResourcePackage;
class MStream;
struct MSysBitmap;

class MBitmap : public MBaseBitmap {
 public:
  using Palette = std::array<MColor, 256>;

  MBitmap() = default;
  // Direct access is for bitmaps that the window system shows. Drawers blend pictures into them exactly.
  MBitmap(int32_t width, int32_t height, bool hasDirectAccess = false) { SetSize(width, height, hasDirectAccess); }
  MBitmap(const MBitmap& other) { CopyFrom(other); }
  MBitmap(MBitmap&& other) noexcept { TakeOver(other); }
  MBitmap& operator=(MBitmap other) noexcept {
    TakeOver(other);
    return *this;
  }

  // A 32-bit bitmap that already has this size stays as it is. Otherwise the pixels are transparent black afterwards.
  void SetSize(int32_t width, int32_t height, bool hasDirectAccess = false);
  void FreePixels();

  // Size, form and pixels of the other bitmap. TakeOver leaves it empty.
  void CopyFrom(const MBitmap& other);
  void TakeOver(MBitmap& other) noexcept;
  // The other bitmap, stretched to a size.
  void ScaleTo(const MBitmap& source, int32_t width, int32_t height);
  void Resize(int32_t width, int32_t height);

  bool HasDirectAccess() const { return m_hasDirectAccess; }
  bool HasPalette() const { return m_palette != nullptr; }

  // 32-bit form only. Rows follow each other without a gap.
  MColor* GetRow(int32_t y) { return reinterpret_cast<MColor*>(m_pixels.data()) + int64_t{y} * GetWidth(); }
  const MColor* GetRow(int32_t y) const { return const_cast<MBitmap*>(this)->GetRow(y); }
  // Pixels of a row in either form. They are found in place, or looked up in the palette and put into the buffer.
  const MColor* ReadPixels(int32_t x, int32_t y, int32_t count, MColor* buffer) const {
    return HasPalette() ? LookUp(x, y, count, buffer) : GetRow(y) + x;
  }
  // The same, always copied. The pixels may overlap those that are read.
  void CopyPixels(int32_t x, int32_t y, int32_t count, MColor* pixels) const {
    const MColor* found = ReadPixels(x, y, count, pixels);
    if (found != pixels) std::memmove(static_cast<void*>(pixels), found, count * sizeof(MColor));
  }
  MColor GetPixel(int32_t x, int32_t y) const {
    MColor buffer;
    return *ReadPixels(x, y, 1, &buffer);
  }

  void SetClipRect(const MRect& rect);
  void ResetClipRect() { m_clip = GetBounds(); }
  // Where drawing may write: the clip rectangle, and nowhere in a bitmap with a palette.
  MRect GetDrawRect() const { return HasPalette() ? MRect() : m_clip; }

  // --- Files. The readers throw for damaged ones.

  void LoadPNG(MStream& stream, int32_t longestSide = INT32_MAX);  // a larger one counts as damaged
  void LoadPNGFile(const MString& fileName);
  void LoadTGA(MStream& stream, bool hasDirectAccess = false);
  void LoadTGAFromResource(MResourcePackage& package, const MString& id, bool hasDirectAccess = false);
  void SavePNG(MStream& stream) const;
  void SaveToFile(const MString& fileName) const;  // as PNG

  // Copies 32-bit pixels. A picture without any alpha is taken as opaque. False, and an empty bitmap, when there are
  // none.
  bool CopyFromSysBitmap(const MSysBitmap& source);
  // The mask has one byte a pixel, and what is not 0 there is transparent.
  bool LoadFromIcon(const MSysBitmap& colors, const MSysBitmap& mask);

  // --- The whole picture, whatever the clip rectangle. With a palette its colours change.

  void Fill(MColor color);
  void FlipVertical();
  void InvertColors();
  void SetAlpha(uint8_t alpha);
  // These two give every pixel another hue, or another hue and saturation, as strongly as the colour is opaque.
  void ReplaceHue(MColor color);
  void Colorize(MColor color);
  // The saturation, from 0 to 255, becomes saturation * factor + offset.
  void AdjustSaturation(int32_t offset, float factor);
  // Inside the clip rectangle, and only without a palette. Contrast 255 and brightness 0 change nothing.
  void ChangeContrastBrightness(int32_t contrast, int32_t brightness);
  // Mixes every pixel with its four neighbours; the strength runs from 0 to 1. The pixels at the edges stay.
  void Soften(float strength);
  void ExtractAlphaMask(MAlphaMask& mask) const;

  // --- Copying from another bitmap. `from` is the pixel that lands on the top left corner of `to`. The opacity joins
  // the alpha of each pixel.

  // Cuts the rectangle to what can be drawn and to what the source has, and moves `from` along. Answers whether nothing
  // is left.
  bool ClipBlit(MRect& to, const MBaseBitmap& source, MPoint& from) const;
  template <MColorOp op>
  void BitBlt(MRect to, const MBitmap& source, MPoint from, uint8_t opacity = 255);
  // The pixels as they are, alpha included.
  void CopyRect(MRect to, const MBitmap& source, MPoint from);
  // Repeats a part of the source, whose top left corner lands on the origin.
  template <MColorOp op>
  void PatBlt(const MRect& to, const MBitmap& source, const MRect& tile, uint8_t opacity, MPoint origin);
  // Stretch a part of the source over the rectangle. StretchBltH only across, and repeats it down; StretchBltV only
  // down, and repeats it across.
  template <MColorOp op>
  void StretchBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity = 255);
  template <MColorOp op>
  void StretchBltH(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity = 255);
  template <MColorOp op>
  void StretchBltV(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity = 255);
  // The colour between four pixels.
  MColor GetPixelBilinear(float x, float y) const;

  // --- Shapes

  // Stores the colour as it is.
  void FillRect(const MRect& rect, MColor color);
  template <MColorOp op>
  void FillRectangle(const MRect& rect, MColor color);
  template <MColorOp op>
  void RectangleOutline(const MRect& rect, MColor color);
  // One pixel wide, both ends included, which may come in either order.
  template <MColorOp op>
  void HLine(int32_t x1, int32_t y, int32_t x2, MColor color);
  template <MColorOp op>
  void VLine(int32_t x, int32_t y1, int32_t y2, MColor color);

  // The radius of corners is limited to what fits.
  template <MColorOp op>
  void RoundRectangle(const MRect& rect, int32_t radius, MColor color);
  template <MColorOp op>
  void FillRoundRectangle(const MRect& rect, int32_t radius, MColor color);
  template <MColorOp op>
  void CircleOutline(MPoint centre, int32_t radius, MColor color);
  template <MColorOp op>
  void FillCircle(MPoint centre, int32_t radius, MColor color);
  template <MColorOp op>
  void FillPolygon(const MList<MPoint>& points, MColor color);

  // The mask tells how much of each pixel is covered. `from` is the place in it that lands on the top left corner.
  template <MColorOp op>
  void FillAlphaMask(MRect to, const MAlphaMask& mask, MPoint from, MColor color);

  // --- Lines, antialiased. There are two pens, one for whole pixels and one for places between them.

  void MoveTo(MPoint point) { m_pen = point; }
  void MoveToD(MPointD point) { m_penD = point; }
  template <MColorOp op>
  void DrawLine(MPoint a, MPoint b, MColor color);
  // From the pen, which moves to the point.
  template <MColorOp op>
  void LineTo(MPoint point, MColor color);
  // Leaves the pen on the last point.
  template <MColorOp op>
  void PolyLine(const MList<MPoint>& points, MColor color);
  template <MColorOp op>
  void DrawLineD(MPointD a, MPointD b, MColor color);
  template <MColorOp op>
  void LineToD(MPointD point, MColor color);

  // Every pixel that the line touches gets one of two colours, as on a chessboard.
  void DrawPatternLine(MPoint a, MPoint b, MColor even, MColor odd);

  // For drawings that are blended later: the opacity becomes the alpha of the pixels, in place of the colour's own.
  void ModulateLineH(int32_t x1, int32_t y, int32_t x2, MColor color, uint8_t opacity);
  void ModulateLineV(int32_t x, int32_t y1, int32_t y2, MColor color, uint8_t opacity);
  void DrawLineWithOpacity(MPoint a, MPoint b, MColor color, uint8_t opacity);
  void LineToWithOpacity(MPoint point, MColor color, uint8_t opacity);

  // The flags are MTextFlags.
  template <MColorOp op>
  void AlignedTextOut(const MRect& rect, const MString& text, MFont& font, int32_t flags, MColor color);

 private:
  void Allocate(int32_t width, int32_t height, int32_t bytesPerPixel, bool hasDirectAccess);
  template <class Load>
  void LoadImage(bool hasDirectAccess, Load load);
  MPixelImage ToImage() const;
  const MColor* LookUp(int32_t x, int32_t y, int32_t count, MColor* buffer) const;
  // The pixels, or the colours of the palette.
  std::span<MColor> GetColors();

  std::vector<uint8_t> m_pixels;       // row after row: MColor, or with a palette the places in it
  std::unique_ptr<Palette> m_palette;  // null in the 32-bit form
  bool m_hasDirectAccess = false;
  MPoint m_pen;
  MPointD m_penD;
};
