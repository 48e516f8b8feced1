// Shows a part of a container that may be larger than itself, and has scroll bars to choose which. Controls go into
// the container:
//
//   auto& scroller = window.Add<MScroller>("scroller", MScroller::VerticalBar);
//   auto& column = scroller.GetContainer().AddLayout<MLayoutVertical>();
//
// After the contents have changed, Actualise measures them again.
#pragma once

#include "gui/controls/MContainer.h"

class MScrollBar;

class MScroller : public MControl {
 public:
  // In a direction without a bar, the scroller is as large as its contents need.
  enum Bars : uint8_t { NoBars = 0, HorizontalBar = 1, VerticalBar = 2, BothBars = HorizontalBar | VerticalBar };

  MScroller(MControl* parent, const MString& name, uint8_t bars = BothBars, MControlType type = MControlType::Panel);

  // Scrolls as little as it must to show the control, which lies in the container.
  void ScrollTo(const MControl& control);

  MContainer& GetContainer() const { return m_container; }
  MScrollBar& GetHorizontalBar() const { return m_horizontalBar; }
  MScrollBar& GetVerticalBar() const { return m_verticalBar; }

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  void Realign() override;
  void Actualise() override;
  bool IsFramedWhenFocused() override { return true; }
  bool ProcessEvent(const MSystemEvent& event) override;

 protected:
  // Between a bar and the container. The layout keeps it free, but asks no room for it.
  int32_t GetBarGap() const;

 private:
  MScrollBar& m_horizontalBar;
  MScrollBar& m_verticalBar;
  MContainer& m_container;
};
