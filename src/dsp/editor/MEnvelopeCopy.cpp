/*
 * Lets a graph edit its own envelope without the lock, and exchanges it with the original under
 * the lock. Write carries an edit over, Reread fetches foreign changes. Both leave m_agreed equal
 * to the original, which is how Reread tells somebody else's change from its own.
 */
#include "dsp/editor/MEnvelopeCopy.h"

#include <algorithm>
#include <utility>

#include "graphs/MGraphEditor.h"
#include "graphs/curves/MEnvelopeGraph.h"

namespace {

auto SettingsOf(const MEnvelope& of) {
  return std::tie(of.minX, of.maxX, of.minY, of.maxY, of.drawingMode, of.snapToGridX, of.snapToGridY, of.overrideUnitsX,
                  of.overrideUnitsY);
}

}  // namespace

MEnvelopeCopy::MEnvelopeCopy(MEnvelope& original, MSynchronizer* lock)
    : MEnvelopeCopy([&original]() -> MEnvelope& { return original; }, lock) {}

MEnvelopeCopy::MEnvelopeCopy(std::function<MEnvelope&()> findOriginal, MSynchronizer* lock)
    : m_findOriginal(std::move(findOriginal)), m_lock(lock) {
  const MLockGuard guard(m_lock);
  envelope = m_agreed = m_findOriginal();
}

void MEnvelopeCopy::Write() {
  const MEnvelope old = std::exchange(m_agreed, envelope);
  m_agreed.minY = old.minY;
  // Gives points that were merely lifted to the floor their real depth back. With a floor of -60,
  // an agreed point at -80 is shown at -60; if its x is unchanged, -80 is written, otherwise -60.
  for (MEnvelope::Point* point : m_agreed.points) {
    if (point->y > envelope.minY) continue;
    const auto isSame = [&](const MEnvelope::Point* deeper) { return deeper->x == point->x && deeper->y < point->y; };
    const auto found = std::find_if(old.points.begin(), old.points.end(), isSame);
    if (found != old.points.end()) point->y = (*found)->y;
  }
  const MLockGuard guard(m_lock);
  m_findOriginal() = m_agreed;
}

void MEnvelopeCopy::Reread(MEnvelopeGraph& graph) {
  {
    const MLockGuard guard(m_lock);
    const MEnvelope& original = m_findOriginal();
    const bool isSame = original.HasSamePoints(m_agreed) && SettingsOf(original) == SettingsOf(m_agreed);
    if (isSame && m_floor == m_shownFloor) return;
    m_agreed = original;
  }
  graph.EndDrag();
  envelope = m_agreed;
  m_shownFloor = m_floor;
  if (m_floor > envelope.minY) {
    envelope.minY = m_floor;
    envelope.Validate();
  }
  if (MGraphEditor* editor = graph.GetEditor()) {
    graph.ApplyOverrideUnits(*editor);
    editor->Invalidate();
  }
}
