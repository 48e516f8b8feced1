/*
 * Draws the small pictures of the curve editors: envelopes, segment types, step and built-in
 * shapes, and generator modes. The icons are drawn on a Canvas, which joins a new bitmap with a
 * drawer in the control's style, at sizes scaled for that control; the bitmap is then returned, or
 * reduced to an alpha mask. Segments take a detour through a SegmentSketch in unit coordinates, so
 * that their shape is settled before any pixel is. Nothing is cached here: each call draws anew.
 */
#include "graphs/curves/curvePictures.h"

#include <optional>
#include <span>
#include <vector>

#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeItems.h"
#include "dsp/curves/MSignalGeneratorSettings.h"
#include "dsp/curves/shapes.h"
#include "graphics/MAlphaMask.h"
#include "graphics/MBitmap.h"
#include "gui/controls/MControl.h"
#include "gui/system/MDrawerUsingStyle.h"

namespace {

MColor WithAlpha(MColor color, uint8_t alpha) { return {color.red, color.green, color.blue, alpha}; }

// A picture while it is drawn.
struct Canvas {
  Canvas(MControl& control, int32_t width, int32_t height)
      : bitmap(std::make_shared<MBitmap>(width, height)),
        drawer(nullptr, control.GetStyle(), bitmap.get()),
        color(control.GetColor(MStdColor::Shape)) {}

  // Must stay before the drawer, which is built on this bitmap. As it is shared, it can be
  // returned and outlive the canvas.
  std::shared_ptr<MBitmap> bitmap;
  MDrawerUsingStyle drawer;
  MColor color;
};

constexpr int32_t kAreaOpacity = 60;

// A table of samples from -1 or 0 to 1, filled from the row of 0.
std::shared_ptr<MBitmap> MakeWaveIcon(std::span<const float> samples, MSize size, bool isBipolar, MControl& control) {
  const int32_t width = control.ScaleX(size.width), bottom = control.ScaleY(size.height) - 1;
  // Unscaled, a bipolar icon 25 high has its zero on row 12, with 1 on row 0 and -1 on row 24. A
  // unipolar one 32 high has its zero on row 31 and 1 on row 0.
  const int32_t zeroRow = isBipolar ? bottom / 2 : bottom, amplitude = zeroRow;
  Canvas canvas(control, width, bottom + 1);
  canvas.bitmap->Fill(WithAlpha(canvas.color, 0));
  MList<MPointD> line;
  for (int32_t x = 0; x < width; ++x) {
    // Picks the nearest earlier sample without interpolation: 64 samples on 32 columns use every
    // second one. As x stays below the width, the index stays inside the table, which must not be
    // empty.
    const double height = amplitude * double{samples[x * samples.size() / width]};
    canvas.drawer.DrawVerticalLine(x, zeroRow, zeroRow - static_cast<int32_t>(height), canvas.color.Faded(kAreaOpacity),
                                   MColorOp::Overlay);
    line.Append({static_cast<double>(x), zeroRow - height});
  }
  canvas.drawer.PolyLineD(line, WithAlpha(canvas.color, 255), MColorOp::Overlay);
  return canvas.bitmap;
}

// --- Segments, from (0, 0) to (1, 1)

constexpr int32_t kSegmentIconSize = 48;
constexpr int32_t kSegmentMargin = 3;
constexpr int32_t kSegmentSide = kSegmentIconSize - 2 * kSegmentMargin;

// The points to join after the start at (0, 0), which MakeSegmentIcon supplies, and the place of a
// dot if the picture has one.
struct SegmentSketch {
  std::vector<MCurvePosition> line;
  std::optional<MCurvePosition> dot = {};
};

// Samples the function at 1/42 to 41/42, so neither end is part of the line. A dot on the curve
// sits at x = 0.5; for x * x that is (0.5, 0.25).
template <class Function>
SegmentSketch Trace(Function function, bool dotOnCurve) {
  SegmentSketch sketch;
  for (int32_t k = 1; k < kSegmentSide; ++k) {
    const double x = static_cast<double>(k) / kSegmentSide;
    sketch.line.push_back({x, function(x)});
  }
  if (dotOnCurve) sketch.dot = {0.5, function(0.5)};
  return sketch;
}

template <class Item>
SegmentSketch TraceItem(const Item& item, bool dotOnCurve = false) {
  return Trace([&item](double x) { return item.GetValue(x); }, dotOnCurve);
}

SegmentSketch SketchSegment(MEnvelopePointType type) {
  using Computer = MEnvelopeComputer;
  using enum MEnvelopePointType;
  constexpr MCurvePosition a{0, 0}, b{1, 1};
  switch (type) {
    case Mode1: return Trace([](double x) { return x * x; }, true);
    case Mode2: return Trace([](double x) { return x * x * x * x; }, true);
    case Mode3: {
      SegmentSketch sketch = TraceItem(Computer::ItemExponencial(a, b, 0.9), true);
      // Trace stops short of the end, so this curve gets its last point explicitly.
      sketch.line.push_back(b);
      return sketch;
    }
    case Free1: {
      constexpr MCurvePosition control{1, 0.2};
      // The dot marks the control point at the right edge. 8/42 is close to its 0.2 and falls on a
      // whole row of the unscaled icon: 3 + 42 - 8 = 37.
      return {TraceItem(Computer::ItemBezier(a, control, b)).line, MCurvePosition{control.x, 8.0 / kSegmentSide}};
    }
    case Double1: return TraceItem(Computer::ItemDouble(a, b, 0.9), true);
    case Smooth1:
    case Smooth2: return TraceItem(Computer::ItemCubic(a, 2, b, 3));
    case Stairs: return {{{0.25, 0}, {0.25, 0.33}, {0.5, 0.33}, {0.5, 0.66}, {0.75, 0.66}, {0.75, 1}, b}};
    // The first point lies straight above the start, so the picture begins with a rising edge.
    case Pulses: return {{{0, 1}, {0.25, 1}, {0.25, 0}, {0.5, 0}, {0.5, 1}, {0.75, 1}, {0.75, 0}, {1, 0}, b}};
    case Saw: return TraceItem(Computer::ItemSaw(a, b, 0.2));
    case Triangles: return TraceItem(Computer::ItemTriangles(a, b, 0.2));
    case Sines: return TraceItem(Computer::ItemSines(a, b, 0.2));
  }
  // A type without a case above gets an empty sketch, and thus an icon without a curve.
  return {};
}

}  // namespace

