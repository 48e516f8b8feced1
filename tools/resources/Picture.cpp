/*
 * Draws antialiased shapes one over the other into pixels whose colours aren't multiplied by the
 * alpha, and writes them as a TGA file.
 */
#include "Picture.h"

#include <algorithm>
#include <cmath>

namespace {

// A transparent pixel takes the colour too: when the picture is scaled, it is mixed into the edge next to it.
Color Over(const Color& top, const Color& ground) {
  const double alpha = top.alpha + ground.alpha * (1 - top.alpha);
  // Half-opaque white over a half-opaque ground gives an alpha of 0.75, with white at 2/3 of the
  // colour.
  Color result = alpha > 0 ? Mix(ground, top, top.alpha / alpha) : top;
  result.alpha = alpha;
  return result;
}

}  // namespace

Picture::Picture(int width, int height, double scale)
    : m_width(static_cast<int>(width * scale)),
      m_height(static_cast<int>(height * scale)),
      m_scale(scale),
      m_pixels(m_width * m_height) {}

Picture& Picture::Fill(const Shape& shape, const Color& color) {
  // While all is transparent, the shape gives its colour to each pixel, even far from it; later
  // shapes change only pixels inside them or nearer than 2 to their edge.
  const bool isFirst = std::ranges::all_of(m_pixels, [](const Color& pixel) { return pixel.alpha == 0; });
  for (int y = 0; y < m_height; ++y) {
    for (int x = 0; x < m_width; ++x) {
      // Shapes are measured in unscaled units; bringing the distance back to pixels keeps the soft
      // edge one pixel wide at any scale.
      const double distance = shape((x + 0.5) / m_scale, (y + 0.5) / m_scale) * m_scale;
      if (isFirst || distance < 2) At(x, y) = Over(color.Faded(std::clamp(0.5 - distance, 0.0, 1.0)), At(x, y));
    }
  }
  return *this;
}

std::string Picture::ToTga(bool withFooter) const {
  std::string bytes = {0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0};
  // In the last number, 0x28 means 8 bits of alpha and the first row on top.
  for (const int number : {m_width, m_height, 32 | 0x28 << 8}) {
    bytes += static_cast<char>(number);
    bytes += static_cast<char>(number >> 8);
  }
  for (const Color& pixel : m_pixels) {
    for (const double channel : {pixel.blue, pixel.green, pixel.red, pixel.alpha}) {
      bytes += static_cast<char>(std::lround(channel * 255));
    }
  }
  if (withFooter) bytes += std::string(8, '\0') + std::string("TRUEVISION-XFILE.\0", 18);
  return bytes;
}
