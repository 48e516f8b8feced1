// The two everyday list boxes: one of contents, which is the XML element "listbox", and one of plain texts.
#pragma once

#include "widgets/lists/MListBoxT.h"

extern template class MListBoxT<MListBoxItem>;
extern template class MListBoxT<MStringListBoxItem>;

class MListBox : public MListBoxT<MListBoxItem> {
 public:
  using MListBoxT::MListBoxT;

  // Every sub-element "item" adds one.
  void LoadFromXML(MXMLItem& element) override;
};

using MStringListBox = MListBoxT<MStringListBoxItem>;
