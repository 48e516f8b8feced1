/*
 * Reads a list item's content, features and selected flag from XML, and makes the blank content
 * for one-line rows.
 */
#include "widgets/lists/MListBoxItem.h"

#include "gui/xml/attributes.h"

void MListBoxItem::LoadFromXML(MXMLItem& element) {
  content.LoadFromXML(element);
  LoadFeaturesFromXML(element);
  ReadAttribute(element, "selected", selected);
}

MContentDataRef MakeEmptyRowContent() {
  return MContentDataRef().WithTextFlags(MContentDataRef::kOneLine).WithAlignment(MAlignment::LeftCenter);
}
