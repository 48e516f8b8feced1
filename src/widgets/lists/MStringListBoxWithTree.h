// Lets the user choose one of many named values that are grouped by a path: a tree of the groups on the left, the names
// of the selected group on the right. Without any group it is a single list.
//
//   MStringListBoxWithTreeWindow chooser("ParameterSelector", title, Translate("Global"));
//   chooser.AddString(path, index);
//   chooser.SelectValue(current);
//   if (chooser.ShowModal(this) == MModalValue::Ok) current = chooser.GetSelectedValue();
#pragma once

#include "core/containers/MNameHash.h"
#include "core/containers/MStringList.h"
#include "gui/controls/MContainer.h"
#include "widgets/lists/MListBox.h"

class MSplitter;
class MTreeControl;
class MTreeControlItem;

class MStringListBoxWithTree : public MContainer {
 public:
  // The root text names the group of the strings that have none.
  MStringListBoxWithTree(MControl* parentControl, const MString& controlName, const MString& rootText);
  ~MStringListBoxWithTree() override;

  // The last element is the string; those before it name its groups from the outside in, whatever their letter case.
  void AddString(const MStringList& path, int32_t value);
  // Throws when no string has the value.
  void SelectValue(int32_t value);
  // 0 when the selected group is empty.
  int32_t GetSelectedValue() const;

  void Realign() override;
  void Actualise() override;

 protected:
  // The one of the two that the user sees.
  MStringListBox& GetShownList() const { return m_singleList.flags.visible ? m_singleList : m_list; }

  MSplitter& m_splitter;
  MTreeControl& m_tree;
  MStringListBox& m_list;
  MStringListBox& m_singleList;

 private:
  struct Entry {
    MTreeControlItem* group;
    MString text;
    int32_t value;
  };

  MList<Entry> m_entries;
  MNameHash<32, MNameValue<MTreeControlItem*>> m_groups;  // by their paths
  MOwnedList<MStringListBoxItem> m_items;                 // of the selected group, for both lists
};

// The same in a modal window with Ok and Cancel. A double click on a string is Ok.
class MStringListBoxWithTreeWindow : public MStringListBoxWithTree {
 public:
  MStringListBoxWithTreeWindow(const MString& windowName, const MString& title, const MString& rootText);

 private:
  void OnListDoubleClick(MOnClickParams* params);
};
