// A colour as the generator computes with it: all four parts from 0 to 1, not multiplied by the alpha.
#pragma once

#include <cstdint>

struct Color {
  double red = 0, green = 0, blue = 0, alpha = 0;

  // The same colour, letting more of the ground through.
  constexpr Color Faded(double factor) const { return {red, green, blue, alpha * factor}; }
};

// From 0xRRGGBB.
constexpr Color Rgb(uint32_t rgb, double alpha = 1) {
  return {(rgb >> 16 & 255) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0, alpha};
}

constexpr Color Mix(const Color& from, const Color& to, double part) {
  const auto mix = [=](double a, double b) { return a + (b - a) * part; };
  return {mix(from.red, to.red), mix(from.green, to.green), mix(from.blue, to.blue), mix(from.alpha, to.alpha)};
}

constexpr Color kClear = {};
constexpr Color kBlack = Rgb(0x000000);
constexpr Color kWhite = Rgb(0xFFFFFF);
