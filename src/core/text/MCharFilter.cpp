#include "core/text/MCharFilter.h"

#include "core/MException.h"
#include "core/text/Translate.h"
#include "core/text/characters.h"

namespace MCharFilter {
namespace {

template <bool (*accepts)(char16_t), uint8_t classes>
class Filter final : public Interface {
 public:
  bool Accepts(char16_t c) const override { return accepts(c); }
  uint8_t GetCharClasses() const override { return classes; }
};

constexpr Filter<[](char16_t) { return true; }, 23> kAll;
constexpr Filter<IsLetter, 1> kLetters;
constexpr Filter<[](char16_t c) { return IsLetter(c) || IsDigit(c) || c == '-' || c == '.' || c == ' '; }, 7> kAlpha;
constexpr Filter<[](char16_t c) { return IsLetter(c) || IsDigit(c); }, 3> kAlphaStrict;
constexpr Filter<[](char16_t c) { return IsDigit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }, 10> kHexa;
constexpr Filter<[](char16_t c) { return IsDigit(c) || c == '-'; }, 2> kInteger;
constexpr Filter<[](char16_t c) { return IsDigit(c) || c == '-' || c == '.'; }, 6> kFloat;

}  // namespace

constinit const Interface& AllFilter = kAll;
constinit const Interface& LettersFilter = kLetters;
constinit const Interface& AlphaFilter = kAlpha;
constinit const Interface& AlphaStrictFilter = kAlphaStrict;
constinit const Interface& IntegerHexaFilter = kHexa;
constinit const Interface& IntegerFilter = kInteger;
constinit const Interface& FloatFilter = kFloat;

}  // namespace MCharFilter

uint8_t HexDigitValue(char16_t c) {
  if (c >= '0' && c <= '9') return static_cast<uint8_t>(c - '0');
  if (c >= 'A' && c <= 'F') return static_cast<uint8_t>(c - 'A' + 10);
  if (c >= 'a' && c <= 'f') return static_cast<uint8_t>(c - 'a' + 10);
  throw MException("", Translate("Invalid character to be converted to a number."), MExceptionGeneral);
}
