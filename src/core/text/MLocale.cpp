#include "core/text/MLocale.h"

#include <algorithm>
#include <charconv>
#include <iterator>

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/characters.h"

namespace {

struct BaseLetter {
  char16_t character;
  char16_t base;
};

constexpr BaseLetter kBaseLetters[] = {
#include "core/text/base-letters.inc"
};
static_assert(std::size(kBaseLetters) == 988);

constexpr const char* kLanguageNames[] = {
#include "core/text/languages.inc"
};
constexpr const char* kCountryNames[] = {
#include "core/text/countries.inc"
};

MString NameAt(std::span<const char* const> names, int32_t index) {
  return static_cast<size_t>(index) < names.size() ? MString(names[index]) : MString();
}

template <bool foldCase>
int32_t Folded(char16_t c) {
  if (c >= 0xC0) c = MapDiacriticToBase(c);
  return foldCase && static_cast<uint32_t>(c - 'A') < 26 ? c + 32 : c;
}

// A start beyond the end of a text reads as its end.
template <bool foldCase>
int32_t CompareFolded(const MString& a, int32_t aStart, const MString& b, int32_t bStart, int32_t count) {
  const int32_t aLength = std::max(a.Length() - aStart, 0);
  const int32_t bLength = std::max(b.Length() - bStart, 0);
  return a.VisitText([&](auto* aText) {
    return b.VisitText([&](auto* bText) -> int32_t {
      const int32_t common = std::min({aLength, bLength, count});
      for (int32_t i = 0; i < common; ++i) {
        const char16_t x = Widen(aText[aStart + i]);
        const char16_t y = Widen(bText[bStart + i]);
        if (x == y) continue;
        if (const int32_t difference = Folded<foldCase>(x) - Folded<foldCase>(y)) return difference;
      }
      if (common == count || aLength == bLength) return 0;
      return aLength > common ? Folded<foldCase>(Widen(aText[aStart + common]))
                              : -Folded<foldCase>(Widen(bText[bStart + common]));
    });
  });
}

// Digits with the pad characters in front of them, and the sign in front of both.
MString NumberText(uint64_t magnitude, bool isNegative, int32_t base, int32_t width, char16_t pad) {
  constexpr int32_t kWidest = 62;
  char16_t text[kWidest + 2];
  char16_t* const end = std::end(text);
  char16_t* at = end;
  do {
    *--at = static_cast<char16_t>("0123456789ABCDEF"[magnitude % base]);
    magnitude /= base;
  } while (magnitude && end - at < kWidest);
  while (end - at < std::min(width, kWidest)) *--at = pad;
  if (isNegative) *--at = '-';
  return MString::FromUnits(at, static_cast<int32_t>(end - at));
}

}  // namespace

char16_t MapDiacriticToBase(char16_t c) {
  if (c < 0xC0) return c;
  const auto* found =
      std::lower_bound(std::begin(kBaseLetters), std::end(kBaseLetters), c,
                       [](const BaseLetter& entry, char16_t sought) { return entry.character < sought; });
  return found != std::end(kBaseLetters) && found->character == c ? found->base : c;
}

int32_t MLocale::Compare(const MString& a, int32_t aStart, const MString& b, int32_t bStart, int32_t count) {
  return CompareFolded<false>(a, aStart, b, bStart, count);
}

int32_t MLocale::CompareNoCase(const MString& a, int32_t aStart, const MString& b, int32_t bStart, int32_t count) {
  return CompareFolded<true>(a, aStart, b, bStart, count);
}

MString MLocale::Int64ToString(int64_t value, int32_t base, int32_t width, char16_t pad) {
  const auto magnitude = static_cast<uint64_t>(value);
  return NumberText(value < 0 ? 0 - magnitude : magnitude, value < 0, base, width, pad);
}

MString MLocale::UInt64ToString(uint64_t value, int32_t base, int32_t width, char16_t pad) {
  return NumberText(value, false, base, width, pad);
}

MString MLocale::DoubleToString(double value, int32_t precision) {
  char text[512];  // the longest: 309 digits, the point and 9 more
  const auto format = precision < 10 ? std::chars_format::fixed : std::chars_format::general;
  *std::to_chars(text, std::end(text) - 1, value, format, std::clamp(precision, 0, 99)).ptr = '\0';
  return MString::CopyCString(text);
}

int64_t MLocale::ParseInt64(const MString& text, int32_t start, int32_t count, int32_t base, int32_t* used) {
  const int32_t end = start + std::clamp(text.Length() - start, 0, std::max(count, 0));
  int32_t i = start;
  const bool isNegative = i < end && text[i] == '-';
  if (isNegative) ++i;
  uint64_t value = 0;
  for (; i < end; ++i) {
    const char16_t c = text[i];
    int32_t digit;
    if (c >= '0' && c <= '9') {
      digit = c - '0';
    } else if (c >= 'A' && c <= 'F') {
      digit = c - 'A' + 10;
    } else if (c >= 'a' && c <= 'f') {
      digit = c - 'a' + 10;
    } else {
      break;
    }
    if (digit >= base) break;
    value = value * base + digit;
  }
  if (used) *used = i - start;
  return static_cast<int64_t>(isNegative ? 0 - value : value);
}

MString MLocale::FormatDuration(int64_t seconds) {
  const int64_t days = seconds / 86400;
  const int64_t hours = seconds / 3600 % 24;
  const int64_t minutes = seconds / 60 % 60;
  if (days > 0) return Format(Translate("{0} days, {1} hours"), days, hours);
  if (hours > 0) return Format(Translate("{0} hours, {1} min"), hours, minutes);
  return Format(Translate("{0} min, {1} sec"), minutes, seconds % 60);
}

std::span<const char* const> IdentifiersOf(MLocale::Language) { return kLanguageNames; }
std::span<const char* const> IdentifiersOf(MLocale::Country) { return kCountryNames; }

MString MLocale::GetLanguageName(Language language) { return NameAt(kLanguageNames, static_cast<int32_t>(language)); }
MString MLocale::GetCountryName(Country country) { return NameAt(kCountryNames, static_cast<int32_t>(country)); }
