/*
 * Tests controls that choose from a list of texts: stepping through them, opening a list or a
 * grouped menu, and laying out several kinds on a panel. Lists are built from groups such as "Bus"
 * with a count, and the result is read from the control's text and the number of changes. A short
 * list opens as a window that the test drives directly, whereas a grouped menu is modal and is
 * handled by a function registered before it opens.
 */
#include <map>

#include "core/containers/MStringList.h"
#include "values/MValueList.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MButton.h"
#include "widgets/menus/MMenu.h"
#include "widgets/values/ValueControlTest.h"

namespace {

class Choices : public ValueControlTest {
 protected:
  // Groups of choices such as "Bus 1", "Bus 2".
  std::unique_ptr<MValueList> MakeList(std::initializer_list<std::pair<const char*, int32_t>> groups) {
    // The texts are added to those of earlier calls in the same test, so a second list contains
    // the first one's entries as well.
    for (const auto& [word, count] : groups) {
      for (int32_t i = 1; i <= count; ++i) texts.Append(Format("{0} {1}", word, i));
    }
    return std::make_unique<MValueList>(0, texts);
  }
  static std::vector<int32_t> CountColumns(MControl& menu) {
    std::map<int32_t, int32_t> columns;
    // Buttons with the same left edge form a column. The map sorts by that edge, so the counts
    // come out from left to right.
    for (MButton* button : FindAll<MButton>(menu)) ++columns[button->GetX()];
    std::vector<int32_t> counts;
    for (const auto& column : columns) counts.push_back(column.second);
    return counts;
  }

