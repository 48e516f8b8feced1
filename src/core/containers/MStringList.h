// A list of texts: files, menu entries, the pieces of a split text.
#pragma once

#include "core/containers/MList.h"

class MStringList : public MList<MString> {
 public:
  using MList<MString>::Sort;

  // The texts with the separator between neighbours.
  MString Join(const MString& separator) const;

  // Ascending, letter case and accents ignored; `first` and `last` are both included.
  void Sort(int32_t first, int32_t last) {
    MList<MString>::Sort(first, last, [](const MString& a, const MString& b) { return MLocale::CompareNoCase(a, b); });
  }
  void Sort() { Sort(0, Count() - 1); }
};
