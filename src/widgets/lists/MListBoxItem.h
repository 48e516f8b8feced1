// The items of list boxes: the base of all of them, and the two kinds that most lists use.
#pragma once

#include "core/containers/MUserData.h"
#include "gui/content/MContentDataRef.h"
#include "widgets/lists/MItemFeatures.h"

// A kind of item derives from this and adds
//
//   MContentDataRef GetContent() const;     what its row shows
//
// It may also hide GetText and HasUsableText, and GetCheck and SetCheck when the check state is kept somewhere else:
// MListBoxT always calls them on the derived type.
class MListBoxItemBaseWithFeatures : public MItemFeatures {
 public:
  bool selected = false;  // in lists with `multiSelect`

  // Identifies the item in searches and in the saved state, which leaves an item without a text alone.
  MString GetText() const { return {}; }
  // False for an item whose text is no answer to what the list asks, as a folder among files.
  bool HasUsableText() const { return true; }
};

// Shows any content.
class MListBoxItem : public MListBoxItemBaseWithFeatures {
 public:
  explicit MListBoxItem(MContentDataRef itemContent = {}, MUserData data = {})
      : content(std::move(itemContent)), userData(std::move(data)) {}

  MContentDataRef content;
  MUserData userData;

  MContentDataRef GetContent() const { return content; }
  MString GetText() const { return content.GetText(); }
  void LoadFromXML(MXMLItem& element);
};

// Shows a line of plain text.
class MStringListBoxItem : public MListBoxItemBaseWithFeatures {
 public:
  explicit MStringListBoxItem(MString itemText = {}, MUserData data = {})
      : text(std::move(itemText)), userData(std::move(data)) {}

  MString text;
  MUserData userData;

  MContentDataRef GetContent() const { return text; }
  MString GetText() const { return text; }
};

// What the description of an item of a list or a tree is read into: one line, in the middle of the row.
MContentDataRef MakeEmptyRowContent();
