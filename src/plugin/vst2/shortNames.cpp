/*
 * Cuts the parameters' names to a length, then replaces those that collide in two rounds: by
 * abbreviations, then by numbered forms.
 */
#include "plugin/vst2/shortNames.h"

#include <map>

#include "core/text/MLocale.h"
#include "plugin/MAudioPlugin.h"

namespace {

// Gives all names that stand more than once to `rename`, with their numbers.
template <class Rename>
void RenameTwins(std::vector<MString>& names, Rename rename) {
  // "Gain" and "GAIN" count as alike here, so both are renamed.
  const auto isBefore = [](const MString& a, const MString& b) { return MLocale::CompareNoCase(a, b) < 0; };
  std::map<MString, std::vector<int32_t>, decltype(isBefore)> bearers;
  for (size_t i = 0; i < names.size(); ++i) bearers[names[i]].push_back(static_cast<int32_t>(i));
  for (const auto& [name, numbers] : bearers) {
    if (numbers.size() == 1) continue;
    for (const int32_t number : numbers) names[number] = rename(number);
  }
}

}  // namespace

std::vector<MString> MakeShortNames(MAudioPlugin& plugin, int32_t length) {
  std::vector<MString> names;
  for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) names.push_back(plugin.GetParameterID(i).Mid(0, length));
  RenameTwins(names, [&](int32_t i) { return plugin.AbbreviateName(plugin.GetParameterID(i)).Mid(0, length); });
  RenameTwins(names, [&](int32_t i) {
    const MString number = " " + MString::FromInt64(i);
    // The number's room is taken from the name: with length 8, "Resonanc" of parameter 12 becomes
    // "Reson 12".
    return names[i].Mid(0, length - number.Length()) + number;
  });
  return names;
}
