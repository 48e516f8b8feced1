// The plug-in's way back to its host. Each host interface has one, which holds the plug-in and is held by the host. Any
// thread may call it, under any lock: the host hears it later.
#pragma once

#include <cstdint>

class MAudioPluginAdapter {
 public:
  // A parameter changed inside the plug-in; the value is normalised. Under the lock that it changes under: see
  // MHostMessages.
  virtual void SendAutomation(int32_t index, double value) = 0;
  virtual void SendBypassAutomation(bool /*bypassed*/) {}
  // It will be sent soon, when the lock is free. Until then the host doesn't undo it.
  virtual void KeepEdit(int32_t /*index*/, double /*value*/) {}
  virtual void KeepLoaded(int32_t /*index*/, double /*value*/) {}
  // The same the other way round: it now has what the host has set it to.
  virtual void KeepHostValue(int32_t /*index*/, double /*value*/) {}
  // The same for what a block has changed: audio thread, behind the block and without a lock.
  virtual void SendAutomationOfBlock(int32_t index, double value) { SendAutomation(index, value); }
  // The user's hand is on something, or no longer: what changes meanwhile is one edit of each parameter.
  virtual void HoldEdits(bool /*isHandOn*/) {}
  // What changes together is told together, when everything is there: see MHostPause.
  virtual void PauseMessages(bool /*isPaused*/) {}
  // Queues an outgoing MIDI event of 4 bytes; the offset is in samples from the start of the block.
  virtual void GenerateMIDIEvent(int32_t offset, const uint8_t* message) = 0;
  // The latency changed; the adapter asks GetLatency for the new one.
  virtual void ReportLatency() {}
  // Asks the host for another size of the editor's window; false when it refuses.
  virtual bool ChangeEditorSize(const int32_t* /*widthAndHeight*/) { return false; }

 protected:
  ~MAudioPluginAdapter() = default;
};

// For its scope the host hears nothing. The adapter may be null.
class MHostPause {
 public:
  explicit MHostPause(MAudioPluginAdapter* adapter) : m_adapter(adapter) {
    if (m_adapter) m_adapter->PauseMessages(true);
  }
  ~MHostPause() {
    if (m_adapter) m_adapter->PauseMessages(false);
  }
  MHostPause(const MHostPause&) = delete;
  MHostPause& operator=(const MHostPause&) = delete;

 private:
  MAudioPluginAdapter* const m_adapter;
};
