// Names for the members of an enumeration. They stand below it:
//
//   enum class MSplitMode : int32_t { Off, LowAndHigh };
//   MEMBER_NAMES(MSplitMode, "Off", "Low and high");
//
//   item.SetAttribute("Split", EnumToString(mode));
//   mode = FindIdentifier<MSplitMode>(item.GetAttribute());
//
// A name is the member's text on the screen, in settings, presets and definitions, and what is read back from there:
// none may change. New members go to the end.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "core/text/MString.h"
#include "values/MIdentifierTable.h"

// Gives E a function IdentifiersOf, which answers the names of all members in their order. The members count up from 0.
// An enumeration whose names are kept elsewhere has such a function of its own.
#define MEMBER_NAMES(E, ...)                                                                 \
  inline std::span<const char* const> IdentifiersOf(E) {                                     \
    static constexpr const char* kNames[] = {__VA_ARGS__};                                   \
    static_assert(IsMember<E(std::size(kNames) - 1)>() && !IsMember<E(std::size(kNames))>(), \
                  "each member has one name");                                               \
    static_assert(AreDistinct(kNames), "a name is read as the first member that has it");    \
    return kNames;                                                                           \
  }                                                                                          \
  static_assert(true)

// The compiler spells a number that has no member as a cast: "(E)5".
template <auto value>
consteval bool IsMember() {
  const std::string_view spelt(__PRETTY_FUNCTION__);
  const char behind = spelt[spelt.rfind(')') + 1];
  return behind != '-' && (behind < '0' || behind > '9');
}

// Of an enumeration that counts up from 0: for tables that have a row for each member.
template <class E, int32_t count = 0>
consteval int32_t CountMembers() {
  if constexpr (IsMember<E(count)>()) {
    return CountMembers<E, count + 1>();
  } else {
    return count;
  }
}
template <class E>
inline constexpr int32_t kMemberCount = CountMembers<E>();

// Whatever the letter case.
consteval bool AreDistinct(std::span<const char* const> names) {
  const auto areSame = [](const char* a, const char* b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; };
    while (*a && lower(*a) == lower(*b)) ++a, ++b;
    return lower(*a) == lower(*b);
  };
  for (size_t i = 0; i < names.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      if (areSame(names[i], names[j])) return false;
    }
  }
  return true;
}

// Empty for a value that is no member.
template <class E>
MString EnumToString(E member) {
  const auto names = IdentifiersOf(E{});
  const auto index = static_cast<size_t>(member);
  return index < names.size() ? MString(names[index]) : MString();
}

// Whatever the letter case and accents. A text that names no member gives the first one, or the one asked for.
template <class E>
E FindIdentifier(const MString& text, E otherwise = E{}) {
  static const MIdentifierTable table(IdentifiersOf(E{}));
  const int32_t index = table.Find(text);
  return index < 0 ? otherwise : static_cast<E>(index);
}
