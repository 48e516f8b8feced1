// Carries to the window thread what the engine and the host interfaces want of an editor, which owns it.
#pragma once

#include <atomic>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "plugin/MAudioPlugin.h"
#include "plugin/MHostedEditor.h"

class MEditorConnection final : public MEventTarget, public MEditorLink, public MHostedEditor {
 public:
  explicit MEditorConnection(MAudioPlugin::MEditor& editor);

  // Hosts may ask for the sizes while the window thread is at work: the editor leaves them here whenever they change.
  void KeepSizes();

  // --- MEditorLink
  void Relayout() override { Request(kRefresh); }
  void Invalidate() override { Request(kRepaint); }
  void UpdateParameter(int32_t index) override;

  // --- MHostedEditor
  MEditorSize GetSize() override { return m_size; }
  MEditorSize GetMinimalSize() override { return m_minimalSize; }
  void SetSize(MEditorSize size) override;
  bool Attach(HWND parent) override;
  void Detach() override;
  void ResizeHostWindow() override { Request(kResizeHost); }
  bool ProcessVSTKeyDown(bool down, int32_t virtualKey, int32_t character) override;

 private:
  enum Requests : uint8_t { kRepaint = 1, kRefresh = 2, kResizeHost = 4 };

  // However many come before the window thread has its turn, it works once.
  void Request(Requests request);
  void ServeRequests();

  MAudioPlugin::MEditor& m_editor;
  std::atomic<MEditorSize> m_size{};
  std::atomic<MEditorSize> m_minimalSize{};
  std::atomic<uint8_t> m_requests = 0;
  MEvent<MOnNotifyParams> m_requestEvent;
};
