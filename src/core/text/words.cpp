/*
 * Joins, splits and rates names by their words. WordMatchScore splits both names at spaces, has
 * NormalizeWordList clean the lists, which also drops the empty words that Split can leave, and
 * then rates what they share.
 */
#include "core/text/words.h"

#include <algorithm>

#include "core/text/MCharFilter.h"
#include "core/text/MLocale.h"

MString JoinWithDash(const MString& a, const MString& b) {
  if (a.IsEmpty()) return b;
  if (b.IsEmpty()) return a;
  return a + " - " + b;
}

void NormalizeWordList(MStringList& words) {
  for (int32_t i = 0; i < words.Count();) {
    words[i].ApplyFilter(MCharFilter::AlphaStrictFilter);
    if (words[i].IsEmpty()) {
      // The next word moves to i, so i stays.
      words.Delete(i);
    } else if (i > 0 && words[i].IsDigitsOnly()) {
      words[i - 1].Append(" " + words[i]);
      words.Delete(i);
    } else {
      ++i;
    }
  }
}

void MString::Split(char16_t separator, MStringList& list) const {
  // Separators at the start are skipped, but two in the middle leave an empty entry: "a", two
  // spaces and "b" give "a", "", "b".
  int32_t from = 0;
  while (from < Length() && (*this)[from] == separator) ++from;
  while (from < Length()) {
    int32_t end = IndexOf(separator, from);
    if (end < 0) end = Length();
    list.Append(Mid(from, end - from));
    from = end + 1;
  }
}

void MString::SplitByString(const MString& separator, MStringList& list) const {
  int32_t from = 0;
  while (from < Length()) {
    int32_t end = FindNoCase(separator, from);
    if (end < 0) end = Length();
    list.Append(Mid(from, end - from));
    from = end + separator.Length();
  }
}

int32_t MString::WordMatchScore(const MString& other) const {
  MStringList own;
  MStringList others;
  Split(' ', own);
  other.Split(' ', others);
  NormalizeWordList(own);
  NormalizeWordList(others);

  const auto found = std::count_if(own.begin(), own.end(), [&](const MString& word) {
    return std::any_of(others.begin(), others.end(),
                       [&](const MString& candidate) { return MLocale::Compare(word, candidate) == 0; });
  });
  // The highest score when all own words are found, also when there are none, or when at least as
  // many are found as the other has.
  if (found == own.Count() || found >= others.Count()) return INT32_MAX;

  // Runs of words that both have in the same order count with the square of their length.
  int64_t score = 0;
  for (int32_t i = 0; i < own.Count(); ++i) {
    for (int32_t c = 0; c < others.Count();) {
      int32_t run = 0;
      while (i + run < own.Count() && c + run < others.Count() &&
             MLocale::CompareNoCase(own[i + run], others[c + run]) == 0) {
        ++run;
      }
      // The tail of a run counts again from the next i: "Big Red Cat" and "Big Red Dog" give 4 + 1
      // = 5.
      score += int64_t{run} * run;
      c += std::max(run, 1);
    }
  }
  return static_cast<int32_t>(std::min<int64_t>(score, INT32_MAX));
}
