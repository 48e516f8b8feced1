// The definition of a style: its measures, and for each kind of control what is drawn in which state.
#include <algorithm>
#include <cmath>
#include <optional>

#include "contents.h"
#include "textures.h"

namespace {

// --- Measures, in pixels at zoom 1

constexpr int kRowHeight = 20;
constexpr int kPanelRadius = 4;
constexpr int kKnobWidth = 104, kKnobHeight = 44;
constexpr int kRotatorSize = 80;
constexpr int kScrollBarWidth = 11;
// Serves both as the measure "checkboxiconsize" and as the base of the widths from which the
// pictures of a mark are chosen, so the two stay in step.
constexpr int kMarkColumn = kMarkSize + 3;
// The order must run from large to small, or a small picture would be taken where a larger one
// fits. ForEveryZoom also relies on the steps of 0.5 and on 1 being the last.
constexpr double kPictureZooms[] = {2, 1.5, 1};  // the style takes the first picture that fits

const Xml::Attributes kMetrics = {
    {"deflayoutspace", 3},
    {"scrollerlayoutspace", 1},
    {"xspaceinmcontent", 4},
    {"yspaceinmcontent", 2},
    {"xborderinmcontent", 3},
    {"yborderinmcontent", 1},
    {"defaultlistboxitemheight", kRowHeight},
    {"listboxitemcheckboxsize", kMarkSize},
    {"defaulttreeitemheight", kRowHeight},
    {"treeitemcheckboxsize", kMarkSize},
    {"alphaenabled", 255},
    {"alphadisabled", 150},
    {"tabsetleftsize", 8},
    {"tabsetrightsize", 8},
    {"tabsetoverlapsize", 0.0},
    {"menubarleftsize", 6},
    {"menubarrightsize", 6},
    {"menubaroverlapsize", 0.0},
    {"checkboxiconsize", kMarkColumn},
    {"zoommarks", 1},
    {"maxstdiconsizex", 16},
    {"maxstdiconsizey", 16},
    {"maxstdbitmapsizex", 32},
    {"maxstdbitmapsizey", 32},
    {"hsplittersize", 5},
    {"vsplittersize", 5},
    {"windowbordersizex", 8},
    {"windowbordersizey", 8},
};

// The least size of each kind of control. A panel makes room for no more than that and the content, so a larger default
// size would be cut off. Only what has no content to grow with gets one, because the default size follows the zoom.
constexpr struct {
  const char* type;
  double width, height;
  // If false, only the least size is written and the default size is 0.
  bool followsZoom = false;
} kControlSizes[] = {
    {"empty", 0, 0},
    {"nobackground", 0, 0},
    {"window", 0, 0},
    {"panel", 12, 12},
    {"control", 12, 12},
    {"static", 4, 16},
    {"button", 20, kRowHeight},
    {"captionbutton", 20, 16},
    {"checkbox", 18, 18},
    {"tracker", 50, kRowHeight},
    {"rotator", kRotatorSize, kRotatorSize, true},
    {"knob", kKnobWidth, kKnobHeight},
    {"hscrollbar", 24, kScrollBarWidth, true},
    {"vscrollbar", kScrollBarWidth, 24, true},
    {"edit", 40, kRowHeight},
    {"switcher", 60, kRowHeight},
    {"progressbar", 60, kRowHeight, true},
    {"listbox", 60, 24},
    {"treecontrol", 60, 24},
    {"tabset", 24, 24},
    {"menu", 90, 12, true},
    {"menubar", 24, 22},
};

const struct {
  const char* name;
  // Holds the id of a font in the package, not a path.
  const char* file;
  double height;
  bool isItalic = false;
} kFonts[] = {{"normal", kRegularFont, 12}, {"bold", kBoldFont, 12},     {"italic", kRegularFont, 12, true},
              {"small", kRegularFont, 11},  {"large1", kBoldFont, 14},   {"large2", kBoldFont, 16},
              {"large3", kBoldFont, 20},    {"large4", kRegularFont, 36}};

// --- The controls

// A filled and outlined rectangle.
struct Plate {
  // Decides which main colour tints the plate, and so also how its colours are converted before
  // they are written.
  Role role;
  Color fill;
  Color outline = kClear;
};

// The plates of an element. A state that is left out looks like the next simpler one.
struct States {
  // Only this plate is required. A list with one plate in it, such as {{Role::Faces, kClear}},
  // fills just this member.
  Plate normal;
  std::optional<Plate> hovered = {}, focused = {}, focusedHovered = {}, pressed = {}, pressedHovered = {};
};

const Xml::Attribute kFadesWhenDisabled = {"Disabledalpha", 150};

Xml::Attributes Border(double x, double y) { return {{"borderx", x}, {"bordery", y}}; }

// Builds the whole index of one style. Each control has a method that returns its section, made
// with the helpers at the end of the class. The methods that put textures into the package are not
// const; the const ones only describe. Package and palette are held by reference and must outlive
// the object.
class Definition {
 public:
  Definition(Package& package, const Palette& palette) : m_package(package), m_colors(palette) {}

