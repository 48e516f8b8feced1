#include "widgets/menus/MMenuItem.h"

#include "core/text/MFormat.h"
#include "richtext/MSTMLContent.h"
#include "widgets/menus/MMenu.h"

namespace {

// The first cell is there with or without an icon, so that the texts of all rows line up.
MString MakeRowMarkup(const MString& iconCell, const MString& textCell) {
  return Format(
      "<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX "
      "padding=3>{0}</td>{1}</tr>",
      iconCell, textCell);
}

MString MakeIconCell(MMenuItem::Icon icon) {
  return icon ? Format("<img icon={0} align=center valign=center>", EnumToString(*icon)) : MString();
}

MString MakeTextCell(const MString& text) { return Format("<td valign=center>{0}</td>", text); }

MContentDataRef MakeRow(const MString& iconCell, const MString& textCell, const MBitmap* picture = nullptr) {
  auto row = std::make_unique<MSTMLContent>(MakeRowMarkup(iconCell, textCell));
  if (picture) row->document.RegisterPicture(0, picture);
  MContentDataRef content(std::move(row));
  content.MakeUnique().SetBorder(0, 0);
  return content;
}

}  // namespace

MMenuItem::MMenuItem(MContentDataRef content, int32_t itemValue) : value(itemValue), m_content(std::move(content)) {}

MMenuItem::MMenuItem(const MString& text, Icon icon, int32_t itemValue)
    : MMenuItem(MakeRow(MakeIconCell(icon), MakeTextCell(text)), itemValue) {}

MMenuItem::MMenuItem(const MString& title, const MString& description, Icon icon, int32_t itemValue)
    : MMenuItem(MakeRow(MakeIconCell(icon),
                        Format("<td valign=center autosize=1><p><b>{0}</b><p>{1}</td>", title, description)),
                itemValue) {}

MMenuItem::MMenuItem(const MString& text, const MBitmap* bitmap, int32_t itemValue)
    : MMenuItem(MakeRow("<img number=0 align=center valign=center>", MakeTextCell(text), bitmap), itemValue) {}

MMenuItem::~MMenuItem() = default;

MMenu& MMenuItem::SetSubmenu(std::unique_ptr<MMenu> submenu) {
  m_ownedSubmenu = std::move(submenu);
  m_submenu = m_ownedSubmenu.get();
  return *m_submenu;
}

void MMenuItem::SetSubmenu(MMenu* borrowed) {
  if (borrowed != m_ownedSubmenu.get()) m_ownedSubmenu.reset();
  m_submenu = borrowed;
}
