// The mouse cursors: black with a white border, so that they show on every ground. A pixel is either there or not.
#include "Picture.h"
#include "contents.h"

namespace {

constexpr int kSize = 24;

// The paths in lines are stroked and those in solid are filled; a pixel that either one covers is
// painted. The hot spot counts in pixels of the picture.
struct Cursor {
  const char* name;
  int hotX, hotY;
  const char* lines;
  const char* solid = "";
};

constexpr Cursor kCursors[] = {
    {"arrow", 2, 2, "", "M2 2 2 16 5 13 6 13 8 18 9 18 10 17 8 13 8 12 12 12 Z"},
    {"wait", 11, 11, "M6 3 16 3 M6 19 16 19 M7 3 7 7 15 15 15 19 M15 3 15 7 7 15 7 19",
     "M8 8 14 8 11 11 Z M11 15 14 18 8 18 Z"},
    {"cross", 11, 11, "M3 11 8 11 M14 11 19 11 M11 3 11 8 M11 14 11 19 M11 11 11 11"},
    {"ibeam", 11, 11, "M11 4 11 18 M8 3 10 3 M12 3 14 3 M8 19 10 19 M12 19 14 19"},
    {"link", 8, 2, "M11 8 12 8 M14 9 15 9",
     "M8 2 9 2 9 9 12 9 12 10 17 10 18 11 18 16 16 20 9 20 3 13 3 12 5 12 8 15 Z"},
    {"no", 11, 11, "O11 11 7 O11 11 6.3 M6 6 16 16 M7 6 16 15"},
    {"pen", 3, 19, "", "M3 19 4 15 7 18 Z M6 14 15 5 17 7 8 16 Z M17 3 18 3 19 4 19 5 Z"},
    {"eraser", 6, 18, "M6 18 3 15 7 11 M6 18 10 18 12 16", "M7 11 14 4 19 9 12 16 Z"},
    {"selection", 6, 6,
     "M1 6 11 6 M6 1 6 11 M11 13 11 11 13 11 M18 11 20 11 20 13 M20 18 20 20 18 20 M13 20 11 20 11 18"},
    {"move", 11, 11, "M3 11 19 11 M11 3 11 19",
     "M2 11 5 8 5 14 Z M20 11 17 8 17 14 Z M11 2 8 5 14 5 Z M11 20 8 17 14 17 Z"},
    {"size", 11, 11, "M5 5 17 17", "M4 4 9 4 4 9 Z M18 18 13 18 18 13 Z"},
    {"arrowud", 11, 11, "M11 3 11 19", "M11 2 7 6 15 6 Z M11 20 7 16 15 16 Z"},
    {"arrowlr", 11, 11, "M3 11 19 11", "M2 11 6 7 6 15 Z M20 11 16 7 16 15 Z"},
    {"hollow", 11, 11, ""},  // hides the pointer
};

Picture Draw(const Cursor& cursor) {
  const Shape lines = Stroke(ParsePath(cursor.lines), 1), solid = Solid(ParsePath(cursor.solid));
  Picture picture(kSize, kSize);
  // The outermost ring is never black, which leaves room for the border and keeps the neighbours
  // below within 0 and 23.
  for (int y = 1; y < kSize - 1; ++y) {
    for (int x = 1; x < kSize - 1; ++x) {
      // Both shapes are measured at the middle of the pixel. A value of -0.1 or less from one of
      // them is enough to paint it.
      if (lines(x + 0.5, y + 0.5) > -0.1 && solid(x + 0.5, y + 0.5) > -0.1) continue;
      picture.At(x, y) = kBlack;
      // Goes through the 3 by 3 block around the pixel: i = 0 is (x - 1, y - 1), i = 8 is (x + 1,
      // y + 1). Only transparent pixels turn white, so black ones stay, and a white one still
      // turns black when its own turn comes.
      for (int i = 0; i < 9; ++i) {
        Color& neighbour = picture.At(x - 1 + i % 3, y - 1 + i / 3);
        if (neighbour.alpha == 0) neighbour = kWhite;
      }
    }
  }
  return picture;
}

}  // namespace

void AddCursors(Package& package) {
  for (const Cursor& cursor : kCursors) {
    package.Add(std::string("cursor") + cursor.name, Draw(cursor).ToTga(),
                Xml("resource", {{"hotx", double(cursor.hotX)}, {"hoty", double(cursor.hotY)}}));
  }
}
