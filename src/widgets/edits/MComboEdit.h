// An edit with a menu of ready-made texts, opened by its button or by Up and Down. Choosing one replaces the text and
// posts no changeEvent.
#pragma once

#include "widgets/edits/MEdit.h"
#include "widgets/menus/MMenu.h"

class MComboEdit : public MEdit {
 public:
  using MenuItem = MTextMenuItem;

  MComboEdit(MControl* parent, const MString& name, const MString& text = {});

  // Answers how many there are.
  int32_t SetItems(const MStringList& texts);
  void ShowMenu();

  void LoadFromXML(MXMLItem& element) override;
  void FillHelp(MXMLItem& help) override;
  bool ProcessEvent(const MSystemEvent& event) override;

 private:
  MMenuT<MenuItem> m_menu;
};
