/*
 * Checks how text is cut into words, delimiters and longer runs, and how characters are spelled as
 * entity references. The fixture chains a byte stream, a text reader and a tokenizer, so line
 * breaks and decoding take part in the results. A tokenizer keeps its place between calls, which
 * is why several checks depend on what the call before them consumed.
 */
#include <gtest/gtest.h>

#include "core/streams/MTextReader.h"
#include "io/xml/MMLEntityTable.h"
#include "io/xml/MMLTokenizer.h"
#include "support/ByteStream.h"
#include "support/throws.h"

namespace {

class MMLTokenizerTest : public testing::Test {
 protected:
  // Commas are set to separate words without being returned, while the second set comes back as
  // delimiters. The reference leads into the fixture, so a further Read replaces the tokenizer
  // behind it.
  MMLTokenizer& Read(const std::string& lines) {
    m_stream = ByteStream(lines);
    m_reader.emplace(m_stream, "utf-8");
    m_tokenizer.emplace(*m_reader);
    m_tokenizer->SetClasses(",", "<>\"/!=");
    return *m_tokenizer;
  }

 private:
  ByteStream m_stream;
  std::optional<MTextReader> m_reader;
  std::optional<MMLTokenizer> m_tokenizer;
};

TEST_F(MMLTokenizerTest, CutsLinesIntoWordsAndDelimiters) {
  MMLTokenizer& tokenizer = Read("a=b\"\n\n  é,c <");
  std::string tokens;
  // The end shows only once a read has run into it. Hence the last pass adds an empty token, and
  // the expected text ends in two blanks.
  while (!tokenizer.IsAtEnd()) {
    if (const char16_t delimiter = tokenizer.NextDelimiter()) {
      tokens += Utf8(MString::FromChar(delimiter)) + " ";
    } else {
      tokens += Utf8(tokenizer.NextToken()) + " ";
    }
  }
  EXPECT_EQ(tokens, "a = b \" é c <  ");
  EXPECT_EQ(tokenizer.NextToken(), "");

  MMLTokenizer text("x =");
  text.SetClasses(nullptr, "=");
  EXPECT_EQ(text.NextToken(), "x");
  // NextToken hands out a delimiter without consuming it, so it comes again until NextNonBlank
  // takes it.
  EXPECT_EQ(text.NextToken(), "=");
  EXPECT_EQ(text.NextToken(), "=");
  EXPECT_EQ(text.NextNonBlank(), '=');
  EXPECT_EQ(text.NextNonBlank(), 0);
}

TEST_F(MMLTokenizerTest, ReadsTextUpToATerminator) {
  EXPECT_EQ(Read("  a  b\nc <rest").ReadUntil('<'), " a b c ");
  EXPECT_EQ(Read("a\n\n<").ReadUntil('<'), "a ");
  EXPECT_EQ(Read("no end ").ReadUntil('<'), "no end");
  EXPECT_EQ(Read(" va lue\n on \"").ReadUntilRequired('"', false), " va lue on ");
  // Empty input passes with true, but "a\nb" below throws with either value.
  EXPECT_EQ(Read("").ReadUntilRequired('"', true), "");

  MMLTokenizer& comment = Read("x  y--> z");
  EXPECT_EQ(comment.ReadUntilText("-->"), "x y");
  // Reading goes on right behind the terminator, which is consumed but not returned.
  EXPECT_EQ(comment.ReadUntil('<'), " z");

  const char* message = "Invalid file contents. No ending delimiter found.";
  EXPECT_THROWS(Read("a\nb").ReadUntilRequired('"', false), message, 256);
  EXPECT_THROWS(Read("a\nb").ReadUntilRequired('"', true), message, 256);
  EXPECT_THROWS(Read("a -- >").ReadUntilText("-->"), message, 256);
}

TEST_F(MMLTokenizerTest, EndsDocumentsThatWouldExhaustTheMemory) {
  // NextToken never gets past the delimiter, so one character is enough for millions of calls. The
  // limit counts calls, not input.
  MMLTokenizer& tokenizer = Read("=");
  const auto read = [&](int count) {
    while (count-- > 0) tokenizer.NextToken();
  };
  read(5'000'000);
  EXPECT_THROWS(read(100'000'000), "Invalid file contents. Too many elements.", 256);
}

TEST(MMLEntityTable, SpellsAndReadsReferences) {
  const MString text = u"a<b>&\"c'\nč";
  EXPECT_EQ(MMLEntityTable::Encode(text), MString(u"a&lt;b&gt;&amp;&quot;c&apos;&#10;č"));
  EXPECT_EQ(MMLEntityTable::Decode(MMLEntityTable::Encode(text)), text);
  // Decoding runs once, so a reference that appears in the result stays as it is. Unknown names
  // and numbers are left alone too.
  const std::pair<const char*, const char*> cases[] = {
      {"&amp;lt;", "&lt;"}, {"&AMP;&ampx", "&&"},     {"&#13;&#101;&#10", "&#13;&#101;\n"},
      {"&", "&"},           {"&nbsp;&l", "&nbsp;&l"},
  };
  for (const auto& [encoded, decoded] : cases) EXPECT_EQ(MMLEntityTable::Decode(encoded), decoded);
}

}  // namespace
