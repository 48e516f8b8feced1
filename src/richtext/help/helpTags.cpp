#include "richtext/help/helpTags.h"

namespace {

constexpr struct {
  const char* name;
  const char* elements;
} kShortTags[] = {
    {"name", "<b><cred>"},   {"shortcut", "<p><cgreen>"}, {"shortcutnop", "<cgreen>"},
    {"control", "<cgreen>"}, {"value", "<cgreen>"},       {"reference", "<cred><i>"},
    {"symbol", "<cgreen>"},  {"example", "<i>"},          {"range", "<cgreen>"},
};

void ReplaceElement(MString& text, const MString& name, const MString& opening, const MString& closing) {
  text.ReplaceAllNoCase("<" + name + ">", opening);
  text.ReplaceAllNoCase("</" + name + ">", closing);
}

void ReplaceBySpan(MString& text, const MString& name) {
  ReplaceElement(text, name, "<span class=\"" + name + "\">", "</span>");
}

}  // namespace

MString GetHelpTagSets() {
  MString markup;
  for (const auto& tag : kShortTags) {
    markup.Append(MString("<tagset name=\"") + tag.name + "\">" + tag.elements + "</tagset>");
  }
  return markup;
}

void ConvertHelpTagsToHtml(MString& text) {
  for (const auto& tag : kShortTags) ReplaceBySpan(text, tag.name);
  for (const char* colour : {"cred", "cblue", "cgreen"}) ReplaceBySpan(text, colour);
  ReplaceElement(text, "p", "<br />", "");
  ReplaceElement(text, "l1", "<h2>", "</h2>");
  ReplaceElement(text, "l2", "<h1>", "</h1>");
  ReplaceElement(text, "l3", "<h1>", "</h1>");
}

MString GetHelpTitle(const MString& text) {
  const MString opening = "<name>";
  const int32_t start = text.FindNoCase(opening);
  const int32_t end = text.FindNoCase("</name>");
  if (start < 0 || end < start) return {};
  return text.Mid(start + opening.Length(), end - start - opening.Length());
}
