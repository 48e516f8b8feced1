/*
 * Draws the knobs, marks and plates of controls by laying filled shapes over each other, so the
 * order of the Fill calls decides what stays visible. The check mark and the radio mark share
 * DrawMark and differ only in outline and sign.
 */
#include "textures.h"

#include <cmath>
#include <numbers>

Picture DrawDial(const Palette& palette, int size, double share, const Color& face, const Color& edge) {
  constexpr int kTicks = 11;
  // The measures below suit a size of 44 with a share of 1, where a unit is one pixel.
  const double centre = size / 2.0, unit = share * size / 44;
  Picture picture(size, size);
  for (int i = 0; i < kTicks; ++i) {
    // From 135 degrees at the lower left over the top to 405 at the lower right. Ticks 0, 5 and 10
    // are the strong ones.
    const double angle = (0.75 + 1.5 * i / (kTicks - 1)) * std::numbers::pi, radius = 18.3 * unit;
    const bool isMain = i % (kTicks / 2) == 0;
    picture.Fill(Circle(centre + radius * std::cos(angle), centre + radius * std::sin(angle), 1.05 * unit),
                 palette.strongEdge.Faded(isMain ? 1 : 0.55));
  }
  picture.Fill(Circle(centre, centre + 1.2 * unit, 15.2 * unit), kBlack.Faded(0.10));
  const double radius = 15 * unit;
  return picture.Fill(Circle(centre, centre, radius), edge)
      .Fill(Circle(centre, centre, radius - std::max(unit, 1.0)), face);
}

Picture DrawDialDot(const Palette& palette, int size) {
  return Picture(size, size).Fill(Circle(size / 2.0, size / 2.0, size * 0.46), palette.accent);
}

namespace {

// Centred on (7, 7) once ParsePath has added its half pixel.
constexpr const char* kDash = "M4 6.5 9 6.5";

Picture DrawMark(const Palette& palette, const Shape& outline, Mark mark, const Shape& sign, double zoom) {
  Picture picture(kMarkSize, kMarkSize, zoom);
  if (mark == Mark::Off) return picture.Fill(outline, palette.field).Fill(Rim(outline, 1), palette.strongEdge);
  return picture.Fill(Without(outline, mark == Mark::On ? sign : Stroke(ParsePath(kDash), 2)), palette.accent);
}

}  // namespace

Picture DrawCheckMark(const Palette& palette, Mark mark, double zoom) {
  return DrawMark(palette, RoundRectangle(0, 0, kMarkSize, kMarkSize, kCornerRadius), mark,
                  Stroke(ParsePath("M3.2 6.8 5.5 9.2 9.8 4"), 1.6), zoom);
}

Picture DrawRadioMark(const Palette& palette, Mark mark, double zoom) {
  constexpr double kCentre = kMarkSize / 2.0;
  return DrawMark(palette, Circle(kCentre, kCentre, kCentre), mark, Circle(kCentre, kCentre, 2.8), zoom);
}

Picture DrawUnderlinedPlate(const Color& plate, const Color& line, int lineHeight, bool hasRoundFoot) {
  constexpr int kSize = 2 * kStretchedCorner + 2;
  // Without a round foot the shape is twice as high as the picture, so its lower corners fall
  // outside and the foot is square.
  const Shape outline = RoundRectangle(0, 0, kSize, hasRoundFoot ? kSize : 2 * kSize, kCornerRadius);
  const Shape foot = RoundRectangle(0, kSize - lineHeight, kSize, kSize, 0);
  return Picture(kSize, kSize).Fill(outline, plate).Fill(Within(outline, foot), line);
}
