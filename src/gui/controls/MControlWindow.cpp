// A control as a window: made, opened, laid out as a whole, closed. Windows own each other in a tree of their own.
#include "core/text/Translate.h"
#include "graphics/MAlphaMask.h"
#include "gui/MGuiServices.h"
#include "gui/controls/MControl.h"
#include "gui/controls/MWindowData.h"
#include "gui/controls/controlLists.h"
#include "gui/style/MStyle.h"
#include "gui/system/MWindows.h"

namespace {

MWindowSystem& System() { return g_Windows->GetWindowSystem(); }

// The keyboard goes back to the owner. A window that closes because the user has gone to another program leaves it
// there.
void HideAndActivateOwner(MControl& window) {
  // Hiding runs handlers that may delete the window, so its owner is read afterwards and just if
  // it still lives.
  const MLifeGuard alive(window);
  window.HideWindow();
  MControl* owner = alive ? window.GetWindowData().owner : nullptr;
  if (owner && System().GetActiveControl() && owner->flags.visible && owner->IsWindowVisible()) owner->Activate();
}

// Ctrl, Alt and Shift together give two caption buttons another function: see OnHelpButton and
// OnScreenshotButton.
bool AreAllModifierKeysHeld() { return (GetInputState() & MModifierKeys) == MModifierKeys; }

}  // namespace

// --- Making

void MControl::CreateWindow(MControl* ownerControl, const MString& title, const MWindowOptions& options) {
  ShareStyle(ownerControl);
  // These types have no look of a window, so they get one. A type that was chosen on purpose, such
  // as a panel, is kept.
  if (controlType == MControlType::Empty || controlType == MControlType::NoBackground ||
      controlType == MControlType::Control) {
    controlType = MControlType::Window;
  }
  if (captionType == MCaptionType::None) captionType = MCaptionType::Large;
  posX = options.position.x;
  posY = options.position.y;
  // At least one pixel, so the native window is not made with an empty size.
  sizeX = std::max(ScaleX(options.size.width), 1);
  sizeY = std::max(ScaleY(options.size.height), 1);
  // Holds until MeasureWindow, which may set both from the directions in which the content
  // stretches.
  flags.resizableX = flags.resizableY = true;
  flags.tabStop = flags.windowOpen = false;
  CreateNativeWindow(title, ownerControl, options);
  g_Windows->AddWindow(*this);
  RegisterForUnhandledEvents();
}

void MControl::CreateNativeWindow(const MString& title, MControl* ownerWindow, const MWindowOptions& options) {
  caption = title;
  System().CreateNativeWindow(*this, title, options.appWindow, {posX, posY}, {sizeX, sizeY}, options.hostFlag);
  SetOwner(ownerWindow);
  flags.nativeWindowCreated = true;
}

void MControl::SetOwner(MControl* newOwner) {
  // Any control will do as the owner; the window it is in counts.
  MControl* window = newOwner ? newOwner->root : nullptr;
  MControl*& owner = GetWindowData().owner;
  // Keeps a window from being listed twice with the same owner.
  if (window == owner) return;
  // Leaves the old list before it enters the new one, so a window is in one list at most. Without
  // a new owner it keeps the style it has.
  if (owner) RemoveFromList(owner->GetWindowData().ownedWindows, this);
  owner = window;
  if (!owner) return;
  owner->GetWindowData().ownedWindows.Append(this);
  ShareStyle(owner);
}

// --- Opening

void MControl::OpenWindow() {
  // Layout, focus and showing can all run handlers that delete the window, hence the tests further
  // down. The order matters: the size must be known before the window is placed, and the focus is
  // set before it appears.
  const MLifeGuard alive(*this);
  flags.windowShown = flags.visible = true;
  {
    const MRootRedrawGuard notYet(*this);
    SyncWithNativeWindow(true);
  }
  // Makes LayoutWindow measure once more.
  if (GetWindowData().size.IsOutdated()) flags.minimalSizeComputed = false;
  LayoutWindow();
  PlaceWindow();
  if (!focusedControl) {
    // Nothing shows yet, so a control that is hidden would take it too.
    MControl* first = tabNext;
    while (first != this && !(first->IsShowing() && first->CanTakeFocus())) first = first->tabNext;
    if (first != this) first->SetFocus();
  }
  if (!alive) return;
  System().ShowWindow(*this);
  if (!alive) return;
  ForEachAlive(GetWindowData().ownedWindows, [](MControl& owned) {
    // HideWindow leaves windowShown set for windows that went away with their owner, so they come
    // back with it here. CloseWindow clears it, and those stay closed.
    if (!owned.flags.windowShown) return;
    // Hiding has cleared windowOpen. It is set again for a modeless window, but not for one that
    // was never opened itself or whose modal loop is over.
    if (!owned.flags.visible) owned.flags.windowOpen = owned.flags.openedModeless;
    owned.OpenWindow();
  });
}

