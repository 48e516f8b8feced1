/*
 * Builds the everyday tree from XML: the control makes a fresh root, nodes read themselves and
 * their children recursively, and the node marked as selected comes back through the return
 * values.
 */
#include "widgets/trees/MTreeControl.h"

#include "gui/xml/attributes.h"
#include "widgets/lists/MListBoxItem.h"

template class MTreeControlT<MTreeControlItem>;

MTreeControlItem* MTreeControlItem::LoadFromXML(MXMLItem& element) {
  content.LoadFromXML(element);
  LoadFeaturesFromXML(element);
  if (const auto open = FindIntAttribute(element, "open")) SetOpen(*open != 0);

  MTreeControlItem* toSelect = FindIntAttribute(element, "selected").value_or(0) != 0 ? this : nullptr;
  for (MXMLItemIterator items(&element, "item"); MXMLItem* item = items.Next();) {
    // A marked descendant or a later sibling replaces an earlier mark.
    if (MTreeControlItem* below = EmplaceChild(MakeEmptyRowContent()).LoadFromXML(*item)) toSelect = below;
  }
  return toSelect;
}

MTreeControlItem& MTreeControl::CreateRootItem() {
  return SetRoot(std::make_unique<MTreeControlItem>(MakeEmptyRowContent()));
}

void MTreeControl::LoadFromXML(MXMLItem& element) {
  MTreeControlBase::LoadFromXML(element);
  MTreeControlItem& rootItem = CreateRootItem();
  MXMLItem* description = element.FindSubItem("item");
  MTreeControlItem* toSelect = description ? rootItem.LoadFromXML(*description) : nullptr;
  // May select the first row by default, so the marked node is set afterwards, without a select
  // event.
  Actualise();
  if (toSelect) SetSelectedItem(toSelect, false);
}
