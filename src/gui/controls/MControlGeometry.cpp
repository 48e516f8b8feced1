// Where a control is and how large: measuring from the leaves up, arranging from the root down.
#include <algorithm>

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "gui/MGuiServices.h"
#include "gui/controls/MControl.h"
#include "gui/controls/MWindowData.h"
#include "gui/controls/controlLists.h"
#include "gui/layouts/MLayout.h"
#include "gui/style/MStyle.h"
#include "gui/system/MRenderer.h"
#include "gui/system/MWindows.h"

namespace {

// Takes each direction on its own, so the result may equal neither argument: {10, 50} and {30, 20}
// give {30, 50}.
MSize Larger(MSize a, MSize b) { return {std::max(a.width, b.width), std::max(a.height, b.height)}; }

struct Stretch {
  int32_t position;
  int32_t size;
};

// One direction of a control in its cell.
Stretch Place(int32_t start, int32_t end, int32_t size, int32_t border, bool stretches, bool atStart, bool atEnd) {
  // Both ends belong to the cell, hence the + 1: 10 to 19 is a room of 10. In 64 bits, as the
  // difference of two distant ends can overflow 32.
  const int64_t room = int64_t{end} - start + 1;
  // The border is kept free on both sides. A cell too small for it gives size 0, not a negative
  // one: room 10 with border 6 would be -2.
  if (stretches) return {start + border, static_cast<int32_t>(std::clamp<int64_t>(room - 2 * border, 0, INT32_MAX))};
  if (atStart) return {start + border, size};
  if (atEnd) return {end - size - border, size};
  // With no side given, the control is centred and the border plays no part. One larger than its
  // cell sticks out on both sides: size 14 in room 10 starts 2 before the cell.
  return {static_cast<int32_t>(start + (room - size) / 2), size};
}

// Of the two shapes that start from its width and from its height, the one that needs less more room.
MSize FitPlasticControl(MControl& control, MSize inner) {
  // Neither trial starts below the control's own minimum or below what the layouts already need;
  // the control then answers with the other side.
  const int32_t height = std::max(control.minimalSizeY, inner.height);
  const MSize byHeight = Larger(inner, {control.ComputePlasticExtent(MPlasticGiven::Height, height), height});
  const int32_t width = std::max(control.minimalSizeX, inner.width);
  const MSize byWidth = Larger(inner, {width, control.ComputePlasticExtent(MPlasticGiven::Width, width)});
  // Compares width plus height, not area: 300 x 100 makes 400 and loses to 200 x 180 with 380. On
  // a tie the shape that started from the width is taken.
  return int64_t{byHeight.width} + byHeight.height < int64_t{byWidth.width} + byWidth.height ? byHeight : byWidth;
}

// What a window needs more than its screen has is scrolled.
MSize FitOnScreen(MControl& window, MSize needed) {
  MWindowData& data = window.GetWindowData();
  const MSize room = data.size.GetRoom();
  // Scrolling is added once and then stays, so later sizes go through Fit even when they would
  // have room again.
  if (!data.scrolling && (needed.width > room.width || needed.height > room.height))
    data.scrolling = g_GuiServices.addWindowScrolling(window);
  return data.scrolling ? data.scrolling->Fit(needed, room) : needed;
}

}  // namespace

// --- Places

MPoint MControl::GetPosition() const {
  // These two kinds stand still while the rest of the window scrolls.
  if (flags.overlay || (flags.placedByLayout && flags.unscrolled)) return {posX, posY};
  const MPoint scrolled = {posX + scrollOffsetX, posY + scrollOffsetY};
  // A layout hands out cells in the parent's coordinates, so adding the parent's inner rectangle
  // would count it twice.
  if (flags.placedByLayout || !parent) return scrolled;
  // Other children count from the parent's inner rectangle: posX 5, scrolled by -20, in an inner
  // rectangle that starts at 8 gives -7.
  return {scrolled.x + parent->innerRect.left, scrolled.y + parent->innerRect.top};
}

MRect MControl::GetRect() const { return GetOwnRect().MovedBy(GetPosition()); }

MRect MControl::GetContentRect() {
  MRect rect = clientRect;
  GetStyle().AdjustContentRect(*this, rect);
  return rect;
}

int32_t MControl::ScaleX(int32_t value) const { return GetStyle().ScaleX(value); }
int32_t MControl::ScaleY(int32_t value) const { return GetStyle().ScaleY(value); }

// Builds on the parent's origin, which must be up to date first; that is why arranging runs from
// the root down. The children's origins are not touched here.
void MControl::UpdateOrigin() {
  originX = parent ? parent->originX + GetX() : 0;
  originY = parent ? parent->originY + GetY() : 0;
}

// --- Measuring

