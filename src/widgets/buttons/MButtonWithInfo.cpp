#include "widgets/buttons/MButtonWithInfo.h"

#include "core/text/MFormat.h"

MButtonWithInfo::MButtonWithInfo(MControl* parent, const MString& name, const MString& title,
                                 const MString& description, std::optional<MStdIcon> icon, Handler onClick)
    : MButton(parent, name, "", std::move(onClick)) {
  const MString image = icon ? Format("<img icon={0} align=center valign=center>", EnumToString(*icon)) : MString();
  SetContent(MContentDataRef::FromRichText(
      Format("<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=3>{0}</td>"
             "<td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>",
             image, title, description)));
  m_content.MakeUnique().alignment = MAlignment::LeftCenter;
  SetHelpText(Format("<name>{0}</name><p>{1}", title, description));
}
