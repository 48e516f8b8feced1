/*
 * Shows an equalizer's bands as points that can be dragged, where point i stands for band i. The
 * graph keeps no band data of its own: points are converted from the bands when they are read, and
 * an edit converts one band, changes the copy and writes it back. Reads and edits of a band hold
 * the equalizer's lock, because blocks may be processed meanwhile. Holding a point can solo its
 * band, and a right click opens its window.
 */
#include "dsp/editor/equalizer/BandGraphType.h"

#include "dsp/filters/FilterType.h"
#include "values/units.h"
#include "widgets/builtInHelp.h"

namespace {

template <class Band>
MPullPoint ToPullPoint(const Band& band) {
  const MFilterTypeInfo& type = GetFilterTypeInfo(band.type);
  MPullPoint point = {.x = band.x, .y = band.y, .enabled = band.enabled, .width = band.width, .hasWidth = type.hasQ};
  // Bands without dynamics leave the point's defaults for these two, so one function serves both
  // kinds of band.
  if constexpr (requires { band.dynamics; }) {
    point.dynamicGain = band.dynamics.depth;
    point.hasDynamicGain = type.hasGain;
  }
  return point;
}

}  // namespace

template <class Equalizer>
BandGraphType<Equalizer>::BandGraphType(MBandEditor<Equalizer>& editor)
    : m_bandEditor(editor), m_equalizer(editor.equalizer) {
  foreground = true;
  pointChangedEvent.Connect(this, &BandGraphType::OnBandChanged);
  pointRightClickEvent.Connect(this, &BandGraphType::OnBandRightClick);
}

template <class Equalizer>
std::vector<MPullPoint> BandGraphType<Equalizer>::ReadPoints() const {
  std::vector<MPullPoint> points(m_equalizer.bands.size());
  const MLockGuard guard(m_equalizer.lock);
  std::ranges::transform(m_equalizer.bands, points.begin(), ToPullPoint<typename Equalizer::BandPoint>);
  return points;
}

template <class Equalizer>
void BandGraphType<Equalizer>::EditPoint(int32_t index, const Change& change) {
  const MLockGuard guard(m_equalizer.lock);
  auto& band = m_equalizer.bands[index];
  // The change gets a copy, of which only place, state, width and dynamic gain return to the band.
  // The flags that come from the filter type, such as hasWidth, are not written back. The lock is
  // held while the change runs.
  MPullPoint point = ToPullPoint(band);
  change(point);
  band.x = point.x;
  band.y = point.y;
  band.enabled = point.enabled;
  band.width = point.width;
  if constexpr (kHasDynamics<Equalizer>) band.dynamics.depth = point.dynamicGain;
}

template <class Equalizer>
void BandGraphType<Equalizer>::ResetPoint(int32_t index) {
  // Everything but the horizontal place returns to its default, the filter type included, and the
  // band is off until it is enabled again.
  typename Equalizer::BandPoint fresh;
  const MLockGuard guard(m_equalizer.lock);
  auto& band = m_equalizer.bands[index];
  // A block may run before the point has its new place.
  fresh.x = band.x;
  fresh.enabled = false;
  band = fresh;
}

template <class Equalizer>
bool BandGraphType<Equalizer>::IsPointTuned(int32_t index) const {
  const MLockGuard guard(m_equalizer.lock);
  return m_equalizer.IsBandTuned(index);
}

template <class Equalizer>
MString BandGraphType<Equalizer>::GetWidthText(int32_t index) const {
  const MLockGuard guard(m_equalizer.lock);
  const auto& band = m_equalizer.bands[index];
  if constexpr (kHasDynamics<Equalizer>) {
    return FormatBandQ(band.type, band.width);
  } else {
    return FormatQFromPosition(band.width);
  }
}

template <class Equalizer>
void BandGraphType<Equalizer>::OnPointHeld(int32_t index) {
  const MLockGuard guard(m_equalizer.lock);
  m_equalizer.heldBand = index;
  // The filters are updated while solo is on and once more when it ends. With auto-listen on,
  // holding band 2 starts solo, a switch to band 3 updates again, and kNoPoint ends it with a last
  // update. With auto-listen off and no solo before, only heldBand changes.
  const bool wasSolo = std::exchange(m_equalizer.solo, index != kNoPoint && m_equalizer.autoListenEnabled);
  if (wasSolo || m_equalizer.solo) m_equalizer.UpdateFilters();
}

template <class Equalizer>
void BandGraphType<Equalizer>::OnBandRightClick(MOnItemParams<int32_t>* params) {
  if constexpr (kHasDynamics<Equalizer>) {
    if (GetInputState() & MModifierCtrl)
      return m_bandEditor.ShowAdvancedDynamicSettings(params->item, MBandWindowMode::PopUp);
  }
  m_bandEditor.ShowBandWindow(params->item, MBandWindowMode::PopUp);
}

template <class Equalizer>
void BandGraphType<Equalizer>::FillHelp(MXMLItem& help) {
  MPullPointGraph::FillHelp(help);
  if constexpr (kHasDynamics<Equalizer>) {
    AddUsageHelp(help, {"<control>Left mouse button</control> also drags the <i>vertical handles</i> above and below a "
                        "band, which define the gain of its dynamics. <control>Right mouse button</control> and "
                        "<control>left mouse button double-click</control> set them to 0dB."});
  }
  AddUsageHelp(help, {"<control>Right mouse button</control> can be used to change filter type of a band."});
}

// The members are defined in this source file, so each equalizer that uses the graph needs its
// instantiation here, or linking fails.
template class BandGraphType<OmbrellProcessor>;
template class BandGraphType<MEqualizerProcessor>;
