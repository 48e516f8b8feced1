/*
 * Edits the colours of the level gradient with one button per colour. The buttons are the only
 * store of the set, so reading, comparing, storing and painting all go through GetColors. A pick
 * on a button and a loaded preset both end in OnEdited, which repaints and raises the change
 * event, while SetColors repaints without raising it. The same gradient drawing serves the control
 * and the pictures of its presets.
 */
#include "dsp/editor/analyzer/MColorMapEditor.h"

#include <bit>

#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "gui/layouts/layouts.h"
#include "io/xml/ExchangeColor.h"
#include "io/xml/MXMLExchange.h"
#include "presets/editor/MPresetBar.h"
#include "widgets/colors/MColorButton.h"

namespace {

std::optional<MContentDataRef> MakePresetPicture(MXMLItem& preset, MControl& window) {
  MColorMap colors = {};
  ExchangeColorSet({false, &preset}, colors);
  // Only the scale is taken from the window. The picture holds the whole gradient, so its full and
  // its drawn rectangle are the same.
  auto picture = std::make_shared<MBitmap>(window.ScaleX(200), window.ScaleY(24));
  MDrawerToMBitmap drawer(picture.get());
  const MRect whole = picture->GetBounds();
  DrawColorMapPreview(drawer, colors, whole, whole);
  return MContentDataRef(std::move(picture));
}

}  // namespace

void DrawColorMapPreview(MDrawer& drawer, const MColorMap& colors, const MRect& fullRect, const MRect& rect) {
  drawer.FillRectangle(rect, {0, 0, 0}, MColorOp::Alphablend);
  // Setting the lowest bit starts at the first odd pixel: 10 and 11 both give 11. The dots
  // therefore keep their places when only a part is redrawn.
  for (int32_t y = rect.top | 1; y <= rect.bottom; y += 2) {
    for (int32_t x = rect.left | 1; x <= rect.right; x += 2) drawer.SetPixel({x, y}, {255, 255, 255});
  }
  for (int32_t x = rect.left; x <= rect.right; ++x) {
    // Counted from fullRect, so that a part gets the colours it has in the whole: column 50 of 200
    // has level 0.25.
    const float level = static_cast<float>(x - fullRect.left) / static_cast<float>(fullRect.Width());
    drawer.DrawVerticalLine(x, rect.top, rect.bottom, std::bit_cast<MColor>(ColorMap(colors, level)),
                            MColorOp::Alphablend);
  }
}

MColorMapEditor::MColorMapEditor(MControl* parentControl, const MString& editorName)
    : MControl(parentControl, editorName) {
  flags.enableSaveState = false;
  flags.tabStop = false;
  MLayout& row = AddLayout<MLayoutTop>();
  for (size_t i = 0; i < m_buttons.size(); ++i) {
    m_buttons[i] = &row.Add<MColorSelectButton>(MString::FromInt64(static_cast<int64_t>(i)));
    m_buttons[i]->flags.useParentHelp = true;
    m_buttons[i]->changeEvent.Connect(this, [this] { OnEdited(); });
  }
}

MColorMap MColorMapEditor::GetColors() const {
  MColorMap colors;
  for (size_t i = 0; i < colors.size(); ++i) colors[i] = std::bit_cast<uint32_t>(m_buttons[i]->GetShownColor());
  return colors;
}

void MColorMapEditor::SetColors(const MColorMap& colors) {
  if (colors == GetColors()) return;
  for (size_t i = 0; i < colors.size(); ++i) m_buttons[i]->SetColor(std::bit_cast<MColor>(colors[i]));
  Invalidate();
}

void MColorMapEditor::OnEdited() {
  Invalidate();
  RaiseChangeEvent();
}

void MColorMapEditor::AddPresetButtons(MControl& captioned) {
  m_presetBar = std::make_unique<MPresetBar>(captioned, m_presets, MakePresetPicture);
  m_presetBar->CreatePresetBar(true, true);
}

void MColorMapEditor::StorePreset(MXMLItem& preset) {
  MColorMap colors = GetColors();
  ExchangeColorSet({true, &preset}, colors);
}

bool MColorMapEditor::LoadPreset(MXMLItem& preset) {
  MColorMap colors = GetColors();
  ExchangeColorSet({false, &preset}, colors);
  // SetColors raises nothing, so OnEdited has to follow for the owner to learn of the preset.
  SetColors(colors);
  OnEdited();
  return true;
}

void MColorMapEditor::Paint(MDrawer& drawer) {
  constexpr int32_t kMargin = 4;
  const MRect content = GetContentRect();
  DrawColorMapPreview(
      drawer, GetColors(), GetOwnRect(),
      {content.left + kMargin, content.top + kMargin, content.right - kMargin, content.bottom - kMargin});
}