  MStringList texts;
};

TEST_F(Choices, ASwitcherStepsWithButtonsKeysAndWheel) {
  auto& switcher = Show<MSwitcher>(MakeList({{"Bus", 12}}));
  Click(Find(switcher, "Down"));
  EXPECT_EQ(changes, 0);
  Press(Find(switcher, "Up"));
  PassTime(1000);
  Release();
  // The press and its repeats make seven steps from "Bus 1" within the second.
  EXPECT_EQ(TextOf(switcher), "Bus 8");
  switcher.SetFocus();
  PressKey(VK_DOWN);
  Wheel(switcher, -1);
  EXPECT_EQ(TextOf(switcher), "Bus 6");
  EXPECT_EQ(OpenWindows().size(), 1u);

  switcher.StepIndex(-7);
  // Stepping by index wraps round: from index 5, seven back is -2, and with 12 texts that is index
  // 10. The button above stopped at the first text instead.
  EXPECT_EQ(TextOf(switcher), "Bus 11");
}

TEST_F(Choices, FewAreOfferedInAList) {
  auto& switcher = Add<MSwitcher>(MakeList({{"Bus", 19}}));
  // Both controls share one value, so the second round starts from the "Bus 19" chosen in the
  // first.
  auto& button = Show<MValueButton>(switcher.GetValue());
  for (MControlValue* control : std::initializer_list<MControlValue*>{&switcher, &button}) {
    changes = 0;
    Click(*control);
    PressKey(VK_ESCAPE);
    EXPECT_EQ(changes, 0);

    Click(*control);
    // The cast to a reference throws if the window on top is not a menu.
    auto& menu = dynamic_cast<MMenu&>(TopWindow());
    SavePicture(menu, "values-menu");
    // The middle of 19 entries is the tenth, and a point just above the bottom edge hits the last.
    Click(Spot::Across(menu, 0.5, control == &button ? 0.5 : 0.97));
    EXPECT_EQ(TextOf(*control), control == &button ? "Bus 10" : "Bus 19");
    EXPECT_EQ(changes, 1);

    control->valueMenuAllowed = false;
    Click(*control);
    EXPECT_EQ(OpenWindows().size(), 1u);
  }
}

TEST_F(Choices, HelpMentionsTypingOnlyWhereNoListOpens) {
  const auto countLines = [](MControl& control) {
    MXMLItem help;
    control.FillHelp(help);
    return help.GetSubItems().Count();
  };
  EXPECT_EQ(countLines(Add<MValueButton>(MakeList({{"Bus", 19}}))), 4);
  // The limit lies between 19 and 20 texts. This list has the 19 from the line above plus its own
  // one.
  EXPECT_EQ(countLines(Add<MValueButton>(MakeList({{"Send", 1}}))), 5) << "that makes 20";
}

TEST_F(Choices, AHeldEnterOpensTheListOrChoosesFromIt) {
  auto& switcher = Show<MSwitcher>(MakeList({{"Bus", 5}}));
  switcher.SetFocus();
  const auto hold = [&](int32_t key) {
    for (int32_t repeats = 0; repeats < 20; ++repeats) {
      // Pressing again without a release imitates the repeats of a held key, here over 600
      // milliseconds.
      GetBackend().PressKey(key);
      PassTime(30);
    }
    GetBackend().ReleaseKey(key);
    Settle();
  };
  hold(VK_RETURN);
  // The first press opens the list, and the repeats that follow must not choose from it at once.
  EXPECT_EQ(OpenWindows().size(), 2u);
  PressKey(VK_DOWN);
  hold(VK_RETURN);
  // The other way round, the repeats after the choice must not open the list again.
  EXPECT_EQ(OpenWindows().size(), 1u);
  EXPECT_EQ(TextOf(switcher), "Bus 2");
  EXPECT_EQ(changes, 1);
}

TEST_F(Choices, ManyInGroupsGetAColumnEach) {
  auto& switcher = Show<MSwitcher>(MakeList({{"Bus", 8}, {"#", 3}, {"Send", 8}, {"Main", 1}, {"Cue", 1}}));
  // Registered before the click because the menu is modal: the function has to act while the menu
  // is open, and it ends it by choosing or by Escape.
  WhenModal([&](MControl& menu) {
    SavePicture(menu, "values-groups");
    // In the order of the list, the three "#" texts take columns of 1 and 2, and the single "Main"
    // and "Cue" share the last one.
    EXPECT_EQ(CountColumns(menu), std::vector({8, 1, 2, 8, 2}));
    Click(FindByText(menu, "Send 3"));
  });
  Click(switcher);
  EXPECT_EQ(TextOf(switcher), "Send 3");

  WhenModal([&](MControl&) { PressKey(VK_ESCAPE); });
  PressKey(VK_RETURN);
  EXPECT_EQ(changes, 1);
}

TEST_F(Choices, AControlMayGoWhileItsMenuIsOpen) {
  auto& grouped = Add<MSwitcher>(MakeList({{"Bus", 20}}));
  auto& plain = Show<MSwitcher>(std::make_unique<MValueNumber<int32_t>>(0, 0, 5));
  Click(plain);
  // The open list belongs to a control that is gone now, so it has to close without help.
  delete &plain;
  Settle();
  EXPECT_EQ(OpenWindows().size(), 1u);

  WhenModal([&](MControl& menu) {
    // The control dies inside its own click. The choice that follows has nowhere to go and must
    // not count as a change.
    delete &grouped;
    Click(FindByText(menu, "Bus 3"));
  });
  Click(grouped);
  EXPECT_EQ(changes, 0);
}

TEST_F(Choices, EveryKindStandsOnAPanelWithItsLabel) {
  using enum MValueControlKind;
  for (const Look look : {Look::Dark, Look::Light}) {
    SetLook(look);
    MWindow& panel = MakeWindow("panel", "Values");
    auto& knob = AddValueControl(panel, Knob, "Gain", "gain", std::make_unique<MValueGain>(6, -24, 24));
    auto& tracker = AddSimpleValueControl(panel, Knob, "Frequency", "frequency",
                                          std::make_unique<MValueFrequency>(1000, 20, 20000));
    tracker.minClientSizeX = 220;
    AddValueControl(panel, Button, "Depth", "depth", std::make_unique<MValuePercents>(0.3, 0, 1));
    panel.AddLabeledControl("Range", panel.Add<MTracker>("range", &value, &upper));
    panel.AddLabeledControl("Output", panel.Add<MSwitcher>("output", MakeList({{"Bus", 3}})));
    panel.AddLabeledControl("Threshold", panel.Add<MArrowSlider>("threshold", &upper));
    panel.AddLabeledControl("Phase", panel.Add<MRotator>("phase", &upper));
    Open(panel);
    SavePicture(panel, look == Look::Dark ? "values-dark" : "values-light");

    // A knob was asked for, but the simple variant gives a tracker.
    EXPECT_EQ(tracker.controlType, MControlType::Tracker);
    // The knob starts where the labels start and ends where the tracker ends, so it takes up both
    // columns.
    EXPECT_EQ(knob.GetX(), FindByText(panel, "Frequency").GetX());
    EXPECT_EQ(knob.GetRect().right, tracker.GetRect().right);
    EXPECT_GT(tracker.GetY(), knob.GetRect().bottom);
    Destroy(panel);
  }
}

}  // namespace
