// The icons: lines of one pixel on a grid of 16, around the pixel (8, 8) and within 2 to 14.
#include "Picture.h"
#include "contents.h"

namespace {

// An entry becomes two pictures, named "icon" plus the name and the same with "@2x". ParsePath
// throws on an unknown command or an unreadable number, so a mistake in one text ends AddIcons
// with an exception.
struct Icon {
  const char* name;
  // Stroked one pixel wide, or 1.25 where a part slants.
  const char* lines;
  // Filled areas, which grow by half the line that Solid lays along their edge: the dots of "div"
  // have a radius of 0.5 here and about 1.1 in the picture.
  const char* solid = "";
};

// ParsePath moves points by half a pixel, so "left" runs from (10.5, 4.5) through (6.5, 8.5) to
// (10.5, 12.5). A bend does not reach the point that pulls it: the upper lid of "eye" is pulled
// from 8 towards -0.5, but peaks at 0.25 * 8 + 0.5 * -0.5 + 0.25 * 8 = 3.75. Arcs may run past 360
// degrees or backwards; "enable" goes from -55 to 235 and so leaves its gap of 70 degrees at the
// top.
constexpr Icon kIcons[] = {
    {"left", "M10 4 6 8 10 12"},
    {"right", "M6 4 10 8 6 12"},
    {"up", "M4 10 8 6 12 10"},
    {"down", "M4 6 8 10 12 6"},
    {"add", "O8 8 6 M5 8 11 8 M8 5 8 11"},
    {"delete", "M3 4 13 4 M6 4 6 2 10 2 10 4 M4 4 4 13 5 14 11 14 12 13 12 4 M7 7 7 11 M9 7 9 11"},
    {"moveup", "M8 13 8 3 M4 7 8 3 12 7"},
    {"movedown", "M8 3 8 13 M4 9 8 13 12 9"},
    {"duplicate", "R6 6 14 14 1 M3 10 2 9 2 3 3 2 9 2 10 3 M8 10 12 10 M10 8 10 12"},
    {"report", "R3 2 13 14 1 M6 5 10 5 M6 8 10 8 M6 11 8 11"},
    {"list", "M6 4 14 4 M6 8 14 8 M6 12 14 12 M2 4 3 4 M2 8 3 8 M2 12 3 12"},
    {"eye", "M1.5 8 Q8 -0.5 14.5 8 Q8 16.5 1.5 8", "O8 8 1.3"},
    {"plus", "M4 8 12 8 M8 4 8 12"},
    {"minus", "M4 8 12 8"},
    {"mul", "M5 5 11 11 M11 5 5 11"},
    {"div", "M4 8 12 8", "O8 4.5 0.5 O8 11.5 0.5"},
    {"close", "M4 4 12 12 M12 4 4 12"},
    {"maximize", "R4 4 12 12 1"},
    {"unmaximize", "R3 6 10 13 1 M6 3 12 3 13 4 13 10"},
    {"minimize", "M4 11 12 11"},
    {"help", "A8 5.7 2.7 180 410 Q8 8.8 8 10", "O8 13 0.3"},
    {"collapse", "M5 6 8 3 11 6 M5 10 8 13 11 10"},
    {"load", "M2 13 2 3 6 3 8 5 12 5 12 8 M2 13 4.5 8 14.5 8 12 13 Z"},
    {"save", "M3 3 11 3 13 5 13 13 3 13 Z M5 3 5 6 10 6 10 3 M5 13 5 9 11 9 11 13"},
    {"saveas", "M7 13 2 13 2 3 10 3 12 5 12 7 M4 3 4 6 9 6 9 3 M10 12 14 12 M12 10 12 14"},
    {"deletefile", "M3 2 9 2 13 6 13 14 3 14 Z M6 7 10 11 M10 7 6 11"},
    {"directory", "M2 3 6 3 8 5 14 5 14 13 2 13 Z"},
    {"directoryup", "M2 3 6 3 8 5 14 5 14 13 2 13 Z M8 11 8 7.5 M6 9.5 8 7.5 10 9.5"},
    {"cancel", "O8 8 6 M4 4 12 12"},
    {"ok", "M3 8.5 6.5 12 13 4.5"},
    {"default", "A8 8 5 160 -150 M3 2 3 6 7 6"},
    {"enable", "A8 8.5 5 -55 235 M8 2 8 8"},
    {"pencil", "M3 13 3.5 10 11 2.5 13.5 5 6 12.5 Z M9.5 4 12 6.5"},
    {"selector",
     "M3 5 3 3 5 3 M11 3 13 3 13 5 M13 11 13 13 11 13 M5 13 3 13 3 11 M7 3 9 3 M7 13 9 13 M3 7 3 9 M13 7 13 9"},
    {"eraser", "M13 13 5 13 2 10 9 3 14 8 9 13 M5.5 6.5 10.5 11.5"},
    {"arrow", "M4 2 4 13 7 10.5 9 14 10.5 13 9 10 12.5 10 Z"},
    {"clipboardcopy", "R6 5 13 14 1 M3 11 3 3 4 2 10 2"},
    {"clipboardpaste", "M6 3 4 3 3 4 3 13 4 14 12 14 13 13 13 4 12 3 10 3 M6 2 10 2 10 5 6 5 Z M6 8 10 8 M6 11 10 11"},
    {"process", "M2 4 3 4 M7 4 14 4 M2 8 9 8 M13 8 14 8 M2 12 5 12 M9 12 14 12 O5 4 1.6 O11 8 1.6 O7 12 1.6"},
    {"play", "", "M5 3.5 12.5 8 5 12.5 Z"},
    {"pause", "", "M5 4 6 4 6 12 5 12 Z M10 4 11 4 11 12 10 12 Z"},
    {"zoomin", "O7 7 4.8 M10.6 10.6 14 14 M5 7 9 7 M7 5 7 9"},
    {"zoomout", "O7 7 4.8 M10.6 10.6 14 14 M5 7 9 7"},
    {"zoomdefault", "M3 6 3 3 6 3 M10 3 13 3 13 6 M13 10 13 13 10 13 M6 13 3 13 3 10"},
    {"bullet1", "", "O8 8 1.6"},
    {"bullet2", "O8 8 2"},
    {"bullet3", "M6 8 10 8"},
    {"checkboxoff", "R2 2 14 14 2"},
    {"checkboxon", "R2 2 14 14 2 M5 8 7 10.5 11 5.5"},
    {"checkboxgrayed", "R2 2 14 14 2 M5 8 11 8"},
    {"www", "O8 8 6 M2 8 14 8 M8 2 Q2.5 8 8 14 Q13.5 8 8 2"},
    {"mail", "R2 4 14 13 1 M2.5 5 8 9.5 13.5 5"},
    {"phone", "R4 2 12 14 1.5 M7 12 9 12"},
};

// Icons for messages: a ring or a triangle around a sign, on a grid of 32.
struct MessagePicture {
  const char* name;
  Color color;
  // Used twice, as a faint area and as the line around it, so it has to be a closed path.
  const char* frame;
  const char* sign;
};

// The picture, and the same in twice the size, from which a zoomed style takes it.
void AddInBothSizes(Package& package, const std::string& id, int size, const std::function<void(Picture&)>& draw) {
  // The callback is not told the scale. It runs once for each size with the same coordinates, so
  // it must draw the same both times.
  for (const int scale : {1, 2}) {
    Picture picture(size, size, scale);
    draw(picture);
    package.Add(scale == 1 ? id : id + "@2x", picture.ToTga());
  }
}

}  // namespace

