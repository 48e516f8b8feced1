// The adapter of an envelope: the first points that it has.
#pragma once

#include "dsp/curves/MEnvelope.h"
#include "plugin/automation/ParameterSpecialMainBase.h"

class ParameterEnvelope final : public ParameterSpecialMainBase {
 public:
  ParameterEnvelope(MAudioPlugin& plugin, MEnvelope& envelope, const MString& name);

  double GetParameter(int32_t index) override;
  MString GetParameterValueName(int32_t index) override;
  MString GetParameterValueNameFrom01(int32_t index, double value) override;

 protected:
  MString GetValueName(int32_t index) const override;
  const Scale& GetScale(int32_t index) const override;
  double GetValue(int32_t index) const override;
  void SetValue(int32_t index, double value) override;

 private:
  static constexpr int32_t kPoints = 5;

  MEnvelope::Point* FindPoint(int32_t index) const;  // null when the envelope has fewer

  MEnvelope& m_envelope;
};
