// A table that is filled row by row. To its owner it is a strip along the top of the free rectangle.
//
//   auto& grid = panel.AddLayout<MLayoutGrid>(2);
//   grid.AddControls(label, edit);
//   grid.SetHSpan(grid.Add<MButton>("reset", Translate("Reset")), 2);
//
// A column is as wide as its widest control without a layout ratio; columns with ratios share the rest. A row is as
// high as its highest control. A span that reaches beyond the table is cut there.
#pragma once

#include <array>
#include <vector>

#include "gui/layouts/MLayout.h"

class MLayoutGrid final : public MLayout {
 public:
  static constexpr int32_t kMaxColumns = 32;

  explicit MLayoutGrid(MControl* owner, int32_t columns = 1, int32_t rows = 0);

  // The rows share the whole height of the free rectangle by their ratios.
  bool verticalFill = false;
  // The columns repeat with this period, such as label, value, label, value. Where only some of the columns that
  // correspond would stretch, none does.
  int32_t columnSpanCount = 0;

  // --- Filling

  void AddControl(MControl& control) override;  // in the next cell
  // Puts the control there, in place of what the cell holds. The next cell stays what it is.
  void SetCell(int32_t column, int32_t row, MControl& control);
  void NextCell();
  void SkipCells(int32_t count);
  // Lets a control cover several columns. For the one just added, `advance` skips the cells that it covers.
  void SetHSpan(MControl& control, int32_t columns, bool advance = true);
  void SetVSpan(MControl& control, int32_t rows);

  // The controls of columns and rows that go away leave the layout.
  void SetColumnCount(int32_t count);
  void SetRowCount(int32_t count);
  int32_t GetColumnCount() const { return m_columnCount; }
  int32_t GetRowCount() const { return static_cast<int32_t>(m_rows.size()); }
  MControl* GetCell(int32_t column, int32_t row) const;  // null when it is empty, or outside the table

  void LoadFromXML(MXMLItem& element) override;
  void LoadPlacement(MControl& control, MXMLItem& element) override;
  MRect Arrange(const MRect& free) override;
  uint8_t GetStretchDirections() const override;

 protected:
  void ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) override;
  // A row goes with its last control.
  void Remove(MControl& control) override;

 private:
  struct Row {
    std::array<MControl*, kMaxColumns> cells{};
    // Found anew by every measuring and arranging.
    int32_t height = 0;
    int32_t ratio = 0;
    bool allPlastic = true;
  };
  struct Columns;

  void MakeInsertionRow();
  int32_t GetColumnSpan(const MControl& control, int32_t column) const;
  template <class Visit>
  void ForEachCell(Visit visit) const;
  template <class GetHeight>
  void MeasureRows(GetHeight getHeight);
  void MeasurePlasticRows(const Columns& columns);
  void FillHeight(int32_t height, int32_t gap);
  Columns MeasureColumnsAsPlaced() const;
  int32_t PlaceControls(const MRect& free, const Columns& columns, int32_t gap);

  int32_t m_columnCount = 0;
  int32_t m_insertionRow = 0;  // may be the one behind the last
  int32_t m_insertionColumn = 0;
  std::vector<Row> m_rows;
};
