// Filters say which characters a text may hold: edit fields accept only what theirs admits. One shared, immutable
// instance each.
#pragma once

#include <cstdint>

namespace MCharFilter {

class Interface {
 public:
  virtual bool Accepts(char16_t c) const = 0;
  // The groups of characters that the filter admits: 1 letters, 2 digits, 4 '.', '-' and space, 8 hexadecimal digits,
  // 16 everything else.
  virtual uint8_t GetCharClasses() const = 0;

 protected:
  ~Interface() = default;
};

extern const Interface& AllFilter;
extern const Interface& LettersFilter;
extern const Interface& AlphaFilter;
extern const Interface& AlphaStrictFilter;
extern const Interface& IntegerHexaFilter;
extern const Interface& IntegerFilter;
extern const Interface& FloatFilter;

}  // namespace MCharFilter

// 0 to 15; throws for any other character.
uint8_t HexDigitValue(char16_t c);
