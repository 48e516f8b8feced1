// What the mouse, the keys and the context menu do to an edit.
#include "core/events/MEventProcessor.h"
#include "core/text/MLocale.h"
#include "core/text/Translate.h"
#include "widgets/edits/MEdit.h"
#include "widgets/menus/MMenu.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

enum Command : int32_t { kCopy, kPaste, kCut, kClear };

// Windows uses the character codes of 'A' to 'Z' and '0' to '9' for these keys, so one test serves
// keys and characters, as IsWordCharacter needs.
bool IsLetterOrDigitKey(int32_t key) { return ('A' <= key && key <= 'Z') || ('0' <= key && key <= '9'); }

bool IsWordCharacter(char16_t character) {
  const char16_t base = MapDiacriticToBase(character);
  return IsLetterOrDigitKey(base) || ('a' <= base && base <= 'z');
}

}  // namespace

// True ends the event here; what breaks out of the switch goes on to MControl, the focus events
// included.
bool MEdit::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::FocusGained:
    case MSystemEvent::FocusLost: ShowCaret(event.type == MSystemEvent::FocusGained); break;
    case MSystemEvent::KeyDown:
      // Navigation comes first, for ProcessEditingKey swallows every letter, Ctrl+A and Ctrl+C
      // among them.
      if (ProcessNavigationKey(event) || (!m_isReadOnly && ProcessEditingKey(event))) return true;
      break;
    case MSystemEvent::KeyUp:
      if (!m_isReadOnly && SwallowsKeyUp(event)) return true;
      break;
    case MSystemEvent::Character: {
      const auto character = static_cast<char16_t>(event.character);
      // One of two units comes in two halves, and needs room for both.
      const int32_t length = m_text.Length() + (character >= 0xD800 && character < 0xDC00);
      // Backspace, Enter and Tab also come here, as characters below a space; they belong to the
      // key handling and are dropped.
      if (!m_isReadOnly && length < m_maxLength && character >= ' ' && m_filter->Accepts(character)) {
        InsertChar(character);
      }
      return true;
    }
    default:
      if (ProcessMouse(event)) return true;
  }
  return MControl::ProcessEvent(event);
}

// --- The mouse

bool MEdit::ProcessMouse(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::LeftDown:
      m_isDragSelecting = true;
      MoveCursor(CharIndexAt(ToOwn(event)), event.HasShift());
      return true;
    case MSystemEvent::LeftDoubleClick:
      // Otherwise a slight move before the button is released would replace the word by a dragged
      // selection.
      m_isDragSelecting = false;
      SelectWordAt(CharIndexAt(ToOwn(event)));
      return true;
    case MSystemEvent::MouseMove:
      // Needs both: the drag has begun in this edit, and the button is still down, since nothing
      // here resets m_isDragSelecting on release.
      if (!m_isDragSelecting || !flags.leftPressed) return false;
      MoveCursor(CharIndexAt(ToOwn(event)), true);
      return true;
    case MSystemEvent::RightDown: return true;
    case MSystemEvent::RightUp: ShowContextMenu(); return true;
    case MSystemEvent::MouseWheel: return m_isMultiLine && m_verticalBar->DispatchEvent(event);
    default: return false;
  }
}

void MEdit::SelectWordAt(int32_t position) {
  SetCursorPos(position);
  // In "one two", position 5 grows to the range 4 to 7. Between two characters that belong to no
  // word the range stays empty.
  Range word = {m_cursor, m_cursor};
  while (word.start > 0 && IsWordCharacter(m_text[word.start - 1])) --word.start;
  while (word.end < m_text.Length() && IsWordCharacter(m_text[word.end])) ++word.end;
  SetSelection(word.start, word.end);
  EnsureCursorVisible();
}

// --- The keys

void MEdit::MoveCursor(int32_t position, bool extendSelection) {
  // Taken before the cursor moves: without a selection, the old cursor becomes the fixed end.
  // Shift+Right from 3 selects 3 to 4, and the next one 3 to 5.
  const int32_t anchor = HasSelection() ? m_anchor : m_cursor;
  SetCursorPos(position);
  extendSelection ? SetSelection(anchor, m_cursor) : ClearSelection();
  EnsureCursorVisible();
}

void MEdit::MoveCursorByLines(int32_t count, bool extendSelection) {
  const int32_t line = GetCursorLine();
  if (count < 0 ? line == 0 : line + 1 == std::ssize(m_lines)) return;
  MoveCursor(PositionInLine(line + count, GetCursorX()), extendSelection);
}

