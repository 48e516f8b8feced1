#include "widgets/edits/MEdit.h"

#include "core/MException.h"
#include "core/text/Translate.h"
#include "gui/layouts/MLayoutSide.h"
#include "gui/system/clipboard.h"
#include "gui/xml/attributes.h"
#include "widgets/builtInHelp.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/messages.h"
#include "widgets/edits/MKeyboardControl.h"
#include "widgets/edits/keySymbols.h"
#include "widgets/menus/MMenu.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

const MCharFilter::Interface* FindFilter(const MString& filterName) {
  const MString lower = filterName.ToLower();
  if (lower == "int") return &MCharFilter::IntegerFilter;
  if (lower == "float") return &MCharFilter::FloatFilter;
  return &MCharFilter::AllFilter;
}

// Characters such as emoji take two units.
bool IsFirstHalf(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
bool IsSecondHalf(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

bool IsWithinCharacter(const MString& text, int32_t position) {
  return position > 0 && position < text.Length() && IsFirstHalf(text[position - 1]) && IsSecondHalf(text[position]);
}

// Where the cursor, or an end of the selection, comes to stand on its way from the cursor: never within a character.
int32_t AvoidMiddle(const MString& text, int32_t position, int32_t cursor) {
  if (!IsWithinCharacter(text, position)) return position;
  return position < cursor ? position - 1 : position + 1;
}

// Its beginning, without half a character at the end.
MString Cut(const MString& text, int32_t length) {
  return text.Mid(0, IsWithinCharacter(text, length) ? length - 1 : length);
}

}  // namespace

MEdit::MEdit(MControl* parent, const MString& name, const MString& text, bool withKeyButton)
    : MControl(parent, name), m_text(text) {
  controlType = MControlType::Edit;
  m_verticalBar = &AddScrollBar(AddLayout<MLayoutRight>(), "VScrollBar", true);
  m_horizontalBar = &AddScrollBar(AddLayout<MLayoutBottom>(), "HScrollBar", false);
  flags.highlightOnHover = flags.showsPressed = true;
  layoutRatioY = 0;
  SetStyleDefaultSize();

  if (!withKeyButton) return;
  const MContentDataRef symbol({}, &GetKeySymbol(MKeySymbol::Keyboard, *this), MStdColor::Shape);
  m_keyButton = &AddLayout<MLayoutRight>().Add<MButton>("Key", symbol, [this] { ShowKeyboard(); });
  m_keyButton->SetShowBackground(false);
  m_keyButton->flags.tabStop = false;
  m_keyButton->SetHelpText(
      Translate("<name>Keyboard button</name> shows a keyboard on the screen, where you can type with the mouse."));
}

MEdit::~MEdit() = default;

MScrollBar& MEdit::AddScrollBar(MLayout& side, const MString& barName, bool vertical) {
  auto& bar = side.Add<MScrollBar>(barName, vertical ? MOrientation::Vertical : MOrientation::Horizontal);
  bar.flags.visible = false;
  bar.changeEvent.Connect(this, [this] {
    m_scrollX = m_horizontalBar->GetScrollPosition();
    m_firstLine = m_verticalBar->GetScrollPosition();
    Invalidate();
  });
  return bar;
}

// --- The text

MString MEdit::GetText() const { return m_text; }

MString MEdit::GetDisplayText() const {
  if (m_isMultiLine || maskCharacter == 0) return m_text;
  MString masked;
  masked.AppendRepeated(maskCharacter, m_text.Length());
  return masked;
}

void MEdit::SetText(const MString& text) {
  if (text == m_text) return;
  m_text = text;
  SetCursorPos(m_cursor);
  ClearSelection();
  RebuildLines();
}

void MEdit::SetMaxLength(int32_t length) {
  m_maxLength = std::max(length, 0);
  SetText(Cut(m_text, m_maxLength));
}

void MEdit::SetFilter(const MCharFilter::Interface* filter) { m_filter = filter ? filter : &MCharFilter::AllFilter; }

void MEdit::InsertChar(char16_t character) {
  DeleteSelection();
  m_text.InsertChar(m_cursor++, character);
  ClearSelection();
  RebuildLines();
  EnsureCursorVisible();
  PostChangeEvent();
}

void MEdit::SetReadOnly(bool readOnly) {
  m_isReadOnly = readOnly;
  if (m_keyButton) m_keyButton->SetVisible(!readOnly);
}

void MEdit::SetMultiLine(bool multiLine) {
  if (std::exchange(m_isMultiLine, multiLine) == multiLine) return;
  m_scrollX = 0;
  RebuildLines();
}

void MEdit::SetWrapLines(bool wrap) {
  if (std::exchange(m_wrapsLines, wrap) != wrap) RebuildLines();
}

void MEdit::SetCenterText(bool centered) {
  if (std::exchange(m_isCentered, centered) != centered) Invalidate();
}

// --- The caret and the selection

void MEdit::SetCursorPos(int32_t position) {
  position = AvoidMiddle(m_text, ClampPosition(position), m_cursor);
  if (std::exchange(m_cursor, position) != position) Invalidate();
}

MEdit::Range MEdit::GetSelection() const {
  if (m_selectionEnd == kNoSelection || m_selectionEnd == m_anchor) return {m_cursor, m_cursor};
  return {std::min(m_anchor, m_selectionEnd), std::max(m_anchor, m_selectionEnd)};
}

void MEdit::SetSelection(int32_t anchor, int32_t end) {
  m_anchor = AvoidMiddle(m_text, ClampPosition(anchor), m_cursor);
  m_selectionEnd = AvoidMiddle(m_text, ClampPosition(end), m_cursor);
  Invalidate();
}

void MEdit::SelectAll() {
  SetCursorPos(kUnlimited);
  SetSelection(0, kUnlimited);
}

void MEdit::ClearSelection() {
  if (std::exchange(m_selectionEnd, kNoSelection) != kNoSelection) Invalidate();
}

void MEdit::DeleteSelection() {
  const Range selection = GetSelection();
  ClearSelection();
  if (selection.Length() == 0) return;
  m_text.Delete(selection.start, selection.Length());
  m_cursor = selection.start;
  RebuildLines();
}

// --- The clipboard

bool MEdit::CanCopy() const { return clipboardAllowed && maskCharacter == 0 && HasSelection(); }

bool MEdit::CopyToClipboard() {
  if (!CanCopy()) return false;
  const Range selection = GetSelection();
  try {
    WriteClipboardText(GetText().Mid(selection.start, selection.Length()));
    return true;
  } catch (const MException& error) {
    ShowErrorMessage(error, this);
    return false;
  }
}

void MEdit::PasteFromClipboard() {
  MString pasted;
  try {
    pasted = GetClipboardText();
  } catch (const MException& error) {
    return ShowErrorMessage(error, this);
  }

  DeleteSelection();
  const int32_t room = m_maxLength - m_text.Length();
  if (room <= 0) return;
  if (!m_isMultiLine) pasted.ControlsToSpaces();
  pasted.ApplyFilter(*m_filter);
  pasted = Cut(pasted, room);
  m_text.Insert(m_cursor, pasted);
  m_cursor += pasted.Length();
  RebuildLines();
  PostChangeEvent();
}

// --- The on-screen keyboard

MKeyboardControl& MEdit::CreateKeyboard(MControl& keyboardParent) {
  auto& keyboard = keyboardParent.Add<MKeyboardControl>("Keyboard", m_filter, m_isMultiLine);
  keyboard.SetTarget(this);
  return keyboard;
}

void MEdit::ShowKeyboard() {
  auto created = std::make_unique<MKeyboardControl>(nullptr, "Keyboard", m_filter, m_isMultiLine);
  MKeyboardControl& keyboard = *created;
  m_keyboardWindow = std::move(created);

  auto& copy = keyboard.GetTopLayout().Add<MEdit>("Edit");
  copy.SetHelpText(Translate("<name>Text</name> is what you have typed. It goes to where you opened the keyboard."));
  CopyStateTo(copy);
  keyboard.SetTarget(&copy);
  keyboard.GetBottomLayout().Add<MButton>("Close", MStdButton::Close).flags.tabStop = false;

  keyboard.CreateWindow(this, Translate("Keyboard"));
  keyboard.SetCaptionType(MCaptionType::None);
  keyboard.flags.moveToScreenCenter = keyboard.flags.autoSaveState = false;
  keyboard.flags.keepActive = true;
  const MPoint corner = GetScreenPosition();
  keyboard.SetWindowPosition(corner);  // it is measured for the monitor there
  keyboard.ComputeMinimalSizes();
  keyboard.SetWindowPosition({corner.x + GetWidth() / 2 - keyboard.GetWidth() / 2, corner.y});
  keyboard.KeepInside(GetScreenWorkArea());

  keyboard.closeEvent.Connect(this, [this, &copy] {
    copy.CopyStateTo(*this);
    PostChangeEvent();
  });
  copy.SetFocus();
  keyboard.Show(this);
}

void MEdit::CopyStateTo(MEdit& other) const {
  other.SetText(m_text);
  other.SetFont(font);
  other.m_cursor = m_cursor;
  other.m_anchor = m_anchor;
  other.m_selectionEnd = m_selectionEnd;
  other.m_maxLength = m_maxLength;
  other.m_filter = m_filter;
  other.maskCharacter = maskCharacter;
  other.hint = hint;
  other.clipboardAllowed = clipboardAllowed;
  other.SetMultiLine(m_isMultiLine);
  other.SetWrapLines(m_wrapsLines);
  other.SetCenterText(m_isCentered);
  other.SetMinClientSize(minClientSizeX, minClientSizeY);
  other.Invalidate();
}

// --- Description, state and help

void MEdit::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  if (const auto wrap = FindIntAttribute(element, "wraplines")) SetWrapLines(*wrap);
  if (const auto readOnly = FindIntAttribute(element, "readonly")) SetReadOnly(*readOnly);
  if (const auto multiLine = FindIntAttribute(element, "multiline")) SetMultiLine(*multiLine);
  if (const auto centered = FindIntAttribute(element, "centertext")) SetCenterText(*centered);
  if (const auto length = FindIntAttribute(element, "maxlength")) SetMaxLength(*length);
  if (const auto text = FindTextAttribute(element, "text")) SetText(*text);
  if (const auto position = FindIntAttribute(element, "cursorpos")) SetCursorPos(*position);
  if (const auto mask = FindTextAttribute(element, "showchar"); mask && !mask->IsEmpty()) maskCharacter = (*mask)[0];
  if (const auto end = FindIntAttribute(element, "selectionend"); end && *end >= 0) {
    SetSelection(FindIntAttribute(element, "selectionstart").value_or(0), *end);
  }
  if (const auto filter = FindTextAttribute(element, "filter")) SetFilter(FindFilter(*filter));
}

bool MEdit::SaveState(MXMLItem& state) {
  MControl::SaveState(state);
  if (maskCharacter == 0) state.SetAttribute("text", m_text);
  return true;
}

void MEdit::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  if (const auto text = FindTextAttribute(state, "text")) SetText(*text);
  stateLoadedCallback.Call({nullptr, this});
}

void MEdit::FillHelp(MXMLItem& help) {
  MControl::FillHelp(help);
  AddBuiltInHelp(help, "Edit",
                 "Edit control provides standard way to specify any kind of text string. It can have limited length or "
                 "limited set of allowed characters. ",
                 {"<control>Shift+arrows/home/end</control> modifies selection.",
                  "<control>Ctrl+C</control> copies selected text to clipboard.",
                  "<control>Ctrl+V</control> pastes text from clipboard replacing selected text or inserting it into "
                  "current cursor position.",
                  "<control>Ctrl+A</control> selects the whole text.",
                  "<control>Ctrl+Tab</control> inserts a tabulator character. This combination is provided because tab "
                  "key alone moves keyboard focus to the next control."});
}