  Xml Build() {
    Xml root("solution", kMetrics);
    // Tint refers to these colours by the number of a role, so their order must be that of the
    // values of Role.
    for (int i = 0; i < 4; ++i) root.Set({{"maincolor" + std::to_string(i), kMainColors[i]}});
    root.Set({{"iconcolor", m_colors.icon}});
    AddSizes(root);
    // The list is built completely, from first to last, before the loop adds its first section.
    // The textures therefore enter the package in the order written here.
    for (const Xml& section : {Fonts(),
                               Colors(),
                               Window(),
                               Panel(),
                               Control(),
                               Edit(),
                               Menu(),
                               Button(),
                               CaptionButton(),
                               Marks("checkbox", DrawCheckMark),
                               Marks("radiobutton", DrawRadioMark),
                               Slider("tracker"),
                               Slider("progressbar"),
                               Rotator(),
                               Knob(),
                               ScrollBar("hscrollbar"),
                               ScrollBar("vscrollbar"),
                               TabSet(),
                               MenuBar(),
                               ItemMarks(),
                               List(),
                               Tree(),
                               Splitter()}) {
      root.Add(section);
    }
    return root;
  }

 private:
  // --- What all controls share

  static void AddSizes(Xml& root) {
    Xml sizes("defaultcontrolsizes"), leastSizes("minimalcontrolsizes"), rendering("contentrendering");
    for (const auto& size : kControlSizes) {
      const std::string type = size.type;
      // The flag counts as 0 or 1. A button gets a default width of 0 and a least width of 20,
      // while a rotator gets 80 for both.
      sizes.Set({{type + "x", size.followsZoom * size.width}, {type + "y", size.followsZoom * size.height}});
      leastSizes.Set({{type + "x", size.width}, {type + "y", size.height}});
      // Switches off the shadow of texts, one control type at a time.
      rendering.Add(Xml(type, {{"textshadowalpha", 0.0}}));
    }
    root.Add(sizes).Add(leastSizes).Add(rendering);
  }

  static Xml Fonts() {
    Xml fonts("fonts");
    for (const auto& [name, file, height, isItalic] : kFonts) {
      // The cast is needed because a bool that is no constant may not turn into a double inside
      // braces.
      fonts.Add(Xml(name, {{"id", file}, {"height", height}, {"italic", double(isItalic)}}));
    }
    return fonts;
  }

  Xml Colors() const {
    // The highlight is the one colour here that is tinted: it is converted for the role that the
    // attribute after it names. Both must use the same role, or the accent would come out as
    // another colour.
    return Xml("colors", {{"text", m_colors.text},
                          {"shape", m_colors.shape},
                          {"highlight", m_colors.BeforeTint(m_colors.accent, Role::Selectors)},
                          Tint(Role::Selectors, "highlight"),
                          {"light", m_colors.quietText},
                          {"dark", m_colors.shape},
                          {"red", m_colors.red},
                          {"green", m_colors.green},
                          {"blue", m_colors.blue},
                          {"disabledalpha", 0.6}});
  }

  // --- Frames

