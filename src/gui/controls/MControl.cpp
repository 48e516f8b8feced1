// A control's life, its place in the tree, and its simple properties.
#include "gui/controls/MControl.h"

#include <algorithm>

#include "core/ShieldEntry.h"
#include "core/text/MLocale.h"
#include "gui/MGuiServices.h"
#include "gui/content/MControlContent.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MWindowData.h"
#include "gui/controls/controlLists.h"
#include "gui/layouts/layouts.h"
#include "gui/style/MStyle.h"
#include "gui/system/MRenderer.h"
#include "gui/system/MWindows.h"
#include "io/xml/MXMLItem.h"
#include "platform/windows/windowThread.h"

namespace {

MString MakeName() {
  static int32_t unnamedControls = 0;
  return MString::FromInt64(unnamedControls++);
}

// Null where there is no window manager: before it is made, and when the process exits with a window open.
MStyle* FindStyle(const MControl& control) {
  MStyle* own = control.GetWindowData().style;
  return own ? own : g_Windows ? g_Windows->GetStyle() : nullptr;
}

void DropLinksTo(const MControl& gone, MControl& tree) {
  if (tree.linkedLabel == &gone) tree.linkedLabel = nullptr;
  if (tree.collapseLink == &gone) tree.collapseLink = gone.collapseLink == &tree ? nullptr : gone.collapseLink;
  for (MControl* child : tree.children) DropLinksTo(gone, *child);
}

}  // namespace

// --- Life

MControl::MControl(MControl* parentControl, const MString& controlName)
    : name(controlName.IsEmpty() ? MakeName() : controlName),
      parent(parentControl),
      root(parent ? parent->root : this),
      m_windowData(parent ? nullptr : std::make_unique<MWindowData>(*this)) {
  ExpectWindowThread();
  if (parent) parent->children.Append(this);
}

// What derives from this is gone by now, and so may be whatever the children show. So nobody gets an event.
MControl::~MControl() {
  ExpectWindowThread();
  *m_isAlive = false;
  const bool hasWindow = flags.nativeWindowCreated && g_Windows;
  const bool isOnScreen = hasWindow && flags.visible && IsWindowVisible();
  flags.realized = false;
  if (isOnScreen) SaveStateOnHiding();
  while (m_windowData && !m_windowData->ownedWindows.IsEmpty()) {
    MControl* owned = m_windowData->ownedWindows[0];
    owned->SetOwner(nullptr);
    if (g_Windows) ShieldEntry("MControl::~MControl", [&] { owned->CloseTree(); });
  }

  if (owningLayout) owningLayout->RemoveControl(*this);
  DeleteLayouts();
  ReleaseStyleData();
  ClearCaptionButtons();
  while (!children.IsEmpty()) delete children[0];
  Unlink();

  if (g_Windows) {
    KillTimer();
    g_Windows->GetWindowSystem().ForgetControl(*this);
  }
  MControl* owner = m_windowData ? m_windowData->owner : nullptr;
  if (owner) RemoveFromList(owner->GetWindowData().ownedWindows, this);
  if (hasWindow) {
    g_Windows->RemoveWindow(*this);
    g_Windows->GetWindowSystem().DestroyNativeWindow(*this);
    if (isOnScreen && owner && g_Windows->GetWindowSystem().GetActiveControl()) owner->ActivateIfShown();
  }
  ownedObject.reset();
}

void MControl::Unlink() {
  if (!parent) return;
  RemoveFromList(parent->children, this);
  RemoveFromList(GetWindowData().unhandledEventControls, this);
  if (root->focusedControl == this) root->focusedControl = nullptr;
  for (const auto link : {&MControl::clientControl, &MControl::focusedChild, &MControl::hoveredChild}) {
    if (parent->*link == this) parent->*link = nullptr;
  }
  if (parent->captureChild == this) {
    // The window takes the press over, and lets go of the mouse when the button comes up.
    for (MControl* above = parent; above; above = above->parent) above->captureChild = nullptr;
    root->flags.leftPressed |= flags.leftPressed;
    root->flags.middlePressed |= flags.middlePressed;
    root->flags.rightPressed |= flags.rightPressed;
  }
  if (tabNext) {
    tabNext->tabPrevious = tabPrevious;
    tabPrevious->tabNext = tabNext;
  }
  if (*root->m_isAlive) DropLinksTo(*this, *root);
}

