/*
 * Turns a value within a range into a ratio, which gives both the length of the bar and the
 * percentage. The style gets the length through GetValueLook, while Paint draws only the text.
 * SetValue repaints as little as it can.
 */
#include "widgets/labels/MProgressBar.h"

#include "core/rounding.h"
#include "gui/content/MContentDataRef.h"
#include "gui/xml/attributes.h"
#include "widgets/builtInHelp.h"

namespace {

int64_t ToPercent(double ratio) { return RoundHalfUp(ratio * 100); }

// Not-a-number, from a range that has no end, is an empty bar.
double ToFilledPart(double ratio) { return ratio > 0 ? std::min(ratio, 1.0) : 0; }

}  // namespace

MProgressBar::MProgressBar(MControl* parent, const MString& name, double minimum, double maximum)
    : MControl(parent, name), m_minimum(minimum), m_maximum(maximum), m_value(minimum) {
  controlType = MControlType::ProgressBar;
  flags.tabStop = false;
  flags.passive = true;
  layoutRatioY = 0;
  SetStyleDefaultSize();
}

double MProgressBar::GetRatio(double value) const {
  // A range without extent counts as complete, which also avoids a division by zero.
  return m_minimum == m_maximum ? 1 : (value - m_minimum) / (m_maximum - m_minimum);
}

void MProgressBar::SetValue(double value) {
  if (value == m_value) return;
  const double before = GetRatio(std::exchange(m_value, value));
  const double after = GetRatio(value);
  // A new percentage changes the text, so everything is repainted.
  if (ToPercent(before) != ToPercent(after)) return Invalidate();

  // The text stays, so that only the end of the bar moves.
  const auto edge = [&](double ratio) { return static_cast<int32_t>((GetWidth() - 1) * ToFilledPart(ratio)); };
  // Only the strip between the old and the new end is repainted. At a width of 801, going from 0.5
  // to 0.504 leaves the text at 50% and repaints x from 400 to 403.
  InvalidateRect({edge(std::min(before, after)), 0, edge(std::max(before, after)), GetHeight() - 1});
}

void MProgressBar::SetRange(double minimum, double maximum, double value) {
  m_minimum = minimum;
  m_maximum = maximum;
  m_value = value;
  Invalidate();
}

MValueFace::Look MProgressBar::GetValueLook() const {
  Look look;
  // The bar stops at its ends, but the text does not: 150 in a range of 0 to 100 fills the bar and
  // reads "150%".
  look.position = ToFilledPart(GetPositionRatio());
  return look;
}

void MProgressBar::Paint(MDrawer& drawer) {
  const MContentDataRef text(MString::FromInt64(ToPercent(GetPositionRatio())) + "%", MContentDataRef::kCentered);
  text->Draw(drawer, clientRect);
}

void MProgressBar::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  ReadAttribute(element, "mmin", m_minimum);
  ReadAttribute(element, "mmax", m_maximum);
  ReadAttribute(element, "value", m_value);
}

void MProgressBar::FillHelp(MXMLItem& help) {
  MControl::FillHelp(help);
  AddBuiltInHelp(help, "Progress-bar",
                 "Progressbar shows state during a time consuming operation. The operation shall finish when the "
                 "percentage reaches 100%.");
}
