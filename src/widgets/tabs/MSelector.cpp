/*
 * Lays out equal cells, draws them, and keeps the selection in step with an optional value. A
 * choice flows to the value through OnSelectionChange; Actualise, which Realign calls, brings the
 * value's index back. GetItemRect divides the client area for painting as well as for the hit
 * tests of the base class.
 */
#include "widgets/tabs/MSelector.h"

#include "graphics/ShiftBrightness.h"
#include "values/MValue.h"

namespace {

constexpr int32_t kCellPadding = 2;
constexpr int32_t kTintOpacity = 15;
constexpr int32_t kHoveredOpacity = 30;
constexpr int32_t kSelectedOpacity = 90;
constexpr uint8_t kGradientDepth = 40;

}  // namespace

MSelector::MSelector(MControl* parent, const MString& name, MValueHolder value) : MChoiceStrip(parent, name) {
  controlType = MControlType::NoBackground;
  SetValue(std::move(value));
}

MSelector::~MSelector() = default;

void MSelector::AddItem(const MContentDataRef& content) {
  m_items.push_back(content.WithAlignment(MAlignment::CenterCenter));
}

void MSelector::SetValue(MValueHolder value) {
  m_items.clear();
  m_value = std::move(value);
  if (const MValue* choices = GetValue()) {
    for (int32_t i = 0; i < choices->GetCount(); ++i) AddItem(choices->GetItemContent(i));
    // Set directly and not by SetSelection, which would write the index back to the value.
    m_selection.Set(choices->GetIndex());
  }
  Relayout();
}

void MSelector::OnSelectionChange() {
  if (MValue* value = GetValue()) value->SetIndex(GetSelection());
  Invalidate();
}

void MSelector::Actualise() {
  Invalidate();
  if (const MValue* value = GetValue()) SetSelection(value->GetIndex());
}

void MSelector::Realign() {
  Actualise();
  MChoiceStrip::Realign();
}

MSize MSelector::GetMinimalContentSize() {
  const MMeasureDrawer drawer(*this);
  // The cells are equal, so the largest counts: texts 40, 55 and 30 wide make cells of 57 and a
  // row of 171. Without items the length is 0.
  MSize cell{kCellPadding, kCellPadding};
  for (const MContentDataRef& item : m_items) {
    const MSize size = item->GetMinimalSize(*drawer);
    cell = {std::max(cell.width, size.width + kCellPadding), std::max(cell.height, size.height + kCellPadding)};
  }
  (vertical ? cell.height : cell.width) *= GetItemCount();
  return cell;
}

MRect MSelector::GetItemRect(int32_t index) const {
  const int32_t count = GetItemCount();
  if (index < 0 || index >= count) return {};

  MRect rect = clientRect;
  // References, so that one calculation serves rows and columns.
  int32_t& start = vertical ? rect.top : rect.left;
  int32_t& end = vertical ? rect.bottom : rect.right;
  // Each takes its share of what the others have left, so that the spare pixels go to the last ones.
  for (int32_t i = 0; i < index; ++i) start += (end - start + 1) / (count - i);
  // Edges are inclusive. 100 pixels for 3 cells give 33, 33 and 34: cell 1 starts at 33 and takes
  // 67 / 2, so it ends at 65.
  end = start + (end - start + 1) / (count - index) - 1;
  return rect;
}

void MSelector::Paint(MDrawer& drawer) {
  const MColor color = GetColor(MStdColor::Shape);
  if (alwaysTinted || IsFocused()) drawer.FillRectangle(clientRect, color.Faded(kTintOpacity), MColorOp::Alphablend);

  for (int32_t i = 0; i < GetItemCount(); ++i) {
    const MRect cell = GetItemRect(i);
    const bool isSelected = i == GetSelection();
    if (gradientHighlight && isSelected) {
      drawer.FillRectangleGradientMirrored(cell, color, ShiftBrightness(color, kGradientDepth), MGradient::Down,
                                           MColorOp::Alphablend);
      // Holds while this cell's content is drawn and is reset below, or the following cells would
      // be inverted too.
      flags.temporaryInversion = true;
    } else if (!gradientHighlight && (isSelected || i == m_hoveredItem)) {
      const MColor tint =
          isSelected ? GetColor(MStdColor::Highlight).Faded(kSelectedOpacity) : color.Faded(kHoveredOpacity);
      drawer.FillRectangle(cell, tint, MColorOp::Alphablend);
    }
    m_items[i]->Draw(drawer, cell);
    flags.temporaryInversion = false;
  }
}
