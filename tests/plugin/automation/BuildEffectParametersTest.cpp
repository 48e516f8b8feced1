/*
 * Turns the records and objects of an effect into numbered host parameters and checks what each
 * side sees of them. A test arranges the effect, Build makes the adapters and numbers them, and
 * then values go in through the plug-in and come out in the records, in the effect's list of
 * changes or at an editor. The effect counts its records by itself, so the two numberings can
 * differ. The fixture outlives the locals of a test, so a test that lends some takes their
 * adapters away before it ends.
 */
#include <gmock/gmock.h>

#include "dsp/curves/MADSR.h"
#include "dsp/curves/MEnvelopeGraphModel.h"
#include "dsp/curves/MSignalGenerator.h"
#include "plugin/TestEffect.h"
#include "plugin/TestPlugin.h"
#include "plugin/automation/BuildEffectParameters.h"
#include "support/throws.h"

namespace {

using testing::ElementsAre;

class EffectParameters : public testing::Test {
 protected:
  // The index is rebuilt last, because the new adapters get their numbers only there. In
  // compatibility mode that would sort them by orderKey, and the tests expect the order of the
  // records.
  void Build() {
    plugin.automationCompatibilityMode = false;
    BuildEffectParameters(plugin, effect);
    plugin.RebuildParameterIndex();
  }
  std::vector<MString> GetIDs() {
    std::vector<MString> ids;
    for (int32_t i = 0; i < plugin.GetTotalParameterCount(); ++i) ids.push_back(plugin.GetParameterID(i));
    return ids;
  }

