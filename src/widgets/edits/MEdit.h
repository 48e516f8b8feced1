// The field in which the user types a text, with a caret, a selection, the clipboard and a context menu.
//
//   auto& name = row.Add<MEdit>("name", preset.name, MEdit::WithKeyButton);
//   name.changeEvent.Connect(this, [&] { Rename(name.GetText()); });
//
// What the user changes posts the changeEvent; the setters post nothing. Positions lie between the characters, from 0
// to the length of the text. MEdit-view.cpp lays out and paints, MEdit-input.cpp handles the mouse and the keys.
#pragma once

#include <vector>

#include "core/text/MCharFilter.h"
#include "gui/controls/MControl.h"

class MButton;
class MKeyboardControl;
class MMenu;
class MScrollBar;

class MEdit : public MControl {
 public:
  // The button at the right end that opens the on-screen keyboard.
  enum KeyButton : bool { NoKeyButton = false, WithKeyButton = true };

  // The characters from `start` up to, but without, `end`.
  struct Range {
    int32_t start = 0;
    int32_t end = 0;

    int32_t Length() const { return end - start; }
    bool operator==(const Range&) const = default;
  };

  MEdit(MControl* parent, const MString& name, const MString& text = {}, bool withKeyButton = NoKeyButton);
  ~MEdit() override;

  // Posted for Enter in a single line. While nobody listens, Enter goes to the window's default button.
  MEvent<MOnNotifyParams> enterEvent;

  MString hint;  // shown while the edit is empty and hasn't the focus
  // For secrets: a single line shows this for every character. With it the text is neither copied nor saved.
  char16_t maskCharacter = 0;
  bool clipboardAllowed = true;

  // --- The text

  MString GetText() const;
  MString GetDisplayText() const;
  void SetText(const MString& text);
  // Cuts a text that is longer.
  void SetMaxLength(int32_t length);
  // What may be typed and pasted; null allows everything.
  void SetFilter(const MCharFilter::Interface* filter);
  // In place of the selection, as if typed, but whatever the filter and the maximum length.
  void InsertChar(char16_t character);

  void SetReadOnly(bool readOnly);
  void SetMultiLine(bool multiLine);
  void SetWrapLines(bool wrap);
  void SetCenterText(bool centered);
  bool IsMultiLine() const { return m_isMultiLine; }

  // --- The caret and the selection. Positions outside the text stand for its ends.

  int32_t GetCursorPos() const { return m_cursor; }
  void SetCursorPos(int32_t position);
  // Without a selection, the empty range at the caret.
  Range GetSelection() const;
  bool HasSelection() const { return GetSelection().Length() > 0; }
  // Leaves the caret where it is.
  void SetSelection(int32_t anchor, int32_t end);
  void SelectAll();
  void ClearSelection();
  void DeleteSelection();

  // Failures of the clipboard are shown in a box. The first answers whether it has copied.
  bool CopyToClipboard();
  void PasteFromClipboard();

  // --- Lines

  // Of a multi-line edit that has been laid out, without the blanks and line feeds at which they are broken.
  const std::vector<Range>& GetLines() const { return m_lines; }
  int32_t GetCursorLine() const;
  void EnsureCursorVisible();
  // The position at a point in own coordinates.
  int32_t CharIndexAt(MPoint point);

  // --- The on-screen keyboard

  // A new child of `keyboardParent` that types into this edit.
  MKeyboardControl& CreateKeyboard(MControl& keyboardParent);
  // Opens a window with the keys and a copy of this edit, whose text comes back when it is closed.
  void ShowKeyboard();
  void CopyStateTo(MEdit& other) const;

  // --- MControl

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  uint8_t GetStretchDirections() override { return m_isMultiLine ? MStretchBoth : MStretchX; }
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  void FillHelp(MXMLItem& help) override;
  bool HasBuiltInHelp() const override { return true; }
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t, int32_t, MCursor**) override { return MStdCursor::IBeam; }
  void OnTimer() override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  static constexpr int32_t kNoSelection = -1;

  int32_t ClampPosition(int32_t position) const { return std::clamp(position, 0, m_text.Length()); }
  MScrollBar& AddScrollBar(MLayout& side, const MString& barName, bool vertical);

  void RebuildLines();
  void UpdateScrollBars();
  int32_t GetCursorX();
  // The line is limited to those that there are.
  int32_t PositionInLine(int32_t index, int32_t x);
  void ScrollSingleLine(MFont& textFont, const MString& shown);
  void PaintLine(MDrawer& drawer, const MString& shown, Range line, MRect rect, bool withCaret);
  void ShowCaret(bool hasFocus);

  bool ProcessMouse(const MSystemEvent& event);
  bool ProcessEditingKey(const MSystemEvent& event);
  bool ProcessNavigationKey(const MSystemEvent& event);
  bool SwallowsKeyUp(const MSystemEvent& event) const;
  void MoveCursor(int32_t position, bool extendSelection);
  void MoveCursorByLines(int32_t count, bool extendSelection);
  void SelectWordAt(int32_t position);
  void DeleteSelectionOr(int32_t index);
  bool CanCopy() const;
  void ShowContextMenu();
  void OnContextMenuItem(int32_t command);

  MString m_text;
  int32_t m_maxLength = kUnlimited;
  const MCharFilter::Interface* m_filter = &MCharFilter::AllFilter;
  bool m_isReadOnly = false;
  bool m_isMultiLine = false;
  bool m_wrapsLines = true;
  bool m_isCentered = false;

  int32_t m_cursor = 0;
  int32_t m_anchor = 0;
  int32_t m_selectionEnd = kNoSelection;
  bool m_isCaretOn = false;
  bool m_isDragSelecting = false;

  std::vector<Range> m_lines = {Range{}};  // never empty
  int32_t m_scrollX = 0;                   // in a single line the first character that shows, else pixels
  int32_t m_firstLine = 0;
  int32_t m_visibleLines = 1;
  int32_t m_widestLine = 0;

  MScrollBar* m_verticalBar;
  MScrollBar* m_horizontalBar;
  MButton* m_keyButton = nullptr;
  // Both stay when they are closed, until the next one opens.
  std::unique_ptr<MMenu> m_contextMenu;
  std::unique_ptr<MControl> m_keyboardWindow;
};