  // Windows have no shadow, and lie over an editor of their own colour: only the outline sets them off.
  Xml Window() const {
    Xml section("window");
    // The image and the captions both have square corners and the same outline, so a caption
    // continues the frame without a break.
    section.Add(Element("image", 0, {{Role::Faces, m_colors.window, m_colors.strongEdge}}).Set(Border(6, 6)));
    return AddCaptions(section, {Role::Captions, m_colors.titleBar, m_colors.strongEdge}, 0, {24, 28, 32}, "large1", 5);
  }

  Xml Panel() const {
    Xml section("panel");
    // Image and inner captions share radius and outline here, so that their corners meet. The same
    // holds for Control.
    section.Add(Element("image", kPanelRadius, {{Role::Faces, m_colors.panel, m_colors.seam}}).Set(Border(4, 4)));
    return AddInnerCaptions(section);
  }

  Xml Control() const {
    Xml section("control");
    // Differs from a panel in its role: the ground follows the tint of the editors, not that of
    // the faces.
    section.Add(Element("image", kPanelRadius, {{Role::Editors, m_colors.graph, m_colors.seam}}).Set(Border(2, 2)));
    return AddInnerCaptions(section);
  }

  Xml Edit() const {
    Xml section("edit");
    section.Add(Field("image").Set(Border(3, 1)));
    return AddInnerCaptions(section);
  }

  // A menu is a window of its own: it is opaque up to its corners.
  Xml Menu() const {
    Xml section("menu");
    section.Add(Element("image", 0, {{Role::Faces, m_colors.panel, m_colors.edge}}).Set(Border(3, 3)));
    // Both marks use the faded accent, the selector more strongly at 0.24 than the selected item
    // at 0.16, so the two can be told apart.
    section.Add(Element("selecteditem", kCornerRadius, {{Role::Selectors, m_colors.accent.Faded(0.16)}}));
    section.Add(Element("selector", kCornerRadius, {{Role::Selectors, m_colors.accent.Faded(0.24)}}));
    return AddCaptions(section, {Role::Captions, m_colors.panelBar, m_colors.edge}, 0, {20, 22, 26}, "bold", 3);
  }

  // Works on a copy of the section and returns it with the captions added, so callers must use the
  // result.
  Xml AddInnerCaptions(Xml section) const {
    return AddCaptions(section, {Role::Captions, m_colors.panelBar, m_colors.seam}, kPanelRadius, {20, 22, 26}, "bold",
                       3);
  }

  struct CaptionHeights {
    double small, normal, large;
  };

  // A caption's plate is cut off at its lower edge, and is high enough for every zoom.
  Xml AddCaptions(Xml section, const Plate& plate, int radius, CaptionHeights heights, const char* font,
                  double gapBelow) const {
    // The names are fixed and only the heights vary, so every section that comes through here gets
    // all three captions.
    const std::pair<const char*, double> captions[] = {
        {"smallcaption", heights.small}, {"normalcaption", heights.normal}, {"largecaption", heights.large}};
    for (const auto& [name, height] : captions) {
      // What the caption has left above and below a row of 20 pixels. A height of 32 gives 6, so 6
      // above and 5 below. A height of 20 gives 0, and the lower limits then make it 2 above and 1
      // below.
      const double margin = std::floor((height - kRowHeight) / 2);
      // The plate gets four times the height that is seen: a caption of 24 pixels has a plate of
      // 96. The small caption is recognised by its height and is bold whatever font is passed, so
      // a window uses "large1" only for the other two.
      section.Add(Element(name, radius, {plate})
                      .Set({{"height", 4 * height},
                            {"captionheight", height},
                            {"topborder", gapBelow},
                            {"captionfont", height == heights.small ? "bold" : font},
                            {"captiontextcolor", m_colors.text},
                            {"centertext", 0.0},
                            {"contentleftborder", 9},
                            {"contentrightborder", 4},
                            {"contenttopborder", std::max(margin, 2.0)},
                            {"contentbottomborder", std::max(margin - 1, 1.0)}}));
    }
    return section;
  }

  // --- Buttons and marks