void MControl::Open(MControl* newOwner, bool modeless) {
  if (newOwner != kKeepOwner) SetOwner(newOwner);
  flags.windowOpen = true;
  flags.openedModeless = modeless;
  // A result from the last time must not end up as the answer of this one.
  GetWindowData().modalResult = MModalValue::None;
  // An Enter that has opened the window is still down, and its release would click the default button.
  g_Windows->DropNextKeyUp(VK_RETURN);
  // The focus moves about while it opens.
  const bool closesOnFocusLoss = std::exchange(flags.closeOnFocusLoss, false);
  const MLifeGuard alive(*this);
  OpenWindow();
  if (alive) Activate();
  // Not touched if the window was deleted while opening, since the flag went with it.
  if (alive) flags.closeOnFocusLoss = closesOnFocusLoss;
}

void MControl::Show(MControl* newOwner) { Open(newOwner, true); }

MModalValue MControl::ShowModal(MControl* newOwner) {
  const MLifeGuard alive(*this);
  Open(newOwner, false);
  // A window that deletes itself counts as cancelled. The test must come before `data` is used,
  // which lives in the window.
  if (!alive) return MModalValue::Cancel;
  MWindowData& data = GetWindowData();
  data.isInModalLoop = true;
  System().RunModal(*this);
  if (!alive) return MModalValue::Cancel;
  data.isInModalLoop = false;

  const MModalValue result = data.modalResult;
  // Keeps a finished dialog from being opened again together with its owner.
  flags.windowShown = false;
  // An owner that is modal itself, and has a result, is about to end with it.
  if (data.owner && !data.owner->GetWindowData().isInModalLoop) {
    data.owner->GetWindowData().modalResult = MModalValue::None;
  }
  // Close has hidden it already, but EndModalLoops ends the loop and leaves the window on the
  // screen. As isInModalLoop is false by now, HideWindow does not end a loop a second time.
  if (flags.visible) HideAndActivateOwner(*this);
  return result;
}

void MControl::Activate() {
  // A blocked window passes the activation on to the dialog that blocks it.
  MControl* blocking = FindBlockingWindow();
  System().ActivateWindow(blocking ? *blocking : *root);
}

void MControl::ActivateIfShown() {
  if (root->flags.visible && IsWindowVisible()) Activate();
}

void MControl::ProcessMessages() { System().ProcessMessages(root); }

// --- Closing

bool MControl::CanClose() {
  return !flags.confirmClose ||
         g_GuiServices.askQuestion(this, Translate("Are you sure you want to close the application?"));
}

void MControl::OnClose() { closeEvent.Raise({nullptr, this}); }

void MControl::Close(MModalValue result) {
  // A modal window ends its loop with the result and is hidden without OnClose; ShowModal returns
  // the result to its caller. A modeless one keeps the result in its data and goes through
  // CloseWindow.
  if (flags.windowOpen && !flags.openedModeless) {
    System().EndModal(*this, static_cast<int32_t>(result));
    // At once: its loop has to wait for the dialogs that other instances have opened since.
    return HideAndActivateOwner(*this);
  }
  if (flags.windowOpen) GetWindowData().modalResult = result;
  CloseWindow();
}

void MControl::CloseWindow() {
  const MLifeGuard alive(*this);
  // Owned windows go first. Their handlers may delete this one too.
  ForEachAlive(GetWindowData().ownedWindows, [](MControl& owned) { owned.CloseWindow(); });
  if (!alive) return;
  flags.windowShown = false;
  // A window that was never opened has `visible` from its birth.
  if (!flags.visible || !flags.realized) return;
  HideAndActivateOwner(*this);
  if (alive) OnClose();
}

void MControl::CloseTree() {
  const MLifeGuard alive(*this);
  // Each window gets a Cancel through Close, from the innermost outwards, so modal ones among them
  // leave their loops.
  ForEachAlive(GetWindowData().ownedWindows, [](MControl& owned) { owned.CloseTree(); });
  if (alive) Close(MModalValue::Cancel);
}

void MControl::HideWindow() {
  const MLifeGuard alive(*this);
  flags.windowOpen = false;
  // Hiding a window from outside must not leave its loop running, so the loop is cancelled and the
  // window will not return with its owner.
  if (GetWindowData().isInModalLoop) {
    flags.windowShown = false;
    System().EndModal(*this, static_cast<int32_t>(MModalValue::Cancel));
  }
  const bool wasShowing = flags.visible && flags.laidOut;
  // While the window and its children still show, as the state is read from them.
  if (wasShowing) SaveStateOnHiding();
  // They keep windowShown, by which OpenWindow finds them again.
  ForEachAlive(GetWindowData().ownedWindows, [](MControl& owned) { owned.HideWindow(); });
  if (!alive) return;
  // Before the focus leaves, which would otherwise close it once more.
  flags.visible = false;
  if (wasShowing) ReleaseParentCapture();
  if (!alive || !wasShowing) return;
  System().HideWindow(*this);
  if (alive) SendHideEvent();
}

void MControl::EndModalLoops() {
  // Innermost first. Nothing is hidden here; each ShowModal does that when its loop returns.
  for (MControl* owned : GetWindowData().ownedWindows) owned->EndModalLoops();
  if (GetWindowData().isInModalLoop) System().EndModal(*this, static_cast<int32_t>(MModalValue::Cancel));
}

// --- Who blocks whom

