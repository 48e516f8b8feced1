/*
 * Loads arbitrary bytes as a style package and draws its parts into a small bitmap. An MException
 * from loading ends in FuzzReader, and nothing is drawn then.
 */
#include "FuzzReader.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "styles/textured/Sections.h"

namespace {

// Reads a package as a style, and draws with what came of it.
struct Style : MTexturedStyle {
  void Load(MStream& stream) {
    LoadPackage(stream);
    // Initialize follows the loading, and both come before the sections and fonts are used for
    // drawing.
    Initialize(nullptr);

    MBitmap bitmap(60, 40, true);
    MDrawerToMBitmap drawer(&bitmap);
    const MRect rect = bitmap.GetBounds();
    const Sections& sections = GetSections();
    // The states have no bit set, the lowest one, and the lowest four together.
    for (const uint8_t state : {0, 1, 15}) {
      sections.window.DrawBackground(drawer, rect, MCaptionType::Normal, state);
      sections.button.image.Draw(drawer, rect, state);
      sections.radioButton.Draw(drawer, rect, GetMetric(MStdMetric::CheckBoxIconSize), {}, state);
      sections.tracker.DrawBar(drawer, rect, {0.25, 0.75, true}, state);
      sections.rotator.DrawRotator(drawer, {60, 40}, 0.3, state);
      sections.knob.DrawKnob(drawer, {60, 40}, 0.3, state);
    }
    drawer.AlignedTextOut(*GetFont(MStdFont::Normal), rect, "a cab", MTextMiddle, GetColor(MStdColor::Text),
                          MColorOp::Alphablend);
  }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) { return FuzzReader(data, size, &Style::Load); }
