// The value of a plain number between two limits, and the base of all numbers with a unit.
//
//   MValueNumber<double> gain(&settings.gain, -24, 24);
//   gain.format = "{+0.2} dB";
//
// It edits its owner's variable or one of its own. Texts go through the format, in both directions. Made for double,
// float, int32_t, int64_t and int16_t.
#pragma once

#include <cstdint>

#include "values/MValue.h"
#include "values/MValueRef.h"

template <class T>
class MValueNumber : public MValue {
 public:
  // The variable is limited at once, and what it then holds becomes the default. A step is a thousandth of the range.
  MValueNumber(const MValueRef<T>& ref, T min, T max);

  // The owner may write these at any time. The value is limited by its next change, or by Clamp.
  T min;
  T max;
  T inc;     // what Step moves by, and StepAccelerated at level 0
  T maxinc;  // the most that StepAccelerated moves by
  T defaultValue;
  MString format = "{0}";

  T Get() const { return m_variable.Get(); }
  bool Set(T value) { return m_variable.Set(value); }  // not limited
  // Edits another variable from now on; without one, its own.
  bool Bind(const MValueRef<T>& ref) { return m_variable.Bind(ref); }

  MString ToString() const override;
  void FromString(const MString& text) override;  // not limited
  bool SetDefault() override;
  bool Save(MXMLItem& item) const override;
  void Load(MXMLItem& item) override;  // not limited

  // Attributes: id, min, max, default, value, inc, maxinc, format.
  void LoadDefinition(MXMLItem& definition) override;

  MString FormatText() const override { return TextOf(Get()); }
  MString GetContentFrom01(double position) const override { return TextOf(ValueAt(position)); }
  bool ParseText(const MString& text) override;

  void Clamp() override { Set(Limited(Get())); }
  // Whole numbers take one step for up to seven, two for eight to eleven, and so on: controls count in quarter steps.
  bool Step(int32_t steps) override;
  bool StepAccelerated(int32_t steps, int32_t level) override;
  double Get01() const override;
  bool Set01(double position) override;
  double GetNumber() const override { return static_cast<double>(Get()); }
  void SetNumber(double number) override { Set(static_cast<T>(number)); }
  int32_t GetCount() const override;

 protected:
  // What makes a unit: the text of a number, and the number that a text means. Read answers false when it means none.
  virtual MString TextOf(T value) const;
  virtual bool Read(const MString& text, T& value) const;
  virtual T ValueAt(double position) const;
  // The nearest number that the value may take. Controls and typed text put no other into the variable, not even for a
  // moment: the audio thread may be reading it.
  virtual T Limited(T value) const;

  // Sets the steps; a range too narrow for them gets a hundredth and a tenth of itself.
  void SetSteps(T newInc, T newMaxinc);

 private:
  template <class Wide>
  bool MoveTo(Wide value);

  MBoundVariable<T> m_variable;
};

extern template class MValueNumber<double>;
extern template class MValueNumber<float>;
extern template class MValueNumber<int32_t>;
extern template class MValueNumber<int64_t>;
extern template class MValueNumber<int16_t>;
