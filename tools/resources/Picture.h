// A picture that shapes are painted into, and its form as a file.
#pragma once

#include <string>
#include <vector>

#include "Color.h"
#include "shapes.h"

class Picture {
 public:
  // Transparent. With a scale, it has that many times the pixels, and the shapes grow with it.
  Picture(int width, int height, double scale = 1);

  int Width() const { return m_width; }
  int Height() const { return m_height; }
  Color& At(int x, int y) { return m_pixels[y * m_width + x]; }
  std::vector<Color>& Pixels() { return m_pixels; }

  Picture& Fill(const Shape& shape, const Color& color);

  // 32 bits a pixel, the first row on top. The footer says that there are no extensions.
  std::string ToTga(bool withFooter = false) const;

 private:
  int m_width;
  int m_height;
  double m_scale;
  std::vector<Color> m_pixels;
};
