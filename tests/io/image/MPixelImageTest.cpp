/*
 * Checks how MPixelImage reads and writes PNG and TGA by building files in memory, loading them
 * and comparing whole rows of colours. PNG input comes from libpng itself through Checkerboard,
 * and TGA input from the Tga struct, which turns a handful of header fields into bytes. Row hides
 * whether pixels are palette indices or four bytes each, so one expectation serves both forms.
 * Damaged and oversized files are derived from the same builders, and each is expected to end in a
 * particular message.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <png.h>
#include <zlib.h>

#include "io/image/MPixelImage.h"
#include "support/ByteStream.h"
#include "support/Bytes.h"
#include "support/TemporaryFolder.h"
#include "support/throws.h"

namespace {

using testing::ElementsAre;
using Color = MPixelImage::Color;

// Colours stand in the order blue, green, red, alpha, which is why red has its 255 in third place.
constexpr Color kBlack = {0, 0, 0, 255}, kWhite = {255, 255, 255, 255}, kRed = {0, 0, 255, 255};

// The colours of one row, whether they stand there or in the palette.
std::vector<Color> Row(const MPixelImage& image, int32_t y) {
  std::vector<Color> colors;
  for (int32_t x = 0; x < image.width; ++x) {
    // An indexed pixel takes one byte, any other takes four.
    const uint8_t* pixel = image.Row(y) + x * (image.isIndexed ? 1 : 4);
    colors.push_back(image.isIndexed ? image.palette[*pixel] : Color{pixel[0], pixel[1], pixel[2], pixel[3]});
  }
  return colors;
}

void LoadPNG(MPixelImage& image, const std::string& file) {
  ByteStream stream(file);
  image.LoadPNG(stream);
}

void LoadTGA(MPixelImage& image, const std::string& file) {
  ByteStream stream(file);
  image.LoadTGA(stream);
}

// --- PNG

// A checkerboard of 9 by 5, white first, in any of the format's forms.
std::string Checkerboard(int type, int depth, int interlace) {
  constexpr int kWidth = 9, kHeight = 5;
  std::string file;
  // With no error handlers given, libpng uses its own, so a mistake in this helper ends the test
  // run instead of returning a broken file.
  png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
  png_infop info = png_create_info_struct(png);
  png_set_write_fn(
      png, &file,
      [](png_structp writer, png_bytep data, size_t size) {
        static_cast<std::string*>(png_get_io_ptr(writer))->append(reinterpret_cast<char*>(data), size);
      },
      [](png_structp) {});
  png_set_IHDR(png, info, kWidth, kHeight, depth, type, interlace, PNG_COMPRESSION_TYPE_DEFAULT,
               PNG_FILTER_TYPE_DEFAULT);
  const png_color palette[] = {{0, 0, 0}, {255, 255, 255}};
  if (type == PNG_COLOR_TYPE_PALETTE) png_set_PLTE(png, info, palette, 2);
  png_write_info(png, info);

  const int channels = png_get_channels(png, info);
  std::vector<std::string> rows;
  std::vector<png_bytep> pointers;
  for (int y = 0; y < kHeight; ++y) {
    std::string bits;
    // Counts samples, not pixels: with RGB, i runs to 26, and i / channels gives the pixel that a
    // sample belongs to.
    for (int i = 0; i < kWidth * channels; ++i) {
      const bool isAlpha = (type & PNG_COLOR_MASK_ALPHA) && i % channels == channels - 1;
      const bool isWhite = (i / channels + y) % 2 == 0;
      // A palette index is padded to its depth, so white at depth 4 becomes 0001, entry 1. Other
      // types repeat the bit over the full depth, making white 1111, the brightest value.
      if (type == PNG_COLOR_TYPE_PALETTE) bits.append(depth - 1, '0');
      bits.append(type == PNG_COLOR_TYPE_PALETTE ? 1 : depth, isAlpha || isWhite ? '1' : '0');
    }
    // Spare bits push out a last byte that is only partly used. Nine pixels of one bit give 9 + 8
    // = 17 bits, hence two bytes, and the odd bit is dropped. Where the samples already end on a
    // byte, the row merely gets one byte more than libpng reads.
    bits.append(8, '0');
    std::string& row = rows.emplace_back();
    for (size_t i = 0; i + 8 <= bits.size(); i += 8) {
      row += static_cast<char>(std::stoi(bits.substr(i, 8), nullptr, 2));
    }
  }
  // Pointers are collected once the vector has stopped growing, since growth moves the strings,
  // and short ones keep their characters inside themselves.
  for (std::string& row : rows) pointers.push_back(reinterpret_cast<png_bytep>(row.data()));
  png_write_image(png, pointers.data());
  png_write_end(png, info);
  png_destroy_write_struct(&png, &info);
  return file;
}

// Grey without alpha has to come out indexed at each depth, even 16 bits. Row 3 starts black
// because 0 + 3 is odd. The ninth pixel of row 4 is white, as 8 + 4 is even, and at one bit it
// lies in the second byte of its row.
TEST(PngImages, EveryFormGivesTheSamePicture) {
  const std::pair<int, std::vector<int>> forms[] = {
      {PNG_COLOR_TYPE_GRAY, {1, 2, 4, 8, 16}}, {PNG_COLOR_TYPE_PALETTE, {1, 2, 4, 8}}, {PNG_COLOR_TYPE_RGB, {8, 16}},
      {PNG_COLOR_TYPE_GRAY_ALPHA, {8, 16}},    {PNG_COLOR_TYPE_RGB_ALPHA, {8, 16}},
  };
  for (const auto& [type, depths] : forms) {
    for (const int depth : depths) {
      for (const int interlace : {PNG_INTERLACE_NONE, PNG_INTERLACE_ADAM7}) {
        SCOPED_TRACE(testing::Message() << "type " << type << ", " << depth << " bits, interlace " << interlace);
        MPixelImage image;
        LoadPNG(image, Checkerboard(type, depth, interlace));
        EXPECT_EQ(image.isIndexed, type == PNG_COLOR_TYPE_GRAY || type == PNG_COLOR_TYPE_PALETTE);
        ASSERT_EQ(image.height, 5);
        EXPECT_THAT(Row(image, 3), ElementsAre(kBlack, kWhite, kBlack, kWhite, kBlack, kWhite, kBlack, kWhite, kBlack));
        EXPECT_EQ(Row(image, 4)[8], kWhite);
      }
    }
  }
}

TEST(PngImages, WhatIsSavedLoadsUnchanged) {
  MPixelImage image, loaded;
  EXPECT_THROWS(image.SavePNG(*std::make_unique<ByteStream>()), "Empty image cannot be saved to PNG.", 0);
  for (const bool indexed : {false, true}) {
    image.SetSize(300, 200, indexed);
    // The cast keeps the low eight bits: byte 50 becomes 2500 >> 3 = 312, stored as 56.
    for (size_t i = 0; i < image.pixels.size(); ++i) image.pixels[i] = static_cast<uint8_t>(i * i >> 3);
    for (int i = 0; i < 256; ++i) image.palette[i] = {uint8_t(i), uint8_t(i * 3), uint8_t(i * 7), 255};
    ByteStream opaque;
    image.SavePNG(opaque);
    EXPECT_EQ(opaque.bytes.find("tRNS"), std::string::npos);
    // A single translucent entry is enough to make the palette's alpha matter. Before this, with
    // every entry at 255, no tRNS chunk may be written.
    image.palette[7][3] = 9;
    ByteStream target;
    image.SavePNG(target);
    // The same target image is loaded in both rounds, so the indexed picture must fully replace
    // the four-byte one before it.
    LoadPNG(loaded, target.bytes);
    EXPECT_EQ(loaded.pixels, image.pixels);
    // The palette has to survive only where pixels refer to it.
    EXPECT_TRUE(!indexed || loaded.palette == image.palette);
    ByteStream full;
    full.isFull = true;
    EXPECT_THROWS(image.SavePNG(full), "Error loading a PNG file.", 0);
  }
}

TEST(PngImages, GoThroughFiles) {
  const TemporaryFolder folder;
  MPixelImage image, loaded;
  image.SetSize(3, 2, false);
  image.SaveToFile(folder.Path("a.png"));
  // Saving an empty image to the same path must fail before it touches the file, because the load
  // below still expects the first picture there.
  EXPECT_THROW(MPixelImage().SaveToFile(folder.Path("a.png")), MException) << "the old file stays";
  loaded.LoadPNGFile(folder.Path("a.png"));
  EXPECT_EQ(loaded.pixels, image.pixels);
}

TEST(PngImages, DamagedOnesAreRefused) {
  const std::string good = Checkerboard(PNG_COLOR_TYPE_RGB, 8, PNG_INTERLACE_NONE);
  // A size of 65536 by 65536 that the checksum vouches for.
  std::string huge = good;
  // The signature, the chunk length and the letters IHDR take 16 bytes, so width and height start
  // there. The checksum at 29 covers the 17 bytes from the letters to the end of the header data.
  // In 32 bits, 65536 times 65536 would wrap to 0.
  huge.replace(16, 8, Bytes().Big32(65536).Big32(65536));
  huge.replace(29, 4, Bytes().Big32(crc32(0, reinterpret_cast<const Bytef*>(huge.data()) + 12, 17)));
  // Thirty bytes end inside the header's checksum. Cutting thirty off the end removes the closing
  // chunk of twelve and part of what precedes it.
  for (const std::string& file : {std::string(), good.substr(0, 30), good.substr(0, good.size() - 30), huge}) {
    MPixelImage image;
    // Starting from a real size shows that a failed load leaves the image empty and does not keep
    // the old picture.
    image.SetSize(1, 1, false);
    EXPECT_THROWS(LoadPNG(image, file), "Error loading a PNG file.", 0);
    EXPECT_EQ(image.width, 0);
  }
}

// --- TGA

struct Tga {
  // The defaults describe one row of uncompressed 24-bit pixels, stored from the top down. Tests
  // name just the fields they change, and C++ wants those in the order declared here.
  int imageType = 2, width = 0, height = 1, bits = 24, descriptor = 0x20, idLength = 0, mapLength = 0, mapBits = 0;

  // Puts the 18 header bytes and the identification field in front of the given data. The flag for
  // a colour map follows from mapLength, so the two cannot disagree.
  std::string operator+(const std::string& rest) const {
    return Bytes()
               .Little(idLength, 1)
               .Little(mapLength > 0, 1)
               .Little(imageType, 1)
               .Little16(0)
               .Little16(mapLength)
               .Little(mapBits, 1)
               .Little32(0)
               .Little16(width)
               .Little16(height)
               .Little(bits, 1)
               .Little(descriptor, 1)
               .Fill(idLength, 'i') +
           rest;
  }
};

TEST(TgaImages, PixelsOfEveryWidth) {
  // In 16 bits each colour has five, moved up by three: 31 becomes 248, and the top bit alone
  // gives an alpha of 128. So 0x001F is pure blue with alpha 0.
  const struct {
    int bits;
    std::string pixels;
    Color first, second;
  } cases[] = {
      {8, "\x07\xFF", {7, 7, 7, 255}, kWhite},
      {16, Bytes().Little16(0xFFFF).Little16(0x001F), {248, 248, 248, 128}, {248, 0, 0, 0}},
      {24, Bytes().Little(0xFF0000, 3).Little(0x030201, 3), kRed, {1, 2, 3, 255}},
      {32, Bytes().Little32(0x04030201).Little32(0), {1, 2, 3, 4}, {0, 0, 0, 0}},
  };
  for (const auto& test : cases) {
    MPixelImage image;
    // The identification field must be skipped. Its length of 200 would turn negative if the byte
    // were read as signed.
    LoadTGA(image, Tga{.width = 2, .bits = test.bits, .idLength = 200} + test.pixels);
    EXPECT_THAT(Row(image, 0), ElementsAre(test.first, test.second)) << test.bits;
  }
}

TEST(TgaImages, PacketsAndOrderOfRows) {
  const std::string red = Bytes().Little(0xFF0000, 3), white(3, -1), black(3, 0);
  MPixelImage image;
  // A run of three, two single ones, and a run that would go on behind the last pixel.
  const std::string packets = "\x82" + red + "\x01" + white + red + "\xFF" + white;
  // 0x82 repeats red 2 + 1 times, 0x01 announces two literal pixels, and 0xFF asks for 128 whites
  // where one place is left. The surplus is dropped.
  LoadTGA(image, Tga{.imageType = 10, .width = 3, .height = 2} + packets);
  EXPECT_THAT(Row(image, 0), ElementsAre(kRed, kRed, kRed));
  EXPECT_THAT(Row(image, 1), ElementsAre(kWhite, kRed, kWhite));
  // With descriptor 0 the first row stored is the bottom one, so the red run lands in row 1.
  LoadTGA(image, Tga{.imageType = 10, .width = 3, .height = 2, .descriptor = 0} + packets);
  EXPECT_THAT(Row(image, 1), ElementsAre(kRed, kRed, kRed));

  const Tga mapped = {.imageType = 1, .width = 2, .height = 2, .bits = 8, .mapLength = 2, .mapBits = 24};
  // The explicit length keeps the indices, which begin with a zero byte. The missing fourth one
  // counts as index 0, hence red.
  LoadTGA(image, mapped + (red + white + std::string("\0\1\1", 3)));  // the last pixel is missing
  EXPECT_TRUE(image.isIndexed);
  EXPECT_THAT(Row(image, 0), ElementsAre(kRed, kWhite));
  EXPECT_THAT(Row(image, 1), ElementsAre(kWhite, kRed));
  Tga packed = mapped;
  packed.imageType = 9;
  // 0x83 stands for a run of four, here of index 1, and fills both rows with white.
  LoadTGA(image, packed + (red + white + "\x83\1"));
  EXPECT_THAT(Row(image, 1), ElementsAre(kWhite, kWhite));
}

// Packed, each needs no more than a few hundred kilobytes.
TEST(Images, ThatNoScreenCouldShowAreRefused) {
  constexpr char kMessage[] = "Invalid file contents. The picture is too large.";
  MPixelImage image;
  // About 39 million pixels are announced, with data for a single run.
  EXPECT_THROWS(LoadTGA(image, Tga{.imageType = 10, .width = 65535, .height = 600} + "\xFF..."), kMessage, 256);

  Bytes file("\x89PNG\r\n\x1a\n");
  // A chunk is passed with its four letters in front. The length field leaves them out, the
  // checksum includes them.
  const auto add = [&](const std::string& chunk) {
    file.Big32(chunk.size() - 4)
        .Text(chunk)
        .Big32(crc32(0, reinterpret_cast<const Bytef*>(chunk.data()), chunk.size()));
  };
  add(Bytes("IHDR").Big32(17000).Big32(2000).Fill(1, 1).Fill(4));  // one bit a pixel
  // Zeros are no valid zlib stream, so the expected message can only come up if the size, 34
  // million pixels, is judged before unpacking.
  add("IDAT" + std::string(10000, 0));
  EXPECT_THROWS(LoadPNG(image, file), kMessage, 256);
}

TEST(TgaImages, DamagedOnesAreRefused) {
  MPixelImage image;
  // One byte short of a whole header.
  EXPECT_THROWS(LoadTGA(image, std::string(17, 0)), "Invalid file contents. No TGA header present.", 256);
  // A map of 300 entries, map entries of 16 bits and pixels of 7 bits are refused. The 2000 bytes
  // behind each header rule out missing data as the cause.
  for (const Tga& header :
       {Tga{.imageType = 1, .width = 1, .mapLength = 300, .mapBits = 24},
        Tga{.imageType = 1, .width = 1, .mapLength = 2, .mapBits = 16}, Tga{.width = 1, .bits = 7}}) {
    EXPECT_THROWS(LoadTGA(image, header + std::string(2000, 0)), "Invalid file contents. Invalid TGA header.", 256);
  }
  // At 32 million pixels this passes the size check, so what fails is the reading of data that is
  // not there.
  const Tga large = {.width = 8000, .height = 4000};
  Tga largeMapped = large, largePacked = large;
  // With one map entry of three bytes, "abc" is used up by the palette and nothing remains for the
  // pixels.
  largeMapped.imageType = largeMapped.mapLength = 1;
  largeMapped.mapBits = 24;
  largePacked.imageType = 10;
  // The last two files lack one byte of their only pixel, and seven of the nine identification
  // bytes.
  for (const std::string& file : {large + "abc", largePacked + "\xFF...", largeMapped + "abc", Tga{.width = 1} + "ab",
                                  Tga{.width = 1, .idLength = 9}.operator+("").substr(0, 20)}) {
    EXPECT_THROWS(LoadTGA(image, file), "Could not read required data from stream.", 256);
  }
  // A width of zero is no error; it gives an empty image.
  LoadTGA(image, Tga{.width = 0} + "");
  EXPECT_EQ(image.width, 0);
}

}  // namespace
