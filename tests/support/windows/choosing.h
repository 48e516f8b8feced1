// Finds the rows of menus, lists and trees by what they read, for the user of a Desktop.
//
//   AnswerMenu(*this, {"Filters", "Low-pass"});  // before the click that opens a modal menu
//   ChooseFromMenu(*this, {"Copy"});             // after the one that opens any other
//   DoubleClick(RowSpot(list, "Vocals"));
//   Click(ExpandBoxSpot(tree, "Drums"));
//
// A row of several lines is also found by its first one. What is not found throws, and tells what there is.
#pragma once

#include "support/windows/Desktop.h"

class MContentDataRef;
class MListBoxBase;
class MMenu;
class MTreeControlBase;

// Rich text without its markup, a line a paragraph.
MString PlainTextOf(const MContentDataRef& content);

// All rows, in view or not. A menu is a list.
std::vector<MString> RowTexts(const MListBoxBase& list);
std::vector<MString> RowTexts(MTreeControlBase& tree);
int32_t FindRow(const MListBoxBase& list, const MString& text);

// These scroll the row into view.
Spot RowSpot(MListBoxBase& list, const MString& text);
Spot CheckBoxSpot(MListBoxBase& list, const MString& text);
Spot RowSpot(MTreeControlBase& tree, const MString& text);
Spot CheckBoxSpot(MTreeControlBase& tree, const MString& text);
Spot ExpandBoxSpot(MTreeControlBase& tree, const MString& text);

// The menu on the screen that is no submenu.
MMenu& FindOpenMenu(Desktop& desktop);
// Clicks an entry of it, then one of the submenu that this opens, and so on.
void ChooseFromMenu(Desktop& desktop, const std::vector<MString>& path);
// The same, for the next modal window.
void AnswerMenu(Desktop& desktop, const std::vector<MString>& path);

// Chooses this file in the next modal window, a file dialog. The question before overwriting needs an answer too.
void AnswerFileDialog(Desktop& desktop, const MString& path);
