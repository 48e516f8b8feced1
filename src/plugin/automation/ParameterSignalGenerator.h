// The adapters of a signal generator, one for each of its parts. Modulators publish the first four.
//
// A change is heard when the audio thread has called MSignalGenerator::ApplyPendingUpdate.
#pragma once

#include "dsp/curves/MSignalGenerator.h"
#include "plugin/automation/ParameterSpecialMainBase.h"

class ParameterSignalGenerator final : public ParameterSpecialMainBase {
 public:
  enum Part : int32_t { Main, StepValues, StepTypes, Transformations, ShapeHarmonics, Harmonics, kPartCount };

  ParameterSignalGenerator(MAudioPlugin& plugin, MSignalGenerator& generator, Part part, const MString& name);

  Part GetPart() const { return m_part; }
  const std::atomic<uint32_t>* GetChangeCounter() const override { return &m_generator.changeCount; }

 protected:
  MString GetValueName(int32_t index) const override;
  const Scale& GetScale(int32_t index) const override;
  double GetValue(int32_t index) const override;
  void SetValue(int32_t index, double value) override;
  bool RandomizeObject(double amount) override;

 private:
  // Hands the value over as the type that it is stored as.
  template <class Visitor>
  auto Visit(int32_t index, Visitor visit) const;

  MSignalGenerator& m_generator;
  const Part m_part;
};
