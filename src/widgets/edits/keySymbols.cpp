#include "widgets/edits/keySymbols.h"

#include <cmath>
#include <map>
#include <tuple>

#include "graphics/MAlphaMask.h"
#include "gui/controls/MControl.h"

namespace {

constexpr int32_t kWidth = 24;
constexpr int32_t kHeight = 12;

// Whether the symbol covers a point of the 24 by 12 units.

bool IsOnArrowToTheLeft(double x, double y, double middle) {
  const double distance = std::abs(y - middle);
  return (4 <= x && x < 9 && distance < x - 3.5) || (9 <= x && x < 20 && distance < 1);
}

bool IsOnKeyboard(double x, double y) {
  const auto isIn = [&](double left, double top, double right, double bottom) {
    return left <= x && x < right && top <= y && y < bottom;
  };
  const bool isFrame = isIn(2, 2, 22, 11) && !isIn(3, 3, 21, 10);
  const bool isKey = isIn(5, 4, 19, 6) && std::fmod(x - 5, 3) < 2;
  return isFrame || isKey || isIn(5, 7, 7, 9) || isIn(8, 7, 16, 9) || isIn(17, 7, 19, 9);
}

bool Covers(MKeySymbol symbol, double x, double y) {
  switch (symbol) {
    case MKeySymbol::Keyboard: return IsOnKeyboard(x, y);
    case MKeySymbol::Enter: return IsOnArrowToTheLeft(x, y, 7) || (18 <= x && x < 20 && 1 <= y && y < 8);
    case MKeySymbol::Backspace: return IsOnArrowToTheLeft(x, y, 6);
  }
  return false;
}

void Draw(MKeySymbol symbol, MAlphaMask& mask) {
  constexpr int32_t kSamples = 4;  // each way in a pixel
  const int32_t width = mask.GetWidth(), height = mask.GetHeight();
  for (int32_t y = 0; y < height; ++y) {
    for (int32_t x = 0; x < width; ++x) {
      int32_t covered = 0;
      for (int32_t i = 0; i < kSamples * kSamples; ++i) {
        const double column = x + (i % kSamples + 0.5) / kSamples, row = y + (i / kSamples + 0.5) / kSamples;
        covered += Covers(symbol, column * kWidth / width, row * kHeight / height);
      }
      mask.GetRow(y)[x] = static_cast<uint8_t>(covered * 255 / (kSamples * kSamples));
    }
  }
  mask.BuildSpans();
}

}  // namespace

const MAlphaMask& GetKeySymbol(MKeySymbol symbol, const MControl& shownIn) {
  static std::map<std::tuple<MKeySymbol, int32_t, int32_t>, MAlphaMask> symbols;
  const int32_t width = shownIn.ScaleX(kWidth), height = shownIn.ScaleY(kHeight);
  const auto [entry, isNew] = symbols.try_emplace({symbol, width, height});
  MAlphaMask& mask = entry->second;
  if (isNew) {
    mask.SetSize(width, height);
    Draw(symbol, mask);
  }
  return mask;
}
