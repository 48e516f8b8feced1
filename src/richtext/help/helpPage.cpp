#include "richtext/help/helpPage.h"

#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MControl.h"
#include "io/xml/MXMLItem.h"
#include "richtext/help/helpTags.h"

namespace {

// An empty line, after which paragraphs are justified again.
constexpr char kSeparator[] = "<justify><s/></justify>";

constexpr char kKeyHint[] =
    "Move mouse cursor on a control and press F1 to get detailed info about it. If the F1 key is captured by another "
    "application, try using Ctrl+F1, Shift+F1 or another combination.";

MString Banner(const char* title) { return "<center invert=1 singleline=1><l2>" + Translate(title) + "</l2></center>"; }

MString GetInfo(MXMLItem& help) { return help.HasAttribute("info") ? kSeparator + help.GetAttribute() : MString(); }

MString GetMeaning(MControl& control, MXMLItem& help) {
  const MString below = CollectSubHelp(control);
  if (below.IsEmpty()) return GetInfo(help);
  return GetInfo(help) + below + "<p/><p><i><cgreen>" + Translate(kKeyHint) + "</cgreen></i></p>";
}

MString GetUsage(MXMLItem& help) {
  if (!help.HasAttribute("control") && !help.HasSubItem("controlitem")) return {};
  MString usage = Banner("General control usage") + "<tr><td><justify></justify>";
  usage.Append(help.GetAttributeDefault("control", {}));
  for (MXMLItemIterator hints(&help, "controlitem"); const MXMLItem* hint = hints.Next();) {
    usage.Append("<li>" + hint->text + "</li>");
  }
  return usage + "</td></tr>";
}

}  // namespace

MHelpPage BuildHelpPage(MControl& control) {
  MXMLItem help;
  MControl* subject = &control;
  for (; !subject->IsRoot() && subject->flags.useParentHelp; subject = subject->parent) subject->FillHelp(help);
  subject->FillHelp(help);

  MString body = GetMeaning(*subject, help);
  if (const MString usage = GetUsage(help); !usage.IsEmpty()) {
    body = body.IsEmpty() ? usage : Banner("Control meaning") + body + "<p/>" + usage;
  }
  return {subject, body.IsEmpty() ? body : GetHelpTagSets() + body};
}

MString CollectSubHelp(MControl& control) {
  MString text;
  if (!control.flags.helpEnabled) return text;
  for (const MCaptionButton* button : control.captionButtonList) {
    if (button->visible && !button->infoText.IsEmpty()) text.Append(kSeparator + button->infoText);
  }
  for (MControl* child : control.children) {
    if (!child->flags.visible || !child->flags.listedInParentHelp) continue;
    if (child->flags.partOfParentHelp) {
      text.Append(CollectSubHelp(*child));
    } else {
      MXMLItem help;
      child->FillHelp(help);
      text.Append(GetInfo(help));
    }
  }
  return text;
}
