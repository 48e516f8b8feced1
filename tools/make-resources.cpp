// Draws the pictures that the module carries and writes them as its resource package, in the form of an array's bytes:
//
//   make-resources OUTPUT.inc [FOLDER]     the folder receives the pictures as TGA files, to look at them
//
// A package is a header of three little-endian words (0, size of the index, size of the data), the index as XML, and
// the data: here TGA files one behind the other.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <numbers>
#include <string>
#include <vector>

namespace {

struct Color {
  double red, green, blue, alpha = 1.0;
};

constexpr Color kPlate = {0.13, 0.15, 0.19};
constexpr Color kWhite = {1.0, 1.0, 1.0};
constexpr Color kBlue = {0.42, 0.78, 1.0};

// Shapes are functions that tell how far a point lies from their edge, negative inside.
using Shape = std::function<double(double x, double y)>;

Shape Circle(double centreX, double centreY, double radius) {
  return [=](double x, double y) { return std::hypot(x - centreX, y - centreY) - radius; };
}

Shape RoundRectangle(double left, double top, double right, double bottom, double radius) {
  return [=](double x, double y) {
    const double outsideX = std::max({left + radius - x, x - right + radius, 0.0});
    const double outsideY = std::max({top + radius - y, y - bottom + radius, 0.0});
    return std::hypot(outsideX, outsideY) - radius;
  };
}

// The line along a function of x.
Shape Curve(double left, double right, double width, const std::function<double(double)>& function) {
  std::vector<std::pair<double, double>> points;
  for (double x = left; x <= right; x += 0.05) points.emplace_back(x, function(x));
  return [=](double x, double y) {
    double nearest = 1e9;
    for (const auto& [px, py] : points) nearest = std::min(nearest, std::hypot(x - px, y - py));
    return nearest - width / 2;
  };
}

class Picture {
 public:
  Picture(int width, int height) : m_width(width), m_height(height), m_pixels(width * height, Color{0, 0, 0, 0}) {}

  int Width() const { return m_width; }
  int Height() const { return m_height; }

  void Fill(const Shape& shape, const Color& color) {
    for (int y = 0; y < m_height; ++y) {
      for (int x = 0; x < m_width; ++x) {
        const double coverage = std::clamp(0.5 - shape(x + 0.5, y + 0.5), 0.0, 1.0);
        Blend(x, y, {color.red, color.green, color.blue, color.alpha * coverage});
      }
    }
  }

  // Whole pixels: each row is a number whose bits are the pixels from the left.
  void Print(const std::vector<int>& rows, int columns, int left, int top, const Color& color) {
    for (size_t row = 0; row < rows.size(); ++row) {
      for (int column = 0; column < columns; ++column) {
        if (rows[row] >> (columns - 1 - column) & 1) Blend(left + column, top + static_cast<int>(row), color);
      }
    }
  }

