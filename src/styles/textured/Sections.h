// The sections of a textured style's definition: for each kind of control its elements, and the few numbers that only
// this kind needs. Load reads a section from its item, and throws when something is missing that it must have.
#pragma once

#include "gui/style/faces.h"
#include "styles/textured/Element.h"

struct MTexturedStyle::Caption {
  void Load(const MXMLItem& item, const MBaseStyle& style);
  // Where the text and the buttons stand, in a control of this width.
  MRect GetBarRect(int32_t width) const {
    return {contentLeftBorder, contentTopBorder, width - contentRightBorder - 1, imageHeight - contentBottomBorder - 1};
  }

  Element image;
  MColor textColor;
  MColorOp textOp = MColorOp::Alphablend;
  MStdFont font = MStdFont::Normal;
  int32_t height = 0;       // zoomed
  int32_t topBorder = 0;    // adds to the height
  int32_t imageHeight = 0;  // zoomed
  int32_t contentTopBorder = 0;
  int32_t contentBottomBorder = 0;
  int32_t contentLeftBorder = 0;
  int32_t contentRightBorder = 0;
  int32_t textOffset = 0;
  bool backgroundUnderCaption = false;  // the body starts below the caption, in place of lying behind it
  bool centerText = true;
};

// Windows, panels and the other controls that can have a caption.
struct MTexturedStyle::CaptionedSection {
  void Load(const MXMLItem& item, const MBaseStyle& style);
  const Caption* FindCaption(MCaptionType type) const;
  // The body and the caption's image, without its text.
  void DrawBackground(MDrawer& drawer, const MRect& rect, MCaptionType captionType, uint8_t state) const;

  Element image;
  Caption smallCaption, normalCaption, largeCaption;
};

struct MTexturedStyle::ButtonSection {
  void Load(const MXMLItem& item, const MBaseStyle& style);

  Element image;
  MPoint contentMove;  // while it is pressed
};

struct MTexturedStyle::CheckBoxSet {
  void Load(const MXMLItem& item, const MBaseStyle& style);
  void Draw(MDrawer& drawer, const MRect& rect, int32_t boxWidth, const MCheckBoxFace::Look& look, uint8_t state) const;

  Element image, on, off, grayed;
};

// Trackers and progress bars.
struct MTexturedStyle::SliderSection {
  void Load(const MXMLItem& item, const MBaseStyle& style);
  // Nothing when the section has no value button, or a slider of this width no room for it.
  std::optional<int32_t> GetValueButtonWidth(int32_t width) const;
  void DrawBar(MDrawer& drawer, MRect rect, const MValueFace::Look& look, uint8_t state) const;

  Element image, selector, valueButton;
  bool selectorOverlay = false;  // the image lies behind the selector too
  int32_t borderSize = 0;        // at each end, beyond the range of the values
  bool enableValueButton = false;
};

// Rotators and knobs.
struct MTexturedStyle::DialSection {
  void Load(const MXMLItem& item, const MBaseStyle& style);
  // Where the selector points for a position from 0 to 1; the length is 1.
  MPointD GetDirection(double position) const;
  void DrawRotator(MDrawer& drawer, MSize size, double position, uint8_t state) const;
  void DrawKnob(MDrawer& drawer, MSize size, double position, uint8_t state) const;
  void DrawSelector(MDrawer& drawer, MPoint centre, MPoint radius, double position, uint8_t state) const;

  Element image, selector, valueButton;
  double baseAngle = 0;      // from straight down to either end of the travel, in radians
  double selectorRatio = 0;  // of the radius
};

struct MTexturedStyle::ScrollBarSection {
  void Load(const MXMLItem& item, const MBaseStyle& style);

  Element image, locator;
  int32_t arrowSize = 0;
  int32_t locatorSize = 0;  // the least length of the thumb
};

// Tab sets and menu bars.
struct MTexturedStyle::ItemSection {
  void Load(const MXMLItem& item, const MBaseStyle& style);

  Element image, item, selectedItem;
};

struct MTexturedStyle::ElementPair {
  void Load(const MXMLItem& item, const MBaseStyle& style, const char* firstName, const char* secondName);

  Element first, second;
};

struct MTexturedStyle::Sections {
  // Null for the types that have none.
  const CaptionedSection* FindCaptioned(MControlType type) const;
  // The element that gives a type its borders.
  const Element* FindMainElement(MControlType type) const;
  const ScrollBarSection& GetScrollBar(MControlType type) const {
    return type == MControlType::HScrollBar ? horizontalScrollBar : verticalScrollBar;
  }

  CaptionedSection window, panel, control, menu, edit;
  ButtonSection button, captionButton;
  CheckBoxSet checkBox, radioButton;
  SliderSection tracker, progressBar;
  DialSection rotator, knob;
  ScrollBarSection horizontalScrollBar, verticalScrollBar;
  ItemSection tabSet, menuBar;
  ElementPair listSelection, menuSelection;  // the mark of the current row, and a selected row
  ElementPair splitter;                      // the vertical bar, and the horizontal one

  struct ItemCheckBox {
    void Load(const MXMLItem& item, const MBaseStyle& style);

    MBitmap on, off, grayed;
    uint8_t alpha = 255;
  } itemCheckBox;

  struct Tree {
    void Load(const MXMLItem& item);

    MColor lineColor, fillColor;
    int32_t parentCrossOffset = 0;  // from the edge of the expand box to its sign
  } tree;
};
