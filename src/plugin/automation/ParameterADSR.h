// The adapter of an ADSR's settings.
#pragma once

#include "core/threading/MShared.h"
#include "dsp/curves/MADSR.h"
#include "plugin/automation/ParameterSpecialMainBase.h"

class ParameterADSR final : public ParameterSpecialMainBase {
 public:
  ParameterADSR(MAudioPlugin& plugin, MADSR& adsr, const MString& name);

  // Overridden for the reserved index alone; the others go on to the base.
  void SetParameter(int32_t index, double value, bool noNotify) override;
  // Each changed setting rebuilds the whole curve, so a change spread over many small steps would
  // cost a rebuild for each.
  bool IsParameterInterpolated(int32_t) override { return false; }

 protected:
  MString GetValueName(int32_t index) const override;
  const Scale& GetScale(int32_t index) const override;
  double GetValue(int32_t index) const override;
  void SetValue(int32_t index, double value) override;
  bool RandomizeObject(double) override;

 private:
  MADSR& m_adsr;
};
