// The pictures of the module's editors. No style changes them, so their colours lie between the light and the dark one.
#include <algorithm>
#include <cmath>

#include "Picture.h"
#include "contents.h"

namespace {

constexpr Color kAccent = Rgb(0x1FA08F);
constexpr Color kGrey = Rgb(0x7C848D);
constexpr Color kInk = Rgb(0x111111);

// A level between -1 and 1 over the frequency from 0 to 1.
using Response = double (*)(double);

// A smooth rise from almost 0 at x = 0 through 0.5 in the middle to almost 1 at x = 1.
double Step(double x) { return 1 / (1 + std::exp((0.5 - x) * 16)); }
double Bell(double x, double sharpness) { return std::exp(-std::pow((x - 0.5) * sharpness, 2)); }

// The names become part of the picture names. DrawCurve cuts levels off at -1.1 and 1.1. The
// std::max in the two passes keeps the base of std::pow from going negative, which would give NaN
// with the exponent 2.5; it also makes the flat half at 0.6. The lambdas must not capture
// anything, or they would no longer convert to a Response.
constexpr std::pair<const char*, Response> kResponses[] = {
    {"bandpass", [](double x) { return 2 * Bell(x, 3.6) - 1.1; }},
    {"highpass", [](double x) { return 0.6 - 1.7 * std::pow(std::max(0.0, 1 - 2 * x), 2.5); }},
    {"highshelf", [](double x) { return 1.4 * Step(x) - 0.6; }},
    {"lowpass", [](double x) { return 0.6 - 1.7 * std::pow(std::max(0.0, 2 * x - 1), 2.5); }},
    {"lowshelf", [](double x) { return 0.8 - 1.4 * Step(x); }},
    {"highslope", [](double x) { return 1.7 * x - 0.85; }},
    {"lowslope", [](double x) { return 0.85 - 1.7 * x; }},
    {"notch", [](double x) { return 0.6 - 1.7 * std::exp(-std::abs(x - 0.5) * 14); }},
    {"allpass", [](double x) { return -4.6 * (x - 0.5) * 2.4 * Bell(x, 5.5); }},
    {"peak", [](double x) { return 1.6 * Bell(x, 6) - 0.6; }},
};

// 5 x 7 pixels from (0, 0).
constexpr const char* kDigits[] = {
    "R0 0 4 6 1.8",
    "M0.5 1.5 2 0 2 6",
    "M0 1.2 Q0.4 0 2 0 Q4 0 4 1.7 Q4 2.7 0 6 L4 6",
    "M0 1 Q0.6 0 2 0 Q4 0 4 1.5 Q4 3 2 3 Q4 3 4 4.5 Q4 6 2 6 Q0.6 6 0 5",
    "M3 6 3 0 -0.3 4 4.3 4",
    "M4 0 0.5 0 0.2 2.8 Q1 2.2 2 2.2 Q4 2.2 4 4.1 Q4 6 2 6 Q0.6 6 0 5",
    "M3.3 0 Q0 0 0 4 O2 4.1 1.95",
    "M0 0 4 0 1.3 6",
    "O2 1.4 1.5 O2 4.4 1.75",
    "M0.7 6 Q4 6 4 2 O2 1.9 1.95",
};

// Moves the point back instead of moving the sign. The path is parsed once, here, and not for
// every point. A sign's x of 0 lands on the centre of pixel column left.
Shape Sign(const char* description, double left, double top) {
  return [=, sign = Stroke(ParsePath(description), 1)](double x, double y) { return sign(x - left, y - top); };
}

// The curve between two columns, and the area under it.
void DrawCurve(Picture& picture, Response response, double left, double right, double middle, double height,
               double width, const Color& color) {
  std::vector<Point> curve;
  for (int i = 0; i <= 60; ++i) {
    // Up is a smaller y, so the level is subtracted. These points do not pass through ParsePath
    // and get no half pixel.
    curve.push_back({left + (right - left) * i / 60, middle - height * std::clamp(response(i / 60.0), -1.1, 1.1)});
  }
  std::vector<Point> area = curve;
  // The bottom at 1.2 heights lies below the lowest level of 1.1, so the outline cannot cross the
  // curve. Going back to the first point closes the left side for the line that Solid adds.
  area.insert(area.end(), {{right, middle + 1.2 * height}, {left, middle + 1.2 * height}, curve.front()});
  picture.Fill(Solid({area}), color.Faded(0.2)).Fill(Stroke({curve}, width), color);
}

Picture DrawLogo() {
  Picture picture(32, 32);
  picture.Fill(RoundRectangle(1, 1, 31, 31, 7), kDark.titleBar);
  DrawCurve(
      picture, [](double x) { return 1.4 * Bell(x, 5) - 0.5; }, 5.5, 26.5, 17.5, 7.5, 1.6, kDark.accent);
  // The dot sits on the peak of the curve: 1.4 - 0.5 = 0.9 of 7.5 is 6.75 above 17.5, thus y =
  // 10.75, halfway between 5.5 and 26.5. Whoever changes the curve has to move the dot too.
  return picture.Fill(Circle(16, 10.5, 2.6), kWhite);
}

Picture DrawSwitch(const char* letter, const Color& lit, bool isOn) {
  const Shape plate = RoundRectangle(0, 0, 11, 11, 2.5);
  Picture picture(11, 11);
  // Lit, it is a dark letter on a full plate; unlit, only a grey rim and letter. The letter is 5
  // pixels wide and starts at 3, which leaves 3 on either side of the 11.
  return picture.Fill(isOn ? plate : Rim(plate, 1), isOn ? lit : kGrey).Fill(Sign(letter, 3, 3), isOn ? kInk : kGrey);
}

Picture DrawResponse(Response response, double scale) {
  Picture picture(26, 16, scale);
  // The numbers fit the plain size of 26 x 16 whatever the scale. The curve stays between 8 - 1.1
  // * 5.4 = 2.06 and 13.94, and the area ends at 14.48.
  DrawCurve(picture, response, 2.5, 23.5, 8, 5.4, 1.3, kAccent);
  return picture;
}

// The graph replaces the hue. The disc is so pale that the dark number stands out in every hue.
Picture DrawPoint(int number, double scale) {
  Picture picture(19, 19, scale);
  // The smaller disc leaves a dark ring one unit wide.
  picture.Fill(Circle(9.5, 9.5, 8.6), Rgb(0x5A2828)).Fill(Circle(9.5, 9.5, 7.6), Rgb(0xF58E8E));
  // Room for two digits: 10 puts its 1 at x = 4 and its 0 at x = 9. A number over 99 would index
  // past kDigits. A single digit at 7 is centred, and 0 leaves the disc bare.
  if (number >= 10) picture.Fill(Sign(kDigits[number / 10], 4, 6), kInk);
  if (number > 0) picture.Fill(Sign(kDigits[number % 10], number >= 10 ? 9 : 7, 6), kInk);
  return picture;
}

}  // namespace

