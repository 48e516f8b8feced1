// MTexturedStyle: reading its definition, and the sizes and borders that follow from it.
#include <algorithm>

#include "core/MException.h"
#include "gui/system/MRenderer_MBitmap.h"
#include "io/xml/MResourcePackage.h"
#include "styles/MTexturedStyle.h"
#include "styles/textured/Sections.h"

// The sections exist from the start, though empty until a definition is read, so the other methods
// can use the pointer without a check.
MTexturedStyle::MTexturedStyle() : m_sections(std::make_unique<Sections>()) {}

// Defined here, where Sections is a complete type; the unique_ptr couldn't destroy it otherwise.
MTexturedStyle::~MTexturedStyle() = default;

MStyleInfo MTexturedStyle::GetInfo() const {
  return {.flag = 1,
          .name = "MTexturedStyle",
          .description = "Universal textured style using XML definition",
          .credit = "Vantorel"};
}

void MTexturedStyle::Initialize(MWindows* windows) {
  // Moving the settings out makes the fallback good for one call. If a later call fails, it finds
  // none and passes the exception on.
  const std::unique_ptr<MXMLItem> startSettings = std::move(m_startSettings);
  try {
    ReadDefinition(windows);
  } catch (const MException&) {
    if (!startSettings) throw;
    LoadBuiltIn(*startSettings);
    // A second failure isn't caught and reaches the caller.
    ReadDefinition(windows);
  }
}

void MTexturedStyle::ReadDefinition(MWindows* windows) {
  MBaseStyle::Initialize(windows);
  // Reading can happen more than once, for instance after a fallback, and the renderer of the
  // first time is then kept.
  if (!m_renderer) {
    auto renderer = std::make_unique<MRenderer_MBitmap>();
    renderer->SetWindows(windows);
    m_renderer = std::move(renderer);
  }
  ReadSections(GetResourcePackage().GetIndex());
  // Runs after the sections are read, because it copies from their elements. Types without an
  // element are reset too, so no border of an earlier definition survives.
  m_borders.ForEach([&](MControlType type, BorderEntry& entry) {
    const Element* element = m_sections->FindMainElement(type);
    entry = element ? BorderEntry{element->border, element->contentOffset} : BorderEntry();
  });
  // The texts of knobs and rotators make way for the dial, which grows with the zoom.
  BorderEntry& knob = m_borders[MControlType::Knob];
  // The loop above has just written the unzoomed values, so each reading scales them once.
  knob.border.width = ScaleY(knob.border.width);
  knob.contentOffset.x = ScaleY(knob.contentOffset.x);
  BorderEntry& rotator = m_borders[MControlType::Rotator];
  rotator.contentOffset.y = ScaleY(rotator.contentOffset.y);
}

void MTexturedStyle::ReadSections(const MXMLItem& root) {
  using enum MControlType;
  Sections& sections = *m_sections;
  const auto load = [&](auto& section, const char* name, auto... more) {
    // The extra arguments are the names of the two items that an ElementPair wants.
    section.Load(*root.GetRequiredSubItem(name), *this, more...);
  };
  // These give their controls a least size, and bear their names.
  const auto loadSized = [&](auto& section, MControlType type) {
    section.Load(*root.GetRequiredSubItem(EnumToString(type)), *this);
    // The size comes from the image, so the section must be loaded first.
    RegisterElementSize(section.image, type);
  };
  // A style can do without dials.
  const auto loadDial = [&](DialSection& section, const char* name) {
    try {
      load(section, name);
      return true;
    } catch (const MException&) {
      // Any MException from the section counts as having no dial, whether it is missing or
      // damaged, and the rest of the definition is still read.
      return false;
    }
  };

  load(sections.window, "window");
  loadSized(sections.panel, Panel);
  loadSized(sections.control, Control);
  loadSized(sections.edit, Edit);
  loadSized(sections.menu, Menu);
  loadSized(sections.button, Button);
  loadSized(sections.captionButton, CaptionButton);
  load(sections.checkBox, "checkbox");
  // A style without radio buttons of its own shows them as check boxes.
  load(sections.radioButton, root.FindSubItem("radiobutton") ? "radiobutton" : "checkbox");
  loadSized(sections.tracker, Tracker);
  loadSized(sections.progressBar, ProgressBar);
  loadDial(sections.rotator, "rotator");
  if (loadDial(sections.knob, "knob")) {
    const MSize size = sections.knob.valueButton.GetTextureSize();
    // Set outright, not raised as RegisterElementSize does, and taken from the first texture of
    // the value button. Without that texture both sizes become 0.
    m_defaultSizes[Knob] = m_minimalSizes[Knob] = {size.width, ScaleY(size.height)};
  }
  loadSized(sections.horizontalScrollBar, HScrollBar);
  loadSized(sections.verticalScrollBar, VScrollBar);
  loadSized(sections.tabSet, TabSet);
  // Bar and tab are both registered, so the control has room for the larger of the two in each
  // direction.
  RegisterElementSize(sections.tabSet.item, TabSet);
  loadSized(sections.menuBar, MenuBar);
  RegisterElementSize(sections.menuBar.item, MenuBar);
  load(sections.itemCheckBox, "controlcheckbox");
  load(sections.listSelection, "listcontrol", "selector", "selecteditem");
  // The menu's item is read a second time, now for its rows; its body and captions were read
  // above.
  load(sections.menuSelection, "menu", "selector", "selecteditem");
  sections.tree.Load(*root.GetRequiredSubItem("treecontrol"));
  load(sections.splitter, "splitter", "vimage", "himage");
}

// Only ever raises a size, so several elements can be registered for one type in any order. After
// 10 by 30 and 25 by 20, a type that started at 0 has 25 by 30.
void MTexturedStyle::RegisterElementSize(const Element& element, MControlType type) {
  const MSize least = element.GetMinimalSize();
  for (MSize* size : {&m_minimalSizes[type], &m_defaultSizes[type]}) {
    *size = {std::max(size->width, least.width), std::max(size->height, least.height)};
  }
}
