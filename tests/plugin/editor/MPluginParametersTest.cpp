/*
 * Shows the parameters of an effect in a panel and drives it as a user would, with clicks and
 * typed text. The effect runs in a real plug-in host, and the panel is built from its records once
 * a test has arranged them. An edit goes from the control to the record and is then told to the
 * effect and to the panel's owner, while changes from elsewhere must appear without being told
 * again. Updates may wait for the event loop, so tests let the window settle before they look.
 */
#include <gmock/gmock.h>

#include "gui/layouts/layouts.h"
#include "plugin/TestEffect.h"
#include "plugin/editor/MPluginParameters.h"
#include "plugin/effect/MPluginHost.h"
#include "support/windows/WindowTest.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/edits/MEdit.h"

namespace {

using testing::ElementsAre;

// Keeps the numbers the panel reports, in order, to compare with what the effect heard.
struct Panel : MPluginParameters {
  using MPluginParameters::MPluginParameters;
  void OnParameterChanged(int32_t index) override { told.push_back(index); }
  std::vector<int32_t> told;
};

class ParameterPanel : public WindowTest {
 protected:
  // In the order in which the effect appends its records, as these are their numbers.
  enum { Gain, Attack, Section, Shape, Steps, Bypass };

  ParameterPanel() {
    // The host owns the effect. The cast below holds because the entry point is the one for this
    // very type.
    MPluginSystem::CreatePlugin(PluginEntry<TestEffect>, "Test", &m_host);
    m_effect = static_cast<TestEffect*>(m_host->GetPluginObject());
  }
  // The window goes first: its panel still points to the host, which is destroyed after this body.
  ~ParameterPanel() override { Destroy(m_window); }

  // Looks are read from the records here, so a test sets them before the call. The kind of control
  // has to be in place before the panel gets its plug-in.
  Panel& Build(MValueControlKind kind = MValueControlKind::Knob) {
    m_effect->processInfo->editorMode = static_cast<int32_t>(kind);
    m_window.SetMinClientSize(420, 0);
    Panel& panel = m_window.AddClient<Panel>("panel");
    panel.SetPlugin(m_host.get());
    Open(m_window);
    return panel;
  }

