/*
 * Exercises a tree control on a small fixed tree and on folders whose children are computed on
 * demand. Rows are derived from the nodes: a node has a row if the nodes above it are open, and
 * selection, scrolling and saved state have to stay valid as nodes open, close or disappear. The
 * fixture loads the tree first; a test then opens it with room for a chosen number of rows, acts
 * by mouse, key or call, and compares row texts, selection and top row.
 */
#include <map>

#include "widgets/lists/ItemsTest.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/trees/MTreeControl.h"

namespace {

using testing::ElementsAre;

// Nodes are open unless the description says otherwise, so seven of the ten have a row at first:
// those below Vocals are hidden.
constexpr const char* kDescription = R"(<treecontrol itemchecks="1"><item text="All">
    <item text="Drums"><item text="Kick"/><item text="Snare" enabled="0"/><item text="Hats" check="2"/></item>
    <item text="Vocals" open="0"><item text="Lead"><item text="Air"/></item><item text="Choir"/></item>
    <item text="Master" icon="directory" hascheckbox="0"/></item></treecontrol>)";

class MTreeControlTest : public ItemsTest {
 protected:
  MTreeControlTest() { Load(kDescription); }

  void Load(const char* text) {
    MXMLItem description = ParseXml(text);
    tree.LoadFromXML(description);
  }
  // The room is an exact multiple of the row height, so the tests can count on which row heads the
  // view after scrolling.
  void ShowRows(int32_t rows) { OpenWithRoom(tree, {300, rows * tree.GetItemHeight()}); }
  // Walks down from the root, one child for each step; an empty path gives the root. Every step
  // must exist, since the result of one search is used for the next.
  MTreeControlItem* Node(std::initializer_list<MString> path) {
    MTreeControlItem* item = tree.GetRoot();
    for (const MString& step : path) item = item->FindChild(step);
    return item;
  }
  MString Selected() { return tree.GetSelectedItem()->GetIdentifier(); }
  MString Top() { return tree.GetFirstVisibleItem()->GetIdentifier(); }

  MTreeControl& tree = MakeAlone<MTreeControl>();
};

TEST_F(MTreeControlTest, RowsAreWhatOpenNodesLeadTo) {
  ShowRows(10);
  EXPECT_THAT(RowTexts(tree), ElementsAre("All", "Drums", "Kick", "Snare", "Hats", "Vocals", "Master"));
  EXPECT_EQ(Selected(), "All");
  // Its parent Vocals is closed, so the node exists but has no row.
  EXPECT_EQ(tree.GetItemIndex(Node({"Vocals", "Lead"})), -1);
  // Names are found without regard to case, while the path is built from the real names and leaves
  // out the root.
  EXPECT_EQ(tree.GetItemPath(Node({"vocals", "LEAD", "Air"})), "Vocals/Lead/Air");
  const int32_t rootBox = tree.GetCheckBoxRect(tree.GetRoot()).left;
  Click(RowSpot(tree, "Kick"));
  SavePicture(*tree.root, "tree");

  tree.showRoot = false;
  tree.Actualise();
  EXPECT_EQ(tree.GetItemIndex(tree.GetRoot()), -1);
  // Without the root, its children move one level to the left and stand where the root stood.
  EXPECT_EQ(tree.GetCheckBoxRect(Node({"Drums"})).left, rootBox);
  for (const int32_t key : {VK_HOME, VK_UP, VK_PRIOR}) PressKey(key);
  EXPECT_EQ(Selected(), "Drums");

  tree.OpenAll(tree.GetRoot(), true);
  // All ten nodes are open now, less the hidden root.
  EXPECT_EQ(tree.CountRows(), 9);
}

TEST_F(MTreeControlTest, TheBoxesDoNotSelect) {
  ShowRows(10);
  const int& selections = Count(tree.SelectEvent);
  const int& checks = Count(tree.CheckEvent);
  const int& openings = Count(tree.OpenEvent);
  for (const char* row : {"Kick", "Snare", "Hats"}) Click(CheckBoxSpot(tree, row));
  EXPECT_EQ(Node({"Drums", "Kick"})->GetCheck(), MCheckBoxState::On);
  EXPECT_EQ(Node({"Drums", "Snare"})->GetCheck(), MCheckBoxState::Off);
  // Hats was on from the start, so the click turned it off. Snare is disabled and ignored its
  // click, which makes two checks in all.
  EXPECT_EQ(Node({"Drums", "Hats"})->GetCheck(), MCheckBoxState::Off);
  // The seven rows leave the bottom of the view empty, and a click there selects nothing.
  Click({tree, 200, tree.innerRect.bottom});
  Click(ExpandBoxSpot(tree, "Vocals"));
  EXPECT_EQ(selections, 0);

  DoubleClick(RowSpot(tree, "Lead"));
  EXPECT_FALSE(Node({"Vocals", "Lead"})->IsOpen());
  Click(ExpandBoxSpot(tree, "Vocals"));
  EXPECT_EQ(Selected(), "Vocals") << "the selection does not vanish with its row";
  // The selection went to Lead and then, as the branch closed, to Vocals, but one event is counted
  // for both moves.
  EXPECT_EQ(selections, 1);
  EXPECT_EQ(checks, 2);
  EXPECT_EQ(openings, 3);
}

