// Evaluates a drawn curve at any x, fast:
//
//   MEnvelopeComputer computer(envelope);
//   value = computer.GetValue(x);       while x only grows
//   value = computer.GetValueAt(x);     when it may also go back
//
// Building turns the points into a row of segments, with the rounded corners between them; from then on the computer is
// independent of its envelope. To build it again, from no more points than before, allocates nothing: the audio thread
// does so when a point is automated. Evaluation moves a cursor, so one thread at a time uses a computer. One that was
// never built answers 0.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

class MEnvelope;

struct MCurvePosition {
  double x, y;
};

class MEnvelopeComputer {
 public:
  MEnvelopeComputer();
  explicit MEnvelopeComputer(const MEnvelope& envelope);
  MEnvelopeComputer(const MEnvelopeComputer& other);
  MEnvelopeComputer(MEnvelopeComputer&& other) noexcept;
  MEnvelopeComputer& operator=(const MEnvelopeComputer& other);
  MEnvelopeComputer& operator=(MEnvelopeComputer&& other) noexcept;
  ~MEnvelopeComputer();

  // The envelope must be valid. Throws "Invalid control point type.", and answers 0 from then on.
  void Build(const MEnvelope& envelope);

  double GetValue(double x);
  // Moves the cursor back for an x before the last one. GetValue and the fills never do.
  void SetPosition(double x);
  double GetValueAt(double x) {
    SetPosition(x);
    return GetValue(x);
  }

  // The values at start + k * step, for a positive step.
  void FillFloat(float* out, double start, double step, int32_t count) { Fill(out, start, step, count); }
  void FillDouble(double* out, double start, double step, int32_t count) { Fill(out, start, step, count); }

  // From here on the value is 0 for good; 1.7e308 when it never is.
  double GetEndX() const { return m_endX; }

  // How often the curves that repeat themselves do so at a curvature.
  static int32_t StepCount(double c);

  // A piece of the curve, which the one behind it takes over at its end, and the kinds that there are
  // (MEnvelopeItems.h).
  struct Item;
  template <class Kind>
  class ItemOf;
  template <size_t N>
  class ItemPolynomial;
  template <class Kind>
  class ItemSteps;
  template <class Kind>
  class ItemPeriodic;
  class ItemConstant;
  class ItemLinear;
  class ItemQuadratic;
  class ItemFourthOrder;
  class ItemExponencial;
  class ItemBezier;
  class ItemDouble;
  class ItemCubic;
  class ItemStairs;
  class ItemPulses;
  class ItemSaw;
  class ItemTriangles;
  class ItemSines;

 private:
  void BuildSegments(const MEnvelope& envelope);
  void RoundCorners(const MEnvelope& envelope);
  template <class T>
  void Fill(T* out, double start, double step, int32_t count);
  void MoveForward(double x);

  std::vector<Item> m_items;
  std::vector<Item> m_segments;  // while it is built, without the corners
  size_t m_cursor = 0;
  double m_lastX = 0;
  double m_endX = 1.7e308;
};
