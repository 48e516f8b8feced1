// The base of everything on the screen: windows, panels, buttons, graphs. Controls form a tree in which each owns its
// children and its layouts; the root of a tree is made a window, and its style and focus serve the whole tree.
//
//   MWindow window(owner, "settings", "Settings");
//   auto& top = window.AddLayout<MLayoutTop>();
//   top.Add<MButton>("reset", ...);
//   window.ShowModal(kKeepOwner);
//
// Controls are made, used and deleted on the window thread, and have no lock; other threads post events or use an
// MControlInvalidator. The fields are open to the toolkit (layouts, styles, the window system) and to whoever builds a
// window; once it shows, use the setters, which lay out and repaint.
//
// "Own" coordinates count from the control's top left corner, "root" coordinates from its window's. The operations are
// defined in MControl.cpp and, by the subjects below, in the files MControl*.cpp beside it.
#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <utility>

#include "core/containers/MUserData.h"
#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/events/MOnKeyboardShortcut.h"
#include "graphics/MColor.h"
#include "graphics/geometry.h"
#include "gui/controls/MControlFlags.h"
#include "gui/controls/MSystemEvent.h"
#include "gui/style/MDrawState.h"
#include "gui/style/faces.h"
#include "platform/windows/HWND.h"
#include "values/Enumerations.h"
#include "values/styleParts.h"

class MBitmap;
class MCaptionButton;
class MContentDataRef;
class MControl;
class MControlContent;
class MCursor;
class MDrawer;
class MFont;
class MLayout;
class MStringList;
class MStyle;
class MXMLItem;
struct MWindowData;

// The answer that a button gives for its modal window.
enum class MModalValue : int32_t { None, Ok, Cancel, Yes, No };
MEMBER_NAMES(MModalValue, "none", "ok", "cancel", "yes", "no");

// For Show and ShowModal: the window keeps the owner that it has. Never followed.
inline MControl* const kKeepOwner = reinterpret_cast<MControl*>(intptr_t{-1});

struct MWindowOptions {
  bool appWindow = false;  // has an entry in the task bar, which a tool window has not
  MPoint position = {};    // on the screen
  MSize size = {1, 1};     // before the style's zoom; the first layout grows it to what the controls need
  int32_t hostFlag = 0;    // 1 for the plug-in's editor
};

class MControl : public MEventTarget {
 public:
  static constexpr int32_t kUnlimited = std::numeric_limits<int32_t>::max();

  // The parent owns the new control. An empty name is replaced by a number that differs from run to run: name every
  // control whose state is saved, without blanks.
  MControl(MControl* parent, const MString& name);
  // A control may be deleted at any time, also by its own handlers; nothing in the window points to it afterwards.
  ~MControl() override;

  // ===================================================================================================================
  // What a kind of control does its own way

  // --- Description
  virtual void LoadFromXML(MXMLItem& element);

  // --- Measuring and arranging. Content sizes are without borders and caption.
  virtual MSize GetMinimalContentSize() { return {}; }
  virtual MSize GetPreferredContentSize() { return GetMinimalContentSize(); }
  virtual uint8_t GetStretchDirections();  // MStretchDirections
  virtual void AdaptSize();
  // The inner extent that goes with the given one. Throws unless the control is of a plastic kind.
  virtual int32_t ComputePlasticSize(MPlasticGiven given, int32_t extent);
  virtual void AdjustClientRect(MRect& /*client*/, MRect& /*inner*/) {}
  // Works out the control's rectangles and arranges its children. Overrides call it first.
  virtual void Realign();
  virtual void OnWindowResized(MSize /*oldSize*/, MSize /*newSize*/) {}

  // --- Painting, in own coordinates. A control of the type Empty is never asked to paint.
  virtual MColor GetColor(MStdColor index);
  virtual uint8_t GetDrawState() const;  // MDrawState
  virtual void DrawBackground(MDrawer& drawer);
  virtual void Paint(MDrawer& /*drawer*/) {}
  // Whether only a frame shows that it has the keyboard. Otherwise the style does.
  virtual bool IsFramedWhenFocused() { return false; }
  // Brings what is shown up to date with the data behind it.
  virtual void Actualise() { Invalidate(); }

