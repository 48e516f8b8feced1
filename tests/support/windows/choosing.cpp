/*
 * Turns the texts that rows show into spots to click, and drives menus and file dialogs with them.
 * Rich text is first flattened to plain lines, then the rows are searched in order, and the row
 * found is scrolled into view before its rectangle is measured. Menus go through the same search
 * as lists, one level for each text of a path. The functions that answer modal windows only
 * register a callback with the Desktop, so they must be called before the click that opens the
 * window.
 */
#include "support/windows/choosing.h"

#include <gtest/gtest.h>

#include "core/containers/MStringList.h"
#include "core/text/paths.h"
#include "richtext/MSTMLContent.h"
#include "richtext/MSTMLParagraph.h"
#include "richtext/MSTMLTableRow.h"
#include "support/print.h"
#include "widgets/edits/MEdit.h"
#include "widgets/files/MFileDialog.h"
#include "widgets/files/MFileListBox.h"
#include "widgets/menus/MMenu.h"
#include "widgets/trees/MTreeControlBase.h"

namespace {

// Walks the items in document order and descends into containers and table cells. The runs of a
// paragraph are joined without a separator, as they differ only in markup. Blank paragraphs and
// other kinds of items add no line.
void CollectParagraphs(const MSTMLItem& item, MStringList& lines) {
  if (const auto* container = dynamic_cast<const MSTMLContainer*>(&item)) {
    for (const auto& child : container->GetChildren()) CollectParagraphs(*child, lines);
  } else if (const auto* row = dynamic_cast<const MSTMLTableRow*>(&item)) {
    for (const MSTMLTableCell* cell : row->GetCells()) CollectParagraphs(*cell, lines);
  } else if (const auto* paragraph = dynamic_cast<const MSTMLParagraph*>(&item)) {
    MString line;
    for (const MSTMLRun& run : paragraph->runs) line.Append(run.text);
    if (!line.Trimmed().IsEmpty()) lines.Append(line.Trimmed());
  }
}

// The first match wins, so of two rows with the same text only the upper one can be reached.
// "Peak" matches "Peak" and "Peak\n-3 dB", but not "Peak level".
int32_t FindText(const std::vector<MString>& rows, const MString& text) {
  for (size_t i = 0; i < rows.size(); ++i) {
    if (rows[i] == text || rows[i].FindString(text + "\n") == 0) return static_cast<int32_t>(i);
  }
  throw std::runtime_error("No row " + testing::PrintToString(text) + " among " + testing::PrintToString(rows));
}

Spot MiddleOf(MControl& control, const MRect& rect) {
  return {control, (rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

int32_t Reveal(MListBoxBase& list, const MString& text) {
  const int32_t index = FindRow(list, text);
  // Scrolling moves the rectangles of the rows, so callers ask for a rectangle only after this has
  // returned.
  list.EnsureVisible(index);
  return index;
}

MTreeItem* Reveal(MTreeControlBase& tree, const MString& text) {
  // RowTexts goes through the same indices as GetItemByIndex, so a position among the texts is
  // also the index of the item.
  MTreeItem* item = tree.GetItemByIndex(FindText(RowTexts(tree), text));
  tree.EnsureVisible(item);
  return item;
}

}  // namespace

MString PlainTextOf(const MContentDataRef& content) {
  const auto* richText = dynamic_cast<const MSTMLContent*>(content->GetObject());
  if (!richText) return content.GetText();
  MStringList lines;
  CollectParagraphs(richText->document, lines);
  return lines.Join("\n");
}

std::vector<MString> RowTexts(const MListBoxBase& list) {
  std::vector<MString> texts;
  for (int32_t i = 0; i < list.GetCount(); ++i) texts.push_back(PlainTextOf(list.GetItemContent(i)));
  return texts;
}

std::vector<MString> RowTexts(MTreeControlBase& tree) {
  std::vector<MString> texts;
  for (int32_t i = 0; i < tree.CountRows(); ++i) texts.push_back(PlainTextOf(tree.GetItemByIndex(i)->GetContent()));
  return texts;
}

int32_t FindRow(const MListBoxBase& list, const MString& text) { return FindText(RowTexts(list), text); }

Spot RowSpot(MListBoxBase& list, const MString& text) { return MiddleOf(list, list.GetItemRect(Reveal(list, text))); }

Spot CheckBoxSpot(MListBoxBase& list, const MString& text) {
  return MiddleOf(list, list.GetCheckBoxRect(Reveal(list, text)));
}

Spot RowSpot(MTreeControlBase& tree, const MString& text) {
  MRect row = tree.GetItemRect(Reveal(tree, text));
  // Only the last 8 pixels are kept, so the click lands 4 pixels from the right edge: a right of
  // 200 gives a left of 192 and a middle of 196.
  row.left = row.right - 8;  // clear of the boxes at any depth
  return MiddleOf(tree, row);
}

Spot CheckBoxSpot(MTreeControlBase& tree, const MString& text) {
  return MiddleOf(tree, tree.GetCheckBoxRect(Reveal(tree, text)));
}

Spot ExpandBoxSpot(MTreeControlBase& tree, const MString& text) {
  return MiddleOf(tree, tree.GetExpandBoxRect(Reveal(tree, text)));
}

MMenu& FindOpenMenu(Desktop& desktop) {
  for (MControl* window : desktop.OpenWindows()) {
    // Submenus are menus too, so whichever is met first is traced back to its root.
    if (auto* menu = dynamic_cast<MMenu*>(window)) return menu->GetRootMenu();
  }
  throw std::runtime_error("No menu is open");
}

void ChooseFromMenu(Desktop& desktop, const std::vector<MString>& path) {
  MMenu* menu = nullptr;
  for (const MString& text : path) {
    // The first text belongs to the root menu, each later one to the submenu that the click before
    // it has opened.
    menu = menu ? menu->GetOpenSubmenu() : &FindOpenMenu(desktop);
    if (!menu) throw std::runtime_error("No submenu is open for " + testing::PrintToString(text));
    // Checked before the click, so that a test does not go on as if a disabled entry had been
    // chosen.
    if (!menu->GetItem(FindRow(*menu, text))->enabled) {
      throw std::runtime_error("The entry " + testing::PrintToString(text) + " is disabled");
    }
    desktop.Click(RowSpot(*menu, text));
  }
}

void AnswerMenu(Desktop& desktop, const std::vector<MString>& path) {
  // The path is copied, as the callback runs after this function has returned. The desktop is held
  // by reference and must still exist then.
  desktop.WhenModal([&desktop, path](MControl&) { ChooseFromMenu(desktop, path); });
}

void AnswerFileDialog(Desktop& desktop, const MString& path) {
  desktop.WhenModal([&desktop, path](MControl& window) {
    auto& dialog = dynamic_cast<MFileDialog&>(window);
    auto& pathEdit = Desktop::Find<MEdit>(dialog, "path");
    // The directory is entered before the file name, since both together make up the path compared
    // below. A dialog that shows no path edit has to be in the right directory already.
    if (pathEdit.IsShowing()) {
      pathEdit.SetText(GetRelativePath(GetPathDirectory(path), dialog.GetRootPath()));
      desktop.Click(pathEdit);
      desktop.PressKey(VK_RETURN);
    }
    dialog.SetFileName(GetFileName(path), MFileDialog::UnlessRemembered);
    // Compared before the click on "ok", so that no other file is confirmed by mistake.
    if (dialog.GetSelectedPath() != path) throw std::runtime_error("The dialog does not offer " + PathToNative(path));
    desktop.Click(Desktop::Find(dialog, "ok"));
  });
}
