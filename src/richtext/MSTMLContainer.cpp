#include "richtext/MSTMLContainer.h"

MSTMLContainer::MSTMLContainer(const MSTMLContainer& other) : MSTMLItem(other) {
  for (const auto& child : other.m_children) m_children.push_back(child->Clone());
}

int32_t MSTMLContainer::Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) {
  int64_t sum = 0;
  for (const auto& child : m_children) sum += child->Layout(context, width, ClampLength(heightLimit - sum));
  return m_height = std::min(ClampLength(sum), heightLimit);
}

int32_t MSTMLContainer::Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) {
  int64_t sum = 0;
  usedWidth = 0;
  for (const auto& child : m_children) {
    int32_t used = 0;
    sum += child->Measure(context, width, used);
    usedWidth = std::max(usedWidth, used);
  }
  return ClampLength(sum);
}

int32_t MSTMLContainer::MinimumWidth(const MSTMLContext& context) {
  int32_t widest = 0;
  for (const auto& child : m_children) widest = std::max(widest, child->MinimumWidth(context));
  return widest;
}

int32_t MSTMLContainer::MinimumHeight(const MSTMLContext& context) {
  int64_t sum = 0;
  for (const auto& child : m_children) sum += child->MinimumHeight(context);
  return ClampLength(sum);
}

bool MSTMLContainer::CanWrap() const {
  return std::ranges::any_of(m_children, [](const auto& child) { return child->CanWrap(); });
}

void MSTMLContainer::Paint(const MSTMLContext& context, const MRect& rect, bool inverted) {
  PaintChildren(context, rect, PaintBackground(context, rect, inverted));
}

void MSTMLContainer::PaintChildren(const MSTMLContext& context, const MRect& rect, bool inverted) {
  int64_t y = rect.top;
  for (const auto& child : m_children) {
    child->Paint(context, ClampRect(rect.left, y, rect.right, y + child->GetHeight() - 1), inverted);
    y += child->GetHeight();
  }
}
