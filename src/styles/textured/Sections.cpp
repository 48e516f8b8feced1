// Reading the sections, and finding them by control type. They are drawn in sectionPainting.cpp.
#include "styles/textured/Sections.h"

#include <numbers>

#include "styles/keys.h"
#include "graphics/ParseIdentifier.h"

namespace {

void LoadElement(MTexturedStyle::Element& element, const MXMLItem& section, const char* name, const MBaseStyle& style) {
  element.Load(*section.GetRequiredSubItem(name), style);
}

// Without the item, the element is left as it is.
void LoadOptionalElement(MTexturedStyle::Element& element, const MXMLItem& section, const char* name,
                         const MBaseStyle& style) {
  if (const MXMLItem* item = section.FindSubItem(name)) element.Load(*item, style);
}

}  // namespace

void MTexturedStyle::Caption::Load(const MXMLItem& item, const MBaseStyle& style) {
  // The caption's own item describes its image as well, so the keys of both stand side by side in
  // it.
  image.Load(item, style);
  textColor = ReadColorKey(item, "captiontextcolor", "FFFFFFFF");
  textOp = ParseColorOp(item.GetAttributeDefault("captiontextop", ""));
  font = FindIdentifier<MStdFont>(item.GetAttributeDefault("captionfont", ""));
  // Kept unzoomed because it is also the default for the height of the image below. Were the
  // zoomed height passed on there, it would be scaled twice: at double size, 20 would become 80 in
  // place of 40.
  const int32_t unzoomedHeight = ReadRequiredIntegerKey(item, "captionheight");
  height = style.ScaleY(unzoomedHeight);
  topBorder = ReadIntegerKey(item, "topborder", 0);
  imageHeight = style.ScaleY(ReadIntegerKey(item, "captionimageheight", unzoomedHeight));
  // The borders and the text offset are kept as written, while both heights above are zoomed.
  // GetBarRect subtracts these borders from the zoomed height of the image.
  contentTopBorder = ReadIntegerKey(item, "contenttopborder", 0);
  contentBottomBorder = ReadIntegerKey(item, "contentbottomborder", 0);
  contentLeftBorder = ReadIntegerKey(item, "contentleftborder", 0);
  contentRightBorder = ReadIntegerKey(item, "contentrightborder", 0);
  textOffset = ReadIntegerKey(item, "captiontextoffset", 0);
  // Flags are numbers in the definition, and anything but 0 turns them on.
  backgroundUnderCaption = ReadIntegerKey(item, "backgroundundercaption", 0) != 0;
  centerText = ReadIntegerKey(item, "centertext", 1) != 0;
}

// All three captions are required, even if a style means them to look the same.
void MTexturedStyle::CaptionedSection::Load(const MXMLItem& item, const MBaseStyle& style) {
  LoadElement(image, item, "image", style);
  smallCaption.Load(*item.GetRequiredSubItem("smallcaption"), style);
  normalCaption.Load(*item.GetRequiredSubItem("normalcaption"), style);
  largeCaption.Load(*item.GetRequiredSubItem("largecaption"), style);
}

const MTexturedStyle::Caption* MTexturedStyle::CaptionedSection::FindCaption(MCaptionType type) const {
  switch (type) {
    case MCaptionType::Small: return &smallCaption;
    case MCaptionType::Normal: return &normalCaption;
    case MCaptionType::Large: return &largeCaption;
    // Null stands for a control without a caption, so callers must check the result.
    default: return nullptr;
  }
}

void MTexturedStyle::ButtonSection::Load(const MXMLItem& item, const MBaseStyle& style) {
  LoadElement(image, item, "image", style);
  contentMove = {ReadIntegerKey(item, "contentmovex", 0), ReadIntegerKey(item, "contentmovey", 0)};
}

void MTexturedStyle::CheckBoxSet::Load(const MXMLItem& item, const MBaseStyle& style) {
  LoadElement(image, item, "image", style);
  LoadElement(on, item, "on", style);
  LoadElement(off, item, "off", style);
  LoadElement(grayed, item, "grayed", style);
}

void MTexturedStyle::SliderSection::Load(const MXMLItem& item, const MBaseStyle& style) {
  LoadElement(image, item, "image", style);
  LoadElement(selector, item, "selector", style);
  selectorOverlay = ReadIntegerKey(item, "selectoroverlay", 0) != 0;
  borderSize = ReadIntegerKey(item, "bordersize", 0);
  enableValueButton = ReadIntegerKey(item, "enablevaluebutton", 0) != 0;
  // The item of the value button is required only when the flag asks for it. Otherwise the element
  // isn't read, and GetValueButtonWidth looks at the flag before it touches the element.
  if (!enableValueButton) return;

  LoadElement(valueButton, item, "valuebutton", style);
  if (std::vector<Texture>& textures = valueButton.states[Element::Normal].textures; !textures.empty()) {
    // Load has just put the unzoomed width there, so it is scaled once for each reading. Only the
    // first texture is widened. The new width also counts when a texture is picked for a
    // rectangle.
    textures.front().minimalSize.width = style.ScaleX(textures.front().minimalSize.width);
  }
}

