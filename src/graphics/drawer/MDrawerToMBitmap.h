// The drawer that draws into a bitmap. The clip rectangle and the pens are the bitmap's own, so all drawers on one
// bitmap share them.
//
// Whoever paints need not expect exceptions: what fails leaves the drawing as it is until then.
#pragma once

#include "graphics/drawer/MDrawer.h"

class MDrawerToMBitmap : public MDrawer {
 public:
  // The bitmap must live as long as the drawer. Without one, the drawer can only be asked about the style.
  explicit MDrawerToMBitmap(MBitmap* target = nullptr) : m_target(target) {}

  int32_t GetWidth() const override;
  int32_t GetHeight() const override;
  MRect GetClipRect() const override;
  void SetClipRect(const MRect& rect) override;

  void BitBlt(const MRect& to, const MBitmap& source, MPoint from, uint8_t opacity, MColorOp op) override;
  void StretchBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) override;
  void PatBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) override;
  void StretchBltH(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) override;
  void StretchBltV(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) override;
  void FillAlphaMask(const MRect& to, const MAlphaMask& mask, MPoint from, MColor color, MColorOp op) override;
  void AlignedTextOut(MFont& font, const MRect& rect, const MString& text, int32_t flags, MColor color,
                      MColorOp op) override;

  void MoveTo(MPoint point) override;
  void LineTo(MPoint point, MColor color, MColorOp op) override;
  void MoveToD(MPointD point) override;
  void LineToD(MPointD point, MColor color, MColorOp op) override;
  void PolyLine(const MList<MPoint>& points, MColor color, MColorOp op) override;
  void DrawPatternLine(MPoint a, MPoint b, MColor even, MColor odd) override;

  void Rectangle(const MRect& rect, MColor color, MColorOp op) override;
  void FillRectangle(const MRect& rect, MColor color, MColorOp op) override;
  void FillRectangleGradient(const MRect& rect, MColor from, MColor to, MGradient direction, MColorOp op) override;
  void RoundRectangle(const MRect& rect, int32_t radius, MColor color, MColorOp op) override;
  void FillRoundRectangle(const MRect& rect, int32_t radius, MColor color, MColorOp op) override;
  void Circle(MPoint centre, int32_t radius, MColor color, MColorOp op) override;
  void FillCircle(MPoint centre, int32_t radius, MColor color, MColorOp op) override;
  void FillPolygon(const MList<MPoint>& points, MColor color, MColorOp op) override;

  MColor GetPixel(MPoint point) const override;
  void SetPixel(MPoint point, MColor color) override;

  // How strong the shadow is that text has, one pixel right and down of it, in the opposite colour. Small fonts have
  // none.
  uint8_t textShadowAlpha = 0;

 private:
  template <class Draw>
  void DrawPicture(const char* operation, MColorOp op, Draw draw);

  MBitmap* m_target;
};
