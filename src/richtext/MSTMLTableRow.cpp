#include "richtext/MSTMLTableRow.h"

#include "richtext/MSTMLAttributes.h"
#include "richtext/MSTMLObject.h"

// --- Cells

void MSTMLTableCell::ReadAttributes(const MSTMLAttributes& attributes) {
  attributes.Read("width", m_wantedWidth);
  attributes.Read("valign", m_verticalAlignment);
  attributes.ReadFlag<uint8_t>("autosize", m_isAutosize);
  m_frame.ReadAttributes(attributes);
  ReadFillAttributes(attributes);
}

void MSTMLTableCell::HoldBullet(MStdIcon bullet) {
  m_isAutosize = true;
  m_verticalAlignment = MVerticalObjectLayout::Center;
  Add<MSTMLImage>(bullet);
}

void MSTMLTableCell::ComputeFixedWidth(const MSTMLContext& context) {
  // Once in an operation: measuring each time would double the cost with every level of nested cells.
  if (std::exchange(m_computedPass, context.pass) == context.pass) return;
  int32_t width = 0;
  if (m_isAutosize) {
    Measure(context, kUnlimitedLength, width);  // the inset is in it, and counts twice
  } else {
    width = context.ResolveWidth(m_wantedWidth);
  }
  m_computedWidth = ClampLength(width + 2 * m_frame.GetInset());
}

int64_t MSTMLTableCell::GetWholeForShare(int32_t width) const {
  const int64_t percent = m_wantedWidth.number;
  return percent > 0 ? (int64_t{width} * 100 + percent - 1) / percent : 0;
}

int32_t MSTMLTableCell::Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) {
  const int64_t insets = 2 * m_frame.GetInset();
  const int32_t content =
      MSTMLContainer::Layout(context, ClampLength(width - insets), ClampLength(heightLimit - insets));
  return m_height = ClampLength(content + insets);
}

int32_t MSTMLTableCell::Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) {
  const int64_t insets = 2 * m_frame.GetInset();
  const int32_t content = MSTMLContainer::Measure(context, ClampLength(width - insets), usedWidth);
  usedWidth = ClampLength(usedWidth + insets);
  return ClampLength(content + insets);
}

int32_t MSTMLTableCell::MinimumWidth(const MSTMLContext& context) {
  int32_t content = MSTMLContainer::MinimumWidth(context);
  if (!IsPercentage(m_wantedWidth)) content = std::max(content, context.ResolveWidth(m_wantedWidth));
  return ClampLength(content + 2 * m_frame.GetInset());
}

int32_t MSTMLTableCell::MinimumHeight(const MSTMLContext& context) {
  return ClampLength(MSTMLContainer::MinimumHeight(context) + 2 * m_frame.GetInset());
}

void MSTMLTableCell::Paint(const MSTMLContext& context, const MRect& rect, bool inverted) {
  inverted = PaintBackground(context, rect, inverted, m_frame.border, m_frame.borderAlpha);
  MRect content = InsetRect(rect, m_frame.GetInset());
  const int64_t extent = m_height - 2 * m_frame.GetInset() - 1;
  if (m_verticalAlignment == MVerticalObjectLayout::Center) {
    content.top = std::max(content.top, ClampPixels((rect.top + rect.bottom) / 2 - extent / 2));
  } else if (m_verticalAlignment == MVerticalObjectLayout::Bottom) {
    content.top = std::max(content.top, ClampPixels(content.bottom - extent));
  }
  PaintChildren(context, content, inverted);
}

// --- Rows

void MSTMLTableRow::ReadAttributes(const MSTMLAttributes& attributes) {
  attributes.Read("height", m_wantedHeight);
  attributes.ReadDecimal("cellspaces", m_cellSpaces);
  m_frame.ReadAttributes(attributes);
}

MSTMLTableCell& MSTMLTableRow::AddCell() {
  m_cells.Append(std::make_unique<MSTMLTableCell>());
  return *GetLastCell();
}

void MSTMLTableRow::ComputeWidths(const MSTMLContext& context, int64_t available) {
  const int32_t shared = ClampLength(available - ComputeFixedWidths(context));
  for (MSTMLTableCell* cell : m_cells) {
    if (cell->TakesShare()) cell->m_computedWidth = PercentOf(shared, cell->m_wantedWidth.number);
  }
}