  // --- Help
  virtual void FillHelp(MXMLItem& help);
  virtual bool HasBuiltInHelp() const { return false; }
  virtual void ShowHelp(MHelpMode mode, MControl* target);

  // --- Telling of a change: later, or at once. The second answers whether anybody listens.
  virtual void PostChangeEvent();
  virtual bool RaiseChangeEvent();

  // --- Input. These answer whether they have handled the event, whose point is in root coordinates.
  // Sees every event on its way down to the child, which may be null.
  virtual bool PreprocessEvent(MControl* child, const MSystemEvent& event);
  // Sees what nobody has handled, after RegisterForUnhandledEvents.
  virtual bool ProcessUnhandledEvent(const MSystemEvent& event);
  // The control's own turn. Overrides pass on what they do not want: Tab, the arrows and Escape are handled here.
  virtual bool ProcessEvent(const MSystemEvent& event);
  virtual bool CanClose();
  virtual void OnCollapseChanged() {}
  virtual void OnCaptureLost();
  virtual void OnMouseEnter();
  virtual void OnMouseLeave();
  // In own coordinates. A control with a cursor of its own making stores it in `*custom`.
  virtual MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom);

  // --- As a window. The owner may be any control of the owning window, null, or kKeepOwner.
  virtual void OnClose();
  // Returns when the window is closed, which only hides it: OnClose is not called. Anything may have been deleted by
  // then, the caller too: see MLifeGuard.
  virtual MModalValue ShowModal(MControl* newOwner);
  virtual void Show(MControl* newOwner);
  virtual void BeginResize(int32_t x, int32_t y, uint8_t edges);
  virtual void BeginMove(int32_t x, int32_t y);
  // The native window has got this size.
  virtual void ApplyWindowSize(int32_t width, int32_t height);
  virtual uint8_t HitTestResizeBorder(int32_t x, int32_t y);  // MEdges
  virtual bool DropFiles(const MStringList& files);
  virtual void OnTimer() { Repaint(); }

  // --- What is remembered between two openings. SaveState answers whether it wrote anything worth keeping.
  virtual bool SaveState(MXMLItem& state);
  virtual void LoadState(MXMLItem& state);

  // ===================================================================================================================
  // The tree and simple properties

  // A new child, or a new layout behind the others. This control owns it.
  template <class T, class... Arguments>
  T& Add(const MString& childName, Arguments&&... arguments) {
    return *new T(this, childName, std::forward<Arguments>(arguments)...);
  }
  template <class T, class... Arguments>
  T& AddLayout(Arguments&&... arguments) {
    T* layout = new T(this, std::forward<Arguments>(arguments)...);
    layouts.Append(layout);
    return *layout;
  }
  // Puts a new label and the child into the last layout, or into a new grid of two columns. Answers the label, which
  // from now on is hidden and disabled with the child.
  MControlContent& AddLabeledControl(const MContentDataRef& label, MControl& control);
  // The child fills the room that the layouts leave.
  void SetClientControl(MControl* child);
  template <class T, class... Arguments>
  T& AddClient(const MString& childName, Arguments&&... arguments) {
    T& child = Add<T>(childName, std::forward<Arguments>(arguments)...);
    SetClientControl(&child);
    return child;
  }
  // Deletes the layouts, and the children from an index on. Answers whether the focus was among them.
  bool DeleteChildren(int32_t first = 0);
  void DeleteLayouts();

  bool IsRoot() const { return parent == nullptr; }
  // Whether the other is this control or lies below it.
  bool Contains(const MControl* other) const;
  MString GetName() const { return name; }
  // The names from the root down, joined with "_"; each cut to the length unless that is negative.
  MString GetFullName(int32_t maxLength = -1) const;

  // In root coordinates. The first may answer null, the second at least this control.
  MControl* ChildAt(int32_t x, int32_t y);
  MControl* DeepestChildAt(int32_t x, int32_t y);
  bool HitTest(int32_t x, int32_t y);

  // Both ask the ancestors too.
  bool IsShowing() const;
  bool IsEnabled() const;
  void SetEnabled(bool enabled);
  void SetChildrenEnabled(bool enabled);
  void SetHelpText(const MString& text);
  void SetFont(MStdFont stdFont);
  void SetControlType(MControlType type);

  MString GetTitle() const;
  void SetCaption(const MString& text, MCaptionType type = MCaptionType::Normal);
  void SetCaptionType(MCaptionType type);
  void SetCaptionButtons(uint8_t buttons);  // MCaptionButtons
  // What the caption shows in place of its text; without it the getter answers the text.
  void SetCaptionContent(const MContentDataRef& content);
  MContentDataRef GetCaptionContent() const;
  // auto& bypass = panel.AddCaptionButton<MCaptionButton>("Bypass", content, ...); they stand from left to right.
  template <class T = MCaptionButton, class... Arguments>
  T& AddCaptionButton(Arguments&&... arguments) {
    T* button = new T(std::forward<Arguments>(arguments)...);
    AdoptCaptionButton(button);
    return *button;
  }
  void ClearCaptionButtons();
  // Takes the help button out of the caption when there is no help to show.
  void UpdateHelpButton();

  // The window's own style, else the default one.
  MStyle& GetStyle() const;
  void SetStyle(MStyle* newStyle);
  // Takes the style of the other control's window; null changes nothing.
  void ShareStyle(MControl* other);
  void DetachStyle();

  // ===================================================================================================================
  // Geometry

  // The size as it is on the screen: the collapsed one while the control is collapsed.
  int32_t GetWidth() const { return flags.collapsed && collapsedSizeX != 0 ? collapsedSizeX : sizeX; }
  int32_t GetHeight() const { return flags.collapsed && collapsedSizeY != 0 ? collapsedSizeY : sizeY; }
  MSize GetSize() const { return {GetWidth(), GetHeight()}; }
  MRect GetOwnRect() const { return {0, 0, GetWidth() - 1, GetHeight() - 1}; }
  // In the parent's own coordinates; a window's are on the screen.
  int32_t GetX() const { return GetPosition().x; }
  int32_t GetY() const { return GetPosition().y; }
  MPoint GetPosition() const;
  MRect GetRect() const;
  // Where the content is drawn: the client rectangle, which the style may shift while the control is pressed.
  MRect GetContentRect();
  // The event's point in own coordinates.
  MPoint ToOwn(const MSystemEvent& event) const { return {event.x - originX, event.y - originY}; }

  // By the style's zoom.
  int32_t ScaleX(int32_t value) const;
  int32_t ScaleY(int32_t value) const;

  void SetSize(MSize size);
  void SetStyleDefaultSize();
  void SetMinClientSize(int32_t width, int32_t height) { minClientSizeX = width, minClientSizeY = height; }
  void SetLayoutRatio(int32_t x, int32_t y) { layoutRatioX = x, layoutRatioY = y; }
  void SetLayoutBorder(int32_t x, int32_t y) { layoutBorderX = x, layoutBorderY = y; }
  // The two halves of `space`, as a grid reads it.
  int32_t GetColumnSpan() const { return static_cast<int16_t>(space); }
  int32_t GetRowSpan() const { return static_cast<int16_t>(space >> 16); }
  void SetSpan(int32_t columns, int32_t rows) { space = (columns & 0xFFFF) | rows << 16; }

  void SetCollapsed(bool collapsed);
  void SetVisible(bool visible);
  // Arranges and repaints after a change; the second also measures again, which is done for whole windows only.
  void Relayout();
  void UpdateMinimalSize();

  // The steps of a layout pass.
  void ApplyStyleDefaultSizes();
  void ComputeMinimalSizes();
  void AdaptSizes();
  // The outer extent that goes with the given outer one.
  int32_t ComputePlasticExtent(MPlasticGiven given, int32_t extent);
  // Grows an inner size to one with the shape of the screen times aspectFactor.
  MSize AdaptPlasticSize(MSize size);
  void PlaceInRect(const MRect& cell);
  void UpdateOrigin();
  void ComputeClientRects();
  void ArrangeChildren();
  void RealignSubtree();
  void SendHideEvent();

  // ===================================================================================================================
  // Painting

  MFont* GetFont();
  // Has it painted soon. The rectangle is in own coordinates.
  void Invalidate();
  void InvalidateRect(const MRect& rect);
  // Paints now: what is invalid in the window, or that and this control.
  void UpdateWindow();
  void Repaint();
  // What is invalid since the last paint, in own coordinates. The renderer adds to it; that answers whether it grew.
  const MRect& GetPendingUpdateRect() const { return m_pendingUpdateRect; }
  bool AddPendingUpdate(const MRect& rect);
  // The two passes that the window system runs on a window to paint it.
  void PrepareUpdateAreas(const MRect* area);
  void PaintTree();

  // ===================================================================================================================
  // Input

  // Routes an event to whom it concerns, from this control down. Answers whether it was handled.
  bool DispatchEvent(const MSystemEvent& event);
  bool DispatchEventTo(MControl* target, const MSystemEvent& event);
  void RegisterForUnhandledEvents();
  // This button is drawn in bold, and gets the Enter that nobody else wants.
  void SetDefaultButton();
  bool RouteDroppedFiles(const MStringList& files);

  // All mouse events come to this control until ReleaseParentCapture. A press does the one by
  // itself, and the release of the last button the other.
  void CaptureMouse();
  void ReleaseParentCapture();
  bool HasCapture() const;
  void SetCapture(MControl* child);
  void ReleaseCapture();
  void SetHoveredChild(MControl* child);
  void UpdateHover(int32_t x, int32_t y, MControl* child);
  void ApplyCursor(int32_t x, int32_t y);
  void UpdateCursor();

  MPoint GetMousePosition() const;  // in root coordinates
  MPoint GetMousePositionInControl() const;
  MPoint GetScreenPosition() const;  // of the top left corner
  // In own coordinates. False in tablet mode, where the pointer cannot be moved.
  bool SetMousePosition(int32_t x, int32_t y);

  bool SetFocus();
  void FocusNext();
  void FocusPrevious();
  bool CanTakeFocus() const;
  bool IsFocused() const { return root->focusedControl == this; }
  bool ContainsFocus() const;
  void BuildTabOrder();

  // OnTimer is called every so many milliseconds; 0 stops it.
  void SetTimer(int32_t periodMs);
  void KillTimer();

  // ===================================================================================================================
  // Windows

  // What only windows have, here that of the control's own window.
  MWindowData& GetWindowData() const { return *root->m_windowData; }

  // Makes a control without a parent a window, still hidden.
  void CreateWindow(MControl* ownerControl, const MString& title, const MWindowOptions& options = {});
  void SetOwner(MControl* newOwner);
  // Puts the window on the screen without blocking its owner. The host's editor and sub-menus are opened so.
  void OpenWindow();
  void LayoutWindow();
  void SyncWithNativeWindow(bool takeSize);
  void Activate();
  // Keeps the window alive during long work.
  void ProcessMessages();

  // Ends ShowModal with the result, or closes a window that is not modal. A handler of closeEvent must not delete the
  // window; it posts that.
  void Close(MModalValue result);
  // Close the owned windows first. The second cancels those that are open.
  void CloseWindow();
  void CloseTree();
  // The owned windows are hidden too, and come back with this one; modal ones among them are cancelled.
  void HideWindow();
  // Cancels every ShowModal that runs for this window or one that it owns, however deep. They return as soon as the
  // caller has.
  void EndModalLoops();

  // An open window blocks the input of its owners.
  bool IsInputAllowed() { return FindBlockingWindow() == nullptr; }
  MControl* FindBlockingWindow();
  MControl* FindOpenOwnedWindow();
  MControl* FindTopOpenOwnedWindow();

  // What the standard buttons of a caption do.
  void OnCloseButton();
  void OnMaximizeButton();
  void OnMinimizeButton();
  void OnCollapseButton();
  void OnHelpButton();
  void OnScreenshotButton();

  // ===================================================================================================================
  // Placement of the control's window, in screen coordinates

  void SetWindowPosition(MPoint position);
  void SetWindowRect(const MRect& rect);
  // As near to the point as the work area allows.
  void MoveWindowOnScreen(MPoint point);
  void CenterOnOwner();
  // Moves the window there as far as needed to show all of it.
  void KeepInside(const MRect& area);
  // Of the monitor where the window stands, or will when it opens.
  MRect GetScreenWorkArea() const;
  MSize GetMaximalSize() const;
  void Maximize();
  void Restore();
  void Minimize();
  bool IsMaximized() const;
  bool IsWindowVisible() const;
  bool IsFloatingWindow() const { return !root->flags.hostAttached; }
  bool IsOutsideHost() const;
  // Embeds the window in a native window of the host. With 0, or where there is no such window, it is a free one.
  void AttachToHostWindow(HWND host, int32_t hostFlags = 0);

  // ===================================================================================================================
  // Saved state and pictures

  // For editors, whose controls show a model: a remembered value must never overwrite the model's.
  void SaveOnlyPlacement() { flags.saveSubControlState = false; }
  MString GetStateFileName() const;
  // Both answer whether it worked, and never throw for a file.
  bool SaveWindowState();
  bool LoadWindowState();
  // Saves the control's part of a picture of its window as a new PNG file in the folder. Answers the file's name.
  MString ExportImage(const MBitmap& windowImage, const MString& folder) const;

  // ===================================================================================================================
  // Events. Those of the mouse are posted, and only for points in the client rectangle.

  MEvent<MOnClickParams> leftClickEvent;  // when the button is released
  MEvent<MOnClickParams> rightClickEvent;
  MEvent<MOnClickParams> middleClickEvent;
  MEvent<MOnClickParams> leftPressEvent;  // of a clickable control
  MEvent<MOnClickParams> leftDoubleClickEvent;
  MEvent<MOnClickParams> rightDoubleClickEvent;
  MEvent<MOnClickParams> middleDoubleClickEvent;
  MEvent<MOnNotifyParams> changeEvent;
  MEvent<MOnNotifyParams> closeEvent;
  MCallback<MOnNotifyParams> stateLoadedCallback;  // called by controls that have loaded a value
  MCallback<MOnNotifyParams> paintedCallback;      // after the control and all below it
  MOnKeyboardShortcut shortcuts;

  // ===================================================================================================================
  // Fields

  MControlFlags flags;
  MString name;
  MString helpText;
  MUserDataTable<16> properties;         // what others keep with the control, each under its own key
  std::unique_ptr<MObject> ownedObject;  // anything that is to go with the control

  // --- The tree
  MControl* parent;
  MControl* root;
  MList<MControl*> children;        // owned; a control enters and leaves the list by itself
  MList<MLayout*> layouts;          // owned, applied in order
  MLayout* owningLayout = nullptr;  // the parent's layout that places this control
  MControl* clientControl = nullptr;
  MControl* linkedLabel = nullptr;   // of the same window
  MControl* collapseLink = nullptr;  // the next of the controls of this window that collapse together

  // --- Look
  MControlType controlType = MControlType::Control;
  MStdFont font = MStdFont::Normal;
  MString caption;
  MCaptionType captionType = MCaptionType::None;
  uint8_t captionButtons = MCaptionAllButtons;
  MList<MCaptionButton*> captionButtonList;  // owned
  std::unique_ptr<MContentDataRef> captionContent;

  // --- What the control asks of its layout
  int32_t minClientSizeX = 0, minClientSizeY = 0;       // before the style's zoom. The way to a fixed size.
  int32_t layoutRatioX = 100, layoutRatioY = 100;       // its share of the free room; with 0 it keeps its size
  int32_t layoutBorderX = 0, layoutBorderY = 0;         // kept free on both sides
  MAlignment layoutPlacement = MAlignment::LeftCenter;  // in its cell, where it keeps its size
  int32_t space = 0;                                    // the gap behind it; in a grid its spans
  float aspectFactor = 1;

  // --- Where it is
  int32_t posX = 0, posY = 0;  // see GetPosition
  int32_t sizeX = 0, sizeY = 0;
  int32_t minimalSizeX = 0, minimalSizeY = 0;
  int32_t maximalSizeX = kUnlimited, maximalSizeY = kUnlimited;
  int32_t collapsedSizeX = 0, collapsedSizeY = 0;  // 0: the same as when it is not collapsed
  int32_t scrollOffsetX = 0, scrollOffsetY = 0;    // set by a parent that scrolls
  int32_t originX = 0, originY = 0;                // the top left corner in root coordinates

  // --- Its parts, in own coordinates
  MRect styleInnerRect;  // within borders and caption
  MRect innerRect;       // what the layouts leave of that
  MRect clientRect;      // for the content
  MRect visibleRect;     // what the ancestors do not cut off

  // --- The ways that input takes
  MControl* focusedControl = nullptr;  // of a root: where the way of the focused children ends
  MControl* focusedChild = nullptr;
  MControl* hoveredChild = nullptr;
  MControl* captureChild = nullptr;
  MControl* tabNext = nullptr;  // null: the ring is to be built
  MControl* tabPrevious = nullptr;

 private:
  friend class MLifeGuard;

  enum class SizePass { Minimal, Current };

  void AdoptCaptionButton(MCaptionButton* button);
  void ReleaseStyleData();
  void Unlink();

  MSize MeasureOuterSize(SizePass pass);
  void UpdateCollapsedSize();
  MSize GetSizeToKeep() const;
  void RearrangeChildren();
  void ResizeNativeWindow(MSize oldSize);
  bool IsRectVisible(const MRect& rect);

  bool RouteMouseEvent(const MSystemEvent& event);
  bool RouteKeyboardEvent(const MSystemEvent& event);
  bool ProcessOwnEvent(const MSystemEvent& event);
  bool ProcessLeftOverEvent(const MSystemEvent& event);
  bool OfferToShortcuts(const MSystemEvent& event, bool forDescendant);
  void ProcessButtonDown(const MSystemEvent& event);
  void ProcessButtonUp(const MSystemEvent& event);
  bool Notify(MSystemEvent::Type type);
  void MoveFocus(MControl* MControl::*link);

  void CreateNativeWindow(const MString& title, MControl* ownerWindow, const MWindowOptions& options);
  void Open(MControl* newOwner, bool modeless);
  void ActivateIfShown();
  void MeasureWindow();
  void PlaceWindow();
  void LoadPlacement(MXMLItem& state);
  void SaveStateOnHiding();

  MRect m_pendingUpdateRect;                        // invalid since the last paint, in own coordinates
  MRect m_paintRect;                                // of the pass that is running
  const std::unique_ptr<MWindowData> m_windowData;  // of a root
  std::shared_ptr<bool> m_isAlive = std::make_shared<bool>(true);
};

