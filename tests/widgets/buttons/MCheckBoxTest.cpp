/*
 * Checks how a box moves between off, on and grayed by click, key, code and stored state, and how
 * a group keeps a single box on. A state can live in the box or in a bound bool, which has no room
 * for grayed.
 */
#include "widgets/WidgetTest.h"
#include "widgets/buttons/MCheckBox.h"

namespace {

using CheckBoxTest = WidgetTest;

TEST_F(CheckBoxTest, ClickAndEnterToggleIt) {
  bool loop = false;
  int changes = 0;
  auto& box = column.Add<MCheckBox>("loop", "Loop", &loop, [&] { ++changes; });
  Open(window);

  Click(box);
  EXPECT_TRUE(loop);
  // Space leaves the box alone; only Enter toggles it from the keyboard.
  PressKey(VK_SPACE);
  EXPECT_TRUE(loop);
  PressKey(VK_RETURN);
  EXPECT_FALSE(loop);
  // Setting the state from code reaches the bound variable but not the handler, so the count stays
  // at the two user actions.
  box.SetChecked(true);
  Settle();
  EXPECT_TRUE(loop);
  EXPECT_EQ(changes, 2);
}

TEST_F(CheckBoxTest, OnlyAThreeStateBoxTurnsGrayed) {
  auto& three = Load<MCheckBox>(Element("checkbox", {{"text", "Three"}, {"threestate", "1"}, {"check", "1"}}));
  auto& two = column.Add<MCheckBox>("two", "Two", MCheckBoxState::Grayed);
  Open(window);
  // Starting from on, the cycle is grayed, off, on.
  for (const auto state : {MCheckBoxState::Grayed, MCheckBoxState::Off, MCheckBoxState::On}) {
    Click(three);
    EXPECT_EQ(three.GetState(), state);
  }
  // A two-state box can be made grayed, but a click takes it to off and never back.
  Click(two);
  EXPECT_EQ(two.GetState(), MCheckBoxState::Off);
}

TEST_F(CheckBoxTest, StatesFromOutsideAreLimited) {
  EXPECT_EQ(column.Add<MCheckBox>("high", "", 7).GetState(), MCheckBoxState::Grayed);
  EXPECT_EQ(column.Add<MCheckBox>("low", "", -1).GetState(), MCheckBoxState::Off);

  auto& box = column.Add<MCheckBox>("box", "", true);
  // 256 has to become 2: cut to a byte before being limited, it would turn into 0.
  const std::pair<const char*, const char*> cases[] = {{"3", "2"}, {"-5", "0"}, {"256", "2"}};
  for (const auto& [stored, loaded] : cases) {
    Restore(box, {{"check", stored}});
    EXPECT_EQ(Saved(box, "check"), loaded) << stored;
  }
  Restore(box, {});
  EXPECT_TRUE(box.IsChecked()) << "the state that it was made with";

  bool flag = false;
  auto& bound = column.Add<MCheckBox>("flag", "", &flag);
  Restore(bound, {{"check", "2"}});
  // The bool keeps only that the box is on, so a stored 2 comes back as 1.
  EXPECT_EQ(Saved(bound, "check"), "1");
}

TEST_F(CheckBoxTest, GroupKeepsOneOn) {
  MCheckBoxGroup group;
  auto& first = group.Add(column.Add<MCheckBox>("first", "First", true));
  auto& second = group.Add(column.Add<MCheckBox>("second", "Second", true));
  auto& third = group.Add(column.Add<MCheckBox>("third", "Third"));
  EXPECT_FALSE(second.IsChecked());
  // The group must forget a deleted box, as the clicks below still go through its list.
  delete &third;
  Open(window);

  // The second round clicks a box that is already on, which must not leave the group with none.
  for (int click = 0; click < 2; ++click) {
    Click(second);
    EXPECT_TRUE(second.IsChecked());
    EXPECT_FALSE(first.IsChecked());
    EXPECT_EQ(group.GetSelected(), &second);
  }
}

}  // namespace
