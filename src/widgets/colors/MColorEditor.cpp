/*
 * Edits one colour by palette, field, trackers, hexadecimal text, clipboard and presets. m_color
 * holds the colour and m_hsv its hue, saturation and value. Most inputs end in Change, which calls
 * SetColor to bind the colour, refresh the controls through ShowColor and pass m_hsv to the field,
 * and then posts the event. A choice in the field takes its own way through OnFieldChange, which
 * leaves the field out of the refresh.
 */
#include "widgets/colors/MColorEditor.h"

#include "core/MException.h"
#include "core/text/Translate.h"
#include "graphics/drawer/MDrawer.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "gui/system/clipboard.h"
#include "styles/keys.h"
#include "values/MValueNumber.h"
#include "widgets/colors/MColorButton.h"
#include "widgets/colors/swatchPresets.h"
#include "widgets/edits/MEdit.h"
#include "widgets/labels/MStatic.h"
#include "widgets/values/MTracker.h"

namespace {

constexpr char kClipboardFormat[] = "VantorelColor";
constexpr int32_t kOpaqueDigits = 6;
constexpr int32_t kAllDigits = 8;

// The 16 colours below fill two rows.
constexpr int32_t kPaletteColumns = 8;
constexpr MColor kPalette[] = {
    {128, 128, 128}, {255, 0, 0},     {255, 255, 0}, {0, 255, 0},  {0, 255, 255}, {0, 0, 255},
    {255, 0, 255},   {255, 255, 255}, {0, 0, 0},     {128, 0, 0},  {128, 128, 0}, {0, 128, 0},
    {0, 128, 128},   {0, 0, 128},     {128, 0, 128}, {64, 64, 64},
};

// The text is both caption and tracker name, and with "label" added the name of the control beside
// it.
constexpr std::pair<const char*, uint8_t MColor::*> kRGBRows[] = {
    {"Red", &MColor::red}, {"Green", &MColor::green}, {"Blue", &MColor::blue}, {"Alpha", &MColor::alpha}};
constexpr std::pair<const char*, MHueSaturationValue::Component> kHSVRows[] = {
    {"Hue", MHueSaturationValue::Hue},
    {"Saturation", MHueSaturationValue::Saturation},
    {"Value", MHueSaturationValue::Value}};

MColor ParseColor(const MString& text) {
  MColor color;
  color.FromHexText(text);
  return color;
}

// Accepts six or eight hexadecimal digits and nothing else: "ff8000" passes, while "ff80",
// "#ff8000" and an empty text don't.
bool IsCompleteColorText(const MString& text) {
  for (int32_t i = 0; i < text.Length(); ++i) {
    if (std::u16string_view(u"0123456789abcdefABCDEF").find(text[i]) == std::u16string_view::npos) return false;
  }
  return text.Length() == kOpaqueDigits || text.Length() == kAllDigits;
}

}  // namespace

// --- Building

MColorEditor::MColorEditor(MControl* parentControl, const MString& editorName, const MValueRef<MColor>& color)
    : MPanel(parentControl, editorName, Framed), m_color(color) {
  flags.saveSubControlState = false;
  CreateCaptionButtons();
  CreatePalette();
  // Must exist before CreateHSVRows, which asks it for its mode.
  m_field = &AddLayout<MLayoutLeft>().Add<MColorEditorField>("field");
  m_field->changeEvent.Connect(this, [this] { OnFieldChange(); });

  MLayout& grid = AddLayout<MLayoutGrid>(2);
  CreateRGBRows(grid);
  CreateHSVRows(grid);
  m_hexEdit = &Add<MEdit>("hex");
  m_hexEdit->changeEvent.Connect(this, [this] { OnHexEdited(); });
  m_hexEdit->SetHelpText(Translate("<name>Hex</name> is the color as a hexadecimal number."));
  AddLabeledControl("Hex", *m_hexEdit);
  // Comes last because it refreshes the trackers, the hex edit and the field, all of which must
  // have been made.
  SetColor(GetRGBColor());
}

void MColorEditor::CreateCaptionButtons() {
  MCaptionButton& copy = AddCaptionButton("copy", MStdIcon::ClipboardCopy);
  copy.infoText = Translate("<name><img icon=ClipboardCopy> button</name> copies the color to the clipboard.");
  copy.clickEvent.Connect(this, [this] { CopyToClipboard(); });
  MCaptionButton& paste = AddCaptionButton("paste", MStdIcon::ClipboardPaste);
  paste.infoText = Translate("<name><img icon=ClipboardPaste> button</name> takes the color from the clipboard.");
  paste.clickEvent.Connect(this, [this] { PasteFromClipboard(); });
  // The preset bar is optional: while the function pointer is null, the editor does without it.
  if (!g_AddSwatchPresetBar) return;
  g_AddSwatchPresetBar(*this,
                       {.library = "mcolor",
                        .attributes = {"value"},
                        .swatchSize = {48, 24},
                        .random = true,
                        .store = [this](MXMLItem& preset) { preset.SetAttribute("value", GetRGBColor().ToHexText()); },
                        .load = [this](const MXMLItem& preset) { Change(ReadColorKey(preset, "value", "")); }});
}

void MColorEditor::CreatePalette() {
  MLayout& grid = AddLayout<MLayoutGrid>(kPaletteColumns);
  for (const MColor color : kPalette) {
    auto& button = grid.Add<MColorButton>("", color);
    button.SetHelpText(Translate("<name>Palette</name> contains usual colors. Click one to take it."));
    // All the buttons share one help text, so only the first is listed. This relies on its gray
    // occurring just once in the palette.
    button.flags.listedInParentHelp = color == kPalette[0];
    button.clickEvent.Connect(this, [this, color] { Change(color); });
  }
}

