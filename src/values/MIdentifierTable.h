// Finds the member of an enumeration that a text names.
//
// Letter case and accents do not matter, and a search compares the text with one or two names only: it starts from a
// hash of the first few characters, as many as tell the names apart.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/text/MString.h"

class MIdentifierTable {
 public:
  // The names in member order, without duplicates. They must outlive the table.
  explicit MIdentifierTable(std::span<const char* const> names) : m_names(names) { Build(); }

  // -1 when the text names none.
  int32_t Find(const MString& text) const;

 private:
  // A slot holds one member, and leads to the next of those with the same hash.
  struct Slot {
    int32_t member = -1;
    int32_t next = -1;
  };

  void Build();
  uint32_t HashIdentifier(const MString& text) const;
  uint32_t HomeOf(const MString& text) const { return HashIdentifier(text) % m_names.size(); }

  std::span<const char* const> m_names;
  std::vector<Slot> m_slots;
  int32_t m_prefixLength = 1;
};