MControl* MControl::FindOpenOwnedWindow() {
  for (MControl* owned : GetWindowData().ownedWindows) {
    if (owned->flags.windowOpen && owned->IsShowing()) return owned;
    // A window that is not open itself is searched all the same, because a sub-menu may own an
    // open dialog.
    if (MControl* deeper = owned->FindOpenOwnedWindow()) return deeper;
  }
  return nullptr;
}

MControl* MControl::FindTopOpenOwnedWindow() {
  MControl* top = nullptr;
  // Goes on from each open window to the next one it owns. If A owns the open B and B the open C,
  // A gets C, the one that can be used.
  for (MControl* next = FindOpenOwnedWindow(); next; next = next->FindOpenOwnedWindow()) top = next;
  return top;
}

MControl* MControl::FindBlockingWindow() {
  MControl* window = root;
  while (!window->flags.windowOpen && window->GetWindowData().owner) window = window->GetWindowData().owner;
  MControl* blocking = window->FindTopOpenOwnedWindow();
  // A window that is only shown, as a sub-menu is, belongs to the open one that owns it.
  return blocking == root ? nullptr : blocking;
}

// --- Laying out

void MControl::LayoutWindow() {
  // Until it is set again, InvalidateRect and UpdateWindow do nothing, so a half finished layout
  // is not painted.
  flags.realized = false;
  // Before measuring, because the state may collapse controls or change the size. The flag is set
  // first, so a failed load is not tried again at the next layout.
  if (flags.autoSaveState && !std::exchange(flags.stateLoaded, true)) LoadWindowState();
  UpdateCollapsedSize();
  BuildTabOrder();
  if (!std::exchange(flags.minimalSizeComputed, true)) MeasureWindow();
  flags.realized = true;

  if (!GetWindowData().backgroundBitmap) {
    MAlphaMask shape;
    GetStyle().GetWindowRegion(*this, shape);
    if (!shape.IsEmpty()) System().SetWindowRegion(*this, shape);
  }
  RealignSubtree();
  GetWindowData().size.EndMeasuring();
  System().WindowLaidOut(*this);
  // Has an effect because realized is set again.
  Invalidate();
  UpdateCursor();
}

void MControl::MeasureWindow() {
  GetWindowData().size.BeginMeasuring();
  if (!flags.autoDetectMinimalSize) {
    ApplyStyleDefaultSizes();
    return AdaptSizes();
  }
  // Happens once; later measurings start from the sizes adapted then.
  if (!std::exchange(flags.adaptPassDone, true)) AdaptSizes();
  ApplyStyleDefaultSizes();
  ComputeMinimalSizes();
  const uint8_t directions = GetStretchDirections();
  flags.resizableX = directions & MStretchX;
  flags.resizableY = directions & MStretchY;
}

void MControl::SyncWithNativeWindow(bool takeSize) {
  const MRect rect = System().GetWindowRect(*this);
  // Without a usable native rectangle the fields stay as they are.
  if (rect.IsEmpty()) return;
  posX = rect.left;
  posY = rect.top;
  if (!takeSize) return;
  // Goes into the collapsed size, so the full size is still there when the window is expanded.
  if (flags.collapsed) {
    collapsedSizeX = rect.Width();
    collapsedSizeY = rect.Height();
  } else {
    SetSize({std::max(rect.Width(), minimalSizeX), std::max(rect.Height(), minimalSizeY)});
  }
  Relayout();
}

void MControl::ApplyWindowSize(int32_t width, int32_t height) {
  if (width == sizeX && height == sizeY) return;
  // A collapsed window keeps its full size and is just laid out again.
  if (!flags.collapsed) {
    sizeX = std::max(width, minimalSizeX);
    sizeY = std::max(height, minimalSizeY);
  }
  Relayout();
}

// --- Timers

void MControl::SetTimer(int32_t periodMs) {
  // A period of 0 or less stops the timer, which is how KillTimer does it.
  flags.hasTimer = periodMs > 0;
  System().SetTimer(*this, periodMs);
}

void MControl::KillTimer() {
  if (flags.hasTimer) SetTimer(0);
}

// --- The caption's buttons

void MControl::OnCloseButton() {
  const MLifeGuard alive(*this);
  // The question lets messages through, and the window may be gone when the answer comes.
  if (CanClose() && alive) CloseTree();
}

void MControl::OnMaximizeButton() { IsMaximized() ? Restore() : Maximize(); }

void MControl::OnMinimizeButton() { Minimize(); }

void MControl::OnCollapseButton() {
  SetCollapsed(!flags.collapsed);
  // Expanding may push the content out of view. The service is optional.
  if (!flags.collapsed && g_GuiServices.scrollTo) g_GuiServices.scrollTo(*this);
}

void MControl::OnHelpButton() {
  if (!AreAllModifierKeysHeld()) return ShowHelp(MHelpMode::CaptionButton, this);
  g_GuiServices.exportDocumentation(*this);
}

void MControl::OnScreenshotButton() {
  // Without the keys the button does nothing.
  if (AreAllModifierKeysHeld()) g_GuiServices.saveScreenshot(*this);
}
