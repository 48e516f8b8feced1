// The reader of TGA pictures, the form of the images in resource packages.
#include <algorithm>

#include "core/streams/MStream.h"
#include "io/files/contents.h"
#include "io/image/MPixelImage.h"

namespace {

// Reads `count` elements of `size` bytes. Memory is taken only for what has arrived.
std::vector<uint8_t> ReadPlain(MStream& stream, size_t count, size_t size) {
  constexpr size_t kPiece = 1 << 20;
  std::vector<uint8_t> bytes;
  while (bytes.size() < count * size) {
    const size_t done = bytes.size();
    const size_t piece = std::min(kPiece, count * size - done);
    bytes.resize(done + piece);
    const int32_t read = stream.Read(bytes.data() + done, static_cast<int32_t>(piece));
    if (read < static_cast<int32_t>(piece)) {
      bytes.resize(done + std::max(read, 0));
      break;
    }
  }
  return bytes;
}

// The same from packets: a head, then one element that stands for many, or as many as the head tells.
std::vector<uint8_t> ReadPacked(MStream& stream, size_t count, size_t size) {
  std::vector<uint8_t> bytes;
  while (bytes.size() < count * size) {
    uint8_t head;
    uint8_t elements[128 * 4];
    stream.ReadExactly(&head, 1);
    const size_t length = (head & 0x7F) + 1;
    const bool isRun = head & 0x80;
    stream.ReadExactly(elements, static_cast<int32_t>(isRun ? size : length * size));
    for (size_t i = 0; i < length; ++i) {
      const uint8_t* element = elements + (isRun ? 0 : i * size);
      bytes.insert(bytes.end(), element, element + size);
    }
  }
  bytes.resize(count * size);
  return bytes;
}

MPixelImage::Color ToColor(const uint8_t* pixel, int32_t bits) {
  const auto color = [](int blue, int green, int red, int alpha) {
    return MPixelImage::Color{static_cast<uint8_t>(blue), static_cast<uint8_t>(green), static_cast<uint8_t>(red),
                              static_cast<uint8_t>(alpha)};
  };
  switch (bits) {
    case 8: return color(pixel[0], pixel[0], pixel[0], 255);
    case 16: {
      const int word = pixel[0] | pixel[1] << 8;
      return color((word & 31) * 8, (word >> 5 & 31) * 8, (word >> 10 & 31) * 8, word >> 15 ? 128 : 0);
    }
    case 24: return color(pixel[0], pixel[1], pixel[2], 255);
    default: return color(pixel[0], pixel[1], pixel[2], pixel[3]);
  }
}

}  // namespace

void MPixelImage::LoadTGA(MStream& stream) {
  *this = {};
  uint8_t header[18];
  if (stream.Read(header, sizeof(header)) != sizeof(header)) ThrowInvalidContents("No TGA header present.");
  const auto word = [&](int at) { return header[at] | header[at + 1] << 8; };
  const int32_t idLength = header[0], imageType = header[2], mapLength = word(5), mapBits = header[7],
                bits = header[16];
  const bool hasMap = header[1] != 0, isPacked = imageType & 8;
  const bool isTopDown = header[17] & 0x20;
  // A true-colour or grey image may have a colour map that it does not use.
  const bool isMapped = hasMap && (imageType & 3) < 2;

  uint8_t id[255];
  stream.ReadExactly(id, idLength);
  if ((hasMap && (mapLength > 256 || (mapBits != 24 && mapBits != 32))) ||
      (!isMapped && bits != 8 && bits != 16 && bits != 24 && bits != 32)) {
    ThrowInvalidContents("Invalid TGA header.");
  }
  const int32_t columns = word(12), rows = word(14);
  if (columns == 0 || rows == 0) return;
  CheckSize(columns, rows);

  MPixelImage image;
  if (hasMap) {
    uint8_t map[256 * 4];
    stream.ReadExactly(map, mapLength * (mapBits / 8));
    for (int32_t i = 0; i < mapLength; ++i) image.palette[i] = ToColor(map + i * (mapBits / 8), mapBits);
  }
  const size_t count = static_cast<size_t>(columns) * rows;
  const size_t size = isMapped ? 1 : bits / 8;
  const std::vector<uint8_t> bytes = (isPacked ? ReadPacked : ReadPlain)(stream, count, size);
  // An indexed image that was cut off keeps what there is of it, as long as its size is believable.
  constexpr size_t kMostMissing = 1 << 24;
  if (count * size - bytes.size() > (isMapped ? kMostMissing : 0)) MStream::RaiseReadError();

  image.SetSize(columns, rows, isMapped);
  const uint8_t* pixel = bytes.data();
  const uint8_t* const end = pixel + bytes.size();
  for (int32_t y = 0; y < rows; ++y) {
    uint8_t* to = image.Row(isTopDown ? y : rows - 1 - y);
    for (int32_t x = 0; x < columns && pixel < end; ++x, pixel += size) {
      if (isMapped) {
        *to++ = *pixel;
      } else {
        const Color color = ToColor(pixel, bits);
        to = std::copy(color.begin(), color.end(), to);
      }
    }
  }
  *this = std::move(image);
}
