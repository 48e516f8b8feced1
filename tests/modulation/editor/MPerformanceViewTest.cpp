/*
 * Tests the view for performing, which offers the presets of a file and hides the controls for
 * editing. The fixture writes that file with its own plug-in, closes its editor and only then
 * creates a second product, `stage`, that works with it. The tests switch between performing and
 * editing, choose presets and load states, and look at which controls are showing.
 */
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/streams/MMemoryStream.h"
#include "support/ProductEditorTest.h"
#include "widgets/tabs/MSelector.h"

namespace {

constexpr int32_t kOutputGain = OmbrellAudioEffectPlugin::OutputGain;

// The fixture's own plug-in makes the file of active presets; `stage` is one that finds it.
class PerformanceView : public ProductEditorTest {
 protected:
  PerformanceView() {
    MXMLItem file("presets");
    file.SetAttribute("NamePrefix", "<b>");
    AddPreset(file, "Flat");
    // "Flat" is stored before this change and "Loud" after it, so the gain of 0.75 and the enabled
    // "Warmth" tell the two apart.
    plugin.SetParameter(kOutputGain, 0.75, false);
    plugin.modulation.multiParameters[0].name = "Warmth";
    plugin.modulation.multiParameters[0].targets[0]->enabled = true;
    AddPreset(file, "Loud");
    AddPreset(file, "<broken");
    file.SaveToFile(CombinePath(MFile::GetSystemPath(MFile::PathUserData), "Tessivarpresets.active"), true, "utf-8");
    CloseEditor();
    stage.emplace(static_cast<Desktop&>(*this));
  }

  // Each preset is the plug-in's present state, written as XML and kept as hexadecimal text, so
  // the order of changes and calls decides what it holds.
  void AddPreset(MXMLItem& file, const char* name) {
    MXMLItem state("settings");
    plugin.StorePreset(state);
    MMemoryStream bytes;
    state.SaveToStream(bytes, false, "utf-8");
    MXMLItem& preset = *file.AddSubItem("preset");
    preset.SetAttribute("Name", name);
    preset.text = bytes.ReadAllHex(true);
  }
  template <class T = MControl>
  T& OnStage(const char* path) {
    return Find<T>(stage->Editor(), path);
  }
  // Three presets share the width, so the middle of the selector is the second one.
  void ChooseLoud() { Click(Spot::Across(OnStage("Selector"), 0.5, 0.5)); }

  std::optional<HostedProduct> stage;
};

TEST_F(PerformanceView, FollowsTheSwitchAndTheState) {
  EXPECT_THROW(Find(Editor(), "ActivePresets"), std::exception) << "without the file";
  EXPECT_TRUE(OnStage("NoEditor").IsShowing()) << "it begins with the first preset";
  EXPECT_FALSE(OnStage("AGC").IsShowing());
  SavePicture(stage->Editor(), "performance-empty");
  Click(OnStage("ActivePresets/Edit"));
  // This state is saved while editing and `performing` after the way back, so that loading either
  // shows whether the view is restored with it.
  const MXMLItem editing = stage->SaveState();
  const MSize size = stage->Editor().GetSize();
  SavePicture(stage->Editor(), "performance-editing");
  Click(OnStage("ActivePresetsEditor/Edit"));

  ChooseLoud();
  EXPECT_EQ(stage->plugin.GetParameter(kOutputGain), 0.75);
  EXPECT_TRUE(OnStage("Editors/Warmth").IsShowing());
  const MXMLItem performing = stage->SaveState();

  // A slot and a preset don't turn the stage into the studio, and each click loads.
  stage->plugin.SelectPreset(1);
  stage->plugin.SelectPreset(0);
  EXPECT_FALSE(OnStage("AGC").IsShowing());
  // Moves the gain away from the preset, so that choosing the preset already selected has
  // something to load.
  stage->Automate(kOutputGain, 0.3);
  ChooseLoud();
  EXPECT_EQ(stage->plugin.GetParameter(kOutputGain), 0.75);

  stage->LoadState(editing);
  EXPECT_TRUE(OnStage("GainOut").IsShowing() && OnStage("AGC").IsShowing());
  stage->CloseEditor();
  // Loaded without an editor, the view and the selection have to be taken up when one opens.
  stage->LoadState(performing);
  stage->OpenEditor();
  EXPECT_FALSE(OnStage("GainOut").IsShowing());
  EXPECT_EQ(OnStage<MSelector>("Selector").GetSelection(), 1);
  Click(OnStage("ActivePresets/Edit"));
  EXPECT_EQ(TextOf(OnStage("GainOut")), "+12.00 dB");
  EXPECT_EQ(stage->Editor().GetSize(), size);
}

TEST_F(PerformanceView, MetersWhileItIsSeen) {
  ChooseLoud();
  stage->PlaySine(1000, 0.1);
  // The preset's gain of 0.75 is +12 dB, which lifts -20 to -8.
  EXPECT_EQ(TextOf(OnStage("Meters/In/Content")), "-20.0");
  EXPECT_EQ(TextOf(OnStage("Meters/Out/Content")), "-8.00");
  SavePicture(stage->Editor(), "performance");

  stage->Editor().SetEditorMode(0);
  stage->PlaySine(1000, 0.01);
  EXPECT_EQ(TextOf(OnStage("Meters/In/Content")), "-40.0");
  stage->CloseEditor();
  EXPECT_EQ(stage->plugin.meters.input, nullptr);
}

}  // namespace
