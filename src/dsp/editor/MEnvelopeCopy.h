// What a graph edits in place of an envelope that other threads read, and replace when settings are loaded.
// Window thread.
//
//   graph.SetEnvelope(&m_shape.envelope);
//   graph.onChange.Connect(this, [this] { m_shape.Write(); });
//   void OnTimer() override { m_shape.Reread(graph); }
#pragma once

#include <cmath>
#include <functional>

#include "core/threading/MLock.h"
#include "dsp/curves/MEnvelope.h"

class MEnvelopeGraph;

class MEnvelopeCopy {
 public:
  // Both outlive this. The lock may be null.
  MEnvelopeCopy(MEnvelope& original, MSynchronizer* lock);
  // For an original that is not always the same object. It is looked up under the lock.
  MEnvelopeCopy(std::function<MEnvelope&()> findOriginal, MSynchronizer* lock);

  MEnvelope envelope;

  // The graph reaches no deeper. Points that do lie there, and keep their value until they are moved. Reread follows.
  void SetFloor(double floor) { m_floor = floor; }

  // After an edit.
  void Write();
  // Takes over what somebody else has made of the original, if anything. That ends a drag in the graph that shows the
  // copy, because the dragged point goes.
  void Reread(MEnvelopeGraph& graph);

 private:
  const std::function<MEnvelope&()> m_findOriginal;
  MSynchronizer* const m_lock;
  MEnvelope m_agreed;  // as both were when they were last the same
  double m_floor = -HUGE_VAL;
  double m_shownFloor = m_floor;
};