uint8_t MControl::GetStretchDirections() {
  // Collects bits down the chain of client controls and then from the layouts. A hidden client
  // control adds none.
  uint8_t directions = clientControl && clientControl->flags.visible ? clientControl->GetStretchDirections() : 0;
  for (int32_t i = 0; i < layouts.Count() && directions != MStretchBoth; ++i) {
    directions |= layouts[i]->GetStretchDirections();
  }
  return directions;
}

// A control flagged plastic needs its own version, since FitPlasticControl gets here through
// ComputePlasticExtent and this one only throws.
int32_t MControl::ComputePlasticSize(MPlasticGiven, int32_t) {
  throw MException("", Format(Translate("Service \"{0}\" is not implemented."), "compute plastic control size"),
                   MExceptionNotImplemented);
}

// Takes and returns outer sizes, while ComputePlasticSize works with inner ones. Given a height,
// the style first turns it into the inner height, and then the inner width found for it into an
// outer width.
int32_t MControl::ComputePlasticExtent(MPlasticGiven given, int32_t extent) {
  const bool isVertical = given == MPlasticGiven::Height;
  const int32_t across = ComputePlasticSize(given, GetStyle().GetInnerSize(*this, isVertical, extent));
  return GetStyle().GetOuterSize(*this, !isVertical, across);
}

// Reads the sizes of the children as they are, so they must have been measured before. The strips
// of the layouts are added around what stands in the middle; things that share the middle are
// combined by the larger.
MSize MControl::MeasureOuterSize(SizePass pass) {
  const bool isMinimal = pass == SizePass::Minimal;
  MLayoutNeeds needs;
  for (MLayout* layout : layouts) {
    if (!isMinimal) {
      layout->ComputeCurrentSize(needs);
    } else if (flags.layoutsContribute) {
      layout->ComputeMinimalSize(needs);
    }
  }
  // While the window is cramped, only controls that can stretch in height give way: a least client
  // height of 200 counts as 100 before scaling.
  const bool givesWay = layoutRatioY != 0 && GetWindowData().isCramped;
  MSize inner = Larger({needs.innerWidth, needs.innerHeight},
                       {ScaleX(minClientSizeX), ScaleY(givesWay ? minClientSizeY / 2 : minClientSizeY)});

  bool isHollow = true;  // nothing stands inside the layouts' strips
  if (MControl* client = clientControl; client && client->flags.visible) {
    inner = client->flags.plastic
                ? FitPlasticControl(*client, inner)
                : Larger(inner, isMinimal ? MSize{client->minimalSizeX, client->minimalSizeY} : client->GetSize());
    // The border counts on both sides, as Place takes it off again on both when the control
    // stretches.
    inner = {inner.width + 2 * client->layoutBorderX, inner.height + 2 * client->layoutBorderY};
    isHollow = false;
  }
  for (const MControl* child : children) {
    const MControlFlags& its = child->flags;
    // Only children that stand at a position of their own widen the middle. Those placed by a
    // layout were counted by it, and overlays take no room.
    if (!flags.absoluteChildrenCount || !its.visible || its.placedByLayout || its.overlay) continue;
    // Reaches from the inner origin to the child's far edge: posX 30 and width 50 need 80.
    inner = Larger(inner, {child->posX + child->GetWidth(), child->posY + child->GetHeight()});
    isHollow = false;
  }
  if (flags.plasticAdaptSize) {
    inner = AdaptPlasticSize(inner);
  } else {
    inner = Larger(inner, isMinimal ? GetMinimalContentSize() : GetPreferredContentSize());
  }

  MSize used = {needs.usedWidth + inner.width, needs.usedHeight + inner.height};
  // The gaps part the strips from the middle, so they go when nothing stands there: a used width
  // of 60 with gaps of 4 and 4 counts as 52.
  if (isHollow) used = {used.width - needs.gapLeft - needs.gapRight, used.height - needs.gapTop - needs.gapBottom};
  return GetStyle().ComputeClientRect(*this, Larger(used, GetStyle().GetDefaultClientSize(*this)));
}

MSize MControl::GetSizeToKeep() const {
  return flags.nativeWindowCreated ? GetWindowData().size.GetSize() : MSize{sizeX, sizeY};
}

void MControl::ApplyStyleDefaultSizes() {
  for (MControl* child : children) child->ApplyStyleDefaultSizes();
  // ComputeMinimalSizes otherwise only lets a size grow, so sizes left by the first measuring
  // would keep the second from coming out smaller. The fields are set directly, since SetSize
  // would rearrange the parent each time.
  if (!flags.placedByLayout || !flags.growToMinimal) return;
  const MSize size = GetStyle().GetDefaultSize(*this);
  sizeX = size.width;
  sizeY = size.height;
}

