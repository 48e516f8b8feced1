#include "widgets/lists/MListBox.h"

#include "gui/xml/attributes.h"

template class MListBoxT<MListBoxItem>;
template class MListBoxT<MStringListBoxItem>;

void MListBox::LoadFromXML(MXMLItem& element) {
  MListBoxBase::LoadFromXML(element);
  for (MXMLItemIterator items(&element, "item"); MXMLItem* description = items.Next();) {
    auto item = std::make_unique<MListBoxItem>(MakeEmptyRowContent());
    item->LoadFromXML(*description);
    GetItems().Append(std::move(item));
  }
  if (const auto index = FindIntAttribute(element, "selected")) SetSelected(*index, false);
  // Only now: a list with many selected items selects the current one when it finds no other.
  Actualise();
}
