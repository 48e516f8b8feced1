/*
 * Finds the index of a parameter from an ID that may be out of date. Find goes from exact to
 * loose: the ID itself, the ID with the first band's name in front, a table of former spellings,
 * and at last the parameter that shares the most words. The table is filled at the first need and
 * also remembers the loose answers.
 */
#include "modulation/targets/MParameterReferences.h"

#include "core/text/MCharFilter.h"
#include "plugin/MAudioPlugin.h"

namespace {

constexpr int32_t kLongestID = 256;  // far above what parameters have: longer texts are none

constexpr const char* kFirstBand = "Band 1 ";  // once the only one, and not named

}  // namespace

int32_t MParameterReferences::Find(const MString& id) {
  if (const int32_t index = m_plugin.FindParameterByID(id); index >= 0 || id.Length() > kLongestID) return index;
  if (const int32_t index = m_plugin.FindParameterByID(kFirstBand + id); index >= 0) return index;
  const MString formerID = MoveParenthesesToFront(id);
  if (const auto* found = FindFormer(formerID)) return found->value;
  const int32_t index = FindMostSimilar(id);
  // Must stay behind FindFormer, which fills the table only while it is empty. A failed search is
  // kept too, as -1.
  m_formerIDs.Insert({formerID, index});  // that took long
  return index;
}

const MNameValue<int32_t>* MParameterReferences::FindFormer(const MString& id) {
  if (m_formerIDs.Count() == 0) {
    for (int32_t i = m_plugin.GetTotalParameterCount() - 1; i >= 0; --i) {
      MString former = m_plugin.GetParameterID(i);
      // Has to go first, since the next replacement removes the dashes it looks for.
      former.ReplaceAllNoCase("- Shape - Shape", "Shape");
      former.ReplaceAllNoCase(" - ", " ");
      m_formerIDs.Insert({former, i});
    }
  }
  const auto* found = m_formerIDs.Find(id);
  return found ? found : m_formerIDs.Find(kFirstBand + id);
}

// Puts the bracketed text before the last capitalized word ahead of it: "Delay Time (Left)"
// becomes "Delay Left Time". Each pass uses up a closing bracket, so the loop ends.
MString MParameterReferences::MoveParenthesesToFront(MString id) {
  for (;;) {
    const int32_t open = id.IndexOf('(');
    const int32_t close = open < 0 ? -1 : id.IndexOf(')', open);
    if (close < 0) return id;
    const auto isNameStart = [&](int32_t i) { return id[i] >= 'A' && id[i] <= 'Z' && id[i - 1] <= ' '; };
    int32_t name = open - 1;
    while (name > 0 && !isNameStart(name)) --name;
    const MString place = id.Mid(open + 1, close - open - 1) + " ";
    const int32_t end = std::max(open - 1, 0);
    id.Delete(end, close + 1 - end);
    id.Insert(std::max(name, 0), place);
  }
}

// By the words that both have.
int32_t MParameterReferences::FindMostSimilar(const MString& id) {
  MString letters = id;
  letters.ApplyFilter(MCharFilter::AlphaStrictFilter);
  if (letters.IsEmpty()) return -1;
  int32_t best = -1, bestScore = 0;
  for (int32_t i = 1; i < m_plugin.GetParameterCount(); ++i) {
    const int32_t score = m_plugin.GetParameterID(i).WordMatchScore(id);
    // The first of equal scores wins, and without a shared word the answer stays -1.
    if (score <= bestScore) continue;
    best = i;
    bestScore = score;
  }
  return best;
}