void MControl::ComputeMinimalSizes() {
  // Children come first, because MeasureOuterSize builds on the minimal sizes and sizes they leave
  // behind.
  const auto measure = [this] {
    for (int32_t i = 0; i < children.Count(); ++i) children[i]->ComputeMinimalSizes();
    return MeasureOuterSize(SizePass::Minimal);
  };
  MSize minimal = measure();
  // A window is never larger than its screen. First what can stretch gives way, such as a graph; then all is scrolled.
  if (flags.nativeWindowCreated && flags.autoDetectMinimalSize) {
    MWindowData& data = GetWindowData();
    if (const int32_t room = data.size.GetRoom().height; minimal.height > room) {
      // Has to be set before the second measuring, which reads it in every control below, and
      // cleared after it, or later passes would halve heights too.
      data.isCramped = true;
      ApplyStyleDefaultSizes();
      // Giving way never makes the window smaller than the screen's room: with room for 1000, a
      // cramped height of 900 becomes 1000, while 1100 stays and is left to scrolling. The width
      // is still that of the first measuring.
      minimal.height = std::max(measure().height, room);
      data.isCramped = false;
    }
    minimal = FitOnScreen(*this, minimal);
  }
  if (flags.autoDetectMinimalSize) {
    // A fixed minimum also replaces the measured size that is used for growing further down.
    if (flags.minimalSizeFixed) minimal = {minimalSizeX, minimalSizeY};
    minimalSizeX = minimal.width;
    minimalSizeY = minimal.height;
  }
  if (flags.ratioFromMinimalSize) SetLayoutRatio(minimalSizeX, minimalSizeY);
  if (!flags.growToMinimal || flags.overlay) return;

  // Without exactMinimalSize a control only grows here: 300 x 80 with a minimum of 200 x 100
  // becomes 300 x 100.
  MSize size = flags.exactMinimalSize ? minimal : Larger(GetSizeToKeep(), minimal);
  if (IsRoot() && !flags.keepRootSize) {
    const uint8_t directions = GetStretchDirections();
    // A root takes back extra room in a direction where nothing inside could fill it.
    if (!(directions & MStretchX)) size.width = minimal.width;
    if (!(directions & MStretchY)) size.height = minimal.height;
  }
  SetSize(size);
}

void MControl::AdaptSize() {
  MSize outer = MeasureOuterSize(SizePass::Current);
  if (flags.nativeWindowCreated) outer = FitOnScreen(*this, outer);
  // The size never shrinks here, but the minimum is set to what was measured, even if that is less
  // than the size kept.
  SetSize(Larger(GetSizeToKeep(), outer));
  minimalSizeX = outer.width;
  minimalSizeY = outer.height;
}

void MControl::AdaptSizes() {
  for (int32_t i = 0; i < children.Count(); ++i) children[i]->AdaptSizes();
  if (flags.adaptSize) AdaptSize();
}

// --- Arranging

void MControl::PlaceInRect(const MRect& cell) {
  // These values must agree with the bits of layoutPlacement, which is cast to them. With neither
  // bit of a direction set, Place centres.
  enum : uint8_t { kLeft = 1, kRight = 2, kTop = 4, kBottom = 8 };
  const auto sides = static_cast<uint8_t>(layoutPlacement);
  const Stretch x = Place(cell.left, cell.right, GetWidth(), layoutBorderX, layoutRatioX != 0 || flags.plastic,
                          sides & kLeft, sides & kRight);
  const Stretch y = Place(cell.top, cell.bottom, GetHeight(), layoutBorderY, layoutRatioY != 0 || flags.plastic,
                          sides & kTop, sides & kBottom);
  // Position and size are written directly: SetSize would ask the parent to arrange again, in the
  // middle of its arranging.
  posX = x.position;
  sizeX = x.size;
  posY = y.position;
  // A collapsed control keeps its full height here, to have it again when it unfolds.
  if (!flags.collapsed) sizeY = y.size;
  UpdateOrigin();
}

void MControl::ComputeClientRects() {
  const MStyle::ClientRects rects = GetStyle().ComputeClientRects(*this);
  clientRect = rects.client;
  innerRect = rects.content;
  AdjustClientRect(clientRect, innerRect);
  // Kept because ArrangeChildren narrows innerRect to what the layouts leave. Scrolling starts
  // from this one, and Realign clips children placed by layouts to it.
  styleInnerRect = innerRect;
}

void MControl::UpdateCollapsedSize() {
  if (!flags.collapsed) return;
  const MSize size = GetStyle().GetCaptionSize(*this);
  collapsedSizeX = size.width;
  collapsedSizeY = size.height;
}

