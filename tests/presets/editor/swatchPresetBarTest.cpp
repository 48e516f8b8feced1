/*
 * Stores a style preset with a single color, applies it through the swatch bar in the style's
 * dialog, and expects the other main colors to stay as they were.
 */
#include "io/xml/MXMLItem.h"
#include "presets/MPresetManager.h"
#include "presets/editor/swatchPresetBar.h"
#include "styles/MBaseStyle.h"
#include "support/windows/WindowTest.h"

namespace {

// Stands in as a source for AddPreset alone, so its loading refuses.
struct OneColor {
  void StorePreset(MXMLItem& preset) { preset.SetAttribute("value1", "204060FF"); }
  bool LoadPreset(MXMLItem&) { return false; }
};

TEST_F(WindowTest, StylePresetChangesTheColorsThatItHas) {
  InstallSwatchPresetBar();
  OneColor source;
  MPresetManagerT<OneColor>(source, "mbasestyleconfiguration", MPresetNames::None).AddPreset({});
  MWindow& window = MakeWindow();
  Open(window);
  auto& style = dynamic_cast<MBaseStyle&>(window.GetStyle());
  MBaseStyle::MainColors expected = style.GetMainColors();
  // value1 204060FF becomes entry 1 of the main colors; its last byte plays no part here.
  expected[1] = {0x20, 0x40, 0x60};

  WhenModal([&](MControl& dialog) {
    SavePicture(dialog, "style-dark");
    // Queued first, for the color editor that the click below opens over the dialog.
    WhenModal([&](MControl& editor) {
      SavePicture(editor, "colour-editor");
      Click(Find(editor, "buttoncancel"));
    });
    Click(Find(dialog, "maincoloreditor3"));
    Click(FindCaptionButton(Find(dialog, "colors"), "presetnext"));
    Click(Find(dialog, "ok"));
  });
  style.EditConfiguration(&window);
  EXPECT_EQ(style.GetMainColors(), expected);
}

}  // namespace
