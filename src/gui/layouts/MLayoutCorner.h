// A frame of four strips and four corners around the free rectangle, as scroll bars and zoomers stand around a view.
//
//   auto& frame = view.AddLayout<MLayoutCorner>();
//   frame.Place(bar, MLayoutCorner::Target::Bottom);
#pragma once

#include <array>

#include "gui/layouts/MLayoutClient.h"

class MLayoutCorner final : public MLayout {
 public:
  enum class Target { TopLeft, TopRight, BottomLeft, BottomRight, Left, Top, Right, Bottom };

  explicit MLayoutCorner(MControl* owner);

  // A strip takes any number of controls. A corner takes one, and the one before leaves the layout.
  void Place(MControl& control, Target target);
  // Does nothing: only Place knows where a control goes.
  void AddControl(MControl&) override {}

  void LoadPlacement(MControl& control, MXMLItem& element) override;
  MRect Arrange(const MRect& free) override;
  uint8_t GetStretchDirections() const override;

 protected:
  void ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) override;
  void Remove(MControl& control) override;

 private:
  struct Frame;

  Frame Measure();
  MControl* GetCorner(Target corner) const { return m_corners[static_cast<size_t>(corner)]; }
  MLayout* GetStrip(Target target);  // null for a corner

  MLayoutVertical m_left;
  MLayoutVertical m_right;
  MLayoutHorizontal m_top;
  MLayoutHorizontal m_bottom;
  std::array<MControl*, 4> m_corners{};
};
