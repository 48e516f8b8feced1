// The plug-in's way back to its host. Each host interface has one, which holds the plug-in and is held by the host.
#pragma once

#include <cstdint>

class MAudioPluginAdapter {
 public:
  // A parameter changed inside the plug-in; the value is normalised.
  virtual void SendAutomation(int32_t index, double value) = 0;
  virtual void SendBypassAutomation(bool /*bypassed*/) {}
  // Queues an outgoing MIDI event of 4 bytes; the offset is in samples from the start of the block.
  virtual void GenerateMIDIEvent(int32_t offset, const uint8_t* message) = 0;
  // The latency changed; the adapter asks GetLatency for the new one.
  virtual void ReportLatency() {}
  // Asks the host for another size of the editor's window; false when it refuses.
  virtual bool ChangeEditorSize(const int32_t* /*widthAndHeight*/) { return false; }

 protected:
  ~MAudioPluginAdapter() = default;
};
