// The scroll bar: a page of whole units that moves within a range, by its arrows, its track, its thumb, the wheel and
// the keys. The style paints it. Whoever is scrolled by it listens to its changeEvent.
//
//   auto& bar = frame.Add<MScrollBar>("vscrollbar", MOrientation::Vertical);
//   bar.SetRange(0, rowCount - 1, bar.GetScrollPosition(), visibleRows);
#pragma once

#include "gui/controls/MControl.h"
#include "gui/style/faces.h"
#include "widgets/MOrientation.h"

struct MScrollRange {
  int32_t min = 0;
  int32_t max = 100;      // the last unit
  int32_t position = 0;   // the first unit that shows
  int32_t pageSize = 10;  // how many show
  int32_t increment = 1;  // for an arrow, a key or a notch of the wheel
};

// With `notify`, the operations post the changeEvent.
class MScrollBar : public MControl, public MScrollBarFace {
 public:
  MScrollBar(MControl* parent, const MString& name, MOrientation orientation, const MScrollRange& range = {});

  void SetOrientation(MOrientation orientation);
  bool IsHorizontal() const { return controlType == MControlType::HScrollBar; }

  // Limits the page and the position to the range. The bar is enabled exactly when something is hidden.
  void SetRange(int32_t min, int32_t max, int32_t position, int32_t pageSize, bool notify = false);
  // For when everything fits.
  void ResetRange(bool notify = false);
  const MScrollRange& GetRange() const { return m_range; }
  void SetIncrement(int32_t increment) { m_range.increment = increment; }

  // For a view that shows a part of larger contents, in pixels. The first sets the range, and answers how much of the
  // contents lies before the view; the second moves as little as it must, and answers whether it did.
  int32_t FitTo(int32_t viewSize, int32_t contentSize);
  bool BringIntoView(int32_t start, int32_t size);

  // Not GetPosition, which tells where the control is.
  int32_t GetScrollPosition() const { return m_range.position; }
  // These notify only when the position has changed.
  void SetPosition(int64_t position, bool notify = false);
  void StepBack(bool notify) { MoveBy(-int64_t{m_range.increment}, notify); }
  void StepForward(bool notify) { MoveBy(m_range.increment, notify); }
  void PageBack(bool notify) { MoveBy(-int64_t{m_range.pageSize}, notify); }
  void PageForward(bool notify) { MoveBy(m_range.pageSize, notify); }
  void ToStart(bool notify) { SetPosition(m_range.min, notify); }
  void ToEnd(bool notify) { SetPosition(m_range.max, notify); }

  Thumb UpdateThumb(int32_t arrowSize, int32_t minimalLength) override;
  bool HandleMouse(int32_t arrowSize, const MSystemEvent& event) override;
  MStdCursor GetZoneCursor(int32_t arrowSize, int32_t x, int32_t y) const override;

  void LoadFromXML(MXMLItem& element) override;
  bool IsFramedWhenFocused() override { return true; }
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  void MoveBy(int64_t units, bool notify) { SetPosition(m_range.position + units, notify); }
  int32_t ClampPosition(int64_t position) const;
  int64_t GetUnitCount() const { return int64_t{m_range.max} - m_range.min + 1; }
  int32_t GetLength() const { return IsHorizontal() ? GetWidth() : GetHeight(); }
  void DragThumb(int32_t arrowSize, int32_t pointer);
  void TurnWheel(int32_t delta);
  bool ProcessKey(const MSystemEvent& event);

  MScrollRange m_range;
  Thumb m_thumb;  // known from the first painting on
  bool m_isDragging = false;
  int32_t m_dragOffset = 0;  // from the start of the thumb to where it was grabbed
};