void AddModulePictures(Package& package) {
  package.Add("logo", DrawLogo().ToTga(true));

  const struct {
    const char* name;
    const char* letter;
    Color lit;
  } switches[] = {{"Mute", "M0 4 0 0 2 2.5 4 0 4 4", kDark.red},
                  {"Solo", "M4 0 1 0 0 1 1 2 3 2 4 3 3 4 0 4", Rgb(0xF0C050)},
                  {"Bypass", "M0 2 3 2 4 1 3 0 0 0 0 4 3 4 4 3 3 2", kDark.accent}};
  for (const auto& [name, letter, lit] : switches) {
    // The last character of the name tells the state, such as "MultiBandMute0" for off and
    // "MultiBandMute1" for on.
    for (const bool isOn : {false, true}) {
      package.Add(std::string("MultiBand") + name + (isOn ? "1" : "0"), DrawSwitch(letter, lit, isOn).ToTga(true),
                  Xml("resourceMultiBand"));
    }
  }

  // And the same in twice the size, from which a zoomed style takes them.
  for (const int scale : {1, 2}) {
    const std::string suffix = scale == 1 ? "" : "@2x";
    for (const auto& [name, response] : kResponses) {
      package.Add("Eq" + std::string(name) + suffix, DrawResponse(response, scale).ToTga(), Xml("resourceEq"));
    }
    // Zero stands for the disc without a number and adds none to the name, so the row runs from
    // "Eqeqpoint" to "Eqeqpoint10".
    for (int number = 0; number <= 10; ++number) {
      package.Add("Eqeqpoint" + (number ? std::to_string(number) : "") + suffix, DrawPoint(number, scale).ToTga(),
                  Xml("resourceEq"));
    }
  }
}
