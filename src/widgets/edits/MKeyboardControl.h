// A keyboard made of buttons, for typing with the mouse or a finger. It has the keys that a character filter admits,
// and sends an edit the events that real keys would. No key takes the focus. Edits make it: see MEdit::CreateKeyboard.
#pragma once

#include "core/text/MCharFilter.h"
#include "widgets/MWeakControl.h"
#include "widgets/buttons/MCheckBox.h"

class MEdit;

class MKeyboardControl : public MControl {
 public:
  // Without a filter it has all keys.
  MKeyboardControl(MControl* parent, const MString& name, const MCharFilter::Interface* filter, bool withTabAndEnter);

  void SetTarget(MEdit* edit);

  // Above and below the keys, for a keyboard that is a window.
  MLayout& GetTopLayout() const { return m_top; }
  MLayout& GetBottomLayout() const { return m_bottom; }

 private:
  MLayout& AddBlock(const MString& blockName, int32_t ratio);
  void AddGap();
  void AddCapsModes();
  void AddLetters();
  void AddNumbers(bool alone);
  void AddSpecialKeys(bool withTabAndEnter);
  void AddPunctuation();
  void AddKeyRow(MLayout& block, const MString& characters, int32_t leftMargin = 0, int32_t rightMargin = 0);

  // Letters come as capitals.
  void OnCharKey(char16_t character);
  void OnSpecialKey(int32_t key);
  MEdit* GetTarget() const;
  void Send(MSystemEvent event);

  const MCharFilter::Interface* m_filter;
  MWeakControl m_target;
  bool m_autoCaps = true;  // capitals at the start of a sentence
  bool m_capsLock = false;
  MCheckBoxGroup m_capsModes;

  MLayout& m_top;
  MLayout& m_bottom;
  MLayout& m_blocks;
};