std::optional<int32_t> MTexturedStyle::SliderSection::GetValueButtonWidth(int32_t width) const {
  if (!enableValueButton) return {};
  const int32_t buttonWidth = valueButton.GetMinimalSize().width;
  // The slider must be at least 1.3 times as wide as the button, reckoned in whole numbers. For a
  // button of 50, a width of 64 gives 640 against 650 and is refused, while 65 is just enough. The
  // 64 bits keep the product of a very large width from overflowing.
  if (int64_t{width} * 10 < buttonWidth * 13) return {};
  return buttonWidth;
}

// No element is required here: a dial may consist of any of the three, or of none.
void MTexturedStyle::DialSection::Load(const MXMLItem& item, const MBaseStyle& style) {
  LoadOptionalElement(image, item, "image", style);
  LoadOptionalElement(selector, item, "selector", style);
  LoadOptionalElement(valueButton, item, "valuebutton", style);
  // A quarter of pi is 45 degrees to either side of straight down, which leaves 270 degrees of
  // travel.
  baseAngle = ReadRealKey(item, "baseangle", std::numbers::pi / 4);
  selectorRatio = ReadRealKey(item, "selectorratio", 0.5);
}

void MTexturedStyle::ScrollBarSection::Load(const MXMLItem& item, const MBaseStyle& style) {
  LoadElement(image, item, "image", style);
  LoadElement(locator, item, "locator", style);
  arrowSize = ReadRequiredIntegerKey(item, "arrowsize");
  // Must follow the loading of the locator. The height serves for horizontal bars as well as for
  // vertical ones.
  locatorSize = locator.states[Element::Normal].size.height;
}

// The parameter is called section because the name item would hide the member that is loaded
// below.
void MTexturedStyle::ItemSection::Load(const MXMLItem& section, const MBaseStyle& style) {
  LoadElement(image, section, "image", style);
  LoadElement(item, section, "item", style);
  LoadElement(selectedItem, section, "selecteditem", style);
}

// The names come from the caller, since lists, menus and splitters call their two elements
// differently.
void MTexturedStyle::ElementPair::Load(const MXMLItem& item, const MBaseStyle& style, const char* firstName,
                                       const char* secondName) {
  LoadElement(first, item, firstName, style);
  LoadElement(second, item, secondName, style);
}

void MTexturedStyle::Sections::ItemCheckBox::Load(const MXMLItem& item, const MBaseStyle& style) {
  // The three marks share one zoom setting, so that they aren't scaled differently from each
  // other.
  style.LoadStyleBitmap(on, item.GetRequiredAttribute("iconon"), style.AreMarksZoomed());
  style.LoadStyleBitmap(off, item.GetRequiredAttribute("iconoff"), style.AreMarksZoomed());
  style.LoadStyleBitmap(grayed, item.GetRequiredAttribute("icongrayed"), style.AreMarksZoomed());
  alpha = ReadByteKey(item, "alpha", 255);
}

// Needs no style, as nothing is scaled here and no bitmap is loaded.
void MTexturedStyle::Sections::Tree::Load(const MXMLItem& item) {
  lineColor = ReadColorKey(item, "linecolor", "000000A0");
  fillColor = ReadColorKey(item, "fillcolor", "C0C0C0C0");
  parentCrossOffset = ReadIntegerKey(item, "parentcrossoffset", 3);
}

// --- By control type

const MTexturedStyle::CaptionedSection* MTexturedStyle::Sections::FindCaptioned(MControlType type) const {
  using enum MControlType;
  switch (type) {
    case Window: return &window;
    case Panel: return &panel;
    // Lists and trees borrow the section of the plain control, and switchers that of the edit
    // field. A change to either section shows in all of its types.
    case Control:
    case ListBox:
    case TreeControl: return &control;
    case Edit:
    case Switcher: return &edit;
    case Menu: return &menu;
    default: return nullptr;
  }
}

const MTexturedStyle::Element* MTexturedStyle::Sections::FindMainElement(MControlType type) const {
  using enum MControlType;
  // Captioned types are settled first, with the image of the body and not that of a caption. The
  // switch below only has to cover the others.
  if (const CaptionedSection* section = FindCaptioned(type)) return &section->image;
  switch (type) {
    case Button: return &button.image;
    case CaptionButton: return &captionButton.image;
    case CheckBox: return &radioButton.image;
    case Tracker: return &tracker.image;
    case Rotator: return &rotator.image;
    case Knob: return &knob.image;
    case HScrollBar:
    case VScrollBar: return &GetScrollBar(type).image;
    case ProgressBar: return &progressBar.image;
    case TabSet: return &tabSet.image;
    case MenuBar: return &menuBar.image;
    // ReadDefinition gives such a type empty borders.
    default: return nullptr;
  }
}
