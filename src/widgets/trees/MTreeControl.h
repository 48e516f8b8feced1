// The everyday tree, whose nodes show any content. It is the XML element "treecontrol".
#pragma once

#include "core/containers/MUserData.h"
#include "widgets/trees/MTreeControlT.h"

class MTreeControlItem : public MTreeItemT<MTreeControlItem> {
 public:
  explicit MTreeControlItem(MContentDataRef itemContent, MUserData data = {})
      : content(std::move(itemContent)), userData(std::move(data)) {}

  MContentDataRef content;
  MUserData userData;

  MString GetIdentifier() const override { return content.GetText(); }
  MContentDataRef GetContent() const override { return content; }

  // Every sub-element "item" adds a child. Answers the last node that says it is "selected", or null.
  MTreeControlItem* LoadFromXML(MXMLItem& element);
};

extern template class MTreeControlT<MTreeControlItem>;

class MTreeControl : public MTreeControlT<MTreeControlItem> {
 public:
  using MTreeControlT::MTreeControlT;

  // A new root that shows nothing yet, in place of all nodes.
  MTreeControlItem& CreateRootItem();

  // The first sub-element "item" is the root.
  void LoadFromXML(MXMLItem& element) override;
};