void MControl::ArrangeChildren() {
  ComputeClientRects();
  UpdateOrigin();
  // Must come before the layouts run, so that they find the caption sizes of folded children up to
  // date.
  for (MControl* child : children) child->UpdateCollapsedSize();
  MRect free = innerRect;
  if (IsRoot() && GetWindowData().scrolling) free = GetWindowData().scrolling->Arrange(styleInnerRect);
  // Each layout takes its strips and hands on the rest, so the order of the list decides who
  // stands further out. The client control gets what is left.
  for (MLayout* layout : layouts) free = layout->Arrange(free);
  innerRect = free;
  clientRect = clientRect.Intersect(free);
  if (clientControl) clientControl->PlaceInRect(innerRect);
}

void MControl::Realign() {
  if (captionType != MCaptionType::None && captionButtons & MCaptionHelp && !flags.useParentHelp) UpdateHelpButton();
  flags.styleAttached = true;
  GetStyle().AttachControl(*this);
  flags.laidOut = true;
  ArrangeChildren();

  visibleRect = GetOwnRect();
  if (!parent) return;
  MRect window = parent->visibleRect;
  // A child in a layout's strip lies outside the narrowed clientRect, so it is clipped to the
  // style's inner rectangle instead. An overlay is clipped only by what is visible of the parent.
  if (!flags.overlay) window = window.Intersect(flags.placedByLayout ? parent->styleInnerRect : parent->clientRect);
  const MPoint position = GetPosition();
  // Moves the window from the parent's coordinates to the control's own: at position 30, a left
  // edge of 10 becomes -20.
  visibleRect = visibleRect.Intersect(window.MovedBy({-position.x, -position.y}));
}

void MControl::RealignSubtree() {
  if (!root->flags.realized) return;
  // The parent goes first, as children build on its origin and visibleRect. Hidden children are
  // left out and catch up when SetVisible shows them.
  Realign();
  for (int32_t i = 0; i < children.Count(); ++i) {
    if (children[i]->flags.visible) children[i]->RealignSubtree();
  }
}

void MControl::Relayout() {
  if (!root->flags.realized) return;
  if (IsRoot()) return LayoutWindow();
  if (!flags.visible) return;
  RealignSubtree();
  Invalidate();
}

void MControl::UpdateMinimalSize() {
  flags.minimalSizeComputed = false;
  Relayout();
}

// --- Changes

void MControl::SetSize(MSize size) {
  const MSize old = {sizeX, sizeY};
  if (size == old) return;
  sizeX = size.width;
  sizeY = size.height;
  // A new size in a layout moves the siblings too, so the parent arranges anew and this control is
  // realigned along with them.
  if (parent && flags.placedByLayout) return parent->RearrangeChildren();
  Relayout();
  if (flags.nativeWindowCreated) ResizeNativeWindow(old);
}

void MControl::RearrangeChildren() {
  RealignSubtree();
  Invalidate();
}

void MControl::SetCollapsed(bool collapsed) {
  if (flags.collapsed == collapsed) return;
  flags.collapsed = collapsed;
  OnCollapseChanged();
  // The links must end in null or lead back to this control, or the loop would not stop. Linked
  // controls only get the flag, without OnCollapseChanged or an event.
  for (MControl* linked = collapseLink; linked && linked != this; linked = linked->collapseLink) {
    linked->flags.collapsed = collapsed;
  }
  if (!root->flags.realized) return;
  Notify(MSystemEvent::Collapsed);
  if (parent) return parent->RearrangeChildren();
  Relayout();
  if (flags.nativeWindowCreated) ResizeNativeWindow(GetSize());
}

void MControl::SetVisible(bool visible) {
  if (flags.visible == visible) return;
  // Asked before the flag changes, as a control just hidden no longer counts as showing.
  const bool wasShowing = IsShowing();
  flags.visible = visible;
  if (wasShowing) SendHideEvent();
  if (linkedLabel) linkedLabel->SetVisible(visible);
  if (!root->flags.realized) return;
  if (!visible && ContainsFocus()) FocusNext();
  if (!parent) return Invalidate();
  if (!parent->IsShowing()) return;
  // A layout gives the place of a hidden control to others, so the whole parent is laid out. A
  // control with its own position affects only its own area.
  if (flags.placedByLayout) return parent->Relayout();
  Relayout();
  // Needed for hiding: Relayout does nothing for a hidden control, and the parent has to paint
  // what was beneath it.
  parent->InvalidateRect(GetRect());
}

void MControl::SendHideEvent() {
  const MLifeGuard alive(*this);
  if (MRenderer* renderer = GetStyle().GetRenderer()) renderer->ReleaseControlBitmap(*this);
  m_pendingUpdateRect = m_paintRect = {};
  // Without the place of the mouse, for which the display would be asked once a control.
  DispatchEvent({.type = MSystemEvent::Hidden});
  if (!alive) return;
  ForEachAlive(children, [](MControl& child) {
    // Children that were already hidden are skipped, with all below them, since they do not
    // change.
    if (child.flags.visible) child.SendHideEvent();
  });
}
