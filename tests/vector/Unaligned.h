// A vector at a chosen distance, in bytes, from a 16-byte boundary, with untouched numbers around it that tell when a
// routine writes beside its own elements.
#pragma once

#include <cstring>
#include <vector>

template <class Element>
class Unaligned {
 public:
  Unaligned(const std::vector<Element>& values, size_t offset) : size(values.size()), memory(size + 2 * border + 4) {
    std::memset(memory.data(), fill, memory.size() * sizeof(Element));
    first = reinterpret_cast<char*>(memory.data() + border);
    first += 16 - reinterpret_cast<uintptr_t>(first) % 16 + offset;
    std::memcpy(first, values.data(), size * sizeof(Element));
  }
  operator Element*() { return reinterpret_cast<Element*>(first); }

  std::vector<Element> Values() const {
    std::vector<Element> values(size);
    std::memcpy(values.data(), first, size * sizeof(Element));
    return values;
  }
  bool BordersUntouched() const {
    const char* const begin = reinterpret_cast<const char*>(memory.data());
    const char* const end = begin + memory.size() * sizeof(Element);
    for (const char* p = begin; p < end; p++)
      if ((p < first || p >= first + size * sizeof(Element)) && *p != fill) return false;
    return true;
  }

 private:
  static constexpr size_t border = 16;
  static constexpr char fill = 0x5A;
  size_t size;
  std::vector<Element> memory;
  char* first;
};

// Whether two vectors hold the same bits, so that NaN equals itself and +0 differs from -0.
template <class Element>
bool SameBits(const std::vector<Element>& a, const std::vector<Element>& b) {
  return a.size() == b.size() && std::memcmp(a.data(), b.data(), a.size() * sizeof(Element)) == 0;
}
