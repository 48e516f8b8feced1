/*
 * Shows the level and gain of one dynamic band by lending two meter inputs to the equalizer, which
 * holds them as plain pointers together with the band's index. They are lent on construction,
 * taken back when the control is hidden or destroyed, and lent again by a tick once it shows. The
 * same tick redraws the meters.
 */
#include "dsp/editor/equalizer/MBandMeters.h"

#include "core/text/Translate.h"
#include "dsp/editor/equalizer/bandHelp.h"
#include "dsp/editor/equalizer/bandValues.h"
#include "graphs/meters/meterAxes.h"
#include "gui/controls/MSpacer.h"
#include "gui/layouts/layouts.h"

MBandMeters::MBandMeters(MControl* parentControl, const MString& metersName, MBandBindings<OmbrellProcessor>& bindings)
    : MContainer(parentControl, metersName), m_equalizer(bindings.editor.equalizer), m_band(bindings.index) {
  constexpr double kMaxGain = MBandPoint::kMaxGain;
  controlType = MControlType::Edit;
  MLayout& column = AddLayout<MLayoutVertical>();
  m_meters.CreateAxisdB(column, MPeakMeter::Before);
  MPeakMeter::Item& level = m_meters.CreatePeakMeter(column, Translate("Level"));
  AddThresholdSlider(column, bindings);
  column.Add<MSpacer>("Spacer", MSize{5, 5});
  MPeakMeter::Item& gain = m_meters.CreateGainRangeMeter(column, Translate("Gain"), -kMaxGain, kMaxGain);
  m_meters.CreateAxisdBLogarithmic(column, MPeakMeter::After, -kMaxGain, kMaxGain);
  m_level = &level;
  m_gain = &gain;
  // Gives the meters their sample rate and channel count before the equalizer starts to feed them.
  UpdateDisplay();

  bindings.editor.tickEvent.Connect(this, [this] {
    // The window has come back with the editor.
    if (!m_equalizer.levelMeter && IsShowing()) StartFeeding();
    UpdateDisplay();
  });
  bindings.editor.refreshEvent.Connect(this, [this] { m_meters.ResetMaximum(); });
  StartFeeding();
}

MBandMeters::~MBandMeters() {
  // The equalizer must lose its pointers before the meters behind them are destroyed.
  StopFeeding();
  DeleteChildren();  // they refer to the set
}

// Its track is as long as the bars above it.
void MBandMeters::AddThresholdSlider(MLayout& column, MBandBindings<OmbrellProcessor>& bindings) {
  MControl& row = column.Add<MContainer>("Custom");
  row.AddLayout<MLayoutLeft>().Add<MSpacer>("label", MSize{kMeterEndWidth, 0});
  row.AddLayout<MLayoutRight>().Add<MSpacer>("spacer", MSize{kMeterEndWidth, 0});
  auto& slider =
      row.AddClient<MArrowSlider>("Threshold", MakeBandValue(bindings.band, bindings.band.dynamics.threshold));
  slider.SetHelpText(Translate(BandHelp::kThreshold));
  bindings.Bind(slider, bindings.band.dynamics.threshold);
}

void MBandMeters::StartFeeding() {
  // Band and meters change under one lock, so that the equalizer can't pair one band with
  // another's meters.
  const MLockGuard guard(m_equalizer.lock);
  m_equalizer.meteredBand = m_band;
  m_equalizer.levelMeter = m_level;
  m_equalizer.gainMeter = m_gain;
  m_equalizer.UpdateFilters();
}

bool MBandMeters::ProcessEvent(const MSystemEvent& event) {
  if (event.type == MSystemEvent::Hidden) StopFeeding();
  return MContainer::ProcessEvent(event);
}

void MBandMeters::StopFeeding() {
  const MLockGuard guard(m_equalizer.lock);
  // Compares the meter, not the band, as a newer set may show the same band; what that set has
  // registered must stay.
  if (m_equalizer.levelMeter != m_level) return;
  m_equalizer.meteredBand = -1;
  m_equalizer.levelMeter = m_equalizer.gainMeter = nullptr;
}

void MBandMeters::UpdateDisplay() {
  // The lock is held just long enough to copy both numbers, not while the meters are redrawn.
  const auto [sampleRate, channels] = [this] {
    const MLockGuard guard(m_equalizer.lock);
    return std::pair(m_equalizer.GetSampleRate(), m_equalizer.ChannelCount());
  }();
  m_meters.SetSampleRate(sampleRate);
  // The meters show one or two channels: 0 becomes 1, and 6 becomes 2.
  m_meters.SetChannelCount(std::clamp(channels, 1, 2));
  m_meters.UpdateDisplay();
}
