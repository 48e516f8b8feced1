/*
 * Carries calls from the host and the engine to the editor, which belongs to the window thread.
 * Requests are gathered as bits and served later by one posted event, while attaching, sizing and
 * keys run on the window thread before the call returns. UpdateParameter and KeepSizes change no
 * thread, so their callers must already be on the right one.
 */
#include "plugin/editor/MEditorConnection.h"

#include "core/events/PostToUI.h"
#include "gui/system/windowManagerThread.h"
#include "platform/windows/windowThread.h"
#include "plugin/editor/MEditor.h"
#include "plugin/editor/hostKeys.h"

MEditorConnection::MEditorConnection(MAudioPlugin::MEditor& editor) : m_editor(editor) {
  m_requestEvent.Connect(this, [this] { ServeRequests(); });
}

void MEditorConnection::Request(Requests request) {
  // Only the first bit posts; a repaint requested while a refresh waits joins the same event. If
  // posting fails, the bits are cleared, or no later request would post again.
  if (m_requests.fetch_or(request) == 0 && !PostToUI(m_requestEvent, {})) m_requests = 0;
}

void MEditorConnection::ServeRequests() {
  // Emptied before serving, so a request made meanwhile posts a new event.
  const uint8_t requests = m_requests.exchange(0);
  if (!m_editor.IsOpened()) return;  // it reads everything when it opens
  if (requests & kRefresh) m_editor.Actualise();
  if (requests & kRepaint) m_editor.Invalidate();
  if (requests & kResizeHost) m_editor.ResizeHostWindow();
}

void MEditorConnection::UpdateParameter(int32_t index) {
  if (m_editor.IsOpened()) m_editor.UpdateParameter(index);
}

void MEditorConnection::KeepSizes() {
  // Copies, which go stale unless the editor calls this after each change of size.
  m_size = {m_editor.GetWidth(), m_editor.GetHeight()};
  m_minimalSize = {m_editor.minimalSizeX, m_editor.minimalSizeY};
}

void MEditorConnection::SetSize(MEditorSize size) {
  RunOnWindowThread([&] { m_editor.TakeHostSize({size.width, size.height}); });
}

bool MEditorConnection::Attach(HWND parent) {
  return RunOnWindowThread([&] { m_editor.Attach(parent); });
}

void MEditorConnection::Detach() {
  // Comes first, so that no modal loop of the editor is still running when its windows are closed.
  LeaveModalLoops(m_editor);
  RunOnWindowThread([&] { m_editor.Detach(); });
}

bool MEditorConnection::ProcessVSTKeyDown(bool down, int32_t virtualKey, int32_t character) {
  // Stays false when the editor is closed.
  bool isTaken = false;
  RunOnWindowThread(
      [&] { isTaken = m_editor.IsOpened() && ::ProcessVSTKeyDown(down, virtualKey, character, m_editor); });
  return isTaken;
}
