/*
 * Tests the dialog that chooses one string from a list, with a tree of groups beside it when there
 * are any. Fill splits names such as "Band 2 - Q" into a path, whose last part is the string and
 * the rest its groups. What happens inside the dialog is registered with WhenModal before
 * ShowModal, which returns only after the dialog closes.
 */
#include "support/throws.h"
#include "widgets/lists/ItemsTest.h"
#include "widgets/lists/MStringListBoxWithTree.h"
#include "widgets/trees/MTreeControl.h"

namespace {

using testing::ElementsAre;

class MStringListBoxWithTreeTest : public ItemsTest {
 protected:
  // Their values are 100, 101 and so on.
  void Fill(std::initializer_list<MString> names) {
    int32_t value = 100;
    for (const MString& name : names) {
      MStringList path;
      name.SplitByString(" - ", path);
      chooser.AddString(path, value++);
    }
  }

  MStringListBoxWithTreeWindow& chooser = Make<MStringListBoxWithTreeWindow>("chooser", "Select parameter", "Global");
};

TEST_F(MStringListBoxWithTreeTest, GroupsLeadToTheirStrings) {
  // The values are 100 to 105 in this order. Groups are merged regardless of case, so "band 1"
  // joins "Band 1", but the strings "Q" and "q" stay two entries. "Gain" has no group and goes
  // under "Global".
  Fill({"Gain", "Band 1 - Frequency", "band 1 - Q", "Band 2 - Q", "Band 2 - Dynamics - Attack", "Band 1 - q"});
  chooser.SelectValue(105);
  WhenModal([&](MControl& window) {
    auto& tree = Find<MTreeControl>(window, "tree");
    auto& list = Find<MStringListBox>(window, "list");
    EXPECT_THAT(RowTexts(tree), ElementsAre("Global", "Band 1", "Band 2", "Dynamics"));
    EXPECT_THAT(RowTexts(list), ElementsAre("Frequency", "Q", "q"));
    EXPECT_EQ(chooser.GetSelectedValue(), 105);
    EXPECT_FALSE(Find(window, "listsingle").IsShowing());
    SavePicture(window, "list-with-tree");
    Click(RowSpot(tree, "Dynamics"));
    DoubleClick(RowSpot(list, "Attack"));
  });
  EXPECT_EQ(chooser.ShowModal(nullptr), MModalValue::Ok);
  EXPECT_EQ(chooser.GetSelectedValue(), 104);
}

TEST_F(MStringListBoxWithTreeTest, WithoutGroupsTheSingleListAnswersAlsoAfterClosing) {
  Fill({"Gain", "Mix", "Width"});
  chooser.SelectValue(101);
  EXPECT_THROWS(chooser.SelectValue(7), "Unknown item to set.", MExceptionGeneral);
  WhenModal([&](MControl& window) {
    EXPECT_FALSE(Find(window, "tree").IsShowing());
    Click(RowSpot(Find<MStringListBox>(window, "listsingle"), "Width"));
    Click(Find(window, "okbutton"));
  });
  EXPECT_EQ(chooser.ShowModal(nullptr), MModalValue::Ok);
  // Asked after the dialog has closed, so the answer must not depend on its lists.
  EXPECT_EQ(chooser.GetSelectedValue(), 102);
}

}  // namespace
