// PNG pictures, over libpng.
//
// The library reports errors by a long jump, which must not pass C++ objects that want to be destroyed, and its frames
// must not be passed by an exception. So its functions are called from lambdas that own nothing, through Try, and the
// callbacks catch everything before they report an error.
#include <png.h>

#include <algorithm>

#include "core/MException.h"
#include "core/streams/MStream.h"
#include "core/text/Translate.h"
#include "io/files/contents.h"
#include "io/image/MPixelImage.h"
#include "io/streams/MStdFileStream.h"

namespace {

[[noreturn]] void Fail(const MString& message) { throw MException("", message, MExceptionGeneral); }

// The library's two objects, for reading or for writing.
struct Png {
  explicit Png(bool isReader) : isReader(isReader) {
    const auto create = isReader ? png_create_read_struct : png_create_write_struct;
    png = create(
        PNG_LIBPNG_VER_STRING, nullptr, [](png_structp failed, png_const_charp) { png_longjmp(failed, 1); },
        [](png_structp, png_const_charp) {});
    if (!png) Fail("Could not initialize libpng.");
    info = png_create_info_struct(png);
    if (!info) {
      Destroy();
      Fail("Could not initialize libpng info structure.");
    }
  }
  Png(const Png&) = delete;
  ~Png() { Destroy(); }

  void Destroy() { isReader ? png_destroy_read_struct(&png, &info, nullptr) : png_destroy_write_struct(&png, &info); }

  template <class Body>
  void Try(Body body) {
    if (setjmp(png_jmpbuf(png))) Fail(Translate("Error loading a PNG file."));
    body();
  }

  bool isReader;
  png_structp png;
  png_infop info = nullptr;
};

// Runs what a callback does with the stream; answers false when it throws.
template <class Body>
bool Guarded(png_structp png, Body body) noexcept {
  try {
    return body(*static_cast<MStream*>(png_get_io_ptr(png)));
  } catch (...) {
    return false;
  }
}

void Read(png_structp png, png_bytep data, size_t size) {
  const bool isRead = Guarded(png, [&](MStream& stream) {
    const auto wanted = static_cast<int32_t>(size);
    return stream.Read(data, wanted) == wanted;
  });
  if (!isRead) png_error(png, "read error");
}

void Write(png_structp png, png_bytep data, size_t size) {
  const bool isWritten = Guarded(png, [&](MStream& stream) {
    stream.Write(data, static_cast<int32_t>(size));
    return true;
  });
  if (!isWritten) png_error(png, "write error");
}

void Flush(png_structp png) {
  const bool isFlushed = Guarded(png, [](MStream& stream) {
    stream.Flush();
    return true;
  });
  if (!isFlushed) png_error(png, "write error");
}

void ReadPalette(png_structp png, png_infop info, std::array<MPixelImage::Color, 256>& palette) {
  png_colorp colors = nullptr;
  png_bytep alphas = nullptr;
  int count = 0, alphaCount = 0;
  png_get_PLTE(png, info, &colors, &count);
  if (count > 256) Fail(Translate("Error loading PNG palette."));
  png_get_tRNS(png, info, &alphas, &alphaCount, nullptr);
  for (int i = 0; i < count; ++i) {
    const png_byte alpha = alphas && i < alphaCount ? alphas[i] : 255;
    palette[i] = {colors[i].blue, colors[i].green, colors[i].red, alpha};
  }
}

}  // namespace

void MPixelImage::LoadPNG(MStream& stream, int32_t longestSide) {
  *this = {};
  const int64_t available = CountBytesLeft(stream);
  Png file(true);
  const png_structp png = file.png;
  const png_infop info = file.info;
  png_set_read_fn(png, &stream, Read);
  // Texts and colour profiles, which can be packed as tightly as a stranger likes.
  png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);

  png_byte type = 0;
  int passes = 0;
  size_t storedRow = 0;
  file.Try([&] {
    png_read_info(png, info);
    type = png_get_color_type(png, info);
    storedRow = png_get_rowbytes(png, info);
    // Rows of one byte a pixel for grey and palette images, of four for all others.
    png_set_strip_16(png);
    png_set_packing(png);
    if (type == PNG_COLOR_TYPE_GRAY) png_set_expand_gray_1_2_4_to_8(png);
    if (type == PNG_COLOR_TYPE_GRAY_ALPHA) png_set_gray_to_rgb(png);
    if (type == PNG_COLOR_TYPE_RGB) png_set_filler(png, 255, PNG_FILLER_AFTER);
    png_set_bgr(png);
    passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);
  });

  const bool indexed = type == PNG_COLOR_TYPE_GRAY || type == PNG_COLOR_TYPE_PALETTE;
  const size_t columns = png_get_image_width(png, info);
  const size_t rows = png_get_image_height(png, info);
  // No data shrinks by more than this, so a larger image is not in the file.
  constexpr int64_t kMostCompression = 1032;
  if (png_get_rowbytes(png, info) != columns * (indexed ? 1 : 4) ||
      storedRow > static_cast<uint64_t>(available * kMostCompression) / rows) {
    Fail(Translate("Error loading a PNG file."));
  }
  CheckSize(static_cast<int64_t>(columns), static_cast<int64_t>(rows), longestSide);

  MPixelImage image;
  if (type == PNG_COLOR_TYPE_PALETTE) {
    ReadPalette(png, info, image.palette);
  } else if (indexed) {
    for (int i = 0; i < 256; ++i) {
      const auto grey = static_cast<uint8_t>(i);
      image.palette[i] = {grey, grey, grey, 255};
    }
  }
  image.SetSize(static_cast<int32_t>(columns), static_cast<int32_t>(rows), indexed);
  file.Try([&] {
    for (int pass = 0; pass < passes; ++pass) {
      for (int32_t y = 0; y < image.height; ++y) png_read_row(png, image.Row(y), nullptr);
    }
  });
  *this = std::move(image);
}

void MPixelImage::SavePNG(MStream& stream) const {
  if (width < 1 || height < 1) Fail("Empty image cannot be saved to PNG.");
  png_color colors[256];
  png_byte alphas[256];
  for (int i = 0; i < 256; ++i) {
    colors[i] = {palette[i][2], palette[i][1], palette[i][0]};
    alphas[i] = palette[i][3];
  }
  const bool isOpaque = std::all_of(alphas, alphas + 256, [](png_byte alpha) { return alpha == 255; });

  Png file(false);
  const png_structp png = file.png;
  const png_infop info = file.info;
  file.Try([&] {
    png_set_write_fn(png, &stream, Write, Flush);
    png_set_compression_level(png, 9);
    png_set_IHDR(png, info, width, height, 8, isIndexed ? PNG_COLOR_TYPE_PALETTE : PNG_COLOR_TYPE_RGB_ALPHA,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    if (isIndexed) {
      png_set_PLTE(png, info, colors, 256);
      if (!isOpaque) png_set_tRNS(png, info, alphas, 256, nullptr);
    } else {
      png_set_bgr(png);
    }
    png_write_info(png, info);
    for (int32_t y = 0; y < height; ++y) png_write_row(png, Row(y));
    png_write_end(png, info);
  });
}

void MPixelImage::LoadPNGFile(const MString& fileName) {
  MStdFileStream file(fileName, MStdFileStream::ForReading);
  LoadPNG(file);
}

void MPixelImage::SaveToFile(const MString& fileName) const {
  ReplaceFile(fileName, [&](MStream& stream) { SavePNG(stream); });
}
