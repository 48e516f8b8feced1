/*
 * Keeps the line and the equalizer's cut-off frequency in step both ways. Painting fetches a value
 * that was changed elsewhere, and dragging writes the line's own value back. Both take the
 * equalizer's lock and compare or set m_agreed.
 */
#include "product/editor/MCutLine.h"

#include "graphs/readableColor.h"

MCutLine::MCutLine(MBandEditor<OmbrellProcessor>& editor, Cut cut) : m_bandEditor(editor), m_cut(cut) {
  value = &m_shown;
  thick = true;
  Read();
  changeEvent.Connect(this, [this] { OnDragged(); });
}

MColor MCutLine::GetColor(MDrawer& drawer) const { return GetReadableColor({128, 0, 0}, drawer); }

void MCutLine::Paint(MGraphEditor& editor, MDrawer& drawer) {
  Read();
  MLineGraphVerticalLogFrequency::Paint(editor, drawer);
}

MShared<double>& MCutLine::GetSetting() const {
  const OmbrellProcessor& equalizer = m_bandEditor.equalizer;
  return m_cut == LowPass ? *equalizer.lowPassFrequency : *equalizer.highPassFrequency;
}

// A move whose event is still on its way is not undone.
void MCutLine::Read() {
  const MLockGuard guard(m_bandEditor.equalizer.lock);
  // While a drag from 100 to 120 waits for its event, the setting and m_agreed are both 100, so
  // m_shown keeps its 120.
  if (GetSetting() != m_agreed) m_shown = m_agreed = GetSetting();
}

void MCutLine::OnDragged() {
  {
    const MLockGuard guard(m_bandEditor.equalizer.lock);
    GetSetting() = m_agreed = m_shown;
  }
  m_bandEditor.OnSettingsChanged();
  m_bandEditor.equalizer.NotifyPassFilterChange(m_cut == LowPass);
}
