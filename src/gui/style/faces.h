// What a style must know of a widget to paint it. Styles stand below the widgets and know none of their classes: a
// widget derives from the face that goes with its control type. One that doesn't is painted off, empty or at zero.
#pragma once

#include <cstdint>
#include <optional>

#include "values/Enumerations.h"
#include "values/styleParts.h"

class MBitmap;
struct MSystemEvent;

// How a style draws a control.
enum class MControlType : int32_t {
  Empty,
  NoBackground,
  Window,
  Panel,
  Control,
  Static,
  Button,
  CaptionButton,
  CheckBox,
  Tracker,
  Rotator,
  Knob,
  HScrollBar,
  VScrollBar,
  Edit,
  Switcher,
  ProgressBar,
  ListBox,
  TreeControl,
  TabSet,
  Menu,
  MenuBar,
};
MEMBER_NAMES(MControlType, "empty", "nobackground", "window", "panel", "control", "static", "button", "captionbutton",
             "checkbox", "tracker", "rotator", "knob", "hscrollbar", "vscrollbar", "edit", "switcher", "progressbar",
             "listbox", "treecontrol", "tabset", "menu", "menubar");

// The size of a control's caption.
enum class MCaptionType : int32_t { None, Small, Normal, Large };
MEMBER_NAMES(MCaptionType, "none", "small", "normal", "large");

enum class MCheckBoxState : int32_t { Off, On, Grayed };
MEMBER_NAMES(MCheckBoxState, "off", "on", "grayed");

// For the type CheckBox.
class MCheckBoxFace {
 public:
  struct Look {
    MCheckBoxState state = MCheckBoxState::Off;
    bool radioButton = false;
    const MBitmap* image = nullptr;  // the box's own picture for this state, in place of the style's
    uint8_t imageOpacity = 255;
  };
  virtual Look GetCheckBoxLook() const = 0;

 protected:
  ~MCheckBoxFace() = default;
};

// For the types Tracker, ProgressBar, Rotator and Knob.
class MValueFace {
 public:
  struct Look {
    double position = 0;           // from 0 to 1
    std::optional<double> second;  // with it, a bar spans from the position to here
    bool valueButton = false;      // a tracker shows its value on a button beside the bar
  };
  virtual Look GetValueLook() const = 0;

 protected:
  ~MValueFace() = default;
};

// For the types HScrollBar and VScrollBar. The bar has the logic, and the style lends it the sizes of its pictures.
class MScrollBarFace {
 public:
  // The first and the last pixel along the bar.
  struct Thumb {
    int32_t start = 0;
    int32_t end = -1;
  };
  virtual Thumb UpdateThumb(int32_t arrowSize, int32_t minimalLength) = 0;
  virtual bool HandleMouse(int32_t arrowSize, const MSystemEvent& event) = 0;
  virtual MStdCursor GetZoneCursor(int32_t arrowSize, int32_t x, int32_t y) const = 0;

 protected:
  ~MScrollBarFace() = default;
};