TEST_F(MTreeControlTest, KeysMoveTheSelectionAndTheViewFollows) {
  ShowRows(3);
  // With three rows in view, a page is three rows: from All, row 0, it leads to Snare, row 3, and
  // the view starts at Drums, row 1. Enter on Vocals opens it and scrolls it to the top to make
  // room for its children.
  const struct {
    int32_t key;
    const char *selected, *top;
  } steps[] = {{VK_UP, "All", "All"},        {VK_NEXT, "Snare", "Drums"},     {VK_END, "Master", "Hats"},
               {VK_UP, "Vocals", "Hats"},    {VK_RETURN, "Vocals", "Vocals"}, {VK_DOWN, "Lead", "Vocals"},
               {VK_PRIOR, "Snare", "Snare"}, {VK_HOME, "All", "All"}};
  for (const auto& step : steps) {
    SCOPED_TRACE(&step - steps);
    PressKey(step.key);
    EXPECT_EQ(Selected(), step.selected);
    EXPECT_EQ(Top(), step.top);
    // The scrollbar counts in rows, so its position equals the index of the top row.
    EXPECT_EQ(tree.GetScrollBar().GetScrollPosition(), tree.GetItemIndex(tree.GetFirstVisibleItem()));
  }
  PressKey(VK_SPACE);
  EXPECT_EQ(tree.GetRoot()->GetCheck(), MCheckBoxState::On);
}

TEST_F(MTreeControlTest, TheWheelScrollsWhileThereIsSomethingToScroll) {
  ShowRows(3);
  Wheel(tree, -2);
  EXPECT_EQ(Top(), "Kick");
  EXPECT_EQ(Selected(), "All");
  tree.ToggleOpen(Node({"Drums"}));
  // Four rows remain, All, Drums, Vocals and Master, and the view goes back to the first of them.
  EXPECT_EQ(Top(), "All") << "the top row was closed away";
  ShowRows(10);
  Wheel(tree, -2);
  // Everything fits now, so the wheel moves the selection instead, by one row for this whole turn.
  EXPECT_EQ(Selected(), "Drums");
}

TEST_F(MTreeControlTest, TheFirstLayoutRevealsTheSelection) {
  Load(R"(<t><item text="r" selected="1"><item text="a"/><item text="b"/><item text="c"/>
      <item text="d" open="0"><item text="e" selected="1"/></item></item></t>)");
  Open(*tree.root);
  // Two nodes are marked as selected and the later one counts. Its closed parent has to open for
  // it to get a row.
  EXPECT_EQ(Selected(), "e");
  EXPECT_GE(tree.GetVisibleRow(tree.GetSelectedItem()), 0);
}

TEST_F(MTreeControlTest, TheStateComesBackAsFarAsItsNodesAreThere) {
  ShowRows(3);
  tree.ToggleOpen(Node({"Drums"}));
  tree.ToggleOpen(Node({"Vocals"}));
  tree.SetSelectedItem(Node({"Vocals", "Lead", "Air"}), false);
  MXMLItem state;
  ASSERT_TRUE(tree.SaveState(state));

  Load(kDescription);
  // The saved path Vocals/Lead/Air now breaks at its last step, so the selection falls back to
  // Lead, the deepest node still found.
  Node({"Vocals", "Lead", "Air"})->content = "Renamed";
  tree.LoadState(state);
  EXPECT_THAT(RowTexts(tree), ElementsAre("All", "Drums", "Vocals", "Lead", "Renamed", "Choir", "Master"));
  EXPECT_EQ(Selected(), "Lead");
  // Air was row 4 when it was selected, so the view of three rows started at row 2.
  EXPECT_EQ(Top(), "Vocals");
  EXPECT_EQ(Node({"Drums", "Hats"})->GetCheck(), MCheckBoxState::On);
}

