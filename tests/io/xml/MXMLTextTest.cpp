// Items as XML text and back, as files, and as bytes inside other items.
#include <gtest/gtest.h>

#include "core/text/shownPath.h"
#include "io/streams/MMD5Stream.h"
#include "io/streams/MMemoryStream.h"
#include "io/streams/MStdFileStream.h"
#include "io/xml/MXMLExchangeDocument.h"
#include "io/xml/MXMLItem.h"
#include "support/ByteStream.h"
#include "support/TemporaryFolder.h"
#include "support/throws.h"

namespace {

// Compact or indented, the result starts with the XML declaration.
std::string Written(const MXMLItem& item, bool compact, const MString& encoding = "utf-8") {
  ByteStream stream;
  item.SaveToStream(stream, compact, encoding);
  return stream.bytes;
}

// The item starts with a name and a sub-item to show that loading replaces the old content.
MXMLItem Loaded(const std::string& text) {
  ByteStream stream(text);
  MXMLItem item("old");
  item.AddSubItem("gone");
  EXPECT_TRUE(item.LoadFromStream(stream)) << text;
  return item;
}

constexpr char kDeclaration[] = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";

// What an item reads as, in the compact layout without the declaration.
std::string Reread(const std::string& text) {
  const std::string written = Written(Loaded(text), true);
  // sizeof counts the closing zero of the array. So the text starts behind the 39 characters of
  // the declaration, and the length, shorter by 40, also drops the final line break.
  return written.substr(sizeof(kDeclaration) - 1, written.size() - sizeof(kDeclaration));
}

TEST(MXMLText, WritesTheCompactLayoutByteForByte) {
  MXMLItem root("r");
  root.AddSubItem("s")->AddSubItem("t");
  const std::string bytes = Written(root, true);
  MMD5Stream md5;
  md5.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
  md5.Finish();
  // 39 bytes are the declaration. The other 20 are the tags and two line breaks, one behind "s"
  // and one behind the root.
  EXPECT_EQ(bytes.size(), 59u);
  // The digest pins each byte, so a change in spacing or attribute quoting shows here.
  EXPECT_EQ(md5.GetDigestText(), "ABBBCB8C4288BE07407B2E8ED439E354") << bytes;
}

TEST(MXMLText, WritesTheIndentedLayoutWithBrokenLines) {
  MXMLItem root("a");
  root.SetAttribute("y", "2");
  root.SetAttribute("x", "<\"&\">");
  // The first 59 letters and "short" make a line of 65 characters. The 70 letters no longer fit
  // there and move to the next, where the break replaces the blank. A word is not split, and a
  // line break inside the text is written as a reference so that it survives reading.
  root.text = MString::CopyCString((std::string(59, 'l') + " short " + std::string(70, 'n') + "\nend").c_str());
  root.AddSubItem("b")->text = "t";
  root.AddSubItem("c");
  EXPECT_EQ(Written(root, false), std::string(kDeclaration) + "<a x=\"&lt;&quot;&amp;&quot;&gt;\" y=\"2\">\n\t" +
                                      std::string(59, 'l') + " short\n\t" + std::string(70, 'n') +
                                      "&#10;end\n\t<b>\n\t\tt\n\t</b>\n\t<c/>\n</a>\n");
}

TEST(MXMLText, ReadsItsOwnLayoutsAndOthers) {
  // Runs of blanks shrink to one, and text on both sides of a sub-item or a comment is joined with
  // a blank. Single quotes don't quote but belong to the value. References stay undecoded inside
  // CDATA. Reading stops behind the root element, and elements still open at the end of the input
  // are closed. Attributes whose names differ only in case are both kept.
  const std::pair<const char*, const char*> cases[] = {
      {"<a  x = \"1\" >  hello\n   world  </a>", "<a x=\"1\">hello world</a>"},
      {"<a x='1' y=word/>", "<a x=\"&apos;1&apos;\" y=\"word\"/>"},
      {"<a>one<b/>two</a>", "<a>one two<b/>\n</a>"},
      {"<a/>anything <//>", "<a/>"},
      {"<a>&AMP;&ampx&#13;</a>", "<a>&amp;&amp;&amp;#13;</a>"},
      {"<a><![CDATA[  a  <b> &amp; ]]><![IGNORED[x]]></a>", "<a>a &lt;b&gt; &amp;amp;</a>"},
      {"<!DOCTYPE a\n[x]><!-- <b> -- ><c> --><a>x<!--y-->z</a>", "<a>x z</a>"},
      {"<a b=\"2\" B=\"1\" a=\"line\n break\"/>", "<a a=\"line break\" B=\"1\" b=\"2\"/>"},
      {"<A></a>", "<A/>"},
      {"\xEF\xBB\xBF<a>\xC4\x8D</a>", "<a>\xC4\x8D</a>"},
      {"<?xml encoding=\"windows-1250\"?>\n<a>\xE8</a>", "<a>\xC4\x8D</a>"},
      {"<a><b x=\"1\"><c>cut off", "<a><b x=\"1\"><c>cut off</c></b>\n</a>"},
  };
  for (const auto& [text, read] : cases) EXPECT_EQ(Reread(text), read);
}

TEST(MXMLText, TellsBlankInputFromInputWithoutElements) {
  MXMLItem item("old");
  // Blank input is reported by the return value, so a caller can tell an empty file from a faulty
  // one without an exception.
  for (const char* blank : {"", " \n \n"}) {
    ByteStream stream(blank);
    EXPECT_FALSE(item.LoadFromStream(stream));
  }
  for (const char* empty : {"<?xml version=\"1.0\"?>", "<!-- x -->"}) {
    ByteStream stream(empty);
    EXPECT_THROWS(item.LoadFromStream(stream), "The XML does not contain any elements.", 0);
  }
}

TEST(MXMLText, TellsCommentsFromMoreBehindADocument) {
  // Loading alone would succeed with more text behind the root, so the extent has to be asked for.
  const auto isWhole = [](const std::string& text) {
    ByteStream stream(text);
    return MXMLItem().LoadAsFarAsItGoes(stream) == MXMLItem::Extent::Whole;
  };
  const std::string comment = "\n<!-- <b> --> ";
  // Blanks, zero bytes, comments and processing instructions may follow the root. The comments
  // contain something that looks like an element, which must not count as one.
  for (const std::string& end : {std::string(), "\n\t" + std::string(9, '\0'), comment, comment + "<!---->\n" + comment,
                                 comment + "<?editor mode=\"<a>\"?>\n"}) {
    EXPECT_TRUE(isWhole("<!-- mine --><a/>" + end)) << end;
    // Each of these, behind each of the endings, makes the document more than whole: loose text, a
    // second element, a stray closing tag, another declaration or CDATA.
    for (const std::string more : {"b", "<a/>", "</a>", "<?xml version=\"1.0\"?>\n<a></a>", "<![CDATA[b]]>"}) {
      EXPECT_FALSE(isWhole("<a></a>" + end + more)) << end << more;
    }
    // An unclosed comment is an error even behind a complete root.
    EXPECT_THROW(isWhole("<a/>" + end + "<!-- mine"), MException) << end;
  }
}

TEST(MXMLText, RefusesFaultyMarkup) {
  const std::pair<const char*, const char*> cases[] = {
      {"<", "No element name found."},
      {"<a / b>", "Invalid element finishing sequence."},
      {"<a \"x\">", "Special character found where attribute expected."},
      {"<a ? b>", "Invalid special element sequence."},
      {"<a x>", "Invalid character found where attribute expected."},
      {"<a x", "Invalid character found where attribute expected."},
      {"<a></a b>", "Invalid closing element syntax."},
      {"<a></b>", "Invalid closing element name."},
      {"</a>", "Invalid closing element name."},
      {"<a x=\"1>", "No ending delimiter found."},
      {"<a><!-- x </a>", "No ending delimiter found."},
  };
  for (const auto& [text, message] : cases) {
    // Faults in the markup carry code 256; the three below carry 0.
    EXPECT_THROWS(Loaded(text), MString("Invalid file contents. ") + message, 256);
  }
  EXPECT_THROWS(Loaded("text<a/>"), "Text outside of any element.", 0);
  EXPECT_THROWS(Loaded("<?xml encoding=\"klingon\"?><a/>"), "No codec found for encoding klingon.", 0);
  // A nameless item can exist in memory, but it can't be written.
  EXPECT_THROWS(Written(MXMLItem(), true), "XML entity cannot have empty name.", 0);
}

TEST(MXMLText, RefusesElementsThatWouldExhaustTheStack) {
  // The elements are never closed, which the reader accepts, so depth is the one thing tested.
  const auto nested = [](int depth) {
    std::string text;
    for (int i = 0; i < depth; ++i) text += "<a>";
    return text;
  };
  EXPECT_EQ(Reread(nested(1000)).substr(0, 6), "<a><a>");
  // The reader has to give up with an exception at some depth between 1000 and 100000, because
  // running out of stack would end the program.
  EXPECT_THROWS(Loaded(nested(100000)), "Invalid file contents. Too many nested elements.", 256);
}

// Time must grow with the length of the text, not with its square: then this would take many minutes.
TEST(MXMLText, ReadsElementsAndLinesWithVeryManyParts) {
  constexpr int kCount = 100000;
  std::string text = "<a";
  // The names run from a200000 down to a100001, so in the sorted list each new one belongs before
  // those already read. They have equal length, so the order by name is the order by number.
  for (int i = 2 * kCount; i > kCount; --i) text += " a" + std::to_string(i) + "=\"1\"";
  text += ">";
  for (int i = 0; i < kCount; ++i) text += "<!--x--><![CDATA[y]]>";
  const MXMLItem item = Loaded(text + "</a>");
  // 100000 letters with 99999 blanks between them make 199999 characters.
  EXPECT_EQ(item.text.Length(), 2 * kCount - 1);
  ASSERT_EQ(item.GetAttributes().Count(), kCount);
  EXPECT_EQ(item.GetAttributes()[0].name, "a100001");
}

TEST(MXMLText, TellsCompressedFromPlainFiles) {
  const TemporaryFolder folder;
  const MString name = folder.Path("settings.xml");
  MXMLExchangeDocument document("Settings");
  document.item->SetAttribute("x", "1");
  // The plain file is written last, and LoadFromFile below the loop reads that one.
  for (const bool compressed : {true, false}) {
    compressed ? document.SaveToFile(name) : document.root.SaveToFile(name, false, "utf-8");
    MXMLExchangeDocument loaded;
    loaded.LoadFromFile(name);
    // A document is made for storing; loading turns the direction round, which lets GetAttribute
    // read.
    EXPECT_FALSE(loaded.storing);
    EXPECT_EQ(loaded.GetAttribute("X"), "1");
  }
  MXMLItem item;
  EXPECT_TRUE(item.LoadFromFile(name));

  // From the middle of a stream, and a damaged one.
  ByteStream stream("head");
  // The document starts behind the four bytes of "head" and must load from there, not from the
  // start of the stream.
  stream.position = 4;
  document.root.SaveToCompressedStream(stream, "utf-8");
  item.LoadFromCompressedOrPlainStream(stream);
  EXPECT_EQ(item.name, "Settings");
  // These are the first 20 compressed bytes, without "head". The zlib header is still there, so
  // they must not pass for plain text.
  ByteStream damaged(stream.bytes.substr(4, 20));
  EXPECT_THROW(item.LoadFromCompressedOrPlainStream(damaged), MException);
}

// A few kilobytes from a stranger could fill the memory.
TEST(MXMLText, RefusesWhatUnpacksToMoreThanAnyDocumentHas) {
  constexpr char kMessage[] = "Invalid file contents. The document is too large.";
  MMemoryStream packed;
  MXMLItem item("a");
  // 17 << 20 is 17,825,792 letters. Being equal, they pack very small, so the limit has to look at
  // the unpacked size.
  item.text = MString::CopyCString(std::string(17 << 20, 'x').c_str());
  item.SaveToCompressedStream(packed, "utf-8");
  // Saving leaves the position at the end.
  packed.Seek(0, MStream::FromStart);
  EXPECT_THROWS(item.LoadFromCompressedOrPlainStream(packed), kMessage, 256);
  // With false the bytes are not packed a second time; LoadItemFromText unpacks them and meets the
  // same limit.
  item.SetBinaryValueFromStream(packed, false);
  EXPECT_THROWS(item.LoadItemFromText(item, true), kMessage, 256);

  MXMLItem root("a");
  // The bound is included, which makes 500001 sub-items: few bytes, but too many elements.
  for (int i = 0; i <= 500000; ++i) root.AddSubItem("b");
  MMemoryStream crowded;
  root.SaveToCompressedStream(crowded, "utf-8");
  crowded.Seek(0, MStream::FromStart);
  EXPECT_THROWS(item.LoadFromCompressedOrPlainStream(crowded), "Invalid file contents. Too many elements.", 256);
}

// Who keeps a document gets it back, however large it is.
TEST(MXMLText, SavesPlainWhatCouldNotBeUnpacked) {
  MXMLItem usual("a"), crowded("a"), lengthy("a");
  usual.text = "x";
  // With 499994 sub-items the document is still packed. The single attribute added at the end
  // makes it too much, and it is saved plain.
  for (int i = 0; i < 499994; ++i) crowded.AddSubItem("b");
  lengthy.text = MString::CopyCString(std::string(17 << 20, 'x').c_str());
  const auto expectBack = [](const MXMLItem& item, bool isPacked) {
    MMemoryStream stream;
    item.SaveToCompressedOrPlainStream(stream, "utf-8");
    stream.Seek(0, MStream::FromStart);
    // A zlib stream starts with the byte 0x78, which is the letter x; plain XML doesn't.
    EXPECT_EQ(*stream.GetCurrentData() == 'x', isPacked);
    MXMLItem loaded;
    loaded.LoadFromCompressedOrPlainStream(stream);
    EXPECT_EQ(loaded.GetSubItems().Count(), item.GetSubItems().Count());
    EXPECT_EQ(loaded.text.Length(), item.text.Length());

    MXMLItem outer, inner;
    // Packing is asked for here too, so the text of an item needs the same way out for a document
    // that is too large.
    outer.SetTextFromItem(item, true);
    outer.LoadItemFromText(inner, true);
    EXPECT_EQ(inner.GetSubItems().Count(), item.GetSubItems().Count());
    EXPECT_EQ(inner.text.Length(), item.text.Length());
  };
  expectBack(usual, true);
  expectBack(lengthy, false);
  expectBack(crowded, true);
  crowded.GetSubItems()[0]->SetAttribute("c", "1");
  expectBack(crowded, false);
}

TEST(MXMLText, RefusesAChosenFileThatIsCutOffAnywhere) {
  const TemporaryFolder folder;
  const std::string text = "<?xml version=\"1.0\"?>\n<band gain=\"3\"><type>peak</type></band>";
  // Loading from a stream gives false for blank input and closes open elements by itself. A file
  // that a user picked must throw in both cases, from length 0 up to the one that lacks just the
  // last character.
  for (size_t length = 0; length < text.size(); ++length) {
    MXMLItem item;
    EXPECT_THROW(item.LoadFromCompressedOrPlainFile(folder.Write("half.band", text.substr(0, length))), MException)
        << text.substr(0, length);
  }
}

TEST(MXMLText, KeepsTheOldFileWhenTheNewOneCannotBeWritten) {
  const TemporaryFolder folder;
  const MString name = folder.Write("presets.xml", "<old/>");
  MXMLItem item("new");
  // The error comes while the sub-items are being written, after the root was begun, so a file
  // written in place would already be spoiled.
  item.AddSubItem("");  // can't be written
  EXPECT_THROW(item.SaveToFile(name, false, "utf-8"), MException);
  // The writer's own failure to open something is no reason to go on.
  const auto fail = [](MStream& stream) {
    stream.Write("half", 4);
    throw MException("", "Could not initialize deflating.", MExceptionOpenFailed);
  };
  // The writer's exception has to come out unchanged, with its own message and code.
  EXPECT_THROWS(ReplaceFile(name, fail), "Could not initialize deflating.", 257);
  EXPECT_EQ(MStdFileStream(name, MStdFileStream::ForReading).ReadAllText(false), "<old/>");
  // One entry means that no half-written helper file stays behind. The empty braces stand for the
  // end iterator.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Native()), {}), 1);

  ByteStream full;
  // Errors of the target must reach the caller, also through the compressing stream in between.
  full.isFull = true;
  EXPECT_THROWS(MXMLItem("a").SaveToStream(full, true, "utf-8"), "Disk full.", 256);
  EXPECT_THROWS(MXMLItem("a").SaveToCompressedStream(full, "utf-8"), "Disk full.", 256);

  const MString nowhere = folder.Path("missing/x.xml");
  EXPECT_THROWS(MXMLItem("a").SaveToFile(nowhere, true, "utf-8"),
                "File \"" + ToShownPath(nowhere) +
                    "\" could not be created. Make sure there is no write-protected file already existing.",
                257);
}

TEST(MXMLText, KeepsBytesInTheTextOfAnItem) {
  MXMLItem item;
  const uint8_t bytes[] = {0x00, 0x1F, 0xA0, 0xFF};
  item.SetBinaryValue(bytes, 4, false);
  EXPECT_EQ(item.text, "001FA0FF");
  // Bytes are written as upper-case hexadecimal digits, but lower case is read as well.
  item.text = "001fa0ff";
  uint8_t read[6] = {9, 9, 9, 9, 9, 9};
  // The size is a limit: two bytes are delivered, and the third place keeps its 9.
  EXPECT_EQ(item.GetBinaryValue(read, 2, false), 2);
  EXPECT_EQ(read[2], 9);
  // Asking for 6 of 4 stored bytes is no error without compression; the result tells how many
  // came.
  EXPECT_EQ(item.GetBinaryValue(read, 6, false), 4);
  EXPECT_EQ(std::vector<int>(read, read + 6), (std::vector<int>{0x00, 0x1F, 0xA0, 0xFF, 9, 9}));
  item.text = "0G";
  EXPECT_THROWS(item.GetBinaryValue(read, 1, false), "Invalid character to be converted to a number.", 0);

  for (const int32_t size : {1000, 4095, 4096, 8192}) {
    const std::vector<uint8_t> zeros(size);
    // The extra byte holds a 9, so counting exactly size zeros shows that nothing was written
    // behind the value.
    std::vector<uint8_t> back(size + 1, 9);
    item.SetBinaryValue(zeros.data(), size, true);
    // The zlib header in hexadecimal digits, which shows that the value was really packed.
    EXPECT_EQ(item.text.Mid(0, 4), "78DA");
    EXPECT_LT(item.text.Length(), 100);
    item.GetBinaryValue(back.data(), size, true);
    EXPECT_EQ(std::count(back.begin(), back.end(), 0), size);
    // With compression the size must fit exactly, unlike above, where fewer bytes are accepted.
    EXPECT_THROWS(item.GetBinaryValue(back.data(), size + 1, true), "Value doesn't have correct format.", 0);

    MMemoryStream stream;
    stream.Write("head", 4);
    item.GetBinaryValueToStream(stream, true);
    // The value goes behind "head", and the position returns to where it began, ready for reading
    // it.
    EXPECT_EQ(stream.GetPosition(), 4);
    EXPECT_EQ(stream.GetSize(), 4 + size);
  }
}

TEST(MXMLText, KeepsADocumentInTheTextOfAnItem) {
  // The letter outside ASCII shows that the encoding survives the way through hexadecimal text
  // and, in the second round, through compression.
  const MXMLItem document = Loaded("<a x=\"1\">text<b>č</b></a>");
  for (const bool compressed : {false, true}) {
    MXMLItem item;
    MXMLItem loaded;
    item.SetTextFromItem(document, compressed);
    item.LoadItemFromText(loaded, compressed);
    EXPECT_EQ(Written(loaded, true), Written(document, true));
  }
}

}  // namespace