  // A button that is switched on is drawn as pressed.
  States ButtonStates(const Plate& resting) const {
    // Only the resting plate varies between callers. Focus keeps the fill and strengthens the
    // outline, hovering changes the fill, and both together do both. Pressed plates change to the
    // role of the selectors, so that they follow the tint of the accent.
    return {.normal = resting,
            .hovered = Plate{Role::Faces, m_colors.hoveredButton, m_colors.edge},
            .focused = Plate{Role::Faces, resting.fill, m_colors.strongEdge},
            .focusedHovered = Plate{Role::Faces, m_colors.hoveredButton, m_colors.strongEdge},
            .pressed = Plate{Role::Selectors, m_colors.accent.Faded(0.3), m_colors.accent},
            .pressedHovered = Plate{Role::Selectors, m_colors.accent.Faded(0.33), m_colors.accent}};
  }

  Xml Button() const {
    const States states = ButtonStates({Role::Faces, m_colors.button, m_colors.edge});
    return Xml("button").Add(Element("image", kCornerRadius, states).Set(Border(3, 1)).Set({kFadesWhenDisabled}));
  }

  Xml CaptionButton() const {
    // Starts from the common states and takes away what a bare button shouldn't show. Without its
    // own focused plate it looks at rest when it has the focus, and the hovered plates lose their
    // outline. The pressed plates stay as they are.
    States states = ButtonStates({Role::Faces, kClear});
    states.hovered = states.focusedHovered = Plate{Role::Faces, m_colors.icon.Faded(0.12)};
    states.focused.reset();
    return Xml("captionbutton").Add(Element("image", kCornerRadius, states).Set(Border(2, 0)));
  }

  // Draws every mark once for each zoom with the function passed in, which is all that sets check
  // boxes and radio buttons apart. The name goes into the texture ids as well, so it must differ
  // between calls.
  Xml Marks(const std::string& name, Picture (*draw)(const Palette&, Mark, double zoom)) {
    const Plate hovered = {Role::Faces, m_colors.icon.Faded(0.08)};
    Xml section(name);
    // This is the ground behind mark and text. It has no pressed plates, because the mark itself
    // shows whether it is on.
    section.Add(Element("image", kCornerRadius,
                        {.normal = {Role::Faces, kClear},
                         .hovered = hovered,
                         .focused = Plate{Role::Faces, m_colors.icon.Faded(0.06)},
                         .focusedHovered = hovered}));
    for (const auto& [state, mark] : kMarks) {
      // An empty box belongs with the input fields, while a set or grayed one carries the accent.
      const Role role = mark == Mark::Off ? Role::Editors : Role::Selectors;
      Xml textures("normal");
      for (const double zoom : kPictureZooms) {
        const Picture picture = draw(m_colors, mark, zoom);
        // The width in pixels keeps the ids of the zooms apart.
        const std::string id = name + state + std::to_string(picture.Width());
        // The limit comes from the column and not from the picture's own width. Rounding down lets
        // an odd column at zoom 1.5 still take its picture.
        textures.Add(Texture(id, picture, role).Set({{"minw", std::floor(kMarkColumn * zoom)}}));
      }
      section.Add(Xml(state, {kFadesWhenDisabled}).Add(textures));
    }
    return section;
  }

  // The marks of lists and trees aren't tinted.
  Xml ItemMarks() {
    Xml section("controlcheckbox");
    for (const auto& [state, mark] : kMarks) {
      const std::string id = std::string("itemmark") + state;
      // These bypass Texture, so their pixels are stored unconverted and no tint attribute is
      // written. The index names only the plain id; the picture of double size is added under the
      // same id with "@2x" behind it.
      m_package.Add(id, DrawCheckMark(m_colors, mark, 1).ToTga());
      m_package.Add(id + "@2x", DrawCheckMark(m_colors, mark, 2).ToTga());
      section.Set({{std::string("icon") + state, id}});
    }
    return section;
  }

  // The names serve as state elements in Marks and as endings of attributes in ItemMarks, where
  // "on" becomes "iconon".
  static constexpr std::pair<const char*, Mark> kMarks[] = {
      {"on", Mark::On}, {"off", Mark::Off}, {"grayed", Mark::Grayed}};

  // --- Values