  std::unique_ptr<MAudioEffectPluginHost> m_host;
  TestEffect* m_effect;
  MWindow& m_window = MakeWindow();
};

TEST_F(ParameterPanel, EditsTheEffectAndTellsOfIt) {
  Panel& panel = Build();
  SavePicture(m_window, "parameter-panel");
  Find<MControlValue>(panel, "Gain").EnterText("12");
  Settle();
  EXPECT_EQ(m_effect->gain.GetValue(), 12);
  EXPECT_EQ(TextOf(Find(panel, "Gain")), "+12.00 dB");

  // Bypass can't be used until the group is switched on, so the click on it counts only after the
  // one in the caption.
  EXPECT_FALSE(Find(panel, "Bypass").IsEnabled());
  Click(FindCaptionButton(Find(panel, "Group2"), "enable"));
  EXPECT_TRUE(m_effect->isShaping);
  Click(Find(panel, "Bypass"));
  EXPECT_TRUE(m_effect->bypass.toggle.value);
  EXPECT_THAT(m_effect->changed, ElementsAre(Gain, Section, Bypass));
  EXPECT_EQ(panel.told, m_effect->changed);
}

TEST_F(ParameterPanel, ATextThatIsNoValueChangesNothing) {
  Panel& panel = Build();
  auto& gain = Find<MControlValue>(panel, "Gain");
  // A short form that does count. It also leaves a value that is neither 0 nor the default, so a
  // slip that reset the gain would show.
  gain.EnterText("-.5");
  Settle();
  // "about 3" has a number in it, but not at its start, and must not be taken for 3.
  for (const char* slip : {"much", "", "-", "dB", "about 3"}) {
    gain.EnterText(slip);
    Settle();
    EXPECT_EQ(m_effect->gain.GetValue(), -0.5) << slip;
  }
  EXPECT_THAT(panel.told, ElementsAre(Gain));
}

TEST_F(ParameterPanel, EditsATextAndShowsTheEffectsOwn) {
  MPluginParameter& record = m_effect->gain;
  // Changed before the panel is built, so the gain gets an edit box and not a knob.
  record.kind = MPluginParameter::Text;
  record.text = "left";
  Panel& panel = Build();
  auto& edit = Find<MEdit>(panel, "Gain");
  EXPECT_EQ(edit.GetText(), "left");

  Click(edit);
  edit.SetCursorPos(4);
  Type("y");
  EXPECT_EQ(record.text, "lefty");
  EXPECT_THAT(panel.told, ElementsAre(Gain));

  record.text = "right";
  // The box takes over the new text, but that isn't an edit, so the owner isn't told a second
  // time.
  panel.UpdateParameter(Gain);
  Settle();
  EXPECT_EQ(edit.GetText(), "right");
  EXPECT_THAT(panel.told, ElementsAre(Gain));
}

TEST_F(ParameterPanel, ShowsWhatOthersChange) {
  m_effect->attack.look.hidden = true;
  Panel& panel = Build(MValueControlKind::Tracker);
  m_effect->gain.SetValue(-6);
  panel.UpdateParameter(Gain);
  Settle();
  EXPECT_EQ(TextOf(Find(panel, "Gain")), "-6.00 dB");
  EXPECT_THAT(panel.told, ElementsAre()) << "a host's automation would come back to it";

  m_effect->gain.look.enabled = false;
  // A loaded group makes the panel read the looks again, so the label goes grey. A changed value
  // is passed on to the owner, even for the hidden attack.
  m_effect->CallHost(HostGroupLoaded);
  m_effect->CallHost(HostValuesChanged, {Attack});
  Settle();
  EXPECT_FALSE(Find(panel, "GainLabel").IsEnabled());
  EXPECT_THAT(panel.told, ElementsAre(Attack)) << "also without a control";

  // Without its plug-in the panel no longer listens, so the next call mustn't reach it.
  panel.SetPlugin(nullptr);
  m_effect->CallHost(HostValuesChanged, {Gain});
  Settle();
  EXPECT_THAT(panel.told, ElementsAre(Attack));
}

TEST_F(ParameterPanel, ArrangesAsTheRecordsAsk) {
  // Moves the gain one place down, behind the attack.
  m_effect->gain.look.variants[0].move = 1;
  m_effect->gain.helpText = "Gain.";
  m_effect->isShaping = true;
  m_effect->shape.look.presentation = MParameterLook::Presentation::ItemRow;
  m_effect->bypass.look.presentation = MParameterLook::Presentation::InCaption;
  m_effect->steps.look.place = MParameterLook::Place::Advanced;
  MPluginParameter reset;
  int32_t pressed = 0;
  reset.DefineButton("Reset", "", [&](int32_t index) { pressed = index; });
  // The seventh record, so a press reports 6.
  m_effect->parameterBlock.parameters.Append(&reset);

  Panel& panel = Build(MValueControlKind::Tracker);
  SavePicture(m_window, "parameter-panel-arranged");
  EXPECT_LT(Find(panel, "Attack 1").GetY(), Find(panel, "Gain").GetY());
  EXPECT_EQ(Find(panel, "Gain").helpText, "Gain.<p><range>Range: -24.00 dB to +24.00 dB, default 0.00 dB</range>");
  // Four items share the width, so 0.9 * 4 = 3.6 falls on item 3, the last.
  Click(Spot::Across(Find(panel, "Shape 1"), 0.9, 0.5));
  EXPECT_EQ(m_effect->shape.list.value, 3);
  Click(FindCaptionButton(Find(panel, "Group2"), "Bypass"));
  EXPECT_TRUE(m_effect->bypass.toggle.value);
  Click(FindByText(panel, "Reset"));
  EXPECT_EQ(pressed, 6);

  EXPECT_FALSE(ShowsText(panel, "Steps"));
  Click(Find(panel, "AdvancedButton"));
  // Steps has its control only in the second window, yet its change reaches the same panel's
  // owner.
  Find<MControlValue>(FindWindow("Advanced settings"), "Steps").EnterText("7");
  Settle();
  EXPECT_EQ(m_effect->steps.integer.value, 7);
  EXPECT_EQ(panel.told.back(), Steps);
  // The second window shows records of this panel, so it has to close when the panel is emptied.
  panel.Clear();
  EXPECT_FALSE(IsOpen("Advanced settings"));
}

}  // namespace