TEST_F(MTreeControlTest, NothingPointsAtDeletedNodes) {
  ShowRows(3);
  const int& checks = Count(tree.CheckEvent);
  tree.SetSelectedItem(Node({"Drums", "Kick"}), false);
  tree.SetFirstVisibleItem(Node({"Drums", "Kick"}));
  tree.ToggleCheck(Node({"Drums", "Kick"}));
  Node({"Drums"})->DeleteChildren();
  Settle();
  // The event of the check was still waiting when its node was deleted, and it must be dropped
  // with the node.
  EXPECT_EQ(checks, 0);
  EXPECT_EQ(tree.GetSelectedItem(), nullptr);

  tree.SetSelectedItem(Node({"Vocals", "Choir"}), false);
  tree.RemoveItem(Node({"Vocals"}), false);
  // The selected node went with its parent, so the sibling before the removed node takes over.
  EXPECT_EQ(Selected(), "Drums");
  EXPECT_THAT(RowTexts(tree), ElementsAre("All", "Drums", "Master"));
  EXPECT_EQ(Node({"Master"})->GetPrevious(), Node({"Drums"}));

  {
    MTreeControlItem borrowed("Mine");
    // A root passed by pointer stays the caller's. When it is destroyed at the end of this block,
    // the tree has to let go of it and be left without rows.
    tree.SetRoot(&borrowed);
    EXPECT_THAT(RowTexts(tree), ElementsAre("Mine"));
  }
  Click(tree);
  EXPECT_EQ(tree.CountRows(), 0);
}

// Folders that are listed when they are needed. One that the disk does not know can't be read.
using Disk = std::map<std::string, std::vector<MString>>;

// Its children come from the disk map, looked up by the folder's plain name. The map is held by
// reference, so it must outlive the nodes.
class Folder : public MTreeItemT<Folder> {
 public:
  Folder(const Disk& disk, const MString& name)
      : MTreeItemT({.computedChildren = true, .caseSensitive = true}), m_disk(disk), m_name(name) {}
  MString GetIdentifier() const override { return m_name; }
  MContentDataRef GetContent() const override { return m_name; }

 private:
  const std::vector<MString>& List() const {
    if (!m_disk.contains(Utf8(m_name))) throw MException("", "No access.", MExceptionGeneral);
    return m_disk.at(Utf8(m_name));
  }
  void LoadChildren() override {
    for (const MString& name : List()) EmplaceChild(m_disk, name);
  }
  // Tells whether there is anything to expand without creating child nodes; it fails like a real
  // reading if the name is unknown.
  bool ProbeIsEmpty() override { return List().empty(); }

  const Disk& m_disk;
  MString m_name;
};

TEST_F(MTreeControlTest, ComputedChildrenAreReadAtEachOpening) {
  Disk disk = {{"/", {"Music", "music", "locked"}}, {"Music", {}}, {"music", {"old"}}, {"old", {}}, {"new", {}}};
  auto& folders = MakeAlone<MTreeControlT<Folder>>();
  Folder& top = folders.SetRoot(std::make_unique<Folder>(disk, "/"));
  top.SetOpen(true);
  OpenWithRoom(folders, {300, 200});
  EXPECT_EQ(top.FindChildIndex("music"), 1);
  // An exact match is preferred; without one, the first name that differs in case alone is taken.
  EXPECT_EQ(top.FindChildIndex("MUSIC"), 0);
  EXPECT_FALSE(top.GetChild(1)->AreChildrenRead());

  Click(ExpandBoxSpot(folders, "locked"));
  // Reading failed, so the folder stays closed, but it is not taken for an empty one and can be
  // tried again.
  EXPECT_FALSE(top.GetChild(2)->IsOpen() || top.GetChild(2)->IsLeaf());
  Click(ExpandBoxSpot(folders, "music"));
  EXPECT_THAT(RowTexts(folders), ElementsAre("/", "Music", "music", "old", "locked"));

  // A folder that was known to be empty gets its first child.
  Folder& empty = *top.GetChild(0);
  ASSERT_TRUE(empty.IsLeaf());
  empty.EmplaceChild(disk, "new");
  // The child is put on the disk too, since opening the folder reads its list anew. Toggling three
  // times opens, closes and opens it, and the child must appear once.
  disk["Music"] = {"new"};
  for (int i = 0; i < 3; ++i) folders.ToggleOpen(&empty);
  Click(RowSpot(folders, "new"));

  MXMLItem state;
  folders.SaveState(state);
  folders.LoadState(state);
  EXPECT_THAT(RowTexts(folders), ElementsAre("/", "Music", "new", "music", "old", "locked"));
  EXPECT_EQ(folders.GetItemPath(folders.GetSelectedItem()), "Music/new");
  // The nodes refer to the local disk map, which is gone before the fixture is, so the tree is
  // destroyed here.
  Destroy(*folders.root);
}

}  // namespace
