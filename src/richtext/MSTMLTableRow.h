// Cells side by side. There is no table: each row divides its own width, and columns line up when rows ask for the
// same. A cell may hold further rows.
#pragma once

#include "gui/content/MObjectLayout.h"
#include "richtext/MSTMLContainer.h"

class MSTMLTableCell : public MSTMLContainer {
 public:
  std::unique_ptr<MSTMLItem> Clone() const override { return std::make_unique<MSTMLTableCell>(*this); }
  void ReadAttributes(const MSTMLAttributes& attributes);
  // Makes it the first cell of a list item.
  void HoldBullet(MStdIcon bullet);

  int32_t Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) override;
  int32_t Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t MinimumWidth(const MSTMLContext& context) override;
  int32_t MinimumHeight(const MSTMLContext& context) override;
  void Paint(const MSTMLContext& context, const MRect& rect, bool inverted) override;

 private:
  friend class MSTMLTableRow;

  // Whether it gets a percentage of what the other kinds of cells leave.
  bool TakesShare() const { return !m_isAutosize && IsPercentage(m_wantedWidth); }
  // Of the other kinds.
  void ComputeFixedWidth(const MSTMLContext& context);
  // How much there must be to share out for the cell to get that width.
  int64_t GetWholeForShare(int32_t width) const;

  MSTMLSize m_wantedWidth{MSTMLSize::Kind::Percentage, 0};  // 0 percent: an equal part of the percents that are left
  Frame m_frame{.padding = 2};
  MVerticalObjectLayout m_verticalAlignment = MVerticalObjectLayout::Top;
  bool m_isAutosize = false;  // as wide as its content
  int32_t m_computedWidth = 0;
  uint64_t m_computedPass = 0;
};

class MSTMLTableRow : public MSTMLItem {
 public:
  std::unique_ptr<MSTMLItem> Clone() const override { return std::make_unique<MSTMLTableRow>(*this); }
  void ReadAttributes(const MSTMLAttributes& attributes);

  MSTMLTableCell& AddCell();
  const MOwnedList<MSTMLTableCell>& GetCells() const { return m_cells; }
  // Null when there is none.
  MSTMLTableCell* GetLastCell() { return m_cells.IsEmpty() ? nullptr : m_cells[m_cells.Count() - 1]; }

  int32_t Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) override;
  int32_t Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t MinimumWidth(const MSTMLContext& context) override;
  int32_t MinimumHeight(const MSTMLContext& context) override;
  void Paint(const MSTMLContext& context, const MRect& rect, bool inverted) override;
  bool CanWrap() const override;

 private:
  bool HasFixedHeight() const { return IsGiven(m_wantedHeight) && !IsPercentage(m_wantedHeight); }
  // What of the row's width belongs to no cell.
  int64_t GetSpacing() const { return int64_t{m_cellSpaces} * (m_cells.Count() - 1) + 2 * m_frame.GetInset(); }
  void ComputeWidths(const MSTMLContext& context, int64_t available);
  // Answers the width of all cells that take no share.
  int64_t ComputeFixedWidths(const MSTMLContext& context);
  void DistributePercent(int32_t automaticCount, int64_t percentLeft);

  MOwnedList<MSTMLTableCell> m_cells;
  MSTMLSize m_wantedHeight;
  Frame m_frame;
  int16_t m_cellSpaces = 0;
};