  // 32 bits a pixel, the first row on top. The footer says that there are no extensions.
  std::string ToTga(bool withFooter) const {
    std::string bytes = {0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0};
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

 private:
  void Blend(int x, int y, const Color& over) {
    Color& pixel = m_pixels[y * m_width + x];
    const double alpha = over.alpha + pixel.alpha * (1 - over.alpha);
    if (alpha <= 0) return;
    const auto mix = [&](double a, double b) { return (a * over.alpha + b * pixel.alpha * (1 - over.alpha)) / alpha; };
    pixel = {mix(over.red, pixel.red), mix(over.green, pixel.green), mix(over.blue, pixel.blue), alpha};
  }

  int m_width;
  int m_height;
  std::vector<Color> m_pixels;
};

// A level curve with three of its bands.
Picture DrawLogo() {
  Picture picture(32, 32);
  picture.Fill(RoundRectangle(1, 1, 31, 31, 7), kPlate);
  const Color bands[] = {{0.95, 0.45, 0.35}, {0.98, 0.80, 0.35}, {0.45, 0.85, 0.55}};
  for (int i = 0; i < 3; ++i) {
    const double top = std::array{15.0, 8.0, 18.0}[i];
    picture.Fill(RoundRectangle(6 + 7.5 * i, top, 11 + 7.5 * i, 26, 2), bands[i]);
  }
  picture.Fill(
      Curve(4, 28, 2.2,
            [](double x) { return 14 - 7.5 * std::sin((x - 6) / 20 * 2 * std::numbers::pi) * std::exp(-x / 40); }),
      kWhite);
  return picture;
}

Picture DrawSwitch(const std::vector<int>& letter, const Color& lit, bool isOn) {
  Picture picture(11, 11);
  picture.Fill(RoundRectangle(0, 0, 11, 11, 2.5), isOn ? lit : Color{0.45, 0.48, 0.53});
  picture.Print(letter, 5, 3, 3, isOn ? kPlate : kWhite);
  return picture;
}

// The response of a filter, as a level between -1 and 1 over the frequency from 0 to 1.
Picture DrawResponse(const std::function<double(double)>& level) {
  Picture picture(26, 16);
  picture.Fill(RoundRectangle(0, 0, 26, 16, 3), kPlate);
  picture.Fill([](double, double y) { return std::abs(y - 8) - 0.5; }, {1, 1, 1, 0.18});
  const auto yOf = [&](double x) { return 8 - 5.5 * std::clamp(level((x - 2) / 22), -1.0, 1.0); };
  picture.Fill(Curve(2.5, 23.5, 1.7, yOf), kBlue);
  return picture;
}

// The point of a band in the graph. The graph replaces its hue, so it is of one colour and saturated.
Picture DrawPoint(int number) {
  static const std::vector<int> kDigits[] = {{7, 5, 5, 5, 7}, {2, 6, 2, 2, 7}, {7, 1, 7, 4, 7}, {7, 1, 3, 1, 7},
                                             {5, 5, 7, 1, 1}, {7, 4, 7, 1, 7}, {7, 4, 7, 5, 7}, {7, 1, 1, 2, 2},
                                             {7, 5, 7, 5, 7}, {7, 5, 7, 1, 7}};
  Picture picture(19, 19);
  picture.Fill(Circle(9.5, 9.5, 9.2), {0.30, 0.02, 0.02});
  picture.Fill(Circle(9.5, 9.5, 8.0), {0.85, 0.10, 0.10});
  picture.Fill(Circle(9.5, 6.5, 4.8), {1.00, 0.45, 0.45, 0.45});
  if (number == 10) {
    picture.Print(kDigits[1], 3, 6, 7, kWhite);
    picture.Print(kDigits[0], 3, 10, 7, kWhite);
  } else if (number > 0) {
    picture.Print(kDigits[number], 3, 8, 7, kWhite);
  }
  return picture;
}

struct Resource {
  std::string element;
  std::string id;
  std::string bytes;
};

std::vector<Resource> DrawAll() {
  std::vector<Resource> resources;
  resources.push_back({"resource", "logo", DrawLogo().ToTga(true)});

  const struct {
    const char* name;
    std::vector<int> letter;
    Color lit;
  } switches[] = {{"Mute", {17, 27, 21, 17, 17}, {0.98, 0.42, 0.36}},
                  {"Solo", {15, 16, 14, 1, 30}, {0.99, 0.83, 0.32}},
                  {"Bypass", {30, 17, 30, 17, 30}, {0.42, 0.78, 1.00}}};
  for (const auto& [name, letter, lit] : switches) {
    for (const bool isOn : {false, true}) {
      const std::string id = std::string("MultiBand") + name + (isOn ? "1" : "0");
      resources.push_back({"resourceMultiBand", id, DrawSwitch(letter, lit, isOn).ToTga(true)});
    }
  }

  // A step from 0 to 1, and a bell, both around the middle.
  const auto step = [](double x) { return 1 / (1 + std::exp(-(x - 0.5) * 16)); };
  const auto bell = [](double x) { return std::exp(-std::pow((x - 0.5) * 7, 2)); };
  const std::pair<const char*, std::function<double(double)>> responses[] = {
      {"bandpass", [=](double x) { return 1.7 * bell(x) - 1; }},
      {"highpass", [](double x) { return 0.5 - 1.6 * std::exp(-x * 7); }},
      {"highshelf", [=](double x) { return 0.8 * step(x); }},
      {"lowpass", [](double x) { return 0.5 - 1.6 * std::exp((x - 1) * 7); }},
      {"lowshelf", [=](double x) { return 0.8 * step(1 - x); }},
      {"highslope", [](double x) { return 1.7 * x - 0.85; }},
      {"lowslope", [](double x) { return 0.85 - 1.7 * x; }},
      {"notch", [=](double x) { return 0.4 - 1.4 * std::exp(-std::pow((x - 0.5) * 12, 2)); }},
      {"allpass", [=](double x) { return 0.8 - 1.6 * step(x); }},
      {"peak", [=](double x) { return 0.9 * bell(x); }},
  };
  for (const auto& [name, level] : responses) {
    resources.push_back({"resourceEq", std::string("Eq") + name, DrawResponse(level).ToTga(false)});
  }

  for (int number = 0; number <= 10; ++number) {
    const std::string id = "Eqeqpoint" + (number ? std::to_string(number) : "");
    resources.push_back({"resourceEq", id, DrawPoint(number).ToTga(false)});
  }
  return resources;
}

std::string MakePackage(const std::vector<Resource>& resources) {
  std::string data;
  std::string index = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<solution><resources>";
  index += "<xresource filename=\"mstyle.mrf\" id=\"mstyle\"/>";  // where the standard style is
  for (const Resource& resource : resources) {
    index += "<" + resource.element + " id=\"" + resource.id + "\" offset=\"" + std::to_string(data.size()) +
             "\" size=\"" + std::to_string(resource.bytes.size()) + "\"/>";
    data += resource.bytes;
  }
  index += "</resources>\n</solution>\n";

  std::string package;
  for (const size_t word : {size_t{0}, index.size(), data.size()}) {
    for (int shift = 0; shift < 32; shift += 8) package += static_cast<char>(word >> shift);
  }
  return package + index + data;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    std::fputs("usage: make-resources OUTPUT.inc [FOLDER]\n", stderr);
    return 2;
  }
  const std::vector<Resource> resources = DrawAll();
  std::filesystem::create_directories(std::filesystem::path(arguments[1]).parent_path());
  std::ofstream output(arguments[1]);
  for (const char byte : MakePackage(resources)) output << +static_cast<uint8_t>(byte) << ",\n";
  for (size_t i = 0; count > 2 && i < resources.size(); ++i) {
    std::ofstream(std::string(arguments[2]) + "/" + resources[i].id + ".tga", std::ios::binary) << resources[i].bytes;
  }
  return output.flush() ? 0 : 1;
}