void MColorEditor::CreateRGBRows(MLayout& grid) {
  for (const auto& [text, member] : kRGBRows) {
    grid.Add<MStatic>(MString(text) + "label", text);
    m_trackers.Bind(
        AddTracker(grid, text), [this, part = member] { return GetRGBColor().*part; },
        [this, part = member](uint8_t number) {
          // Starts from the current colour so that the other parts survive: moving Green to 200
          // turns {10, 20, 30} into {10, 200, 30} and keeps the alpha.
          MColor color = GetRGBColor();
          color.*part = number;
          Change(color);
        });
  }
}

void MColorEditor::CreateHSVRows(MLayout& grid) {
  for (const auto& [text, component] : kHSVRows) {
    // The box that matches the field's mode starts out on. The group then keeps the three
    // exclusive, and turning one on switches the field's mode.
    auto& box = grid.Add<MCheckBox>(MString(text) + "label", text, component == m_field->GetMode(),
                                    [this, mode = component] { m_field->SetMode(mode); });
    box.SetHelpText(Translate("<name>Hue, Saturation and Value</name> define what you see in the color field."));
    box.flags.listedInParentHelp = component == kHSVRows[0].second;
    m_modes.Add(box).layoutRatioX = 0;
    m_trackers.Bind(
        AddTracker(grid, text), [this, part = component] { return m_hsv.parts[part]; },
        [this, part = component](uint8_t number) {
          // Stored in m_hsv first, because RGB can't always hold it: at a saturation of 0 every
          // hue gives the same gray. The alpha comes from the current colour, as these three parts
          // have none.
          m_hsv.parts[part] = number;
          Change(m_hsv.ToColor(GetRGBColor().alpha));
        });
  }
}

MTracker& MColorEditor::AddTracker(MLayout& grid, const MString& trackerName) {
  // The range matches the uint8_t that the setters above take. The 128 is only a start, which the
  // refresh at the end of the constructor replaces.
  auto value = std::make_unique<MValueNumber<int32_t>>(128, 0, 255);
  value->inc = 1;
  auto& tracker = grid.Add<MTracker>(trackerName, std::move(value));
  tracker.minClientSizeX = 64;
  tracker.flags.useParentHelp = true;
  return tracker;
}

// --- The colour

void MColorEditor::SetColor(const MValueRef<MColor>& color) {
  m_color.Bind(color);
  ShowColor();
  // Only after ShowColor, which brings m_hsv up to date; earlier, the field would get the previous
  // colour.
  m_field->SetColor(m_hsv);
}

// Everywhere but in the field.
void MColorEditor::ShowColor() {
  // Must precede the refresh, since the trackers for hue, saturation and value read m_hsv.
  m_hsv.Follow(GetRGBColor());
  m_trackers.Refresh();
  m_hexEdit->SetText(GetRGBColor().ToHexText());
  Invalidate();
}

void MColorEditor::Change(MColor color) {
  SetColor(color);
  PostChangeEvent();
}

void MColorEditor::OnFieldChange() {
  // Taken as the field gives it, not worked out from RGB, so the hue of a gray isn't lost on the
  // way.
  m_hsv = m_field->GetChosenColor();
  m_color.Set(m_hsv.ToColor(GetRGBColor().alpha));
  ShowColor();
  PostChangeEvent();
}

// A text on its way to a colour is left alone. The alpha that six digits get is selected, so that typing replaces it.
void MColorEditor::OnHexEdited() {
  const MString text = m_hexEdit->GetText();
  if (!IsCompleteColorText(text)) return;
  Change(ParseColor(text));
  // Must follow Change, which has the text replaced by the full colour; a selection made earlier
  // would apply to the old six digits.
  if (text.Length() == kOpaqueDigits) m_hexEdit->SetSelection(kOpaqueDigits, kAllDigits);
}

void MColorEditor::CopyToClipboard() {
  MXMLItem document("MColor");
  document.text = GetRGBColor().ToHexText();
  // A failure to copy is passed over in silence; the colour itself isn't affected.
  try {
    SaveXMLItemToClipboard(RegisterClipboardFormatByName(kClipboardFormat), document);
  } catch (const MException&) {
  }
}

void MColorEditor::PasteFromClipboard() {
  MXMLItem document;
  try {
    LoadXMLItemFromClipboard(RegisterClipboardFormatByName(kClipboardFormat), document);
  } catch (const MException&) {
    // When the clipboard can't be read as a colour item, the colour stays as it is and no event is
    // posted.
    return;
  }
  Change(ParseColor(document.text));
}

// --- MControl

void MColorEditor::Paint(MDrawer& drawer) {
  drawer.FillRectangle(GetContentRect(), GetRGBColor(), MColorOp::Alphablend);
}

void MColorEditor::LoadFromXML(MXMLItem& element) {
  MPanel::LoadFromXML(element);
  SetColor(ReadColorKey(element, "color", GetRGBColor().ToHexText()));
}

bool MColorEditor::SaveState(MXMLItem& state) {
  MPanel::SaveState(state);
  state.SetAttribute("color", GetRGBColor().ToHexText());
  return true;
}

void MColorEditor::LoadState(MXMLItem& state) {
  MPanel::LoadState(state);
  // The constructor turns this flag off, so colour and mode are restored only if it has been
  // turned on since. SaveState writes the colour either way.
  if (!flags.saveSubControlState) return;
  SetColor(ReadColorKey(state, "color", GetRGBColor().ToHexText()));
  for (const auto& [text, component] : kHSVRows) {
    // Finds the row by the name that CreateHSVRows gave its box, such as "Huelabel", so the two
    // places must build it alike. With no box selected, the mode stays.
    if (m_modes.GetSelected() && m_modes.GetSelected()->name == MString(text) + "label") m_field->SetMode(component);
  }
}
