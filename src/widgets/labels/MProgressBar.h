// Shows how far a long operation has come: the style draws the bar, and the percentage stands on it.
#pragma once

#include "gui/controls/MControl.h"
#include "gui/style/faces.h"

class MProgressBar : public MControl, public MValueFace {
 public:
  MProgressBar(MControl* parent, const MString& name, double minimum = 0, double maximum = 100);

  double GetMinimum() const { return m_minimum; }
  double GetMaximum() const { return m_maximum; }
  double GetValue() const { return m_value; }
  // The value is not limited to the range.
  void SetValue(double value);
  void SetRange(double minimum, double maximum, double value);

  // 0 at the minimum and 1 at the maximum, or everywhere when they are the same.
  double GetRatio(double value) const;
  double GetPositionRatio() const { return GetRatio(m_value); }

  Look GetValueLook() const override;
  void LoadFromXML(MXMLItem& element) override;
  uint8_t GetStretchDirections() override { return MStretchX; }
  void Paint(MDrawer& drawer) override;
  void FillHelp(MXMLItem& help) override;
  bool HasBuiltInHelp() const override { return true; }

 private:
  double m_minimum;
  double m_maximum;
  double m_value;
};
