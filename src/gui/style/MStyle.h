// The look of the user interface: the pictures, fonts, colours and measures of the controls, and the painting of their
// frames, captions and parts. Controls decide what they are; the style decides how they look.
//
// The window manager owns the default style, and a top-level window may have one of its own. A style is used on the
// window thread, and only after Initialize. Rectangles and points are in the control's own coordinates, where nothing
// else is said.
#pragma once

#include <cstdint>

#include "core/events/MEventTarget.h"
#include "core/text/MString.h"
#include "graphics/MColor.h"
#include "graphics/MRect.h"
#include "graphics/geometry.h"
#include "gui/style/MDrawState.h"
#include "values/styleParts.h"

class MAlphaMask;
class MBitmap;
class MCaptionButton;
class MControl;
class MCursor;
class MDrawer;
class MFont;
class MRenderer;
class MStream;
class MWindows;
class MXMLItem;
struct MSystemEvent;
enum class MCheckBoxState : int32_t;

struct MStyleInfo {
  int32_t number = 0;
  int32_t flag = 0;
  MString name;
  MString description;
  MString credit;
};

class MStyle : public MEventTarget {
 public:
  // The two areas inside a control's border and below its caption.
  struct ClientRects {
    MRect client;
    MRect content;
  };
  enum class Border { Client, Content };
  // A row of a list, a tree or a menu.
  struct ItemLook {
    bool enabled = true;
    bool selected = false;
    bool current = false;
  };

  virtual MStyleInfo GetInfo() const = 0;

  // --- Packages and settings. They take effect with the next Initialize.

  // A stream that holds no package throws, and leaves the present one in place.
  virtual void LoadPackage(MStream& source) = 0;
  virtual void SavePackage(MStream& target) = 0;
  // Where the packages are: the folder that has been set, or else the usual one.
  virtual MString GetStyleFolder() const;
  void SetStyleFolder(const MString& folder) { m_folder = folder; }
  virtual void LoadSettings(const MXMLItem& /*settings*/) {}
  virtual void SaveSettings(MXMLItem& /*settings*/) const {}
  // Reads the definition. It may run again: pictures, fonts and cursors keep their addresses.
  virtual void Initialize(MWindows* windows) { m_windows = windows; }
  // Lets the user change the style in a modal window. True when it has been changed.
  virtual bool EditConfiguration(MControl* /*parent*/) { return false; }

  // --- Resources. The pointers stay good as long as the style lives; they are null for what is no member of the type.

  virtual MBitmap* GetIcon(MStdIcon icon) = 0;
  virtual MBitmap* GetBitmap(MStdBitmap bitmap) = 0;
  virtual MFont* GetFont(MStdFont font) = 0;
  virtual MCursor* GetCursor(MStdCursor cursor) = 0;
  // For a control, the colour is faded for the state (see MDrawState) and inverted where the control is.
  virtual MColor GetColor(MStdColor color, const MControl* control = nullptr, uint8_t state = MDrawEnabled) const = 0;
  virtual int32_t GetMetric(MStdMetric metric) const = 0;
  virtual uint8_t GetTextShadowAlpha(const MControl& /*control*/) const { return 255; }
  virtual int32_t ScaleX(int32_t size) const { return size; }
  virtual int32_t ScaleY(int32_t size) const { return size; }
  // It makes the drawers of the controls. Null before Initialize.
  virtual MRenderer* GetRenderer() const = 0;

  // --- Geometry

  // Moves the top of the rectangle below the caption, if there is one.
  virtual void GetCaptionRect(const MControl& control, MRect& rect) const = 0;
  // With and without the border on both sides.
  virtual int32_t GetOuterSize(const MControl& control, bool vertical, int32_t innerSize) const = 0;
  virtual int32_t GetInnerSize(const MControl& control, bool vertical, int32_t outerSize) const = 0;
  virtual ClientRects ComputeClientRects(const MControl& control) const = 0;
  // The outer size that holds a client area of this size.
  virtual MSize ComputeClientRect(const MControl& control, MSize clientSize, Border border = Border::Client) const = 0;
  // The point is in the coordinates of the window.
  virtual bool HitTest(const MControl& control, MPoint point) const = 0;
  virtual bool IsInCaption(const MControl& control, MPoint point) const = 0;
  virtual MSize GetDefaultClientSize(const MControl& control) const = 0;
  virtual MSize GetDefaultSize(const MControl& control) const = 0;
  // The size of the control with nothing but its caption, or its borders.
  virtual MSize GetCaptionSize(const MControl& control) const = 0;
  // Moves the content of a button that is pressed.
  virtual void AdjustContentRect(const MControl& control, MRect& rect) const = 0;
  // A style that fills the mask gives the window that shape.
  virtual void GetWindowRegion(const MControl& /*window*/, MAlphaMask& /*region*/) const {}

  // --- The life of a control

  // At each layout: decides whether its colours are inverted, and builds or updates its caption.
  virtual void AttachControl(MControl& control) = 0;
  // Before its children are deleted: releases what AttachControl has built.
  virtual void ForgetControl(MControl& control) = 0;
  // The style sees every event before the control. True when it has consumed it.
  virtual bool ProcessControlEvent(MControl& control, const MSystemEvent& event) = 0;
  // The button that shows it; null until its control has been attached.
  virtual MControl* GetCaptionButtonControl(MCaptionButton& button) const = 0;

  // --- Trackers and scroll bars; see faces.h.

  // Where x lies on the bar: 0 at its start and 1 at its end, not limited to that.
  virtual double GetTrackerValueAt(const MControl& tracker, int32_t x) const = 0;
  // Empty when there is none.
  virtual MRect GetTrackerValueButtonRect(const MControl& tracker) const = 0;
  virtual bool HandleScrollBarMouse(MControl& scrollBar, const MSystemEvent& event) = 0;
  virtual MStdCursor GetScrollBarCursor(const MControl& scrollBar, MPoint point) const = 0;

  // --- Painting. The parts are drawn in the drawer's state.

  // The frame, the background and the caption; for the types that have a face, the moving parts too.
  virtual void DrawBackground(MControl& control, MDrawer& drawer) = 0;
  virtual void DrawItemCheckBox(const MControl& control, MDrawer& drawer, MCheckBoxState state, const MRect& rect) = 0;
  virtual void DrawListItemBackground(const MControl& control, MDrawer& drawer, const MRect& rect, ItemLook item) = 0;
  virtual void DrawTreeExpandBox(const MControl& control, MDrawer& drawer, const MRect& rect, bool expanded) = 0;
  virtual void DrawTreeLine(const MControl& control, MDrawer& drawer, MPoint from, MPoint to) = 0;
  virtual void DrawTabItem(const MControl& control, MDrawer& drawer, const MRect& rect, bool selected) = 0;
  virtual void DrawMenuBarItem(const MControl& control, MDrawer& drawer, const MRect& rect, bool selected,
                               bool enabled) = 0;
  // A vertical bar stands between two columns.
  virtual void DrawSplitterBar(const MControl& control, MDrawer& drawer, const MRect& rect, bool vertical,
                               bool pressed) = 0;

 protected:
  MWindows* m_windows = nullptr;
  MString m_folder;
};