// Says whether a control still lives. Take one before anything that lets other code run (a modal window, a menu,
// raising an event): the host may close the editor meanwhile.
//
//   const MLifeGuard alive(*this);
//   const MModalValue answer = question.ShowModal(this);
//   if (!alive) return;
class MLifeGuard {
 public:
  explicit MLifeGuard(const MControl& control) : m_isAlive(control.m_isAlive) {}
  explicit operator bool() const { return *m_isAlive; }

 private:
  std::shared_ptr<const bool> m_isAlive;
};

// Within its scope, changes to the control's window are neither laid out nor painted. Call Relayout behind it.
class MRootRedrawGuard {
 public:
  explicit MRootRedrawGuard(MControl& control)
      : m_root(*control.root), m_alive(m_root), m_wasRealized(std::exchange(m_root.flags.realized, false)) {}
  ~MRootRedrawGuard() {
    if (m_alive) m_root.flags.realized = m_wasRealized;
  }
  MRootRedrawGuard(const MRootRedrawGuard&) = delete;
  MRootRedrawGuard& operator=(const MRootRedrawGuard&) = delete;

 private:
  MControl& m_root;
  MLifeGuard m_alive;
  bool m_wasRealized;
};

// Borrows a drawer that answers the control's fonts, colours and metrics, for measuring outside of Paint.
class MMeasureDrawer {
 public:
  explicit MMeasureDrawer(MControl& control);
  ~MMeasureDrawer();
  MMeasureDrawer(const MMeasureDrawer&) = delete;
  MMeasureDrawer& operator=(const MMeasureDrawer&) = delete;

  MDrawer& operator*() const { return *m_drawer; }
  MDrawer* operator->() const { return m_drawer; }

 private:
  MControl& m_control;
  MDrawer* m_drawer;
};

void SetControlsEnabled(const MList<MControl*>& controls, bool enabled);

// The buttons and keys that are held now: MModifiers.
uint8_t GetInputState();
// Of the monitor that holds the middle of a window; with null, of the primary one.
MRect GetMonitorWorkArea(const MControl* window);
