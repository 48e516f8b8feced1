/*
 * Binds controls in a window to variables, or to pairs of getter and setter, and then drives them
 * from both ends. Input on a control has to reach the variable, and Refresh has to bring a changed
 * variable back to the control. The lock and the callback given to MBindings write into one log,
 * so that a test can compare the order of locking, setting and telling as a string.
 */
#include "values/MValueEnum.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/ValueControlTest.h"

namespace {

class Bindings : public ValueControlTest {
 protected:
  static auto Number() { return std::make_unique<MValueNumber<double>>(500, 0, 1000); }

  std::string log;
  struct LoggingLock final : MSynchronizer {
    explicit LoggingLock(std::string& to) : log(to) {}
    int32_t Lock(int32_t) override { return log += '(', 0; }
    void Unlock() override { log += ')'; }
    std::string& log;
  } lock{log};
  // Declared after the log and the lock, so that it is destroyed before them: it holds the address
  // of the lock, and its callback writes to the log.
  std::unique_ptr<MBindings> bindings = std::make_unique<MBindings>(&lock, [this] { log += "told"; });
  float gain = 100;
};

TEST_F(Bindings, AnEditIsWrittenUnderTheLockAndThenTold) {
  auto& knob = bindings->Bind(
      Show<MKnob>(Number()), [&] { return gain; },
      [&](float edited) {
        gain = edited;
        log += "set";
      });
  // 100 in a range from 0 to 1000. The number itself began at 500, so binding alone has brought
  // the variable's value in.
  EXPECT_EQ(knob.GetValue()->Get01(), 0.1);
  log.clear();
  Wheel(knob, 2);
  EXPECT_EQ(gain, 102);
  EXPECT_EQ(log, "(set)told");
  RightClick(knob);
  EXPECT_EQ(gain, 500);
}

TEST_F(Bindings, EveryKindOfControlEditsItsVariableAndFollowsIt) {
  bool loop = true, solo = false;
  auto font = MStdFont::Italic;
  int32_t voices = 3;
  auto& box = bindings->Bind(Add<MCheckBox>("Loop"), loop);
  auto& button = bindings->Bind(Add<MButton>("Solo"), solo);
  auto& fonts = bindings->Bind(Add<MSwitcher>(std::make_unique<MValueEnum<MStdFont>>(MStdFont::Normal)), font);
  // The number begins at 2 and voices at 3: a step up gives 4 only if binding has taken over the
  // 3.
  auto& count = bindings->Bind(Show<MSwitcher>(std::make_unique<MValueNumber<int32_t>>(2, 2, 8)), voices);
  Click(box);
  Click(button);
  Wheel(fonts, 1);
  Wheel(count, 1);
  EXPECT_EQ(std::tuple(loop, solo, font, voices), std::tuple(false, true, MStdFont::Small, 4));

  std::tie(loop, solo, font, voices) = std::tuple(true, false, MStdFont::Bold, 8);
  log.clear();
  bindings->Refresh();
  Settle();
  EXPECT_TRUE(box.IsChecked() && !button.IsSwitched());
  EXPECT_EQ(TextOf(fonts) + TextOf(count), "bold8");
  // One lock around the refresh of all four, and no "told", as nobody has edited anything.
  EXPECT_EQ(log, "()");
}

TEST_F(Bindings, ARefreshNeitherRepaintsForNothingNorLosesAnEditOnItsWay) {
  auto& knob = bindings->Bind(Show<MKnob>(Number()), gain);
  Settle();
  bindings->Refresh();
  EXPECT_TRUE(knob.GetPendingUpdateRect().IsEmpty());
  knob.StepValue(5);
  // The knob is already at 105 and gain still at 100; the edit on its way must win.
  bindings->Refresh();
  Settle();
  EXPECT_EQ(gain, 105);
  knob.StepValue(5);
  gain = 50;  // as when a modulator gives it back
  bindings->Refresh();
  Settle();
  EXPECT_EQ(gain, 110);
}

TEST_F(Bindings, AnEditThatTheModelRefusesIsTakenBack) {
  auto& box = bindings->Bind(
      Show<MCheckBox>("Loop"), [] { return false; }, [](bool) {});
  Click(box);
  bindings->Refresh();
  EXPECT_FALSE(box.IsChecked());
}

TEST_F(Bindings, AnIntervalMovesAsAWhole) {
  double from = 700, to = 900;
  auto& tracker = bindings->Bind(Show<MTracker>(Number(), Number()), from);
  bindings->BindCopy(
      {tracker, MControlValue::Which::Second}, [&] { return to; }, [&](double edited) { to = edited; });
  EXPECT_EQ(tracker.GetValueLook().position, 0.7);
  // The new start of 950 lies beyond the old end of 900, so the pair is out of order while only
  // one of them has been taken over.
  from = 950, to = 1000;
  bindings->Refresh();
  Wheel(tracker, -1, MModifierAlt);
  EXPECT_EQ(std::pair(from, to), std::pair(950.0, 996.0));
}

TEST_F(Bindings, ASetterMayTearTheEditorDown) {
  auto& gone = bindings->Bind(Add<MKnob>(Number()), gain);
  auto& box = Show<MCheckBox>("Rebuild");
  bindings->Bind(
      box, [] { return false; },
      [&](bool) {
        delete &box;
        bindings.reset();
      });
  delete &gone;
  // Gives Refresh a change to deliver to the knob that was just deleted.
  gain = 1;
  bindings->Refresh();
  log.clear();
  Click(box);
  // The lock is released although the setter has deleted both the box and the bindings, and nobody
  // is told afterwards.
  EXPECT_EQ(log, "()");
}

}  // namespace
