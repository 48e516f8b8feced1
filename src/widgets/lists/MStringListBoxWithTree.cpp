/*
 * Lets the user choose a string from groups shown in a tree, or from a single list when there are
 * no groups. AddString collects the entries and builds the tree as it goes. Actualise then copies
 * the entries of the selected group into m_items, which both lists show, and it runs again
 * whenever the tree's selection changes. Realign decides which of the two views is seen. The
 * window variant adds buttons and takes a double click as Ok.
 */
#include "widgets/lists/MStringListBoxWithTree.h"

#include "core/text/Translate.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/scrolling/MSplitter.h"
#include "widgets/trees/MTreeControl.h"

MStringListBoxWithTree::MStringListBoxWithTree(MControl* parentControl, const MString& controlName,
                                               const MString& rootText)
    : MContainer(parentControl, controlName),
      m_splitter(Add<MSplitter>("splitter", false)),
      m_tree(m_splitter.Add<MTreeControl>("tree")),
      m_list(m_splitter.Add<MStringListBox>("list")),
      m_singleList(Add<MStringListBox>("listsingle")) {
  m_tree.CreateRootItem().content = rootText;
  m_tree.SetSelectedItem(m_tree.GetRoot(), false);
  m_tree.SetMinClientSize(200, 200);
  m_tree.SelectEvent.Connect(this, [this] { Actualise(); });
  m_tree.SetHelpText(Translate("<name>Tree</name> contains the groups. Select one to see what is in it."));

  for (MStringListBox* list : {&m_list, &m_singleList}) {
    list->SetHelpText(Translate("<name>List</name> contains what you can choose. Double-click an entry to take it."));
  }
  m_list.SetItemList(&m_items);
  m_list.SetMinClientSize(200, 200);
  m_singleList.SetItemList(&m_items);
  m_singleList.SetMinClientSize(300, 200);

  m_splitter.SetGridSize(2, 1);
  m_splitter.SetCellControl(0, 0, &m_tree);
  m_splitter.SetCellControl(1, 0, &m_list);
  SetClientControl(&m_splitter);
}

// The lists are deleted later than the items.
MStringListBoxWithTree::~MStringListBoxWithTree() {
  m_list.SetItemList(nullptr);
  m_singleList.SetItemList(nullptr);
}

void MStringListBoxWithTree::AddString(const MStringList& path, int32_t value) {
  if (path.IsEmpty()) return;
  MTreeControlItem* group = m_tree.GetRoot();
  MString key;
  for (int32_t i = 0; i < path.Count() - 1; ++i) {
    // The key is the whole path, so groups of one name under different parents stay apart. For the
    // path Drums, Soft, Deep the keys are "Drums" and "Drums#Soft", and "Deep" becomes an entry of
    // the second group.
    key = i == 0 ? path[i] : key + "#" + path[i];
    if (const auto* known = m_groups.Find(key)) {
      group = known->value;
    } else {
      group = &group->EmplaceChild(path[i]);
      m_groups.Insert({key, group});
    }
  }
  m_entries.Append({group, path[path.Count() - 1], value});
}

void MStringListBoxWithTree::SelectValue(int32_t value) {
  const auto entry = std::ranges::find(m_entries, value, &Entry::value);
  if (entry == m_entries.end()) throw MException("", Translate("Unknown item to set."), MExceptionGeneral);
  m_tree.SetSelectedItem(entry->group, false);
  // The rows must be those of the new group before the selection is set, since SetSelected ignores
  // an index beyond the end.
  Actualise();
  // By its place, not by its text: two strings of a group may read the same.
  const auto row = static_cast<int32_t>(std::ranges::count(m_entries.begin(), entry, entry->group, &Entry::group));
  // The row is the number of entries of the same group ahead of this one: with groups A, B, A, A
  // the last entry gets 2.
  m_list.SetSelected(row, false);
  m_singleList.SetSelected(row, false);
}

int32_t MStringListBoxWithTree::GetSelectedValue() const {
  const MStringListBoxItem* item = GetShownList().GetCurrentItem();
  // The row carries its place in m_entries, not its place in the list, so entries may only be
  // appended while rows refer to them.
  return item ? m_entries[static_cast<int32_t>(item->userData.GetValue())].value : 0;
}

void MStringListBoxWithTree::Realign() {
  const bool grouped = !m_tree.GetRoot()->IsLeaf();
  {
    const MRootRedrawGuard notYet(*this);
    m_splitter.SetVisible(grouped);
    m_singleList.SetVisible(!grouped);
    SetClientControl(grouped ? static_cast<MControl*>(&m_splitter) : &m_singleList);
  }
  Actualise();
  MControl::Realign();
}

void MStringListBoxWithTree::Actualise() {
  m_items.Clear();
  for (int32_t i = 0; i < m_entries.Count(); ++i) {
    if (m_entries[i].group != m_tree.GetSelectedItem()) continue;
    m_items.Append(std::make_unique<MStringListBoxItem>(m_entries[i].text, intptr_t{i}));
  }
  // The lists do not notice changes to the shared m_items by themselves.
  m_list.Actualise();
  m_singleList.Actualise();
}

MStringListBoxWithTreeWindow::MStringListBoxWithTreeWindow(const MString& windowName, const MString& title,
                                                           const MString& rootText)
    : MStringListBoxWithTree(nullptr, windowName, rootText) {
  CreateWindow(nullptr, title);
  SaveOnlyPlacement();
  captionButtons &= ~MCaptionHelp;
  m_list.leftDoubleClickEvent.Connect(this, &MStringListBoxWithTreeWindow::OnListDoubleClick);
  m_singleList.leftDoubleClickEvent.Connect(this, &MStringListBoxWithTreeWindow::OnListDoubleClick);
  MOkCancelButtons::Create(*this);
}

void MStringListBoxWithTreeWindow::OnListDoubleClick(MOnClickParams*) {
  // An empty list has no current item, and a double click there leaves the window open.
  if (GetShownList().GetCurrentItem()) Close(MModalValue::Ok);
}
