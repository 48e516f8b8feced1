// Bends how a control moves another value: a slider spends more of its travel on the low end of the range.
//
// At position p of the control the wrapped value stands at p², or p⁴. Everything else, name, texts and storage
// included, is the wrapped value's own.
#pragma once

#include <memory>

#include "values/MValue.h"

template <int power>
class MValueScalePower : public MValue {
 public:
  explicit MValueScalePower(std::unique_ptr<MValue> wrapped) : m_owned(std::move(wrapped)), m_wrapped(*m_owned) {}
  // The value must outlive this one.
  explicit MValueScalePower(MValue& wrapped) : m_wrapped(wrapped) {}

  MString ToString() const override { return m_wrapped.ToString(); }
  void FromString(const MString& text) override { m_wrapped.FromString(text); }
  bool SetDefault() override { return m_wrapped.SetDefault(); }
  bool Save(MXMLItem& item) const override { return m_wrapped.Save(item); }
  void Load(MXMLItem& item) override { m_wrapped.Load(item); }
  void LoadDefinition(MXMLItem& definition) override { m_wrapped.LoadDefinition(definition); }

  MString GetText() const override { return m_wrapped.GetText(); }
  MString FormatText() const override { return m_wrapped.GetText(); }
  MString GetContentFrom01(double position) const override { return m_wrapped.GetContentFrom01(Bend(position)); }
  bool SetText(const MString& text) override { return m_wrapped.SetText(text); }
  bool ParseText(const MString& text) override { return m_wrapped.SetText(text); }

  void Clamp() override { m_wrapped.Clamp(); }
  bool Step(int32_t steps) override { return StepPosition(steps); }
  bool StepAccelerated(int32_t steps, int32_t level) override { return m_wrapped.StepAccelerated(steps, level); }
  double Get01() const override;
  bool Set01(double position) override { return m_wrapped.Set01(Bend(position)); }
  double GetNumber() const override { return m_wrapped.GetNumber(); }
  void SetNumber(double number) override { m_wrapped.SetNumber(number); }

  int32_t GetCount() const override { return m_wrapped.GetCount(); }
  MString GetItemContent(int32_t index) const override { return m_wrapped.GetItemContent(index); }
  int32_t GetIndex() const override { return m_wrapped.GetIndex(); }
  bool SetIndex(int32_t index) override { return m_wrapped.SetIndex(index); }

 private:
  static double Bend(double position);

  std::unique_ptr<MValue> m_owned;
  MValue& m_wrapped;
};

extern template class MValueScalePower<2>;
extern template class MValueScalePower<4>;

using MValueScaleSqr = MValueScalePower<2>;