// These work in a read-only edit too.
bool MEdit::ProcessNavigationKey(const MSystemEvent& event) {
  const bool shift = event.HasShift();
  // Left and Right without Shift only drop a selection, at the end they point to: with 2 to 5
  // selected, Left goes to 2 and Right to 5.
  const bool leavesSelection = !shift && HasSelection();
  switch (event.key) {
    case VK_LEFT: MoveCursor(leavesSelection ? GetSelection().start : m_cursor - 1, shift); return true;
    case VK_RIGHT: MoveCursor(leavesSelection ? GetSelection().end : m_cursor + 1, shift); return true;
    case VK_HOME: MoveCursor(m_lines[GetCursorLine()].start, shift); return true;
    case VK_END: MoveCursor(m_isMultiLine ? m_lines[GetCursorLine()].end : m_text.Length(), shift); return true;
    case VK_UP:
    case VK_DOWN:
      if (m_isMultiLine) MoveCursorByLines(event.key == VK_UP ? -1 : 1, shift);
      // A single line has no use for the key and lets it go on to MControl.
      return m_isMultiLine;
    case VK_PRIOR:
    case VK_NEXT:
      if (m_isMultiLine) MoveCursorByLines(event.key == VK_PRIOR ? -m_visibleLines : m_visibleLines, shift);
      return m_isMultiLine;
    case 'A':
      if (event.HasCtrl()) SelectAll();
      return event.HasCtrl();
    case 'C':
      if (!event.HasCtrl() || !clipboardAllowed) return false;
      CopyToClipboard();
      return true;
    default: return false;
  }
}

bool MEdit::ProcessEditingKey(const MSystemEvent& event) {
  switch (event.key) {
    case VK_BACK: DeleteSelectionOr(m_cursor - 1); return true;
    case VK_DELETE: DeleteSelectionOr(m_cursor); return true;
    case VK_TAB:
      if (event.HasCtrl()) InsertChar('\t');
      return event.HasCtrl();
    case VK_RETURN:
      if (!m_isMultiLine) return enterEvent.Post(&g_EventProcessor, {nullptr, this});
      InsertChar('\n');
      return true;
    // A plain V is a letter like the others: swallowed here, it comes again as a character.
    case 'V':
      if (event.HasCtrl() && clipboardAllowed) PasteFromClipboard();
      return true;
    default:
      // These come again as characters, and must not reach the host as its shortcuts.
      return event.key == VK_SPACE || IsLetterOrDigitKey(event.key);
  }
}

// Goes with the presses taken above, so that the host doesn't see the release of a key whose press
// it never got.
bool MEdit::SwallowsKeyUp(const MSystemEvent& event) const {
  switch (event.key) {
    case VK_BACK:
    case VK_DELETE:
    case VK_SPACE:
    case VK_HOME:
    case VK_END:
    case VK_LEFT:
    case VK_RIGHT: return true;
    case VK_RETURN: return m_isMultiLine || enterEvent.HasHandlers();
    case VK_UP:
    case VK_DOWN: return m_isMultiLine;
    default: return IsLetterOrDigitKey(event.key);
  }
}

// Without a selection, the character at the index goes, if there is one.
void MEdit::DeleteSelectionOr(int32_t index) {
  if (!HasSelection()) SetSelection(index, index + 1);
  DeleteSelection();
  EnsureCursorVisible();
  PostChangeEvent();
}

// --- The context menu

void MEdit::ShowContextMenu() {
  // Kept in a member, since the handler of closeEvent reads the result from it. A new menu each
  // time takes its enabled entries from the state at that moment.
  m_contextMenu = std::make_unique<MMenu>();
  MMenu& menu = *m_contextMenu;
  menu.AddEntry(Translate("Copy"), MStdIcon::ClipboardCopy, kCopy).enabled = CanCopy();
  menu.AddEntry(Translate("Paste"), MStdIcon::ClipboardPaste, kPaste).enabled = !m_isReadOnly && clipboardAllowed;
  menu.AddEntry(Translate("Cut"), MStdIcon::Delete, kCut).enabled = !m_isReadOnly && CanCopy();
  menu.AddEntry(Translate("Clear"), MStdIcon::Cancel, kClear).enabled = !m_isReadOnly && !m_text.IsEmpty();
  menu.closeEvent.Connect(this, [this] { OnContextMenuItem(m_contextMenu->GetResultValue()); });
  menu.Show(this);
}

// Doesn't test for read-only: that rests on the entries disabled in ShowContextMenu.
void MEdit::OnContextMenuItem(int32_t command) {
  switch (command) {
    case kCopy: CopyToClipboard(); break;
    case kPaste: PasteFromClipboard(); break;
    case kCut:
      // The selection goes only when the copy has succeeded, or its text would be lost.
      if (!CopyToClipboard()) break;
      DeleteSelection();
      PostChangeEvent();
      break;
    case kClear:
      SetText({});
      // SetText posts no event of its own.
      PostChangeEvent();
      break;
  }
}
