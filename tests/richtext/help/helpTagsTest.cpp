/*
 * Checks what becomes of help text on its way to a browser: its tags are turned into HTML within
 * the given string, foreign markup is escaped in a new one, and the title is read from the first
 * name.
 */
#include <gtest/gtest.h>

#include "richtext/help/helpTags.h"
#include "support/print.h"

namespace {

TEST(HelpTags, BecomeHtml) {
  const std::pair<const char*, const char*> cases[] = {
      {"<NAME>a</Name><shortcutnop>b</shortcutnop>",
       R"(<span class="name">a</span><span class="shortcutnop">b</span>)"},
      {"<p>a</p><p><cblue>b</cblue>", R"(<br />a<br /><span class="cblue">b</span>)"},
      {"<l1>a</l1><l2>b</l2><l3>c</l3>", "<h2>a</h2><h1>b</h1><h1>c</h1>"},
      {"<p/><value x=1><b><img icon=Pencil>", "<p/><value x=1><b><img icon=Pencil>"},
  };
  for (const auto& [help, html] : cases) {
    MString text = help;
    ConvertHelpTagsToHtml(text);
    EXPECT_EQ(text, MString(html));
  }
}

// Escaping the opening bracket is enough to make plain text of a tag. A known tag is escaped as
// well when it has a foreign attribute or is never closed.
TEST(HelpTags, AreTheOnlyMarkupThatReachesABrowser) {
  const std::pair<const char*, const char*> cases[] = {
      {"<NAME>a</Name><p/><b>b</b> <img icon=Pencil>", "<NAME>a</Name><p/><b>b</b> <img icon=Pencil>"},
      {"1 < 2 <> <", "1 &lt; 2 &lt;> &lt;"},
      {"<script>a</script>", "&lt;script>a&lt;/script>"},
      {"<b onclick=\"a\"><img src=x onerror=\"a\"><b", "&lt;b onclick=\"a\">&lt;img src=x onerror=\"a\">&lt;b"},
  };
  for (const auto& [help, html] : cases) EXPECT_EQ(EscapeForeignTags(help), MString(html));
}

TEST(HelpTags, TitleIsTheFirstName) {
  EXPECT_EQ(GetHelpTitle("The <Name>a b</NAME> <name>c</name>"), "a b");
  // Without a whole pair the title is empty, and an end tag that comes first spoils the pair after
  // it.
  for (const char* text : {"a", "<name>a", "a</name>", "</name><name>a</name>"}) EXPECT_EQ(GetHelpTitle(text), "");
}

}  // namespace
