/*
 * Loads packages of named resources from streams and from memory, saves them and reads them again.
 * A package is a header with two lengths, an XML index and a data block; each index entry points
 * into that block by offset and size. The helpers build such bytes by hand and read a resource to
 * its end, so the tests can set any offset or length, including ones that don't fit. The embedded
 * package of the module is checked picture by picture.
 */
#include <gtest/gtest.h>

#include "io/image/MPixelImage.h"
#include "io/xml/MResourcePackage.h"
#include "io/xml/embeddedResources.h"
#include "support/ByteStream.h"
#include "support/Bytes.h"
#include "support/throws.h"

namespace {

std::string Package(const std::string& index, const std::string& data) {
  // The header takes 12 bytes: a zero, the length of the index and the length of the data, each in
  // four bytes with the lowest first.
  return Bytes().Little32(0).Little32(index.size()).Little32(data.size()).Text(index).Text(data);
}

std::string Content(MStream& stream) {
  ByteStream target;
  stream.CopyTo(target);
  return target.bytes;
}

TEST(MResourcePackage, TheModuleCarriesItsPicturesAndAStyle) {
  MMemoryStream source(g_EmbeddedResources.data, g_EmbeddedResources.size);
  MResourcePackage package;
  package.AttachMemoryStream(source);
  // Attaching has to move the source exactly to the end of the package.
  EXPECT_EQ(source.GetPosition(), g_EmbeddedResources.size);
  EXPECT_EQ(package.GetResource("LOGO")->stream.GetSize(), 4140);
  EXPECT_THROWS(package.GetResource("other"), "Cannot find requested resource (other).", 0);
  int count = 0, doubled = 0;
  // The walk goes by prefix because entries may also be named ResourceEq, as in the next test.
  for (MXMLItemIterator it(package.GetIndex().GetSubItems()[0], "resource"); it.NextPrefixed();) {
    const MString id = it.GetCurrent()->GetRequiredAttribute("id");
    // The style is a package, not a picture, and names with "@" are reached through their base
    // name below.
    if (id == "mstyle" || id.IndexOf('@') >= 0) continue;
    MPixelImage picture, sharper;
    picture.LoadTGA(package.GetResource(id)->GetStream());
    EXPECT_GE(picture.width, 11);
    ++count;
    if (!package.HasResource(id + "@2x")) continue;
    sharper.LoadTGA(package.GetResource(id + "@2x")->GetStream());
    // A sharper picture has twice the width: 11 pixels become 22.
    EXPECT_EQ(sharper.width, 2 * picture.width);
    ++doubled;
  }
  EXPECT_EQ(count, 28);
  EXPECT_EQ(doubled, 21) << "those that zoomed editors show";

  // The style is itself a package inside the package, so its stream loads the same way.
  MResourcePackage style;
  style.LoadFromStream(package.GetResource("mstyle")->GetStream());
  EXPECT_TRUE(style.HasResource("cursorarrow"));
}

TEST(MResourcePackage, SavesWhatItLoadedWithItsIndexCompressed) {
  ByteStream packed;
  MZLibStream zlib(&packed, true);
  zlib.Write("inflated", 8);
  zlib.Finish();
  // The index gives the packed length, not the 8 bytes that come out.
  const std::string size = std::to_string(packed.bytes.size());
  ByteStream stream(Package("<solution><Resources><resource size='x'/></Resources></solution>", ""));
  MResourcePackage package;
  EXPECT_THROWS(package.LoadFromStream(stream), "Could not find required attribute (id).", 0);

  // "abc" fills offsets 0 to 2, so the packed resource starts at 3. The word behind the package
  // belongs to neither length and must not disturb loading.
  stream = ByteStream(Package("<solution version=\"2\"><Resources><resource id=\"a\" size=\"3\" offset=\"0\"/>"
                              "<ResourceEq size=\"" +
                                  size + "\" offset=\"3\" id=\"b\" compressed=\"1\"/></Resources></solution>",
                              "abc" + packed.bytes) +
                      "behind");
  package.LoadFromStream(stream);
  ByteStream saved;
  package.SaveToStream(saved);
  // Behind the 12 bytes of the header the index starts, now with a zlib header of its own.
  EXPECT_EQ(saved.bytes.substr(12, 2), "\x78\xDA");

  MResourcePackage loaded;
  loaded.LoadFromStream(saved);
  EXPECT_EQ(loaded.GetIndex().GetRequiredAttribute("version"), "2");
  // The second round shows that reading a resource doesn't use it up: GetStream starts at its
  // beginning again.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Content(loaded.GetResource("a")->GetStream()), "abc");
    EXPECT_EQ(Content(loaded.GetResource("B")->GetStream()), "inflated");
  }
  // A memory stream would show the packed bytes, so the call is refused for a compressed resource.
  EXPECT_THROWS(loaded.GetResource("b")->GetMemoryStream(),
                "Attempt to attach compressed resource using memory-stream.", 0);
  EXPECT_FALSE(loaded.HasResource("c"));
  loaded.Clear();
  EXPECT_TRUE(loaded.IsEmpty());
}

TEST(MResourcePackage, RefusesWhatLiesOutsideItsData) {
  const char* message = "Could not read required data from stream.";
  // The data have 4 bytes. 2 + 3 ends at 5, and 5 lies outside even with size 0. The largest
  // 64-bit size would overflow when added to the offset, and 4294967296 would become 0 if it were
  // cut to 32 bits.
  for (const auto& [offset, size] : std::initializer_list<std::pair<const char*, const char*>>{
           {"-1", "2"}, {"2", "3"}, {"5", "0"}, {"1", "-1"}, {"1", "9223372036854775807"}, {"4294967296", "1"}}) {
    const std::string index = std::string("<s><resources><resource id=\"a\" offset=\"") + offset + "\" size=\"" + size +
                              "\"/></resources></s>";
    ByteStream stream(Package(index, "abcd"));
    EXPECT_THROWS(MResourcePackage().LoadFromStream(stream), message, 256);
  }
  const std::string whole = Package("<s/>", "abcd");
  // The whole has 12 + 4 + 4 = 20 bytes. The cuts hit the header, the index and the data in turn.
  // The last two headers announce lengths that nothing follows, and 0x80000000 is negative as a
  // signed 32-bit number.
  for (const std::string& damaged : {whole.substr(0, 11), whole.substr(0, 15), whole.substr(0, whole.size() - 1),
                                     std::string(Bytes().Little32(0).Little32(0x7FFFFFFF).Little32(4)),
                                     std::string(Bytes().Little32(0).Little32(0).Little32(0x80000000))}) {
    ByteStream stream(damaged);
    EXPECT_THROWS(MResourcePackage().LoadFromStream(stream), message, 256);
    MMemoryStream memory(damaged.data(), static_cast<int32_t>(damaged.size()));
    EXPECT_THROWS(MResourcePackage().AttachMemoryStream(memory), message, 256);
  }
}

}  // namespace
