// Every kind of preset is kept from its own place in the editor, in a library of its own.
#include "support/ProductEditorTest.h"
#include "support/windows/choosing.h"
#include "support/windows/typing.h"
#include "widgets/lists/MListBox.h"

namespace {

// Adds one preset through the window that belongs to a control, then looks into the library of the
// given prefix to see that it arrived there.
class PresetTypes : public ProductEditorTest {
 protected:
  MControl& OpenModulator() {
    Click({Find(Editor(), "lfo0"), 60, 8});
    return TopWindow();
  }
  MControl& OpenFromMainMenu(const MString& entry) {
    Click(FindCaptionButton(Editor(), "settings"));
    ChooseFromMenu(*this, {entry});
    return TopWindow();
  }

  // With the preset window open.
  void ExpectToAdd(const MString& prefix, MPresetNames names = MPresetNames::Asked) {
    // The name is asked for during the click below, so the answer is prepared first. Kinds with
    // MPresetNames::None ask for nothing.
    if (names == MPresetNames::Asked) AnswerTextDialog(*this, "Mine");
    Click(Find(FindWindow(prefix + "presets"), "listbox/add"));
    // Exactly one entry is expected, so the library has to be empty before, and a prefix can be
    // used only once in a test.
    EXPECT_EQ(MPresetLibrary(prefix).Read().GetSubItems().Count(), 1) << testing::PrintToString(prefix);
  }
  void ExpectPresetsIn(MControl& captioned, const MString& prefix, MPresetNames names = MPresetNames::Asked) {
    // Watches whether the control survives the adding. If it doesn't, the assertion below leaves
    // this method before the control is used again.
    const MLifeGuard alive(captioned);
    Click(FindCaptionButton(captioned, "presetbutton"));
    ExpectToAdd(prefix, names);
    if (IsOpen(prefix + "presets")) FindWindow(prefix + "presets").CloseWindow();
    Settle();
    ASSERT_TRUE(alive && captioned.IsShowing());
    Click(FindCaptionButton(captioned, "presetnext"));
  }
};

TEST_F(PresetTypes, OfThePlugInAndItsMIDI) {
  ExpectPresetsIn(Editor(), "Tessivar");
  ExpectPresetsIn(OpenFromMainMenu("MIDI settings"), "TessivarControllers");
}

TEST_F(PresetTypes, OfTheAnalyzer) {
  WhenModal([&](MControl& window) {
    ExpectPresetsIn(window, "MSpectralAnalyzer");
    // An empty library has no menu to show.
    ExpectPresetsIn(Find(window, "Sonogram"), "MValueToColor5", MPresetNames::None);
    Click(Spot::Across(Find(window, "Header"), 0.75, 0.5));
    ExpectPresetsIn(Find(window, "Prefilter"), "MSpectralAnalyzerPrefilter");
    // Closes the modal window, and with it ends the click below that opened it.
    Click(Find(window, "okbutton"));
  });
  Click(Find(Editor(), "Equalizer/Graph/Settings"));
}

TEST_F(PresetTypes, OfTheModulators) {
  AnswerMenu(*this, {"Presets"});
  Click(Find(Editor(), "LFOMenu"));
  // The menu entry has already opened the preset window, so no caption button is needed. This
  // library is for Quorrels, apart from that of a single Quorrel below.
  ExpectToAdd("Quorrels");

  MControl& window = OpenModulator();
  ExpectPresetsIn(window, "Quorrel");
  ExpectPresetsIn(Find(window, "SignalGenerator"), "MSignalGenerator");
  ExpectPresetsIn(Find(window, "LFOParameters/Shape"), "menvelope", MPresetNames::None);
}

}  // namespace
