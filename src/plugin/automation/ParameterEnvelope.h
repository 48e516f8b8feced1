// The adapter of an envelope's first points. Hosts may ask while the user adds and deletes some, so reading takes the
// lock too.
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
  bool HasValue(int32_t index) const override;
  MString GetValueName(int32_t index) const override;
  const Scale& GetScale(int32_t index) const override;
  // Places are fractions of the envelope's ranges here.
  double GetValue(int32_t index) const override;
  void SetValue(int32_t index, double value) override;

 private:
  MEnvelope& m_envelope;
};
