#include "richtext/help/helpTags.h"

#include <algorithm>

#include "core/text/MLocale.h"

namespace {

constexpr struct {
  const char* name;
  const char* elements;
} kShortTags[] = {
    {"name", "<b><cred>"},   {"shortcut", "<p><cgreen>"}, {"shortcutnop", "<cgreen>"},
    {"control", "<cgreen>"}, {"value", "<cgreen>"},       {"reference", "<cred><i>"},
    {"symbol", "<cgreen>"},  {"example", "<i>"},          {"range", "<cgreen>"},
};

// Beside the short tags, without attributes.
constexpr const char* kOtherElements[] = {"b",  "i",  "s",    "p",      "cred",  "cblue",   "cgreen", "l1", "l2",
                                          "l3", "li", "left", "center", "right", "justify", "normal", "tr", "td"};

// Whether the text behind a "<" belongs to one of the tags that help texts may have.
bool IsHelpTag(const MString& text) {
  const auto is = [](const MString& part, const char* name) { return MLocale::CompareNoCase(part, name) == 0; };
  // With whatever attributes: words or pictures take its place.
  if (text.FindNoCase("img icon") == 0) return true;
  const int32_t start = text[0] == u'/';
  const int32_t end = text.IndexOf(u'>');
  if (end < 0) return false;
  const MString element = text.Mid(start, end - start - (end > 1 && text[end - 1] == u'/'));
  return std::ranges::any_of(kShortTags, [&](const auto& tag) { return is(element, tag.name); }) ||
         std::ranges::any_of(kOtherElements, [&](const char* name) { return is(element, name); });
}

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

MString EscapeForeignTags(const MString& text) {
  constexpr int32_t kLongestTag = 16;
  MString escaped;
  int32_t done = 0;
  for (int32_t start; (start = text.IndexOf(u'<', done)) >= 0; done = start + 1) {
    escaped.Append(text.Mid(done, start - done) + (IsHelpTag(text.Mid(start + 1, kLongestTag)) ? "<" : "&lt;"));
  }
  return escaped + text.Mid(done);
}

void ConvertHelpTagsToHtml(MString& text) {
  for (const auto& tag : kShortTags) ReplaceBySpan(text, tag.name);
  for (const char* color : {"cred", "cblue", "cgreen"}) ReplaceBySpan(text, color);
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
