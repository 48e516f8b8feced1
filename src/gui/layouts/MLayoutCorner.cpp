/*
 * Measures and places a frame around the free rectangle. Each strip is a layout of its own that
 * holds its controls itself, so this layout's own list, and with it Remove, knows the corner
 * controls alone. Measure asks the strips for their needs and thickens them where a corner needs
 * more; ComputeSize and Arrange both start from its result. Arrange places the corners first,
 * because they decide how far the strips keep away.
 */
#include "gui/layouts/MLayoutCorner.h"

#include "gui/xml/attributes.h"

namespace {

// In the order of Target.
constexpr const char* kTargetNames[] = {"corner0", "corner1", "corner2", "corner3", "left", "top", "right", "bottom"};
static_assert(std::size(kTargetNames) == kMemberCount<MLayoutCorner::Target>, "each target has its name");

MLayoutNeeds GetNeeds(MLayout& strip) {
  // Starts from nothing, so that the answer is this strip's alone: a layout adds to the needs it
  // is given.
  MLayoutNeeds needs;
  strip.ComputeMinimalSize(needs);
  return needs;
}

}  // namespace

// How thick the four strips are, and how long they must be.
struct MLayoutCorner::Frame {
  int32_t left, top, right, bottom;
  int32_t innerWidth, innerHeight;
};

MLayoutCorner::MLayoutCorner(MControl* owner)
    : MLayout(owner), m_left(owner), m_right(owner), m_top(owner), m_bottom(owner) {}

MLayout* MLayoutCorner::GetStrip(Target target) {
  switch (target) {
    case Target::Left: return &m_left;
    case Target::Top: return &m_top;
    case Target::Right: return &m_right;
    case Target::Bottom: return &m_bottom;
    default: return nullptr;
  }
}

void MLayoutCorner::Place(MControl& control, Target target) {
  if (MLayout* strip = GetStrip(target)) return strip->AddControl(control);
  // The old control has to go before the new one is entered. Remove clears slots by pointer, and
  // would empty the new slot too if the same control were placed in its corner again.
  if (MControl* before = GetCorner(target)) Remove(*before);
  Insert(control);
  control.layoutPlacement = MAlignment::CenterCenter;
  // Corners come first in Target, so their values 0 to 3 are the indices here. A strip's value
  // would lie outside the array, which is why GetStrip is asked first.
  m_corners[static_cast<size_t>(target)] = &control;
}

void MLayoutCorner::Remove(MControl& control) {
  MLayout::Remove(control);
  std::ranges::replace(m_corners, &control, nullptr);
}

void MLayoutCorner::LoadPlacement(MControl& control, MXMLItem& element) {
  const MString name = element.GetRequiredAttribute("target");
  const auto found =
      std::ranges::find_if(kTargetNames, [&](const char* known) { return MLocale::CompareNoCase(name, known) == 0; });
  if (found == std::end(kTargetNames)) throw MException("", "Invalid target for corner layout.", MExceptionGeneral);

  // The index of the name is the value of the target: corner2 is the third name and so BottomLeft.
  const auto target = static_cast<Target>(found - kTargetNames);
  Place(control, target);
  if (MLayout* strip = GetStrip(target)) strip->LoadPlacement(control, element);
}

MLayoutCorner::Frame MLayoutCorner::Measure() {
  const MLayoutNeeds left = GetNeeds(m_left), right = GetNeeds(m_right);
  const MLayoutNeeds top = GetNeeds(m_top), bottom = GetNeeds(m_bottom);
  Frame frame = {left.usedWidth,
                 top.usedHeight,
                 right.usedWidth,
                 bottom.usedHeight,
                 std::max(top.innerWidth, bottom.innerWidth),
                 std::max(left.innerHeight, right.innerHeight)};
  // A corner thickens both strips it touches: with strips 10 and 12 thick, a corner of 16 by 16
  // makes them both 16.
  const auto fit = [this](Target target, int32_t& width, int32_t& height) {
    if (const MControl* corner = GetCorner(target)) {
      width = std::max(width, corner->minimalSizeX);
      height = std::max(height, corner->minimalSizeY);
    }
  };
  fit(Target::TopLeft, frame.left, frame.top);
  fit(Target::TopRight, frame.right, frame.top);
  fit(Target::BottomLeft, frame.left, frame.bottom);
  fit(Target::BottomRight, frame.right, frame.bottom);
  return frame;
}

void MLayoutCorner::ComputeSize(MLayoutNeeds& needs, const SizeComputer&) {
  using enum Target;
  const Frame frame = Measure();
  const auto gaps = [this](Target a, Target b) { return (GetCorner(a) ? 1 : 0) + (GetCorner(b) ? 1 : 0); };
  const int32_t width =
      frame.left + frame.right + GetGap() * std::max(gaps(TopLeft, BottomLeft), gaps(TopRight, BottomRight));
  const int32_t height =
      frame.top + frame.bottom + GetGap() * std::max(gaps(TopLeft, TopRight), gaps(BottomLeft, BottomRight));
  needs.usedWidth += width;
  needs.usedHeight += height;
  // The frame's width counts towards what had to be left inside: with 300 asked for and a width of
  // 40, 260 remain, unless the top or bottom strip needs more, say 280.
  needs.innerWidth = std::max({0, needs.innerWidth - width, frame.innerWidth});
  needs.innerHeight = std::max({0, needs.innerHeight - height, frame.innerHeight});
  needs.ClearGaps();
}

MRect MLayoutCorner::Arrange(const MRect& free) {
  using enum Target;
  // GetGap would be 0 without corner controls, but strips alone need a gap behind them as well.
  const int32_t gap = GetStyleGap();
  const Frame frame = Measure();
  // Edges are inclusive: in a rectangle from 0 to 199, strips of 20 and 16 leave 20 to 183.
  const MRect in = {free.left + frame.left, free.top + frame.top, free.right - frame.right, free.bottom - frame.bottom};

  // Answers how far the strips keep away from the corner.
  const auto placeCorner = [&](Target target, const MRect& cell) {
    MControl* corner = GetCorner(target);
    if (corner) corner->PlaceInRect(cell);
    return corner ? gap : 0;
  };
  const int32_t topLeft = placeCorner(TopLeft, {free.left, free.top, in.left - 1, in.top - 1});
  const int32_t topRight = placeCorner(TopRight, {in.right + 1, free.top, free.right, in.top - 1});
  const int32_t bottomLeft = placeCorner(BottomLeft, {free.left, in.bottom + 1, in.left - 1, free.bottom});
  const int32_t bottomRight = placeCorner(BottomRight, {in.right + 1, in.bottom + 1, free.right, free.bottom});

  m_left.Arrange({free.left, in.top + topLeft, in.left - 1, in.bottom - bottomLeft});
  m_top.Arrange({in.left + topLeft, free.top, in.right - topRight, in.top - 1});
  m_right.Arrange({in.right + 1, in.top + topRight, free.right, in.bottom - bottomRight});
  m_bottom.Arrange({in.left + bottomLeft, in.bottom + 1, in.right - bottomRight, free.bottom});

  const auto gapBehind = [gap](int32_t thickness) { return thickness > 0 ? gap : 0; };
  return {in.left + gapBehind(frame.left), in.top + gapBehind(frame.top), in.right - gapBehind(frame.right),
          in.bottom - gapBehind(frame.bottom)};
}

uint8_t MLayoutCorner::GetStretchDirections() const {
  return m_left.GetStretchDirections() | m_top.GetStretchDirections() | m_right.GetStretchDirections() |
         m_bottom.GetStretchDirections();
}