  TestEffect effect;
  TestPlugin plugin;
};

TEST_F(EffectParameters, ArePublishedUnderTheirGroup) {
  effect.shape.section = "Curve";
  // A record that isn't automated takes no number, so those behind it move down: the group is 1,
  // and Steps has adapter 3.
  effect.attack.isAutomated = false;
  Build();
  EXPECT_THAT(GetIDs(), ElementsAre("Input gain", "Shaper - Shaper", "Curve - Shaper - Shape", "Steps", "Bypass"));
  EXPECT_EQ(plugin.GetParameterType(0), 1);
  EXPECT_EQ(plugin.GetParameterType(1), 4);
  EXPECT_EQ(plugin.GetParameterType(2), 3);
  // The gain runs from -24 to 24, so 0.75 is -24 + 0.75 * 48 = 12.
  EXPECT_EQ(plugin.GetParameterValueNameFrom01(0, 0.75), "+12.00 dB");
  EXPECT_EQ(plugin.ParseParameterValueName(2, "Tube"), 1.0);
  EXPECT_EQ(effect.lockPointer, &plugin.processingLock);
  EXPECT_EQ(effect.steps.adapter, plugin.GetAutomationAdapters()[3]);
}

TEST_F(EffectParameters, TellTheEffectOfChanges) {
  Build();
  plugin.SetParameter(0, 0.75, false);
  EXPECT_EQ(effect.gain.continuous.value, 12);
  // Reads the flag and clears it, so the next check sees only what the next call does.
  EXPECT_TRUE(effect.parameterBlock.actualisePending.exchange(false));
  // Number 4 is Steps, whose needsActualise is off.
  plugin.SetParameter(4, 1, false);
  EXPECT_FALSE(effect.parameterBlock.actualisePending);
  // With true as the last argument the value arrives, but the effect hears nothing: the list below
  // has no second 0.
  plugin.SetParameter(0, 0.5, true);
  EXPECT_FALSE(effect.parameterBlock.actualisePending);
  EXPECT_EQ(effect.gain.continuous.value, 0);
  EXPECT_THAT(effect.changed, ElementsAre(0, 4));
}

// Writes down a new layout as -1 among the numbers, so one list shows both kinds of update and
// their order.
struct TestEditor : MEditorLink {
  void Relayout() override { shown.push_back(-1); }
  void Invalidate() override {}
  void UpdateParameter(int32_t index) override { shown.push_back(index); }
  std::vector<int32_t> shown;
};

TEST_F(EffectParameters, AreShownByTheEditor) {
  Build();
  plugin.SetParameter(0, 0.75, false);
  plugin.UpdateEditors();  // there is none
  TestEditor editor;
  plugin.editor = &editor;
  for (const int32_t index : {0, 2, 3}) plugin.SetParameter(index, 1, false);
  plugin.UpdateEditors();
  EXPECT_THAT(editor.shown, ElementsAre(0, -1, 3));  // a group's switch changes how its panel looks
  // The editor is a local and goes before the plug-in does, so the pointer must not stay.
  plugin.editor = nullptr;
}

TEST_F(EffectParameters, ComeAndGoWhileTheEffectLives) {
  MPluginParameter extra, text;
  extra.DefineSwitch("Extra", "Extra", "", false);
  text.kind = MPluginParameter::Text;
  effect.parameterBlock.temporaryParameters.Append(&text);
  effect.parameterBlock.temporaryParameters.Append(&extra);
  Build();
  // Temporary parameters come after the 6 lasting ones and count only in the total.
  EXPECT_EQ(plugin.GetParameterCount(), 6);
  EXPECT_EQ(plugin.GetParameterID(6), "Extra");
  plugin.SetParameter(6, 1, false);
  // The text gets no host parameter, so "Extra" is 6 for the host, but 6 + 1 = 7 for the effect.
  EXPECT_THAT(effect.changed, ElementsAre(7));  // the text has a number too

  effect.parameterBlock.temporaryParameters.Clear();
  plugin.DestroyTemporaryAutomationAdapters();
  // With true only the temporary records are built. The list is empty now, so the total stays at 6
  // and the lasting ones don't come twice.
  BuildEffectParameters(plugin, effect, true);
  plugin.RebuildParameterIndex();
  EXPECT_EQ(plugin.GetTotalParameterCount(), 6);
}

TEST_F(EffectParameters, OfAnUnknownKindAreRefused) {
  effect.steps.kind = static_cast<MPluginParameter::Kind>(99);
  EXPECT_THROWS(Build(), "Invalid plugin parameter type.", MExceptionGeneral);
  // The kind of a record that isn't automated doesn't matter, so the same effect now builds.
  effect.steps.isAutomated = false;
  Build();
}

TEST_F(EffectParameters, HaveTheObjectsOfTheEffectBehindThem) {
  auto generator = std::make_unique<MSignalGenerator>();
  MADSR adsr;
  MEnvelope envelope;
  envelope.Reset(0, 1);
  MEnvelopeGraphModel graph(&envelope);
  TestAdapter bands({0.1, 0.2});
  MPluginSpecialParameter specials[5];
  specials[0].object = &bands;
  specials[1].object = generator.get();
  specials[1].name = "Shape";
  specials[1].hasHarmonics = true;
  specials[2].object = &adsr;
  specials[2].name = "Envelope";
  specials[2].section = "Gate";
  specials[3].object = &envelope;
  specials[4].object = &graph;
  specials[4].name = "Curve";
  for (MPluginSpecialParameter& special : specials) effect.parameterBlock.specials.Append(&special);
  Build();

  // The bands take 2 numbers. The generator takes 224 in its six parts, the last 138 of them for
  // hasHarmonics, so gate is 232. The ADSR has 11 and each envelope 20, four for each of 5 points,
  // which puts curve at 263.
  const int32_t first = 6, shape = first + 2, gate = shape + 4 + 32 + 32 + 4 + 14 + 138, curve = gate + 11 + 20;
  EXPECT_EQ(plugin.GetParameterCount(), curve + 20);
  EXPECT_EQ(plugin.GetParameterID(first), "P0");
  EXPECT_EQ(plugin.GetParameterID(shape), "Shape - Shape");
  EXPECT_EQ(plugin.GetParameterID(shape + 4 + 31), "Shape - Step sequencer - Value 32");
  EXPECT_EQ(plugin.GetParameterID(gate - 1), "Shape - Harmonics - Phase 64");
  EXPECT_EQ(plugin.GetParameterID(gate + 1), "Gate - Envelope - Attack");
  EXPECT_EQ(plugin.GetParameterID(curve + 4), "Curve - Point 2 X");

  plugin.SetParameter(gate + 5, 0.25, true);
  EXPECT_EQ(adsr.settings.sustain, 0.25);
  plugin.SetParameter(curve + 5, 0.75, false);
  EXPECT_EQ(envelope.points[1]->y, 0.75);
  // The objects have no record with a number, so their changes come as -1, even from the call with
  // true as its last argument.
  EXPECT_THAT(effect.changed, ElementsAre(-1, -1));
  // The objects are locals, so their adapters must go before they do.
  plugin.ClearAutomationAdapters();
  EXPECT_EQ(bands.values[1], 0.2);  // the effect's own
}

}  // namespace
