#include "values/MIdentifierTable.h"

#include <algorithm>

#include "core/text/MLocale.h"

uint32_t MIdentifierTable::HashIdentifier(const MString& text) const {
  uint32_t hash = 1;
  const int32_t length = std::min(m_prefixLength, text.Length());
  for (int32_t i = 0; i < length; ++i) {
    char16_t c = text[i];
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    hash ^= static_cast<uint32_t>(static_cast<int8_t>(c) * (i + 5));
  }
  return hash;
}

void MIdentifierTable::Build() {
  const auto count = static_cast<int32_t>(m_names.size());
  int32_t longest = 0;
  for (const MString name : m_names) longest = std::max(longest, name.Length());

  // The shortest prefix that spreads the names well: few share a slot's chain, and no chain is long.
  int32_t bestLength = 1;
  int32_t bestScore = INT32_MAX;
  for (m_prefixLength = 1; m_prefixLength <= longest; ++m_prefixLength) {
    std::vector<int32_t> load(count);
    for (const char* name : m_names) ++load[HomeOf(name)];
    const int32_t maxLoad = *std::max_element(load.begin(), load.end());
    int32_t excess = 0;
    for (const int32_t members : load) excess += std::max(members - 1, 0);
    const int32_t score = maxLoad * excess;
    if (m_prefixLength + score < bestScore) {
      bestScore = m_prefixLength / 4 + score;
      bestLength = m_prefixLength;
      if (maxLoad <= 2) break;
    }
  }
  m_prefixLength = bestLength;

  // Whoever finds its own slot free takes it; the others go into the slots left over, linked behind their own.
  m_slots.resize(count);
  std::vector<int32_t> displaced;
  for (int32_t member = 0; member < count; ++member) {
    Slot& home = m_slots[HomeOf(m_names[member])];
    if (home.member < 0) {
      home.member = member;
    } else {
      displaced.push_back(member);
    }
  }
  int32_t slot = 0;
  for (const int32_t member : displaced) {
    while (m_slots[slot].member >= 0) ++slot;
    Slot& home = m_slots[HomeOf(m_names[member])];
    m_slots[slot] = {member, home.next};
    home.next = slot;
  }
}

int32_t MIdentifierTable::Find(const MString& text) const {
  if (text.IsEmpty()) return -1;
  for (auto slot = static_cast<int32_t>(HomeOf(text)); slot >= 0; slot = m_slots[slot].next) {
    const int32_t member = m_slots[slot].member;
    if (MLocale::CompareNoCase(m_names[member], text) == 0) return member;
  }
  return -1;
}