bool MControl::DeleteChildren(int32_t first) {
  const bool hadFocus = root->focusedControl != nullptr;
  clientControl = nullptr;
  DeleteLayouts();
  if (first == 0) ReleaseStyleData();
  if (first == 0 && IsRoot()) GetWindowData().scrolling.reset();  // its bars are children
  for (int32_t i = std::max(first, 0); i < children.Count();) {
    if (first > 0 && children[i]->flags.permanentChild) {
      ++i;
    } else {
      delete children[i];
    }
  }
  scrollOffsetX = scrollOffsetY = 0;
  return hadFocus && !root->focusedControl;
}

void MControl::DeleteLayouts() {
  for (MLayout* layout : layouts) delete layout;
  layouts.Clear();
}

// --- The tree

MControlContent& MControl::AddLabeledControl(const MContentDataRef& text, MControl& control) {
  MLayout& layout = layouts.IsEmpty() ? AddLayout<MLayoutGrid>(2) : *layouts[layouts.Count() - 1];
  MControlContent& label = g_GuiServices.addLabel(*this, control.name + "Label", text);
  label.SetLayoutRatio(0, 0);
  control.layoutRatioX = 100;
  control.linkedLabel = &label;
  layout.AddControls(label, control);
  return label;
}

void MControl::SetClientControl(MControl* child) {
  clientControl = child;
  if (child) child->flags.placedByLayout = true;
}

bool MControl::Contains(const MControl* other) const {
  while (other && other != this) other = other->parent;
  return other != nullptr;
}

MString MControl::GetFullName(int32_t maxLength) const {
  const MString own = maxLength < 0 ? name : name.Mid(0, maxLength);
  return parent ? parent->GetFullName(maxLength) + "_" + own : own;
}

MControl* MControl::ChildAt(int32_t x, int32_t y) {
  const auto found = std::ranges::find_if(children, [&](MControl* c) { return c->flags.visible && c->HitTest(x, y); });
  return found == children.end() ? nullptr : *found;
}

MControl* MControl::DeepestChildAt(int32_t x, int32_t y) {
  MControl* child = ChildAt(x, y);
  return child ? child->DeepestChildAt(x, y) : this;
}

bool MControl::HitTest(int32_t x, int32_t y) { return GetStyle().HitTest(*this, {x, y}); }

// --- Properties

bool MControl::IsShowing() const {
  for (const MControl* control = this; control; control = control->parent) {
    if (!control->flags.visible) return false;
  }
  return GetWidth() > 0 && GetHeight() > 0;
}

bool MControl::IsEnabled() const {
  if (!flags.enabled) return false;
  return !parent || ((flags.keepsEnabled || parent->flags.childrenEnabled) && parent->IsEnabled());
}

void MControl::SetEnabled(bool enabled) {
  if (flags.enabled == enabled) return;
  flags.enabled = enabled;
  Invalidate();
  if (linkedLabel) linkedLabel->SetEnabled(enabled);
  if (!enabled && ContainsFocus()) FocusNext();
}

void MControl::SetChildrenEnabled(bool enabled) {
  if (std::exchange(flags.childrenEnabled, enabled) != enabled) Relayout();
}

void MControl::SetHelpText(const MString& text) { helpText = text; }

void MControl::SetFont(MStdFont stdFont) {
  if (std::exchange(font, stdFont) != stdFont) Invalidate();
}

