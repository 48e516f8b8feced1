// Publishes the bands of an equalizer to the host: seven parameters for each, and four more where bands have dynamics.
// It also is where edits of a band begin:
//
//   band.y = 3;                     under the equalizer's lock
//   adapter.OnBandChanged(index);   on the user-interface thread
//
// It belongs to the effect, beside the equalizer.
#pragma once

#include <array>

#include "core/threading/MShared.h"
#include "dsp/dynamics/OmbrellProcessor.h"
#include "dsp/equalizer/BandParameter.h"
#include "dsp/equalizer/MEqualizerProcessor.h"
#include "plugin/automation/AutomationAdapter.h"

struct MBandSetting;

template <class Equalizer>
class MBandAutomationAdapter : public AutomationAdapter {
 public:
  using BandPoint = typename Equalizer::BandPoint;

  static constexpr int32_t kPerBand = requires(BandPoint band) { band.dynamics; }
  ? BandParameter::Count : BandParameter::Dynamics;

  explicit MBandAutomationAdapter(Equalizer& equalizer);

  int32_t GetParameterCount() override { return parameterCount; }
  void SetParameter(int32_t index, double value, bool noNotify) override;
  double GetParameter(int32_t index) override;
  MString GetParameterName(int32_t index) override;
  MString GetParameterValueName(int32_t index) override;
  MString GetParameterValueNameFrom01(int32_t index, double value) override;
  // Types are understood by their names, with or without the slope. What names none gives NaN.
  double ParseParameterValueName(int32_t index, const MString& text) override;
  bool IsParameterInterpolated(int32_t index) override;
  // A filter that is switched, or moves farther than an octave, lifts on its way what neither setting does.
  bool IsJump(int32_t index, double from, double to) override;
  int32_t GetParameterType(int32_t index) override;
  void KeepEdit(int32_t index) override;
  void UpdateEditor() override;
  const std::atomic<uint32_t>* GetChangeCounter() const override { return &m_equalizer.changeCount; }

  // Someone edited a band, or only one of its parameters. The host learns what is new, the equalizer takes it over, and
  // the editor shows it.
  void OnBandChanged(int32_t band) { SendBandAutomation(band, 0, kPerBand - 1); }
  void OnBandChanged(int32_t band, BandParameter::Index parameter) { SendBandAutomation(band, parameter, parameter); }
  // Under the lock in which that one was written.
  void KeepBandEdit(int32_t band, int32_t parameter) { KeepEdit(band * kPerBand + parameter); }
  // The host knows all values, because it loaded them.
  void RememberValues();

 private:
  BandPoint& BandOf(int32_t index) { return m_equalizer.bands[index / kPerBand]; }
  const MBandSetting& SettingOf(int32_t index);
  static bool IsType(int32_t index) { return index % kPerBand == BandParameter::Type; }
  void SendBandAutomation(int32_t band, int32_t first, int32_t last);

  Equalizer& m_equalizer;
  std::array<MShared<double>, BandPoint::kCount * kPerBand> m_known;  // what the host has set, or was told, last
};

extern template class MBandAutomationAdapter<OmbrellProcessor>;
extern template class MBandAutomationAdapter<MEqualizerProcessor>;