void AddIcons(Package& package, const Palette& palette) {
  for (const Icon& icon : kIcons) {
    AddInBothSizes(package, std::string("icon") + icon.name, 16, [&](Picture& picture) {
      // Both layers have one colour, so an icon may mix them, as "eye" does with its outline and
      // its pupil.
      picture.Fill(Stroke(ParsePath(icon.lines), 1), palette.icon).Fill(Solid(ParsePath(icon.solid)), palette.icon);
    });
  }
}

void AddMessagePictures(Package& package, const Palette& palette) {
  // With the half pixel from ParsePath the centre is (16, 16), the middle of the grid. The pieces
  // of the circle all slant, so its line is 1.75 + 0.25 = 2 wide and ends at a radius of 14, two
  // pixels from the border.
  constexpr const char* kRing = "O15.5 15.5 13";
  const MessagePicture pictures[] = {
      {"yes", palette.accent, kRing, "M10 16 14 20 21.5 11.5"},
      {"no", Rgb(0xE0564C), kRing, "M11 11 20 20 M20 11 11 20"},
      {"notice", palette.accent, kRing, "M15.5 14.5 15.5 22 O15.5 9.5 0.3"},
      {"question", palette.accent, kRing, "A15.5 12.5 4 180 410 Q15.5 17 15.5 18.5 O15.5 23 0.3"},
      {"exclamation", Rgb(0xD08A12), "M15.5 3.5 29 27.5 2 27.5 Z", "M15.5 12 15.5 19 O15.5 23.5 0.3"},
  };
  for (const MessagePicture& message : pictures) {
    AddInBothSizes(package, std::string("bitmap") + message.name, 32, [&](Picture& picture) {
      // The faint area comes first, so that the frame's line covers its rim and the sign stands on
      // top.
      picture.Fill(Solid(ParsePath(message.frame)), message.color.Faded(0.14));
      picture.Fill(Stroke(ParsePath(message.frame), 1.75), message.color);
      // At this width a circle of radius 0.3 closes into a dot with a radius of about 1.4, which
      // makes the points of "notice", "question" and "exclamation".
      picture.Fill(Stroke(ParsePath(message.sign), 2), message.color);
    });
  }
}
