/*
 * Carries a host's view calls to the plug-in's editor and the editor's size wishes back to the
 * host. attached makes this the adapter's one current view, starts a timer on the host's run loop
 * and opens the editor; removed takes all that back. In between, each tick of the timer delivers
 * waiting messages. The run loop comes from the frame, so setFrame has to come before attached for
 * a timer to start. Sizes travel both ways and meet in m_sizeOfHost.
 */
#include "plugin/vst3/MEditorView.h"

#include <algorithm>
#include <string_view>

#include "core/ShieldEntry.h"

namespace {

int32_t ToResult(bool isTrue) { return isTrue ? vst3::Ok : vst3::False; }

// No screen is larger, and the editor is painted in memory.
int32_t GetExtent(int32_t from, int32_t to) {
  // The difference is taken in 64 bits, as edges at -2000000000 and 2000000000 would overflow 32.
  // Edges in the wrong order give 0.
  return static_cast<int32_t>(std::clamp<int64_t>(int64_t{to} - from, 0, 16384));
}

// Moves the far edge out to the least extent, but never inwards: from 100, to 300 and least 400
// give 500, while to 700 stays. The inner min keeps the sum within INT32_MAX.
int32_t GetFarEdge(int32_t from, int32_t to, int32_t leastExtent) {
  return std::max(to, std::min(from, INT32_MAX - leastExtent) + leastExtent);
}

}  // namespace

// --- Life

MAudioPluginVST3Adapter::MEditor::MEditor(MAudioPluginVST3Adapter& adapter) : m_adapter(adapter) { m_adapter.addRef(); }

// This may be the adapter's last reference, so nothing may use m_adapter afterwards.
MAudioPluginVST3Adapter::MEditor::~MEditor() { m_adapter.release(); }

int32_t MAudioPluginVST3Adapter::MEditor::queryInterface(const vst3::Id* id, void** object) {
  if (!id || !object) return vst3::InvalidArgument;
  *object = nullptr;
  // The two bases lie at different addresses with tables of their own, so the cast decides which
  // functions the host will call.
  if (*id == vst3::FUnknown::kId || *id == IPlugView::kId) *object = static_cast<IPlugView*>(this);
  if (*id == ITimerHandler::kId) *object = static_cast<ITimerHandler*>(this);
  if (!*object) return vst3::NoInterface;
  addRef();
  return vst3::Ok;
}

// The last release runs 1, 0, 1 and, after removed, 0 again. Without the extra reference, a nested
// addRef and release would reach 0 a second time and delete the view twice.
uint32_t MAudioPluginVST3Adapter::MEditor::release() {
  const uint32_t left = --m_references;
  if (left > 0) return left;
  ++m_references;  // others may take one and give it back while the view is removed
  removed();
  if (--m_references == 0) delete this;
  return 0;
}

// --- In the host's window

int32_t MAudioPluginVST3Adapter::MEditor::isPlatformTypeSupported(const char* type) {
  return ToResult(type && std::string_view(type) == vst3::kPlatformX11);
}

int32_t MAudioPluginVST3Adapter::MEditor::setFrame(vst3::IPlugFrame* frame) {
  m_frame = frame;
  return vst3::False;
}

int32_t MAudioPluginVST3Adapter::MEditor::attached(void* parent, const char* type) {
  if (isPlatformTypeSupported(type) != vst3::Ok) return vst3::False;
  // Only one view shows the editor; the earlier one has to let go before this one takes its place.
  if (m_adapter.m_view) m_adapter.m_view->removed();
  m_adapter.SetView(this);
  vst3::ViewRect size;
  getSize(&size);  // also for hosts that don't ask
  const bool isOpen = ShieldEntry("MAudioPluginVST3Adapter::MEditor::attached", false,
                                  [&] { return m_adapter.OpenEditor(reinterpret_cast<HWND>(parent), StartTimer()); });
  // Works as the way back because SetView has already made this the current view.
  if (!isOpen) removed();
  return ToResult(isOpen);
}

// Does nothing unless this view is the current one, so a late call from an old view can't close
// the editor under a newer one.
int32_t MAudioPluginVST3Adapter::MEditor::removed() {
  if (m_adapter.m_view != this) return vst3::Ok;
  m_adapter.SetView(nullptr);
  m_adapter.m_messages->AwaitCall();
  StopTimer();
  ShieldEntry("MAudioPluginVST3Adapter::MEditor::removed", [&] { m_adapter.CloseEditor(); });
  return vst3::Ok;
}

