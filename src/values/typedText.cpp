/*
 * Reads typed numbers in two stages: Simplify brings a text to one spelling, and Parts cuts it
 * into the first number and the words before and after it. The parsers then accept the number only
 * if those words are known, and otherwise answer not-a-number. IsTypedLike needs just the first
 * stage and compares whole texts.
 */
#include "values/typedText.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace {

constexpr double kMeaningless = std::numeric_limits<double>::quiet_NaN();

bool IsDigit(char16_t c) { return c >= '0' && c <= '9'; }
bool IsOfNumber(char16_t c) { return IsDigit(c) || c == '.'; }

// Web pages and word processors have blanks and a minus of their own.
bool IsTypedBlank(char16_t c) { return c <= ' ' || c == 0xA0 || (c >= 0x2000 && c <= 0x200B) || c == 0x202F; }

char16_t Plain(char16_t c) {
  if (c == ',') return '.';
  if (c == 0x2212) return '-';
  return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c;
}

// Without case and blanks, except for those that part two numbers.
std::u16string Simplify(const MString& text) {
  std::u16string simple;
  bool isParted = false;
  for (int32_t i = 0; i < text.Length(); ++i) {
    if (IsTypedBlank(text[i])) {
      isParted = true;
      continue;
    }
    const char16_t c = Plain(text[i]);
    // The blank in "3 5" stays, so that the 5 is left over and the text is refused instead of read
    // as 35. In "- 6" or "12 kHz" it goes.
    if (isParted && !simple.empty() && IsOfNumber(simple.back()) && IsOfNumber(c)) simple += u' ';
    simple += c;
    isParted = false;
  }
  return simple;
}

// A text's first number, and what stands around it.
struct Parts {
  explicit Parts(const std::u16string& text) {
    size_t start = std::ranges::find_if(text, IsDigit) - text.begin();
    // Without a digit, number stays not-a-number and both sides stay empty; ParseTyped then passes
    // the number on as it is.
    if (start == text.size()) return;
    if (start > 0 && text[start - 1] == '.') --start;
    const bool hasSign = start > 0 && (text[start - 1] == '-' || text[start - 1] == '+');
    before = text.substr(0, start - hasSign);

    std::string digits;  // all that could belong to it
    for (size_t i = start; i < text.size() && text[i] < 0x80; ++i) digits += static_cast<char>(text[i]);
    // from_chars takes no plus sign, so the sign is left out here and applied afterwards. It stops
    // at the first character that doesn't fit: "12khz" gives 12 and leaves "khz".
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error != std::errc()) number = kMeaningless;
    if (hasSign && text[start - 1] == '-') number = -number;
    after = text.substr(start + (end - digits.data()));
  }

  double number = kMeaningless;
  std::u16string before, after;
};

}  // namespace

double ParseTyped(const MString& text, std::initializer_list<MTypedUnit> units) {
  const Parts typed(Simplify(text));
  if (!typed.before.empty()) return kMeaningless;
  if (typed.after.empty()) return typed.number;
  const auto unit = std::ranges::find(units, typed.after, &MTypedUnit::name);
  return unit == units.end() ? kMeaningless : typed.number * unit->factor;
}

double ParseTypedLike(const MString& text, const MString& shown) {
  const Parts typed(Simplify(text)), like(Simplify(shown));
  // For the shown "25% left", "30" and "30% left" are read, but "30%" is not, since the words must
  // match as a whole.
  const bool isKnown = (typed.before.empty() || typed.before == like.before) &&
                       (typed.after.empty() || typed.after == like.after);
  return isKnown ? typed.number : kMeaningless;
}

double ParseOnOff(const MString& text) {
  if (IsTypedLike(text, "On")) return 1;
  return IsTypedLike(text, "Off") ? 0 : ParseTyped(text);
}

bool IsTypedLike(const MString& text, const MString& shown) { return Simplify(text) == Simplify(shown); }
