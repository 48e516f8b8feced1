// A folder of a preset library, as a node of the preset window's tree. It points into the window's copy of the library.
#pragma once

#include "widgets/trees/MTreeItem.h"

class MXMLItem;

class MPresetTree : public MTreeItemT<MPresetTree> {
 public:
  // With the nodes of all folders below it. The library's root stands for its top.
  explicit MPresetTree(MXMLItem& folder);

  MXMLItem& element;

  // The node, at or below this one, that stands for the element; else null.
  MPresetTree* FindByData(const MXMLItem* folder);

  MString GetIdentifier() const override;
  MContentDataRef GetContent() const override;
};
