// What an editor edits in place of an envelope that other threads read, and replace when settings are loaded.
// Window thread.
#pragma once

#include "core/threading/MLock.h"
#include "dsp/curves/MEnvelope.h"

class MEnvelopeCopy {
 public:
  // Both outlive this. The lock may be null.
  MEnvelopeCopy(MEnvelope& original, MSynchronizer* lock) : m_original(original), m_lock(lock) {
    const MLockGuard guard(m_lock);
    envelope = m_agreed = m_original;
  }

  MEnvelope envelope;

  // After an edit.
  void Write() {
    m_agreed = envelope;
    const MLockGuard guard(m_lock);
    m_original = envelope;
  }

  // Takes over what somebody else has made of the original, and answers whether there was anything.
  bool Reread() {
    const MLockGuard guard(m_lock);
    if (m_original.HasSamePoints(m_agreed) && m_original.minY == m_agreed.minY) return false;
    envelope = m_agreed = m_original;
    return true;
  }

 private:
  MEnvelope& m_original;
  MSynchronizer* const m_lock;
  MEnvelope m_agreed;  // as both were when they were last the same
};
