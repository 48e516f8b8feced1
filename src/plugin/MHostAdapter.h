// What the host interfaces have in common: each holds a plug-in for its host and translates between the two. The host
// holds the interface, and the plug-in goes with it.
//
// What the plug-in says to the host goes through its MHostMessages.
#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <memory>
#include <span>

#include "core/containers/MSharedBuffer.h"
#include "plugin/MAudioPlugin.h"
#include "plugin/MHostMessages.h"
#include "plugin/MHostedEditor.h"
#include "plugin/module/library.h"

// Texts for the buffers of hosts: cut to the size, which includes the zero at the end, and in UTF-8 when they are 8-bit
// texts. A null buffer gets nothing.
void CopyToHost(const MString& text, char* buffer, int32_t size);
void CopyToHost(const MString& text, char16_t* buffer, int32_t size);
template <class Character, int32_t size>
void CopyToHost(const MString& text, Character (&buffer)[size]) {
  CopyToHost(text, buffer, size);
}

// What a host tells of its time. Where it tells nothing, the plug-in keeps what it had.
struct MHostTransport {
  static constexpr double kUnknown = NAN;

  double tempo = kUnknown;     // beats per minute
  double position = kUnknown;  // in beats, as the others
  double barStart = kUnknown;
  int32_t numerator = 0;
  int32_t denominator = 0;
  double cycleStart = 0.0;
  double cycleEnd = 0.0;  // at the start: no cycle
  bool isPlaying = false;
};

class MHostAdapter : public MAudioPluginAdapter {
 public:
  // --- MAudioPluginAdapter
  void SendAutomation(int32_t index, double value) override;
  void SendBypassAutomation(bool bypassed) override;
  void KeepEdit(int32_t index, double value) override { m_messages->KeepEdit(index, value); }
  void KeepLoaded(int32_t index, double value) override { m_messages->KeepLoaded(index, value); }
  void KeepHostValue(int32_t index, double value) override { m_messages->KeepHostValue(index, value); }
  void ReportLatency() override;
  void HoldEdits(bool isHandOn) override { m_messages->HoldEdits(isHandOn); }
  void PauseMessages(bool isPaused) override;
  bool ChangeEditorSize(const int32_t* widthAndHeight) override;
  void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;

 protected:
  // When none has come for so long, the host doesn't play.
  static constexpr std::chrono::milliseconds kLongestBlock{500};

  MHostAdapter(std::unique_ptr<MAudioPlugin> plugin, std::unique_ptr<MHostLink> host, const MString& hostKind);
  ~MHostAdapter() = default;
  // For the destructors of subclasses: the plug-in may call them until it is gone.
  void DeletePlugin();

  // The editor, made now if need be; null when none can be shown.
  MHostedEditor* NeedEditor();
  // 0 for an extent that is too small to be meant.
  static MEditorSize GetSizeForHost(MHostedEditor& editor);
  // `hostComesBy`: until CloseEditor, its thread will have the messages delivered.
  bool OpenEditor(HWND parent, bool hostComesBy);
  void CloseEditor();
  bool ProcessKey(bool down, int32_t virtualKey, int32_t character);

  // The host's parameters. The plug-in may have others behind them.
  bool HasParameter(int32_t index) const { return index >= 0 && index < m_plugin->GetParameterCount(); }
  // Whether the host may set the parameter now, and to which value. It doesn't by sending back what it has heard.
  bool TakesValue(int32_t index, double& value, bool comesWithBlock);

  void SetRendering(bool isRendering);
  // Rates that no host means change nothing.
  void SetSampleRate(double rate);
  // Takes effect when the host starts to play.
  void SetLargestBlock(int64_t samples);

  // The host's time at the start of a block, and between two blocks.
  void TakeTransport(const MHostTransport& transport);
  void TakePosition(const MHostTransport& transport);

  // The state as hosts keep it: one zlib stream of the XML document. The document as plain text is loaded as well. What
  // is neither throws, and changes nothing.
  MSharedBuffer SaveState();
  void LoadState(const void* data, int64_t size);

  // What the plug-in sends. When the host has taken nothing for long, what comes later is lost.
  static constexpr int32_t kLargestMIDIQueue = 1024;
  struct MIDIMessage {
    int32_t offset;
    uint8_t data[4];
  };
  // Good until the next call. Audio thread.
  std::span<const MIDIMessage> TakeMIDI();

 private:
  struct MIDIQueue {
    std::array<MIDIMessage, kLargestMIDIQueue> messages;
    int32_t count = 0;
  };

  MModuleUse m_module;  // outlives the plug-in

 protected:
  std::unique_ptr<MAudioPlugin> m_plugin;
  const std::shared_ptr<MHostMessages> m_messages;

 private:
  double m_lastPosition = 0.0;  // of the last block that was played
  MLock m_midiLock;
  MIDIQueue m_queuedMIDI GUARDED_BY(m_midiLock);
  MIDIQueue m_takenMIDI;
};