// The query's reference stays in m_loop until StopTimer. If the timer is refused it is given back
// at once, so m_loop is set only while a timer is registered.
bool MAudioPluginVST3Adapter::MEditor::StartTimer() {
  void* loop = nullptr;
  if (!m_frame || m_frame->queryInterface(&vst3::IRunLoop::kId, &loop) != vst3::Ok || !loop) return false;
  m_loop = static_cast<vst3::IRunLoop*>(loop);
  if (m_loop->registerTimer(this, kTimerMs) != vst3::Ok) std::exchange(m_loop, nullptr)->release();
  return m_loop != nullptr;
}

void MAudioPluginVST3Adapter::MEditor::StopTimer() {
  vst3::IRunLoop* loop = std::exchange(m_loop, nullptr);
  if (!loop) return;
  loop->unregisterTimer(this);
  loop->release();
}

void MAudioPluginVST3Adapter::MEditor::onTimer() {
  addRef();  // the host may close the editor when it hears the news
  ShieldEntry("MAudioPluginVST3Adapter::MEditor::onTimer", [&] { m_adapter.m_messages->Deliver(); });
  // May delete the view, so it has to come last.
  release();
}

int32_t MAudioPluginVST3Adapter::MEditor::onKeyDown(char16_t character, int16_t key, int16_t) {
  return ToResult(m_adapter.ProcessKey(true, key, character));
}

int32_t MAudioPluginVST3Adapter::MEditor::onKeyUp(char16_t character, int16_t key, int16_t) {
  return ToResult(m_adapter.ProcessKey(false, key, character));
}

// --- Size

int32_t MAudioPluginVST3Adapter::MEditor::getSize(vst3::ViewRect* rect) {
  return ToResult(ShieldEntry("MAudioPluginVST3Adapter::MEditor::MEditor", false, [&] {
    MHostedEditor* editor = rect ? m_adapter.NeedEditor() : nullptr;
    if (!editor) return false;
    // While it is asked to size its window, a host may compare.
    if (!m_isAsking) m_sizeOfHost = GetSizeForHost(*editor);
    *rect = {0, 0, m_sizeOfHost.width, m_sizeOfHost.height};
    return true;
  }));
}

int32_t MAudioPluginVST3Adapter::MEditor::onSize(vst3::ViewRect* rect) {
  MHostedEditor* editor = m_adapter.m_plugin->hostedEditor;
  if (!rect || !editor) return vst3::False;
  // A rectangle from 10, 20 to 810, 620 gives 800 by 600; its place is dropped.
  m_sizeOfHost = {GetExtent(rect->left, rect->right), GetExtent(rect->top, rect->bottom)};
  m_isTold = true;
  ShieldEntry("MAudioPluginVST3Adapter::MEditor::MEditor", [&] { editor->SetSize(m_sizeOfHost); });
  return vst3::False;
}

int32_t MAudioPluginVST3Adapter::MEditor::checkSizeConstraint(vst3::ViewRect* rect) {
  MHostedEditor* editor = m_adapter.m_plugin->hostedEditor;
  return ToResult(rect && editor && ShieldEntry("MAudioPluginVST3Adapter::MEditor::MEditor", false, [&] {
                    const MEditorSize least = editor->GetMinimalSize();
                    rect->right = GetFarEdge(rect->left, rect->right, least.width);
                    rect->bottom = GetFarEdge(rect->top, rect->bottom, least.height);
                    return true;
                  }));
}

// The host may call onSize from within resizeView, which sets m_isTold; otherwise an accepted size
// is applied here. Wishes that arrive during the call are dropped, which stops a circle of
// requests.
void MAudioPluginVST3Adapter::MEditor::AskForSize(MEditorSize size) {
  if (!m_frame || m_isAsking) return;
  vst3::ViewRect rect = {0, 0, size.width, size.height};
  m_isAsking = true;
  m_isTold = false;
  const bool isSized = m_frame->resizeView(this, &rect) == vst3::Ok;
  m_isAsking = false;
  if (isSized && !m_isTold) onSize(&rect);  // some hosts leave that out
}
