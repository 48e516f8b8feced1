/*
 * Adds a menu of texts to an edit. SetItems and LoadFromXML fill the menu, the button and the
 * arrow keys open it, and the text changes only later, in the handler for the menu's closing.
 */
#include "widgets/edits/MComboEdit.h"

#include "core/containers/MStringList.h"
#include "core/text/MLocale.h"
#include "gui/layouts/MLayoutSide.h"
#include "io/xml/MXMLItem.h"
#include "widgets/builtInHelp.h"
#include "widgets/buttons/MButton.h"

MComboEdit::MComboEdit(MControl* parent, const MString& name, const MString& text)
    : MEdit(parent, name, text, WithKeyButton) {
  AddLayout<MLayoutRight>().Add<MButton>("Menu", MStdIcon::Down, [this] { ShowMenu(); }).flags.useParentHelp = true;
  layouts.Move(layouts.Count() - 1, 0);  // the outermost, right of the key button
  m_menu.closeEvent.Connect(this, [this] {
    // Without a choice there is no chosen item, and the text stays as it is.
    if (const MenuItem* item = m_menu.GetChosenItem()) SetText(item->text);
  });
}

int32_t MComboEdit::SetItems(const MStringList& texts) {
  m_menu.Clear();
  for (const MString& text : texts) m_menu.AddItem(std::make_unique<MenuItem>(text));
  return texts.Count();
}

void MComboEdit::ShowMenu() { m_menu.Show(this); }

void MComboEdit::LoadFromXML(MXMLItem& element) {
  MEdit::LoadFromXML(element);
  MStringList texts;
  for (const MXMLItem* item : element.GetOrAddSubItem("items")->GetSubItems()) {
    if (MLocale::CompareNoCase(item->name, "item") == 0) texts.Append(item->GetRequiredAttribute("text"));
  }
  // Called even when no items were found, so that what an earlier load has left in the menu goes.
  SetItems(texts);
}

void MComboEdit::FillHelp(MXMLItem& help) {
  MEdit::FillHelp(help);
  AddBuiltInHelp(help, "Combo-edit",
                 "Combo-edit control is editable like normal editor, however you can use button located on the right "
                 "side to show a menu containing predefined values ",
                 {"<control>Up, Down or Space key</control> or a click on the button shows the menu."});
}

bool MComboEdit::ProcessEvent(const MSystemEvent& event) {
  const bool isKey = event.type == MSystemEvent::KeyDown || event.type == MSystemEvent::KeyUp;
  if (!isKey || (event.key != VK_UP && event.key != VK_DOWN)) return MEdit::ProcessEvent(event);
  if (event.type == MSystemEvent::KeyDown) ShowMenu();
  // The release is taken along with the press, so that neither half of an arrow key reaches MEdit.
  return true;
}
