#include "gui/controls/MWindowSize.h"

#include <algorithm>
#include <utility>

#include "gui/controls/MControl.h"

namespace {

// What the host's own window needs of the screen around an editor: at its sides, and for its title and tools, which are
// larger on a finer screen, as the zoom is.
constexpr int32_t kHostsFrame = 32, kHostsBars = 80;

// A zoom that was reached in steps is not exact.
int32_t ToPercent(int32_t scaledThousand) { return (scaledThousand + 5) / 10; }

int32_t Fit(int64_t size, int32_t zoom, int32_t zoomNow, int32_t room) {
  return static_cast<int32_t>(std::min<int64_t>(size * zoomNow / std::max(zoom, 1), room));
}

}  // namespace

MWindowSize::Choice MWindowSize::GetChoice() const {
  const MSize present = GetSize(), chosen = m_choice.size, zoom = GetZoom();
  const bool isChanged = m_choice.zoom != zoom || present.width < chosen.width || present.height < chosen.height;
  return m_window.IsMaximized() || (present == m_workedOut && isChanged) ? m_choice : Choice{present, zoom};
}

void MWindowSize::Choose(const Choice& choice) {
  m_choice = choice;
  m_workedOut = GetSize();
  m_surroundings = {};
}

MSize MWindowSize::GetRoom() const {
  const MRect area = m_window.GetScreenWorkArea();
  if (!m_window.flags.mainWindow) return {area.Width(), area.Height()};
  return {area.Width() - kHostsFrame, area.Height() - std::max(m_window.ScaleY(kHostsBars), kHostsBars)};
}

MSize MWindowSize::GetZoom() const { return {ToPercent(m_window.ScaleX(1000)), ToPercent(m_window.ScaleY(1000))}; }

void MWindowSize::BeginMeasuring() {
  if (!IsOutdated() || m_window.IsMaximized()) return;
  const bool isFirst = m_surroundings == Surroundings();
  if (GetSize() != m_workedOut) m_choice = {GetSize(), isFirst ? GetZoom() : m_surroundings.zoom};
  m_isWorkingOut = true;
}

MSize MWindowSize::GetSize() const {
  if (!m_isWorkingOut) return {m_window.sizeX, m_window.sizeY};
  const MSize zoom = GetZoom(), room = GetRoom();
  return {Fit(m_choice.size.width, m_choice.zoom.width, zoom.width, room.width),
          Fit(m_choice.size.height, m_choice.zoom.height, zoom.height, room.height)};
}

void MWindowSize::EndMeasuring() {
  if (!std::exchange(m_isWorkingOut, false)) return;
  const bool isFirst = m_surroundings == Surroundings();
  const MSize size = m_workedOut = GetSize();
  m_surroundings = {GetZoom(), GetRoom()};
  // Where nobody has chosen the contents do, unless the monitor leaves them no choice.
  const bool isFree = size.width < m_surroundings.room.width && size.height < m_surroundings.room.height;
  if (isFirst && isFree && m_choice.size.width <= 1) m_choice = {size, m_surroundings.zoom};
}
