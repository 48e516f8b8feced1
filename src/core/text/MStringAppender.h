// Builds a text unit by unit: gathers the units, and appends them to the text in one go when enough have come together.
#pragma once

#include <algorithm>

#include "core/text/MString.h"

class MStringAppender {
 public:
  explicit MStringAppender(MString& target) : m_target(target) {}
  MStringAppender(const MStringAppender&) = delete;
  MStringAppender& operator=(const MStringAppender&) = delete;
  // Flushes, but can't report that memory has run out: who needs the text calls Flush.
  ~MStringAppender() {
    try {
      Flush();
    } catch (...) {
    }
  }

  void Add(char16_t unit) {
    m_units[m_count++] = unit;
    if (m_count == kCapacity) Flush();
  }

  template <int32_t count>
  void AddBlock(const char16_t (&units)[count]) {
    if (m_count + count >= kCapacity) Flush();
    std::copy_n(units, count, m_units + m_count);
    m_count += count;
  }

  void Flush() {
    const int32_t count = m_count;
    m_count = 0;
    m_target.AppendUnits(m_units, count);
  }

 private:
  static constexpr int32_t kCapacity = 255;

  MString& m_target;
  int32_t m_count = 0;
  char16_t m_units[kCapacity];
};
