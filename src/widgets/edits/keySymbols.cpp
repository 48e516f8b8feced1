#include "widgets/edits/keySymbols.h"

#include <array>
#include <cstddef>

#include "graphics/MAlphaMask.h"

namespace {

constexpr int32_t kWidth = 24;
constexpr int32_t kHeight = 12;

// '#' covers a pixel, '+' half of it.
using Picture = std::array<const char*, kHeight>;

// clang-format off
constexpr Picture kKeyboard = {
    "                        ",
    "                        ",
    "  +##################+  ",
    "  #                  #  ",
    "  #  ## ## ## ## ##  #  ",
    "  #  ## ## ## ## ##  #  ",
    "  #                  #  ",
    "  #  ## ######## ##  #  ",
    "  #  ## ######## ##  #  ",
    "  #                  #  ",
    "  +##################+  ",
    "                        ",
};
constexpr Picture kEnter = {
    "                        ",
    "                  ##    ",
    "                  ##    ",
    "       +#         ##    ",
    "      +##         ##    ",
    "     +###        +##    ",
    "    +###############    ",
    "    +##############+    ",
    "     +###               ",
    "      +##               ",
    "       +#               ",
    "                        ",
};
constexpr Picture kBackspace = {
    "                        ",
    "                        ",
    "       +#               ",
    "      +##               ",
    "     +###               ",
    "    +###############    ",
    "    +###############    ",
    "     +###               ",
    "      +##               ",
    "       +#               ",
    "                        ",
    "                        ",
};
// clang-format on

struct Symbol : MAlphaMask {
  explicit Symbol(const Picture& picture) {
    SetSize(kWidth, kHeight);
    for (int32_t y = 0; y < kHeight; ++y) {
      for (int32_t x = 0; x < kWidth; ++x) GetRow(y)[x] = picture[y][x] == '#' ? 255 : picture[y][x] == '+' ? 128 : 0;
    }
    BuildSpans();
  }
};

}  // namespace

const MAlphaMask& GetKeySymbol(MKeySymbol symbol) {
  static const Symbol symbols[] = {Symbol(kKeyboard), Symbol(kEnter), Symbol(kBackspace)};
  return symbols[static_cast<size_t>(symbol)];
}
