// The enumerations of the system whose members have names, and the way between a member and its name.
//
//   item.SetAttribute("ChannelMode", EnumToString(mode));
//   mode = FindIdentifier<MChannelMode>(item.GetAttribute());
//
// The types and their members are listed in enumerations.inc. Any other enumeration that counts up from 0 joins in with
// a function IdentifiersOf of its own.
#pragma once

#include <cstdint>
#include <span>

#include "core/text/MString.h"
#include "values/MIdentifierTable.h"

// Every enumeration E, and IdentifiersOf(E), which answers the names of all members in their order.
// clang-format off
#define ENUMERATION(E) enum class E : int32_t {
#define MEMBER(identifier, name) identifier,
#define END_ENUMERATION(E) }; std::span<const char* const> IdentifiersOf(E);
// clang-format on
#include "values/enumerations.inc"
#undef ENUMERATION
#undef MEMBER
#undef END_ENUMERATION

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