void MControl::SetControlType(MControlType type) {
  if (std::exchange(controlType, type) != type) Invalidate();
}

void SetControlsEnabled(const MList<MControl*>& controls, bool enabled) {
  for (MControl* control : controls) control->SetEnabled(enabled);
}

// --- The caption

MString MControl::GetTitle() const { return caption; }

void MControl::SetCaption(const MString& text, MCaptionType type) {
  captionContent.reset();
  if (type == captionType && text == caption) return;
  caption = text;
  captionType = type;
  if (flags.nativeWindowCreated) g_Windows->GetWindowSystem().SetWindowTitle(*this);
  Relayout();
}

void MControl::SetCaptionType(MCaptionType type) {
  captionType = type;
  Relayout();
}

void MControl::SetCaptionButtons(uint8_t buttons) {
  if (std::exchange(captionButtons, buttons) != buttons) Relayout();
}

void MControl::SetCaptionContent(const MContentDataRef& content) {
  captionContent = std::make_unique<MContentDataRef>(content);
  Invalidate();
}

MContentDataRef MControl::GetCaptionContent() const { return captionContent ? *captionContent : caption; }

void MControl::AdoptCaptionButton(MCaptionButton* button) { captionButtonList.Append(button); }

void MControl::ClearCaptionButtons() {
  for (MCaptionButton* button : captionButtonList) delete button;
  captionButtonList.Clear();
}

// --- Help

void MControl::UpdateHelpButton() {
  if (!helpText.IsEmpty() || HasBuiltInHelp()) return;
  const auto isExplained = [](const MCaptionButton* button) { return button->visible && !button->infoText.IsEmpty(); };
  const auto hasHelp = [](const MControl* child) {
    return child->flags.visible && child->flags.listedInParentHelp &&
           (child->flags.partOfParentHelp || !child->helpText.IsEmpty());
  };
  if (flags.partOfParentHelp ||
      (std::ranges::none_of(captionButtonList, isExplained) && std::ranges::none_of(children, hasHelp))) {
    captionButtons &= ~MCaptionHelp;
  }
}

void MControl::FillHelp(MXMLItem& help) {
  if (!helpText.IsEmpty()) help.SetAttribute("info", helpText);
}

void MControl::ShowHelp(MHelpMode mode, MControl* target) {
  if (parent) return root->ShowHelp(mode, target);
  g_GuiServices.showHelp(mode, target ? *target : *this);
}

// --- Changes

void MControl::PostChangeEvent() { changeEvent.Post(&g_EventProcessor, {nullptr, this}); }

bool MControl::RaiseChangeEvent() { return changeEvent.Raise({nullptr, this}); }

// --- The style

MStyle& MControl::GetStyle() const { return *FindStyle(*this); }

void MControl::SetStyle(MStyle* newStyle) {
  if (newStyle == FindStyle(*this)) return;
  DetachStyle();
  GetWindowData().style = newStyle;
  if (FindStyle(*this)) UpdateMinimalSize();
}

void MControl::ShareStyle(MControl* other) {
  if (other && FindStyle(*other) != FindStyle(*this)) SetStyle(other->GetWindowData().style);
}

void MControl::DetachStyle() {
  if (!flags.styleAttached) return;
  ReleaseStyleData();
  for (MControl* child : children) child->DetachStyle();
}

void MControl::ReleaseStyleData() {
  MStyle* used = std::exchange(flags.styleAttached, false) ? FindStyle(*this) : nullptr;
  if (!used) return;
  if (MRenderer* renderer = used->GetRenderer()) renderer->ForgetControl(*this);
  used->ForgetControl(*this);
}

void MControl::SetStyleDefaultSize() {
  const MStyle* used = FindStyle(*this);
  const MSize size = used ? used->GetDefaultSize(*this) : MSize();
  sizeX = size.width;
  sizeY = size.height;
  minimalSizeX = minimalSizeY = 0;
}
