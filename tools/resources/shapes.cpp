/*
 * Builds shapes as distance functions and reads the short texts that describe paths. The parser
 * eats its text from the front and breaks arcs and bends into straight pieces, so Stroke and Solid
 * deal with segments alone. Rim, Without and Within wrap other shapes and combine their distances.
 * The returned functions keep copies of what they need and may outlive the arguments.
 */
#include "shapes.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <string>

namespace {

constexpr double kSlantedExtra = 0.25;
constexpr int kBendSteps = 12;

double Length(double x, double y) { return std::sqrt(x * x + y * y); }

// Clamping the foot of the perpendicular to the segment is what rounds the ends of lines: from (0,
// 0) to (10, 0), the point (13, 4) is measured to (10, 0) and gives 5. A segment without length
// counts as a point.
double DistanceToSegment(Point from, Point to, double x, double y) {
  const double dx = to.x - from.x, dy = to.y - from.y, square = dx * dx + dy * dy;
  const double along = square > 0 ? std::clamp(((x - from.x) * dx + (y - from.y) * dy) / square, 0.0, 1.0) : 0;
  return Length(x - from.x - along * dx, y - from.y - along * dy);
}

bool Encloses(const Path& path, double x, double y) {
  bool inside = false;
  for (const auto& line : path) {
    Point from = line.back();
    for (const Point to : line) {
      // Counts the edges to the right of the point; an odd number means inside, so a line within
      // another cuts a hole. The uneven comparison counts a shared corner once and skips level
      // edges, which would divide by zero. Starting from back() closes open lines.
      if ((from.y > y) != (to.y > y) && x < from.x + (y - from.y) / (to.y - from.y) * (to.x - from.x)) inside = !inside;
      from = to;
    }
  }
  return inside;
}

class PathParser {
 public:
  explicit PathParser(std::string_view text) : m_text(text) {}

  Path Parse() {
    while (SkipBlanks()) {
      const char command = m_text.front();
      m_text.remove_prefix(1);
      // A path may also start with another command, as "help" does with an arc; it then gets its
      // first line here.
      if (m_path.empty() || command == 'M' || command == 'O' || command == 'R') m_path.emplace_back();
      Run(command, m_path.back());
    }
    return m_path;
  }

 private:
  void Run(char command, std::vector<Point>& line) {
    switch (command) {
      // Digits, '-' and '.' sort before 'A', so points are read until the next command letter.
      case 'M':
      case 'L':
        while (SkipBlanks() && m_text.front() < 'A') line.push_back(ReadPoint());
        break;
      case 'Z': line.push_back(line.at(0)); break;
      case 'Q': {
        // The bend starts at the last point so far; on a line without points, at() throws.
        const Point from = line.at(line.size() - 1), pull = ReadPoint(), to = ReadPoint();
        for (int i = 1; i <= kBendSteps; ++i) {
          const double t = double(i) / kBendSteps, a = (1 - t) * (1 - t), b = 2 * t * (1 - t), c = t * t;
          line.push_back({a * from.x + b * pull.x + c * to.x, a * from.y + b * pull.y + c * to.y});
        }
        break;
      }
      case 'A': {
        const Point centre = ReadPoint();
        const double radius = ReadNumber(), from = ReadNumber(), to = ReadNumber();
        AddArc(line, centre, radius, from, to);
        break;
      }
      case 'O': {
        const Point centre = ReadPoint();
        AddArc(line, centre, ReadNumber(), 0, 360);
        break;
      }
      case 'R': {
        const Point first = ReadPoint(), last = ReadPoint();
        const double radius = ReadNumber();
        // The corners go clockwise from the lower right. The sides come from joining one arc's end
        // to the next arc's start, and the last push_back closes the right side.
        AddArc(line, {last.x - radius, last.y - radius}, radius, 0, 90);
        AddArc(line, {first.x + radius, last.y - radius}, radius, 90, 180);
        AddArc(line, {first.x + radius, first.y + radius}, radius, 180, 270);
        AddArc(line, {last.x - radius, first.y + radius}, radius, 270, 360);
        line.push_back(line.front());
        break;
      }
      default: throw std::runtime_error(std::string("a path has the unknown command ") + command);
    }
  }

  static void AddArc(std::vector<Point>& line, Point centre, double radius, double from, double to) {
    // At most 10 degrees a step. The angles must differ, because steps is a divisor.
    const int steps = static_cast<int>(std::ceil(std::abs(to - from) / 10));
    for (int i = 0; i <= steps; ++i) {
      const double angle = (from + (to - from) * i / steps) * std::numbers::pi / 180;
      line.push_back({centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)});
    }
  }

  // False at the end of the text.
  bool SkipBlanks() {
    while (m_text.starts_with(' ')) m_text.remove_prefix(1);
    return !m_text.empty();
  }

  double ReadNumber() {
    SkipBlanks();
    double number = 0;
    const auto [end, error] = std::from_chars(m_text.begin(), m_text.end(), number);
    if (error != std::errc()) throw std::runtime_error("a path lacks a number before \"" + std::string(m_text) + '"');
    m_text.remove_prefix(end - m_text.begin());
    return number;
  }

  // Braces guarantee that x is read before y; call parentheses would not.
  Point ReadPoint() { return {ReadNumber() + 0.5, ReadNumber() + 0.5}; }

  std::string_view m_text;
  Path m_path;
};

}  // namespace

Shape Circle(double centreX, double centreY, double radius) {
  return [=](double x, double y) { return Length(x - centreX, y - centreY) - radius; };
}

Shape RoundRectangle(double left, double top, double right, double bottom, double radius) {
  return [=](double x, double y) {
    // Measured from a rectangle smaller by the radius on each side. In the middle of 11 x 11 with
    // radius 2.5 both are -3, giving -3 - 2.5 = -5.5.
    const double dx = std::max(left - x, x - right) + radius, dy = std::max(top - y, y - bottom) + radius;
    return Length(std::max(dx, 0.0), std::max(dy, 0.0)) + std::min(std::max(dx, dy), 0.0) - radius;
  };
}

Shape Rim(Shape shape, double width) {
  // For a width of 1, the distances 0 and -1 both become 0 and -0.5 stays -0.5: the band lies
  // wholly inside.
  return [=](double x, double y) { return std::abs(shape(x, y) + width / 2) - width / 2; };
}

Shape Without(Shape shape, Shape hole) {
  return [=](double x, double y) { return std::max(shape(x, y), -hole(x, y)); };
}

Shape Within(Shape shape, Shape limit) {
  return [=](double x, double y) { return std::max(shape(x, y), limit(x, y)); };
}

Shape Stroke(Path path, double width) {
  return [path = std::move(path), width](double x, double y) {
    // Stays this far outside if the path has no segments, so nothing is near it.
    double nearest = 1e9;
    for (const auto& line : path) {
      for (size_t i = 1; i < line.size(); ++i) {
        const Point from = line[i - 1], to = line[i];
        const bool isSlanted = std::abs(to.x - from.x) > 1e-6 && std::abs(to.y - from.y) > 1e-6;
        nearest = std::min(nearest, DistanceToSegment(from, to, x, y) - (width + isSlanted * kSlantedExtra) / 2);
      }
    }
    return nearest;
  };
}

Shape Solid(Path path) {
  // Inside, this is a flat -1 and no true distance, so a Rim around it would not follow the edge.
  return [edge = Stroke(path, 1), path](double x, double y) { return Encloses(path, x, y) ? -1 : edge(x, y); };
}

Path ParsePath(std::string_view description) { return PathParser(description).Parse(); }
