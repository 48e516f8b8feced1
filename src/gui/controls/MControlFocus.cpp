// The keyboard focus, and the ring in which Tab moves it.
#include "gui/MGuiServices.h"
#include "gui/controls/MControl.h"

namespace {

// Links the control and all below it behind `last`, and answers the new last one.
MControl* LinkBehind(MControl* last, MControl& control) {
  last->tabNext = &control;
  control.tabPrevious = last;
  last = &control;
  for (MControl* child : control.children) last = LinkBehind(last, *child);
  return last;
}

bool IsFoldedAway(const MControl& control) {
  for (const MControl* panel = control.parent; panel; panel = panel->parent) {
    if (panel->flags.collapsed) return true;
  }
  return false;
}

// False when nothing can: there is no room for it.
bool BringIntoView(MControl& control) {
  if (!control.IsWindowVisible()) return true;
  if (g_GuiServices.scrollTo) g_GuiServices.scrollTo(control);
  return !control.visibleRect.IsEmpty();
}

}  // namespace

void MControl::BuildTabOrder() {
  MControl* last = LinkBehind(root, *root);
  last->tabNext = root;
  root->tabPrevious = last;
}

bool MControl::CanTakeFocus() const {
  return flags.tabStop && flags.acceptsInput && IsEnabled() && !IsFoldedAway(*this) &&
         (IsShowing() || !IsWindowVisible());
}

bool MControl::ContainsFocus() const { return Contains(root->focusedControl); }

bool MControl::SetFocus() {
  const MLifeGuard alive(*this);
  if (IsRoot()) ActivateIfShown();
  if (!alive || IsFocused() || !CanTakeFocus()) return false;
  MControl* previous = std::exchange(root->focusedControl, this);
  focusedChild = nullptr;
  for (MControl* child = this; child->parent; child = child->parent) child->parent->focusedChild = child;
  if (previous) previous->Notify(MSystemEvent::FocusLost);
  return alive && Notify(MSystemEvent::FocusGained);
}

void MControl::FocusNext() { MoveFocus(&MControl::tabNext); }

void MControl::FocusPrevious() { MoveFocus(&MControl::tabPrevious); }

void MControl::MoveFocus(MControl* MControl::*link) {
  // Controls may have come since the window was laid out.
  BuildTabOrder();
  MControl* next = this->*link;
  while (next != this && !(next->CanTakeFocus() && BringIntoView(*next))) next = next->*link;
  if (next->CanTakeFocus()) next->SetFocus();
}