// Leaves a pixel free at the left and right and takes one value per column between them. The
// values start at minX, and the last lies one step before maxX.
void DrawEnvelopeCurve(const MEnvelope& envelope, MDrawer& drawer, MColorOp op) {
  const int32_t width = drawer.GetWidth() - 2, height = drawer.GetHeight() - 2;
  if (width <= 0 || height <= 0) return;
  std::vector<double> values(width);
  MEnvelopeComputer(envelope).FillDouble(values.data(), envelope.minX, (envelope.maxX - envelope.minX) / width, width);

  // An envelope without height gets the scale 0 instead of a division by zero, and is drawn as a
  // flat line.
  const double range = envelope.maxY - envelope.minY, scale = range > 0 ? height / range : 0;
  const auto row = [&](double value) { return height - (value - envelope.minY) * scale; };
  const MColor color = drawer.GetColor(MStdColor::Shape);
  drawer.MoveToD({1, row(values[0])});
  for (int32_t k = 0; k < width; ++k) drawer.LineToD({k + 1.0, row(values[k])}, color, op);
}

std::shared_ptr<MBitmap> MakeEnvelopeIcon(const MEnvelope& envelope, MControl& control) {
  constexpr int32_t kSize = 48;
  Canvas canvas(control, control.ScaleX(kSize), control.ScaleY(kSize));
  MBitmap& bitmap = *canvas.bitmap;
  const MColor frame = control.GetColor(MStdColor::Blue);
  // Fills everything with a faint blue, which the next step clears again except for a border one
  // pixel wide. An alpha of 255 becomes 256 >> 3 = 32.
  bitmap.Fill(WithAlpha(frame, static_cast<uint8_t>((frame.alpha + 1) >> 3)));
  bitmap.FillRect({1, 1, bitmap.GetWidth() - 2, bitmap.GetHeight() - 2}, WithAlpha(frame, 0));
  DrawEnvelopeCurve(envelope, canvas.drawer, MColorOp::Overlay);
  return canvas.bitmap;
}

