/*
 * Computes an MD5 digest while bytes are written. Write counts the message bits and passes the
 * bytes to the base class, ProcessBlock mixes one block of 64 bytes into the four state words, and
 * Finish adds the padding and the length. WriteDigest gives the state as it stands, so Finish has
 * to come first.
 */
#include "io/streams/MMD5Stream.h"

#include <bit>
#include <cstring>
#include <utility>

// Message words, length and digest are copied as raw memory, and MD5 defines all three as
// little-endian.
static_assert(std::endian::native == std::endian::little);

namespace {

constexpr uint32_t kSines[64] = {
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391};

constexpr int kRotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

// The four words stay in place and change roles instead: step 0 updates state[0], step 1 updates
// state[3] with state[0] as b.
template <int step>
void Step(std::array<uint32_t, 4>& state, const std::array<uint32_t, 16>& words) {
  constexpr int round = step / 16;
  // Step 17 lies in round 1 and takes word (5 * 17 + 1) % 16 = 6.
  constexpr int word = std::array{step, 5 * step + 1, 3 * step + 5, 7 * step}[round] % 16;
  uint32_t& a = state[(64 - step) % 4];
  const uint32_t b = state[(65 - step) % 4];
  const uint32_t c = state[(66 - step) % 4];
  const uint32_t d = state[(67 - step) % 4];
  uint32_t mixed;
  if constexpr (round == 0) {
    mixed = (b & c) | (~b & d);
  } else if constexpr (round == 1) {
    mixed = (b & d) | (c & ~d);
  } else if constexpr (round == 2) {
    mixed = b ^ c ^ d;
  } else {
    mixed = c ^ (b | ~d);
  }
  a = b + std::rotl(a + mixed + words[word] + kSines[step], kRotations[round][step % 4]);
}

}  // namespace

void MMD5Stream::Initialize() {
  MHashStream::Initialize();
  m_bitCount = 0;
  m_state = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
}

void MMD5Stream::Write(const void* data, int32_t size) {
  if (size > 0) m_bitCount += uint64_t{8} * size;
  MHashStream::Write(data, size);
}

void MMD5Stream::Finish() {
  // Taken before the padding, which goes through Write and would be counted too.
  const uint64_t bitCount = m_bitCount;
  Write("\x80", 1);
  // Fills up to 56 bytes of a block, which leaves 8 for the length. With 4 bytes filled that takes
  // 52 zeros, with 60 filled it takes 60 and runs into another block.
  WriteZeros((120 - GetFilled()) % 64);
  Write(&bitCount, sizeof(bitCount));
}

void MMD5Stream::WriteDigest(MStream& target) { target.Write(m_state.data(), sizeof(m_state)); }

void MMD5Stream::ProcessBlock(const uint8_t* block) {
  std::array<uint32_t, 16> words;
  std::memcpy(words.data(), block, sizeof(words));
  // The steps change a copy, because the state from before the block is added at the end.
  std::array<uint32_t, 4> state = m_state;
  [&]<int... step>(std::integer_sequence<int, step...>) { (Step<step>(state, words), ...); }
  (std::make_integer_sequence<int, 64>());
  for (int i = 0; i < 4; ++i) m_state[i] += state[i];
}
