/*
 * Holds the colours of the two styles and undoes the style's tinting: BeforeTint searches for a
 * colour that Tinted turns into the wanted one, by trying and correcting.
 */
#include "Palette.h"

#include <algorithm>

const Palette kLight = {
    .name = "Default (light)",
    .window = Rgb(0xE9EAEA),
    .titleBar = Rgb(0xF5F5F3),
    .panel = Rgb(0xF3F3F2),
    .panelBar = Rgb(0xE1E3E4),
    .seam = Rgb(0xCDD0D2),
    .button = Rgb(0xFAFAF6),
    .hoveredButton = Rgb(0xE6EAEA),
    .edge = Rgb(0xBEC2C5),
    .strongEdge = Rgb(0x767D84),
    .field = Rgb(0xFCFCF8),
    .graph = Rgb(0xE8ECEF),
    .accent = Rgb(0x128C7E),
    .text = Rgb(0x151515),
    .quietText = Rgb(0x4A5056),
    .icon = Rgb(0x33393F),
    .shape = Rgb(0x060708),
    .red = Rgb(0xF02B22),
    .green = Rgb(0x0E8C4A),
    .blue = Rgb(0x1478E6),
    .tints = {12, 12, 16, 200},
};

const Palette kDark = {
    .name = "Default",
    .window = Rgb(0x191C20),
    .titleBar = Rgb(0x24282E),
    .panel = Rgb(0x202429),
    .panelBar = Rgb(0x2A2F36),
    .seam = Rgb(0x30363D),
    .button = Rgb(0x323840),
    .hoveredButton = Rgb(0x3F4650),
    .edge = Rgb(0x414850),
    .strongEdge = Rgb(0x8A939E),
    .field = Rgb(0x14171A),
    .graph = Rgb(0x2E353E),
    .accent = Rgb(0x3CC8B4),
    .text = Rgb(0xE7EAED),
    .quietText = Rgb(0xB4BBC4),
    .icon = Rgb(0xD0D5DB),
    .shape = Rgb(0xE8EAEC),
    .red = Rgb(0xFF7A70),
    .green = Rgb(0x4CD08A),
    .blue = Rgb(0x66B2FF),
    .tints = {40, 40, 40, 200},
};

namespace {

double Brightness(const Color& color) { return std::max({color.red, color.green, color.blue}); }

// What the style does: it mixes in the main colour, made as bright as the colour itself.
Color Tinted(const Color& color, const Color& main, int amount) {
  // The main colour must not be black, as its brightness is the divisor. For a brightness of 0.5
  // and 0x22AA99 the level is 0.75 and the tint 0.1, 0.5, 0.45.
  const double level = Brightness(color) / Brightness(main);
  const Color tint = {main.red * level, main.green * level, main.blue * level, color.alpha};
  return Mix(color, tint, amount / 255.0 * main.alpha);
}

}  // namespace

Color Palette::BeforeTint(const Color& wanted, Role role) const {
  // The order of Role must match both kMainColors and the tints.
  const int index = static_cast<int>(role);
  const auto correct = [](double& part, double error) { part = std::clamp(part + error, 0.0, 1.0); };
  // Aims one 255th higher than wanted, so that a part rounded down afterwards still arrives at the
  // wanted step.
  constexpr double kRoundingLoss = 1 / 255.0;
  Color color = wanted;
  // Each round adds what is missing to the guess. A part that would leave 0 to 1 is held there, so
  // a colour out of reach is only approached; the alpha stays as wanted.
  for (int round = 0; round < 20; ++round) {
    const Color reached = Tinted(color, kMainColors[index], tints[index]);
    correct(color.red, wanted.red + kRoundingLoss - reached.red);
    correct(color.green, wanted.green + kRoundingLoss - reached.green);
    correct(color.blue, wanted.blue + kRoundingLoss - reached.blue);
  }
  return color;
}
