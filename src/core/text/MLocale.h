// Language-dependent text services: comparison, number text, and the names of languages and countries.
//
// Names inside the system are compared with CompareNoCase over the whole strings: neither letter case nor accents
// matter. All operations are pure and may run on any thread.
#pragma once

#include <cstdint>
#include <span>

#include "core/text/MString.h"

class MLocale {
 public:
  // Negative, 0 or positive. At most `count` characters are compared; accented letters equal their base letters.
  static int32_t Compare(const MString& a, int32_t aStart, const MString& b, int32_t bStart, int32_t count);
  static int32_t CompareNoCase(const MString& a, int32_t aStart, const MString& b, int32_t bStart, int32_t count);
  static int32_t Compare(const MString& a, const MString& b) { return Compare(a, 0, b, 0, INT32_MAX); }
  static int32_t CompareNoCase(const MString& a, const MString& b) { return CompareNoCase(a, 0, b, 0, INT32_MAX); }

  static MString ToLower(const MString& text) { return text.ToLower(); }
  static MString ToUpper(const MString& text) { return text.ToUpper(); }

  static MString Int64ToString(int64_t value, int32_t base, int32_t width, char16_t pad);
  static MString UInt64ToString(uint64_t value, int32_t base, int32_t width, char16_t pad);
  static MString DoubleToString(double value, int32_t precision);

  // Digits from the very start of the text, after an optional '-'. `used` receives the number of characters read.
  static int64_t ParseInt64(const MString& text, int32_t base, int32_t* used = nullptr) {
    return ParseInt64(text, 0, INT32_MAX, base, used);
  }
  // The same for at most `count` characters from `start`.
  static int64_t ParseInt64(const MString& text, int32_t start, int32_t count, int32_t base, int32_t* used);

  // "3 days, 4 hours", "2 hours, 5 min" or "0 min, 30 sec".
  static MString FormatDuration(int64_t seconds);

  // Both count through the names in languages.inc and countries.inc.
  enum class Language : int32_t { Default };
  enum class Country : int32_t { Default };
  // Empty for a value without a name.
  static MString GetLanguageName(Language language);
  static MString GetCountryName(Country country);
};

// The names of all languages and countries, in the order of their values.
std::span<const char* const> IdentifiersOf(MLocale::Language);
std::span<const char* const> IdentifiersOf(MLocale::Country);

// The base letter of an accented one; every other character is answered unchanged.
char16_t MapDiacriticToBase(char16_t c);