  Xml Field(const char* name) const {
    // The outline grows stronger in steps: at rest the plain edge, hovered halfway to the strong
    // one, focused the strong one itself. The fill stays the same, so a value remains equally
    // legible.
    return Element(name, kCornerRadius,
                   {.normal = {Role::Editors, m_colors.field, m_colors.edge},
                    .hovered = Plate{Role::Editors, m_colors.field, Mix(m_colors.edge, m_colors.strongEdge, 0.5)},
                    .focused = Plate{Role::Editors, m_colors.field, m_colors.strongEdge}})
        .Set({kFadesWhenDisabled});
  }

  // The value stands on the bar, which fills the field from the left.
  Xml Slider(const std::string& name) {
    Xml selector("selector", {{"Disabledalpha", 70}});
    // The bar grows stronger from resting to hovered to clicked. Its underline keeps the full
    // accent throughout.
    for (const auto& [state, strength] : {std::pair{"normal", 0.20}, {"hl", 0.28}, {"clicked", 0.34}}) {
      const Picture bar = DrawUnderlinedPlate(m_colors.accent.Faded(strength), m_colors.accent, 2, true);
      // The id joins control and state, as in "trackernormal", so that tracker and progress bar
      // don't overwrite each other's textures.
      selector.Add(Xml(state).Add(Stretched(name + state, bar, Role::Selectors)));
    }
    return Xml(name, {{"selectoroverlay", 1}}).Add(Field("image").Set(Border(1, 1))).Add(selector);
  }

  // The value stands below the dial, where the scale is open. The style stretches the picture over the whole control,
  // so the dial keeps a margin in it; the value button is never drawn, and only lifts it by half its height.
  Xml Rotator() {
    constexpr double kDialShare = 0.9, kLift = 6;
    // The extra pixel makes the dial 81 pixels wide, and an odd picture has a pixel in its very
    // middle. The content is moved by 80 / 2 - 9 = 31 pixels. The value button is 12 high, which
    // lifts the dial by 6.
    return Dial("rotator", kRotatorSize + 1, kDialShare, kDialDotSize + 1, {{"contentoffsety", kRotatorSize / 2 - 9}})
        .Set({{"selectorratio", 0.45}})
        .Add(Xml("valuebutton").Add(Xml("normal", {{"height", 2 * kLift}})));
  }

  // The dial stands at the left, name and value beside it. The value button is the frame that holds them together.
  Xml Knob() {
    // This is a division of whole numbers: 44 / 2 = 22. An odd height would lose half a pixel.
    constexpr double kHalfDial = kKnobHeight / 2;
    const Color tone = m_colors.icon.Faded(0.03);
    Xml frame("valuebutton", {{"cornersize", kPanelRadius}});
    // The gauge comes along only in the normal state and gives the frame its 104 by 44 pixels.
    // Hovering keeps the tone and changes just the outline.
    frame.Add(State("normal", {Role::Faces, tone, m_colors.seam}).Add(Gauge("knobframe", kKnobWidth, kKnobHeight)));
    frame.Add(State("hl", {Role::Faces, tone, m_colors.edge}));
    return Dial("knob", kKnobHeight, 1, kDialDotSize,
                {{"borderx", kHalfDial}, {"bordery", 6}, {"contentoffsetx", kHalfDial}})
        .Set({{"selectorratio", 0.48}})
        .Add(frame);
  }

  // Shared by both round controls. The borders go to the "image" element, whereas what callers set
  // on the result goes to the section around it.
  Xml Dial(const std::string& name, int size, double share, int dotSize, const Xml::Attributes& borders) {
    const struct {
      const char* name;
      Color face, edge;
    } states[] = {{"normal", m_colors.button, Mix(m_colors.edge, m_colors.strongEdge, 0.25)},
                  {"hl", m_colors.hoveredButton, m_colors.strongEdge},
                  {"focused", m_colors.button, m_colors.strongEdge}};
    Xml dial("image", {kFadesWhenDisabled});
    for (const auto& state : states) {
      // The function passed here refers to local variables. That is sound because ForEveryZoom
      // calls it before it returns and doesn't keep it.
      dial.Add(ForEveryZoom(state.name, name + state.name, size, Role::Faces,
                            [&](int pixels) { return DrawDial(m_colors, pixels, share, state.face, state.edge); }));
    }
    // The dot has a single state and is tinted as a selector, so it shows the accent on a dial
    // that is tinted as a face.
    const Xml dot = ForEveryZoom("normal", name + "dot", dotSize, Role::Selectors,
                                 [&](int pixels) { return DrawDialDot(m_colors, pixels); });
    return Xml(name).Add(dial.Set(borders)).Add(Xml("selector", {kFadesWhenDisabled}).Add(dot));
  }

