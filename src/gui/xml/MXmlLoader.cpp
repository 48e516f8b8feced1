/*
 * Turns a tree of XML elements into controls and layouts by looking up each element's name in two
 * maps. CreateChildren and MControl::LoadFromXML call each other: the loader makes a control,
 * which reads its attributes and then has its own children made. Creators must be registered
 * before a description that needs them is loaded, because an unknown element is skipped with
 * everything below it.
 */
#include "gui/xml/MXmlLoader.h"

#include <map>

#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "gui/xml/standardValues.h"
#include "io/xml/MXMLItem.h"
#include "values/MValue.h"

namespace {

// Names that differ only in letter case are one key, so registering "Panel" replaces the creator
// of "panel".
struct LessNoCase {
  bool operator()(const MString& a, const MString& b) const { return MLocale::CompareNoCase(a, b) < 0; }
};
template <class Creator>
using Creators = std::map<MString, Creator, LessNoCase>;

template <class Layout>
MLayout& CreateLayout(MControl& parent) {
  return parent.AddLayout<Layout>();
}

// The layouts are fixed here, while RegisterCreator adds to the controls. CreateChildren searches
// the layouts first, so a control registered as "grid" would not be reached.
struct Registry {
  Creators<MLayout& (*)(MControl&)> layouts = {
      {"grid", CreateLayout<MLayoutGrid>},         {"top", CreateLayout<MLayoutTop>},
      {"left", CreateLayout<MLayoutLeft>},         {"right", CreateLayout<MLayoutRight>},
      {"bottom", CreateLayout<MLayoutBottom>},     {"corner", CreateLayout<MLayoutCorner>},
      {"vertical", CreateLayout<MLayoutVertical>}, {"horizontal", CreateLayout<MLayoutHorizontal>},
      {"overlay", CreateLayout<MLayoutSwitch>},    {"occupyborder", CreateLayout<MLayoutOccupyBorder>},
  };
  Creators<MXmlLoader::ControlCreator> controls = {
      {"control", [](MControl& parent) -> MControl& { return parent.Add<MControl>(MString()); }},
      {"panel", [](MControl& parent) -> MControl& { return parent.Add<MPanel>(MString(), MPanel::Framed); }},
      {"container", [](MControl& parent) -> MControl& { return parent.Add<MContainer>(MString()); }},
  };
};

// Built at the first call, so that registrations made during static initialisation find it
// whatever the order of the files.
Registry& GetRegistry() {
  static Registry registry;
  return registry;
}

// Does nothing for a parent without layouts, or for the control that the parent holds as its
// client control.
void AddToLastLayout(MControl& parent, MControl& control, MXMLItem& element) {
  if (parent.layouts.IsEmpty() || parent.clientControl == &control) return;
  MLayout& layout = *parent.layouts[parent.layouts.Count() - 1];
  layout.AddControl(control);
  layout.LoadPlacement(control, element);
}

}  // namespace

void MXmlLoader::RegisterCreator(const MString& element, ControlCreator create) {
  GetRegistry().controls[element] = std::move(create);
}

void MXmlLoader::CreateChildren(MControl& parent, MXMLItem& element, bool addToLayout) {
  const Registry& registry = GetRegistry();
  for (MXMLItem* item : element.GetSubItems()) {
    if (const auto layout = registry.layouts.find(item->name); layout != registry.layouts.end()) {
      layout->second(parent).LoadFromXML(*item);
      // A layout is no control, so the controls inside its element become children of the same
      // parent.
      CreateChildren(parent, *item, true);
    } else if (const auto creator = registry.controls.find(item->name); creator != registry.controls.end()) {
      MControl& control = creator->second(parent);
      // Runs before the control is added to a layout, because "clientlayout" may make it the
      // client control, which joins none.
      control.LoadFromXML(*item);
      if (addToLayout) AddToLastLayout(parent, control, *item);
    }
  }
}

std::unique_ptr<MValue> MXmlLoader::CreateValue(MXMLItem& element) {
  std::unique_ptr<MValue> value = CreateStandardValue(element.GetRequiredAttribute("type"));
  if (value) value->LoadDefinition(element);
  return value;
}
