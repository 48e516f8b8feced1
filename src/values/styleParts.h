// What every style has: its pictures, cursors, fonts, colours and measures. Controls, definitions and rich text ask for
// them by these names.
#pragma once

#include "values/Enumerations.h"

// The icons of every style.
enum class MStdIcon : int32_t {
  // Counts from 0 in this order, up to 52 for Phone. A new member in the middle renumbers those
  // behind it and needs its text at the same place in the list below.
  Left,
  Right,
  Up,
  Down,
  Add,
  Delete,
  MoveUp,
  MoveDown,
  Duplicate,
  Report,
  List,
  Eye,
  Plus,
  Minus,
  Mul,
  Div,
  Close,
  Maximize,
  Unmaximize,
  Minimize,
  Help,
  Collapse,
  Load,
  Save,
  SaveAs,
  DeleteFile,
  Directory,
  DirectoryUp,
  Cancel,
  Ok,
  Default,
  Enable,
  Pencil,
  Selector,
  Eraser,
  // MStdCursor has an Arrow and an Eraser as well. The scoped enums keep the members apart, but
  // "arrow" and "eraser" are the same texts in both, so a text has a meaning only together with
  // its enum.
  Arrow,
  ClipboardCopy,
  ClipboardPaste,
  Process,
  Play,
  Pause,
  ZoomIn,
  ZoomOut,
  ZoomDefault,
  Bullet1,
  Bullet2,
  Bullet3,
  CheckBoxOff,
  CheckBoxOn,
  CheckBoxGrayed,
  WWW,
  Mail,
  Phone,
};
// The macro gets the type and the texts but no members, so a text can only belong to a member by
// its position: "add" is the fifth text and Add the fifth member. Leaving one out would shift the
// texts behind it to the wrong members.
MEMBER_NAMES(MStdIcon, "left", "right", "up", "down", "add", "delete", "moveup", "movedown", "duplicate", "report",
             "list", "eye", "plus", "minus", "mul", "div", "close", "maximize", "unmaximize", "minimize", "help",
             "collapse", "load", "save", "saveas", "deletefile", "directory", "directoryup", "cancel", "ok", "default",
             "enable", "pencil", "selector", "eraser", "arrow", "clipboardcopy", "clipboardpaste", "process", "play",
             "pause", "zoomin", "zoomout", "zoomdefault", "bullet1", "bullet2", "bullet3", "checkboxoff", "checkboxon",
             "checkboxgrayed", "www", "mail", "phone");

// The bitmaps that messages show.
enum class MStdBitmap : int32_t { Yes, No, Notice, Question, Exclamation };
// The texts are the members' names in small letters, here and in the other lists of this header.
MEMBER_NAMES(MStdBitmap, "yes", "no", "notice", "question", "exclamation");

// The mouse cursors of every style.
enum class MStdCursor : int32_t {
  Arrow,
  Wait,
  Cross,
  IBeam,
  Link,
  No,
  Pen,
  Eraser,
  Selection,
  Move,
  Size,
  ArrowUD,
  ArrowLR,
  Hollow,
};
MEMBER_NAMES(MStdCursor, "arrow", "wait", "cross", "ibeam", "link", "no", "pen", "eraser", "selection", "move", "size",
             "arrowud", "arrowlr", "hollow");

// The fonts of every style.
enum class MStdFont : int32_t { Normal, Bold, Italic, Small, Large1, Large2, Large3, Large4 };
// The digit in a text is not the member's number: "large1" stands for 4.
MEMBER_NAMES(MStdFont, "normal", "bold", "italic", "small", "large1", "large2", "large3", "large4");

// The colours of every style that have a name.
enum class MStdColor : int32_t { Text, Shape, Highlight, Light, Dark, Red, Green, Blue };
MEMBER_NAMES(MStdColor, "text", "shape", "highlight", "light", "dark", "red", "green", "blue");

// The measures of every style. Sizes in definitions may name one.
enum class MStdMetric : int32_t {
  DefLayoutSpace,
  ScrollerLayoutSpace,
  XSpaceInMContent,
  YSpaceInMContent,
  XBorderInMContent,
  YBorderInMContent,
  DefaultListBoxItemHeight,
  ListBoxItemCheckBoxSize,
  DefaultTreeItemHeight,
  TreeItemCheckBoxSize,
  AlphaEnabled,
  AlphaDisabled,
  TabSetLeftSize,
  TabSetRightSize,
  TabSetOverlapSize,
  MenuBarLeftSize,
  MenuBarRightSize,
  MenuBarOverlapSize,
  CheckBoxIconSize,
  MaxStdIconSizeX,
  MaxStdIconSizeY,
  MaxStdBitmapSizeX,
  MaxStdBitmapSizeY,
  HSplitterSize,
  VSplitterSize,
  WindowBorderSizeX,
  WindowBorderSizeY,
};
// Sizes in definitions are written with these texts, so a changed text no longer matches the
// definitions that use the old one. Renaming a member only concerns the code.
MEMBER_NAMES(MStdMetric, "deflayoutspace", "scrollerlayoutspace", "xspaceinmcontent", "yspaceinmcontent",
             "xborderinmcontent", "yborderinmcontent", "defaultlistboxitemheight", "listboxitemcheckboxsize",
             "defaulttreeitemheight", "treeitemcheckboxsize", "alphaenabled", "alphadisabled", "tabsetleftsize",
             "tabsetrightsize", "tabsetoverlapsize", "menubarleftsize", "menubarrightsize", "menubaroverlapsize",
             "checkboxiconsize", "maxstdiconsizex", "maxstdiconsizey", "maxstdbitmapsizex", "maxstdbitmapsizey",
             "hsplittersize", "vsplittersize", "windowbordersizex", "windowbordersizey");