  // --- Lists, tabs and bars

  Xml ScrollBar(const char* name) const {
    const Color& thumb = m_colors.strongEdge;
    // The thumb is the strong edge colour in two strengths, and turns to the accent only while it
    // is pressed. That plate therefore needs the role of the selectors.
    Xml locator = Element("locator", 3,
                          {.normal = {Role::Faces, thumb.Faded(0.55)},
                           .hovered = Plate{Role::Faces, thumb.Faded(0.85)},
                           .pressed = Plate{Role::Selectors, m_colors.accent}});
    locator.Set({{"height", 20}, {"rectangleborderx", 2}, {"rectanglebordery", 2}, {"Disabledalpha", 70}});
    return Xml(name, {{"arrowsize", 0.0}}).Add(Element("image", 4, {{Role::Faces, thumb.Faded(0.10)}})).Add(locator);
  }

  Xml TabSet() {
    const Picture base = DrawUnderlinedPlate(kClear, m_colors.edge, 1, false);
    const Picture chosen = DrawUnderlinedPlate(m_colors.accent.Faded(0.16), m_colors.accent, 2, false);
    // The base line belongs to the image behind the tabs. Items that aren't chosen are fully
    // clear, so the line shows through them, and the chosen one covers it with a line of its own.
    return Xml("tabset")
        .Add(Xml("image").Add(Xml("normal").Add(Stretched("tabbase", base, Role::Faces))))
        .Add(Element("item", 0, {{Role::Faces, kClear}}))
        .Add(Xml("selecteditem", {kFadesWhenDisabled})
                 .Add(Xml("normal").Add(Stretched("tabchosen", chosen, Role::Selectors))));
  }

  Xml MenuBar() const {
    return Xml("menubar")
        .Add(Element("image", kCornerRadius, {{Role::Captions, m_colors.panelBar}}).Set(Border(1, 1)))
        .Add(Element("item", 0, {{Role::Faces, kClear}}))
        .Add(Element("selecteditem", kCornerRadius, {{Role::Selectors, m_colors.accent.Faded(0.3)}}));
  }

  Xml List() const {
    const States chosen = {{Role::Selectors, m_colors.accent.Faded(0.24)}};
    // The current row has no fill in either state, so it never hides the mark of a selected row.
    // Its outline appears only while the list has the focus.
    const States current = {.normal = {Role::Selectors, kClear},
                            .focused = Plate{Role::Selectors, kClear, m_colors.accent}};
    return Xml("listcontrol")
        .Add(Element("selecteditem", kCornerRadius, chosen).Set({kFadesWhenDisabled}))
        .Add(Element("selector", kCornerRadius, current));
  }

  Xml Tree() const {
    return Xml("treecontrol",
               {{"linecolor", m_colors.strongEdge}, {"fillcolor", m_colors.button}, {"parentcrossoffset", 3}});
  }

  Xml Splitter() const {
    const States line = {.normal = {Role::Faces, m_colors.seam},
                         .hovered = Plate{Role::Faces, m_colors.strongEdge},
                         .pressed = Plate{Role::Selectors, m_colors.accent}};
    // Both directions use the same plates: a seam at rest, a stronger line when hovered, the
    // accent when pressed.
    return Xml("splitter")
        .Add(Element("vimage", 0, line).Set({{"rectangleborderx", 2}, {"rectanglebordery", 2}}))
        .Add(Element("himage", 0, line).Set({{"rectangleborderx", 2}, {"rectanglebordery", 2}}));
  }

  // --- From colours and pictures to the elements of a definition

