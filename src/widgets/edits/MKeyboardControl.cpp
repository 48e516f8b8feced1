#include "widgets/edits/MKeyboardControl.h"

#include "core/text/Translate.h"
#include "gui/controls/MContainer.h"
#include "gui/controls/MSpacer.h"
#include "gui/layouts/layouts.h"
#include "widgets/buttons/MButton.h"
#include "widgets/edits/MEdit.h"
#include "widgets/edits/keySymbols.h"

namespace {

// What MCharFilter::Interface::GetCharClasses answers.
enum CharClasses : uint8_t {
  kLetters = 1,
  kDigits = 2,
  kSeparators = 4,
  kHexLetters = 8,
  kOthers = 16,
  kAllButLetters = kDigits | kSeparators | kOthers,
};

bool IsCapital(char16_t c) { return 'A' <= c && c <= 'Z'; }

bool IsAtStartOfSentence(const MEdit& edit) {
  const MString text = edit.GetText();
  for (int32_t i = edit.GetSelection().start - 1; i >= 0; --i) {
    const char16_t c = text[i];
    if (c == '.' || c == '!' || c == '?') return true;
    if (IsCapital(c) || ('a' <= c && c <= 'z') || ('0' <= c && c <= '9')) return false;
  }
  return true;
}

void ShareHelpWithParts(MControl& control) {
  for (MControl* part : control.children) {
    part->flags.useParentHelp = true;
    ShareHelpWithParts(*part);
  }
}

}  // namespace

MKeyboardControl::MKeyboardControl(MControl* parent, const MString& name, const MCharFilter::Interface* filter,
                                   bool withTabAndEnter)
    : MControl(parent, name),
      m_filter(filter ? filter : &MCharFilter::AllFilter),
      m_top(AddLayout<MLayoutTop>()),
      m_bottom(AddLayout<MLayoutBottom>()),
      m_blocks(AddLayout<MLayoutHorizontal>()) {
  controlType = MControlType::Empty;
  flags.tabStop = false;

  const uint8_t classes = m_filter->GetCharClasses();
  const bool hasLetters = classes & (kLetters | kHexLetters);
  if (hasLetters) {
    AddCapsModes();
    AddLetters();
    AddGap();
  }
  if (classes & kDigits) AddNumbers(!hasLetters);
  AddGap();
  AddSpecialKeys(withTabAndEnter);
  if ((classes & kAllButLetters) == kAllButLetters) {
    AddGap();
    AddPunctuation();
  }
  SetHelpText(Translate("<name>Keyboard</name> types into the text as a real one does."));
  ShareHelpWithParts(*this);
}

void MKeyboardControl::SetTarget(MEdit* edit) { m_target = edit; }

MEdit* MKeyboardControl::GetTarget() const { return static_cast<MEdit*>(m_target.Get()); }

// --- The blocks, from left to right

MLayout& MKeyboardControl::AddBlock(const MString& blockName, int32_t ratio) {
  auto& block = m_blocks.Add<MContainer>(blockName);
  block.layoutRatioX = ratio;
  return block.AddLayout<MLayoutVertical>();
}

void MKeyboardControl::AddGap() { m_blocks.Add<MSpacer>("spacer", MSize{8, 8}); }

void MKeyboardControl::AddCapsModes() {
  MLayout& block = AddBlock("SpecKeys1", 0);
  block.Add<MContainer>("Filler");
  const auto add = [&](const char* boxName, const char* text, const MCheckStateRef& state) {
    m_capsModes.Add(block.Add<MCheckBox>(boxName, Translate(text), state)).flags.tabStop = false;
  };
  add("AutoCapsLock", " Auto Caps ", &m_autoCaps);
  add("CapsLock", " Caps Lock ", &m_capsLock);
  add("NoCapsLock", " Disabled ", false);
}

void MKeyboardControl::AddLetters() {
  MLayout& block = AddBlock("Letters", 10);
  AddKeyRow(block, "QWERTYUIOP");
  AddKeyRow(block, "ASDFGHJKL", 10, 10);
  AddKeyRow(block, "ZXCVBNM", 20, 30);
  auto& row = block.Add<MContainer>("SpacebarContainer");
  row.AddLayout<MLayoutOccupyBorder>(30, 0, 40, 0);
  row.AddClient<MButton>("Spacebar", "", [this] { OnCharKey(' '); }).flags.tabStop = false;
}

void MKeyboardControl::AddNumbers(bool alone) {
  MLayout& block = AddBlock("Numbers", 3);
  for (const char* row : {"789", "456", "123", ".0-"}) AddKeyRow(block, row);
  if (alone) block.GetOwner().minClientSizeX = 150;
}

void MKeyboardControl::AddSpecialKeys(bool withTabAndEnter) {
  MLayout& block = AddBlock("SpecKeys2", 0);
  const auto add = [&](const char* keyName, const MContentDataRef& content, int32_t key) {
    block.Add<MButton>(keyName, content, [this, key] { OnSpecialKey(key); }).flags.tabStop = false;
  };
  add("BackSpace", {Translate("Backspace"), &GetKeySymbol(MKeySymbol::Backspace, *this), MStdColor::Shape}, VK_BACK);
  add("Delete", Translate("Delete"), VK_DELETE);
  if (!withTabAndEnter) return;
  add("Tab", Translate("Tab"), VK_TAB);
  add("Enter", {Translate("Enter"), &GetKeySymbol(MKeySymbol::Enter, *this), MStdColor::Shape}, VK_RETURN);
}

void MKeyboardControl::AddPunctuation() {
  MLayout& block = AddBlock("SpecChar", 0);
  for (const char* row : {"+-/*=", ".,!?:", "`@#$%", "<>()~"}) AddKeyRow(block, row);
}

void MKeyboardControl::AddKeyRow(MLayout& block, const MString& characters, int32_t leftMargin, int32_t rightMargin) {
  auto& row = block.Add<MContainer>(characters);
  row.AddLayout<MLayoutOccupyBorder>(leftMargin, 0, rightMargin, 0);
  auto& keys = row.AddLayout<MLayoutHorizontal>();
  for (int32_t i = 0; i < characters.Length(); ++i) {
    const char16_t character = characters[i];
    const MString label = MString::FromChar(character);
    auto& key = keys.Add<MButton>(label, label, [this, character] { OnCharKey(character); });
    key.flags.tabStop = false;
    key.SetFont(MStdFont::Large1);
    key.SetEnabled(m_filter->Accepts(character));
  }
}

// --- Typing

void MKeyboardControl::OnCharKey(char16_t character) {
  const MEdit* edit = GetTarget();
  if (!edit) return;
  const bool capital = m_autoCaps ? IsAtStartOfSentence(*edit) : m_capsLock;
  if (!capital && IsCapital(character)) character += 'a' - 'A';
  Send({.type = MSystemEvent::Character, .character = character});
}

void MKeyboardControl::OnSpecialKey(int32_t key) {
  // Tab alone would move the focus.
  const uint8_t modifiers = key == VK_TAB ? MModifierCtrl : 0;
  Send({.type = MSystemEvent::KeyDown, .modifiers = modifiers, .key = key});
  Send({.type = MSystemEvent::KeyUp, .modifiers = modifiers, .key = key});
}

void MKeyboardControl::Send(MSystemEvent event) {
  const MPoint pointer = GetMousePosition();
  event.x = pointer.x;
  event.y = pointer.y;
  event.modifiers |= GetInputState();
  if (MEdit* edit = GetTarget()) edit->ProcessEvent(event);
}