std::shared_ptr<MBitmap> MakeSegmentIcon(MEnvelopePointType type, MControl& control) {
  const int32_t width = control.ScaleX(kSegmentIconSize), height = control.ScaleY(kSegmentIconSize);
  // Maps unit coordinates into the margins, turns y upside down and scales last, each axis by
  // itself. Unscaled, (0, 0) lands on (3, 45) and (1, 1) on (45, 3); at double size these are (6,
  // 90) and (90, 6).
  const auto place = [&](MCurvePosition at) {
    return MPointD{(kSegmentMargin + kSegmentSide * at.x) * width / kSegmentIconSize,
                   (kSegmentMargin + kSegmentSide * (1 - at.y)) * height / kSegmentIconSize};
  };
  const SegmentSketch sketch = SketchSegment(type);
  Canvas canvas(control, width, height);
  canvas.drawer.MoveToD(place({0, 0}));
  for (const MCurvePosition& at : sketch.line) canvas.drawer.LineToD(place(at), canvas.color, MColorOp::Overlay);
  if (sketch.dot) {
    const MPointD dot = place(*sketch.dot);
    canvas.drawer.FillCircle({static_cast<int32_t>(dot.x), static_cast<int32_t>(dot.y)}, control.ScaleX(2),
                             canvas.color, MColorOp::Overlay);
  }
  return canvas.bitmap;
}

// The type indexes the table unchecked, so it must be one of the existing shapes.
std::shared_ptr<MBitmap> MakeStepShapeIcon(int32_t type, MControl& control) {
  return MakeWaveIcon(StepShapes[type], {32, 32}, false, control);
}

std::shared_ptr<MBitmap> MakeBuiltInShapeIcon(int32_t shape, MControl& control) {
  return MakeWaveIcon(BuiltInShapes[shape], {54, 25}, true, control);
}

MAlphaMask MakeModeImage(MSignalGeneratorMode mode, MControl& control) {
  constexpr int32_t kSize = 20, kBars = 5;
  // Only the alpha of the picture ends up in the mask, so this colour just has to be opaque.
  constexpr MColor kOpaque{255, 255, 255};
  const int32_t width = control.ScaleX(kSize), height = control.ScaleY(kSize);
  Canvas canvas(control, width, height);
  if (mode == MSignalGeneratorMode::Normal) {
    for (const double offset : {-0.3, 0.3}) {  // two lines make a bolder one
      MList<MPointD> line;
      for (int32_t x = 0; x < width; ++x) {
        // Dividing by width - 1 puts the start and end of the cycle exactly on the first and last
        // column.
        const double sine = std::sin(2 * std::numbers::pi * x / (width - 1));
        line.Append({x + offset, (height - 1) * (0.5 - 0.38 * sine) + offset});
      }
      canvas.drawer.PolyLineD(line, kOpaque, MColorOp::Overlay);
    }
  } else {
    const int32_t pitch = width / kBars, bottom = height - 3;
    for (int32_t i = 0; i < kBars; ++i) {
      // The bars fall off as 3 / (3 + 2i). At 20 by 20 the bottom is 17 and the heights are 15, 9,
      // 6, 5 and 4, so the tops are rows 2, 8, 11, 12 and 13; the bars start at columns 1, 5, 9,
      // 13 and 17.
      const int32_t top = bottom - (height - 5) * 3 / (3 + 2 * i), left = i * pitch + pitch / 4;
      canvas.bitmap->FillRect({left, top, left + pitch / 2 - 1, bottom}, kOpaque);
    }
  }
  MAlphaMask mask;
  canvas.bitmap->ExtractAlphaMask(mask);
  return mask;
}
