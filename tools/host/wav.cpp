/*
 * Turns WAV bytes into one vector of floats per channel and back. Reading loads the whole file,
 * walks its chunks and returns at the first one with samples, so the format chunk must come before
 * it. Writing builds the file in memory, always as 32-bit floats.
 */
#include "wav.h"

#include <cerrno>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace {

uint32_t Number(const std::string& bytes, size_t at, int size) {
  uint32_t value = 0;
  // The inner cast to uint8_t keeps bytes from 0x80 up from being sign-extended over the higher
  // bytes.
  for (int i = 0; i < size; ++i) value |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[at + i])) << 8 * i;
  return value;
}

void Put(std::string& bytes, uint32_t value, int size) {
  for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
}

}  // namespace

Wav ReadWav(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("cannot read " + path + ": " + std::strerror(errno));
  const std::string bytes{std::istreambuf_iterator<char>(file), {}};
  if (bytes.size() < 12 || bytes.compare(0, 4, "RIFF") != 0 || bytes.compare(8, 4, "WAVE") != 0) {
    throw std::runtime_error(path + " is no WAV file");
  }

  Wav wav;
  uint32_t format = 0, channels = 0, bits = 0;
  for (size_t at = 12; at + 8 <= bytes.size();) {
    const size_t size = Number(bytes, at + 4, 4);
    const size_t begin = at + 8;
    // A size that points past the end of the file is cut, so a truncated file gives the samples it
    // has.
    const size_t end = std::min(begin + size, bytes.size());
    if (bytes.compare(at, 4, "fmt ") == 0 && end >= begin + 16) {
      format = Number(bytes, begin, 2);
      channels = Number(bytes, begin + 2, 2);
      wav.sampleRate = static_cast<int>(Number(bytes, begin + 4, 4));
      bits = Number(bytes, begin + 14, 2);
      // 0xFFFE marks the extensible form, where the real format is the start of the identifier at
      // byte 24.
      if (format == 0xFFFE && end >= begin + 26) format = Number(bytes, begin + 24, 2);
    } else if (bytes.compare(at, 4, "data") == 0) {
      const bool isFloat = format == 3 && bits == 32;
      if (channels == 0 || !(isFloat || (format == 1 && (bits == 16 || bits == 24 || bits == 32)))) {
        throw std::runtime_error(path + ": only 16, 24 and 32 bits and floats are read");
      }
      const size_t width = bits / 8;
      const size_t frames = (end - begin) / (width * channels);
      wav.channels.assign(channels, std::vector<float>(frames));
      for (size_t i = 0; i < frames * channels; ++i) {
        const uint32_t raw = Number(bytes, begin + i * width, static_cast<int>(width));
        float& sample = wav.channels[i % channels][i / channels];
        if (isFloat) {
          std::memcpy(&sample, &raw, sizeof(sample));
        } else {
          // The shift puts the sign into the top bit, so one divisor serves all widths: 16 bits of
          // 0x4000 become 0x40000000, which is 0.5.
          sample = static_cast<float>(static_cast<int32_t>(raw << (32 - bits)) / 2147483648.0);
        }
      }
      return wav;
    }
    // Chunks are padded to an even length: a size of 3 moves on by 8 + 3 + 1 bytes.
    at = begin + size + (size & 1);
  }
  throw std::runtime_error(path + " holds no samples");
}

void WriteWav(const std::string& path, const Wav& wav) {
  // The first channel sets the length, so the others must be at least as long.
  const size_t frames = wav.channels.empty() ? 0 : wav.channels[0].size();
  const auto channels = static_cast<uint32_t>(wav.channels.size());
  const auto size = static_cast<uint32_t>(frames * channels * 4);
  std::string bytes = "RIFF";
  // What follows the first 8 bytes: 4 for WAVE, 24 for the format chunk, 8 for the header of the
  // data, and the samples.
  Put(bytes, 36 + size, 4);
  bytes += "WAVEfmt ";
  Put(bytes, 16, 4);
  Put(bytes, 3, 2);  // floats
  Put(bytes, channels, 2);
  Put(bytes, static_cast<uint32_t>(wav.sampleRate), 4);
  Put(bytes, static_cast<uint32_t>(wav.sampleRate) * channels * 4, 4);
  Put(bytes, channels * 4, 2);
  Put(bytes, 32, 2);
  bytes += "data";
  Put(bytes, size, 4);
  for (size_t i = 0; i < frames; ++i) {
    for (const auto& channel : wav.channels) {
      uint32_t raw;
      std::memcpy(&raw, &channel[i], sizeof(raw));
      Put(bytes, raw, 4);
    }
  }
  std::ofstream file(path, std::ios::binary);
  file << bytes;
  file.close();
  if (!file) throw std::runtime_error("cannot write " + path);
}
