// A table of cells, each with one child, between bars that the user drags. It places the children itself, without
// layouts, and remembers the sizes of its rows and columns with the window's state.
//
//   auto& splitter = window.Add<MSplitter>("splitter");
//   splitter.SetGridSize(2, 1);
//   splitter.SetCellControl(0, 0, &splitter.Add<MTreeControl>("folders"));
//   splitter.SetCellControl(1, 0, &splitter.Add<MListBox>("presets"));
#pragma once

#include <optional>
#include <vector>

#include "gui/controls/MPanel.h"
#include "widgets/MWeakControl.h"

class MSplitter : public MPanel {
 public:
  MSplitter(MControl* parent, const MString& name, bool background = Unframed);

  // Cells that remain keep their controls.
  void SetGridSize(int32_t columns, int32_t rows);
  // The control is a child of the splitter, or null. Its layout ratios become the weights of its column and its row.
  // Throws for a cell that isn't there.
  void SetCellControl(int32_t column, int32_t row, MControl* control);

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  uint8_t GetStretchDirections() override;
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  void FillHelp(MXMLItem& help) override;
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  // The columns, or the rows. Positions count from the edge of the inner rectangle; bar i follows strip i.
  struct Strips {
    struct Strip {
      double size = 100;  // in pixels; before the first layout a weight
      int32_t minimum = 1;
    };
    struct Grab {
      size_t bar;
      int32_t offset;  // where in the bar
    };

    int32_t GetStart(size_t index) const;
    int32_t GetBarStart(size_t bar) const { return GetStart(bar) + static_cast<int32_t>(strips[bar].size); }
    int32_t GetBarsSize() const;
    int32_t GetMinimalSize() const;
    bool IsDragged(size_t bar) const { return dragged && dragged->bar == bar; }
    std::optional<Grab> FindBar(int32_t position) const;
    void FitSizes(int32_t extent);
    void MoveBar(size_t bar, int32_t position);
    void Save(MXMLItem& state, const MString& key) const;
    void Load(MXMLItem& state, const MString& key);

    std::vector<Strip> strips;
    int32_t barSize = 0;
    std::optional<Grab> dragged;
  };
  struct Bars {
    std::optional<Strips::Grab> column, row;
  };

  // Calls visit(column, row, control) for the cells that have one.
  template <class Visit>
  void ForEachCell(Visit visit) const;
  bool IsDragging() const { return m_columns.dragged || m_rows.dragged; }
  void ComputeMinimums();
  Bars FindBars(MPoint point) const;
  void SetDraggedBars(const Bars& bars);
  void DragBars(MPoint point);

  Strips m_columns;
  Strips m_rows;
  std::vector<std::vector<MWeakControl>> m_cells;  // row by row
};
