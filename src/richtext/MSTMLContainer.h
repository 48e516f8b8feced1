// Items that stand one below the other: what a document and a cell of a table have in common.
#pragma once

#include <vector>

#include "richtext/MSTMLItem.h"

class MSTMLContainer : public MSTMLItem {
 public:
  MSTMLContainer() = default;
  MSTMLContainer(const MSTMLContainer& other);

  // Appends a new item.
  template <class Item, class... Arguments>
  Item& Add(Arguments&&... arguments) {
    m_children.push_back(std::make_unique<Item>(std::forward<Arguments>(arguments)...));
    return static_cast<Item&>(*m_children.back());
  }

  const std::vector<std::unique_ptr<MSTMLItem>>& GetChildren() const { return m_children; }

  // At most the limit; the children keep their own heights.
  int32_t Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) override;
  int32_t Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t MinimumWidth(const MSTMLContext& context) override;
  int32_t MinimumHeight(const MSTMLContext& context) override;
  void Paint(const MSTMLContext& context, const MRect& rect, bool inverted) override;
  bool CanWrap() const override;

 protected:
  // From the top of the rectangle down, beyond its bottom if need be.
  void PaintChildren(const MSTMLContext& context, const MRect& rect, bool inverted);

 private:
  std::vector<std::unique_ptr<MSTMLItem>> m_children;
};