int64_t MSTMLTableRow::ComputeFixedWidths(const MSTMLContext& context) {
  int64_t fixed = 0, percent = 0;
  int32_t automaticCount = 0;
  for (MSTMLTableCell* cell : m_cells) {
    if (cell->TakesShare()) {
      percent += cell->m_wantedWidth.number;
      if (cell->m_wantedWidth.number == 0) ++automaticCount;
    } else {
      cell->ComputeFixedWidth(context);
      fixed += cell->m_computedWidth;
    }
  }
  DistributePercent(automaticCount, 100 - percent);
  return fixed;
}

void MSTMLTableRow::DistributePercent(int32_t automaticCount, int64_t percentLeft) {
  for (MSTMLTableCell* cell : m_cells) {
    if (!cell->TakesShare() || cell->m_wantedWidth.number != 0) continue;
    cell->m_wantedWidth.number = ClampLength(percentLeft / automaticCount--);
    percentLeft -= cell->m_wantedWidth.number;
  }
}

int32_t MSTMLTableRow::Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) {
  ComputeWidths(context, width - GetSpacing());
  const int64_t insets = 2 * m_frame.GetInset();
  int32_t content = 0;
  for (MSTMLTableCell* cell : m_cells) {
    content = std::max(content, cell->Layout(context, cell->m_computedWidth, ClampLength(heightLimit - insets)));
  }
  m_height = ClampLength(content + insets);
  if (HasFixedHeight()) {
    m_height = std::max(m_height, std::min(heightLimit, context.ResolveHeight(m_wantedHeight)));
  } else if (IsGiven(m_wantedHeight)) {
    m_height = std::max(m_height, PercentOf(heightLimit, m_wantedHeight.number));
  }
  return m_height;
}

int32_t MSTMLTableRow::Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) {
  if (HasFixedHeight()) {
    usedWidth = MinimumWidth(context);
    return context.ResolveHeight(m_wantedHeight);
  }
  ComputeWidths(context, width - GetSpacing());
  int64_t fixed = 0, shared = 0;
  int32_t content = 0;
  for (MSTMLTableCell* cell : m_cells) {
    int32_t used = 0;
    content = std::max(content, cell->Measure(context, cell->m_computedWidth, used));
    if (cell->TakesShare()) {
      shared = std::max(shared, cell->GetWholeForShare(used));
    } else {
      fixed += cell->m_computedWidth;
    }
  }
  usedWidth = ClampLength(GetSpacing() + fixed + shared);
  return ClampLength(content + 2 * m_frame.GetInset());
}

int32_t MSTMLTableRow::MinimumWidth(const MSTMLContext& context) {
  const int64_t fixed = ComputeFixedWidths(context);
  int64_t shared = 0;
  for (MSTMLTableCell* cell : m_cells) {
    if (cell->TakesShare()) shared = std::max(shared, cell->GetWholeForShare(cell->MinimumWidth(context)));
  }
  return ClampLength(GetSpacing() + fixed + shared);
}

int32_t MSTMLTableRow::MinimumHeight(const MSTMLContext& context) {
  if (HasFixedHeight()) return context.ResolveHeight(m_wantedHeight);
  int32_t content = 0;
  for (MSTMLTableCell* cell : m_cells) content = std::max(content, cell->MinimumHeight(context));
  return ClampLength(content + 2 * m_frame.GetInset());
}

bool MSTMLTableRow::CanWrap() const {
  return std::ranges::any_of(m_cells, [](const MSTMLTableCell* cell) { return cell->CanWrap(); });
}

void MSTMLTableRow::Paint(const MSTMLContext& context, const MRect& rect, bool inverted) {
  inverted = PaintBackground(context, rect, inverted, m_frame.border, m_frame.borderAlpha);
  ComputeWidths(context, rect.right - rect.left + 1 - GetSpacing());
  const MRect inside = InsetRect(rect, m_frame.GetInset());
  int64_t x = inside.left;
  for (MSTMLTableCell* cell : m_cells) {
    cell->Paint(context, ClampRect(x, inside.top, x + cell->m_computedWidth - 1, inside.bottom), inverted);
    x += int64_t{cell->m_computedWidth} + m_cellSpaces;
  }
}
