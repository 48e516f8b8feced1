#include "dsp/editor/MEnvelopeCopy.h"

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
  m_agreed = envelope;
  const MLockGuard guard(m_lock);
  m_findOriginal() = envelope;
}

void MEnvelopeCopy::Reread(MEnvelopeGraph& graph) {
  {
    const MLockGuard guard(m_lock);
    const MEnvelope& original = m_findOriginal();
    if (original.HasSamePoints(m_agreed) && SettingsOf(original) == SettingsOf(m_agreed)) return;
    m_agreed = original;
  }
  graph.EndDrag();
  envelope = m_agreed;
  if (MGraphEditor* editor = graph.GetEditor()) {
    graph.ApplyOverrideUnits(*editor);
    editor->Invalidate();
  }
}