  // Of the whole item, or of the one colour in it that is named.
  Xml::Attribute Tint(Role role, const std::string& color = "") const {
    // A role with the value 2 gives "changecolortomain2", and with the colour "highlight" it gives
    // "highlightchangecolortomain2". The value also picks the strength from the palette, so tints
    // needs an entry for each role.
    const int index = static_cast<int>(role);
    return {color + "changecolortomain" + std::to_string(index), double(m_colors.tints[index])};
  }

  Xml State(const char* name, const Plate& plate) const {
    // Fill and outline are converted for the very role that the tint attribute names. Writing a
    // colour unconverted would let the tint shift it.
    return Xml(name, {{"color", m_colors.BeforeTint(plate.fill, plate.role)},
                      {"rectanglecolor", m_colors.BeforeTint(plate.outline, plate.role)},
                      {"Gradient", 0.0},
                      Tint(plate.role)});
  }

  Xml Element(const char* name, int radius, const States& states) const {
    // The normal plate is always present, so each element has at least that state. Empty ones are
    // skipped below, which leaves the fallback to the style.
    const std::pair<const char*, std::optional<Plate>> plates[] = {
        {"normal", states.normal},   {"hl", states.hovered},
        {"focused", states.focused}, {"focusedhl", states.focusedHovered},
        {"clicked", states.pressed}, {"clickedhl", states.pressedHovered}};
    Xml element(name, {{"cornersize", double(radius)}});
    for (const auto& [state, plate] : plates) {
      if (plate) element.Add(State(state, *plate));
    }
    return element;
  }

  // Takes the picture by value because it changes every pixel: callers keep theirs as it was. The
  // tint is returned with the id, and callers add the conditions or corners that decide how the
  // texture is used.
  Xml Texture(const std::string& id, Picture picture, Role role) {
    for (Color& pixel : picture.Pixels()) pixel = m_colors.BeforeTint(pixel, role);
    m_package.Add(id, picture.ToTga());
    return Xml("image", {{"id", id}, Tint(role)});
  }

  Xml Stretched(const std::string& id, const Picture& picture, Role role) {
    // The corners must match the pictures: what lies within kStretchedCorner of an edge is kept
    // apart from the part that stretches.
    return Texture(id, picture, role).Set({{"hcorner", kStretchedCorner}, {"vcorner", kStretchedCorner}});
  }

  // A texture that never fits. As the first of a state, it gives the element its size.
  Xml Gauge(const std::string& name, int width, int height) {
    // The picture stays empty, since only its size matters. The ending "size" keeps its id apart
    // from those of the drawn textures.
    m_package.Add(name + "size", Picture(width, height).ToTga());
    return Xml("image", {{"id", name + "size"}, {"minw", 30000}});
  }

  // A state with a round picture in several sizes. The style takes the first that fits, and stretches it if need be.
  Xml ForEveryZoom(const char* state, const std::string& name, int size, Role role,
                   const std::function<Picture(int pixels)>& draw) {
    Xml textures(state);
    // Must come before the pictures, because the first image sets the size. Otherwise the control
    // would take its size from the picture for zoom 2.
    textures.Add(Gauge(name, size, size));
    for (const double zoom : kPictureZooms) {
      // An odd size stays odd at each zoom: 81 gives 163, 121 and 81. With an even size the last
      // term is 0 and changes nothing, so 44 gives 88, 66 and 44.
      const int pixels = static_cast<int>(size * zoom) | size % 2;
      // A picture takes over two pixels above the size of the next smaller one. For 44 the limits
      // are 68, 46 and 0: up to 67 pixels the picture of 66 is used, and the last one fits
      // everywhere.
      const double least = zoom == 1 ? 0 : std::floor(size * (zoom - 0.5)) + 2;
      textures.Add(Texture(name + std::to_string(pixels), draw(pixels), role).Set({{"minh", least}}));
    }
    return textures;
  }

  Package& m_package;
  const Palette& m_colors;
};

}  // namespace

// Each run of Build adds its textures to the package, so the object serves for one call only.
Xml DefineStyle(Package& package, const Palette& palette) { return Definition(package, palette).Build(); }
