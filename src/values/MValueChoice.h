// What values with a choice of texts share: the value is the index of one of them, and shows and stores its text.
#pragma once

#include <cstdint>

#include "values/MValue.h"

class MValueChoice : public MValue {
 public:
  int32_t defaultIndex = 0;

  bool SetDefault() override;
  void Load(MXMLItem& item) override;

  MString FormatText() const override { return GetItemContent(GetStored()); }
  MString GetContentFrom01(double position) const override { return GetItemContent(IndexAt(position)); }

  void Clamp() override { Store(Limited(GetStored())); }
  bool Step(int32_t steps) override;
  bool StepAccelerated(int32_t steps, int32_t) override { return Step(steps); }
  double Get01() const override;
  bool Set01(double position) override;
  MString GetItemContent(int32_t index) const override = 0;       // empty for an index outside
  bool SetIndex(int32_t index) override { return Store(index); }  // not limited

 protected:
  // For choices that definitions create. Attributes: id, default, value.
  void LoadChoice(MXMLItem& definition);

  virtual int32_t GetStored() const = 0;
  virtual bool Store(int32_t index) = 0;  // answers whether the index changed

 private:
  int32_t IndexAt(double position) const;
  int32_t Limited(int64_t index) const;
};
