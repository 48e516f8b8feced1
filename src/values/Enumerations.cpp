/*
 * Turns each enumeration listed in the included file into a function that returns its names. The
 * member identifiers are dropped, so the names must stand in the order of the members.
 */
#include "values/Enumerations.h"

// clang-format off
#define ENUMERATION(E) std::span<const char* const> IdentifiersOf(E) { static constexpr const char* kNames[] = {
#define MEMBER(identifier, name) name,
#define END_ENUMERATION(E) }; return kNames; }
// clang-format on
#include "values/enumerations.inc"
