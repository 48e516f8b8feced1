// What pictures are drawn from. A shape tells how far a point lies from its edge, negative inside, so it is smooth at
// every size.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

using Shape = std::function<double(double x, double y)>;

struct Point {
  double x, y;
};
using Path = std::vector<std::vector<Point>>;  // lines through points

// --- In these, whole numbers are the borders between pixels.

Shape Circle(double centreX, double centreY, double radius);
Shape RoundRectangle(double left, double top, double right, double bottom, double radius);
// The band along the inside of a shape's edge.
Shape Rim(Shape shape, double width);
Shape Without(Shape shape, Shape hole);
Shape Within(Shape shape, Shape limit);

// A line with round ends. Its slanted parts are a little wider, which makes them look as strong as the upright ones.
Shape Stroke(Path path, double width);
// What the lines enclose, and a line of one pixel along them.
Shape Solid(Path path);

// A path from its description, in which whole numbers are the centres of pixels. Angles are degrees, clockwise from the
// right.
//
//   M x y x y ...         begins a line through the points      Z                   closes it
//   L x y x y ...         goes on through the points            Q cx cy x y         goes on in a bend towards (cx, cy)
//   A x y radius from to  goes on along a circle                O x y radius        a whole circle
//   R left top right bottom radius                              a rectangle
Path ParsePath(std::string_view description);
