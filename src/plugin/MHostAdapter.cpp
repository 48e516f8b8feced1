/*
 * Carries out a host's calls on the plug-in and leaves the plug-in's news for the host with
 * m_messages. Host input is checked on the way in: values pass TakesValue, times TakePosition, and
 * a state must parse before it reaches the plug-in. Outgoing values, latency and sizes are only
 * queued here and delivered later, while MIDI waits in a queue of its own until TakeMIDI fetches
 * it. Teardown has an order: messages close first, then the plug-in is deleted.
 */
#include "plugin/MHostAdapter.h"

#include <algorithm>
#include <cstring>

#include "core/ShieldEntry.h"
#include "core/text/utf8.h"
#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLExchange.h"

void CopyToHost(const MString& text, char* buffer, int32_t size) {
  if (!buffer) return;
  Utf8Encoder encoder;
  int32_t length = 0;
  for (int32_t i = 0; i < text.Length(); ++i) {
    char bytes[4];
    int32_t count = 0;
    encoder.Put(text[i], [&](uint8_t byte) { bytes[count++] = static_cast<char>(byte); });
    // Leaves room for the zero and never splits a character: with size 4, "aa" is followed by a
    // two-byte one only if 2 + 2 were below 4, so the text ends after "aa".
    if (length + count >= size) break;
    std::copy_n(bytes, count, buffer + length);
    length += count;
  }
  buffer[length] = 0;
}

void CopyToHost(const MString& text, char16_t* buffer, int32_t size) {
  if (!buffer) return;
  const int32_t length = std::min(text.Length(), size - 1);
  for (int32_t i = 0; i < length; ++i) buffer[i] = text[i];
  buffer[length] = 0;
}

// m_plugin is declared before m_messages, so it is already set when its parameter count is read
// here.
MHostAdapter::MHostAdapter(std::unique_ptr<MAudioPlugin> plugin, std::unique_ptr<MHostLink> host,
                           const MString& hostKind)
    : m_plugin(std::move(plugin)),
      m_messages(std::make_shared<MHostMessages>(std::move(host), m_plugin->GetParameterCount())) {
  m_plugin->hostKind = hostKind;
  m_plugin->hostAdapter = this;
  m_plugin->KeepAllKnownToHost();
  m_plugin->isHostInformed = false;
}

void MHostAdapter::DeletePlugin() {
  m_messages->Close();
  // Resetting the unique_ptr would null it before the destructor runs. Releasing it afterwards
  // prevents a second delete.
  delete m_plugin.get();  // its threads use the pointer until they have ended
  static_cast<void>(m_plugin.release());
}

// --- The editor

MHostedEditor* MHostAdapter::NeedEditor() {
  m_plugin->CreateEditor();
  return m_plugin->hostedEditor;
}

MEditorSize MHostAdapter::GetSizeForHost(MHostedEditor& editor) {
  const auto [width, height] = editor.GetSize();
  return {width > 4 ? width : 0, height > 4 ? height : 0};
}

// The messages learn who delivers before Attach, which may already cause some. If attaching fails,
// CloseEditor takes that back; otherwise they would wait for a host thread that doesn't come.
bool MHostAdapter::OpenEditor(HWND parent, bool hostComesBy) {
  MHostedEditor* editor = parent ? NeedEditor() : nullptr;
  if (!editor) return false;
  if (m_plugin->IsEditorOpened()) editor->Detach();
  m_messages->SetHostComesBy(hostComesBy);
  const bool isOpen = ShieldEntry("MHostAdapter::OpenEditor", false, [&] { return editor->Attach(parent); });
  if (!isOpen) CloseEditor();
  return isOpen;
}

void MHostAdapter::CloseEditor() {
  MHostedEditor* editor = m_plugin->hostedEditor;
  if (!editor) return;
  editor->Detach();
  // A size still waiting belongs to the editor that has just gone.
  m_messages->DropSize();
  m_messages->SetHostComesBy(false);
}

bool MHostAdapter::ProcessKey(bool down, int32_t virtualKey, int32_t character) {
  MHostedEditor* editor = m_plugin->hostedEditor;
  return editor && ShieldEntry("ProcessVSTKeyDown", false,
                               [&] { return editor->ProcessVSTKeyDown(down, virtualKey, character); });
}

// --- What the host is told

// The host may have set another value since this one was read.
void MHostAdapter::SendAutomation(int32_t index, double) {
  m_messages->SendValue(index, m_plugin->GetBaseValue(index));
}
void MHostAdapter::SendBypassAutomation(bool bypassed) { m_messages->SendValue(MHostLink::kBypass, bypassed); }
void MHostAdapter::ReportLatency() { m_messages->SendLatency(m_plugin->GetLatency()); }
void MHostAdapter::PauseMessages(bool isPaused) { isPaused ? m_messages->Pause() : m_messages->Resume(); }

// True means that the request is queued, not that the host has resized anything.
bool MHostAdapter::ChangeEditorSize(const int32_t* widthAndHeight) {
  m_messages->SendSize({widthAndHeight[0], widthAndHeight[1]});
  return true;
}

// The echo test gets the value as the host sent it, before clamping. NaN goes first, since
// clamping would let it through. The caller's value changes only when the result is true.
bool MHostAdapter::TakesValue(int32_t index, double& value, bool comesWithBlock) {
  if (std::isnan(value)) return false;
  if (m_messages->IsEcho(index, value, comesWithBlock, m_plugin->IsBeingLoaded(index, value))) return false;
  value = std::clamp(value, 0.0, 1.0);
  return true;
}

void MHostAdapter::SetRendering(bool isRendering) {
  m_plugin->isRendering = isRendering;
  m_messages->SetRendering(isRendering);
}

void MHostAdapter::SetSampleRate(double rate) {
  // Written as a negation so that NaN is refused too.
  if (!(rate > 100 && rate < 1e7)) return;
  m_plugin->SetSampleRate(rate);
  m_plugin->InitProcessing();
}

void MHostAdapter::SetLargestBlock(int64_t samples) {
  constexpr int64_t kLargest = 65536;  // longer ones are a render's, which may allocate
  const MLockGuard processing(&m_plugin->processingLock);
  // Clamped while still 64 bits wide: 4294967808 becomes 65536, where narrowing first would give
  // 512.
  m_plugin->largestBlock = static_cast<int32_t>(std::clamp<int64_t>(samples, 0, kLargest));
}

// --- Time

void MHostAdapter::TakePosition(const MHostTransport& transport) {
  MAudioPlugin& plugin = *m_plugin;
  if (std::isfinite(transport.position)) plugin.position = transport.position;
  if (std::isfinite(transport.tempo) && transport.tempo > 0) plugin.tempo = transport.tempo;
  if (transport.numerator > 0 && transport.denominator > 0) {
    plugin.numerator = transport.numerator;
    plugin.denominator = transport.denominator;
  }
  if (std::isfinite(transport.barStart)) {
    // Hosts aren't exact about it: bars start with a note of the signature.
    const double notes = std::max(plugin.denominator / 4, 1);
    // Rounds to the nearest such note, using the signature stored just above. In 6/8 there are 2
    // to a beat, so 3.49 becomes 3.5; in 4/4, 7.98 becomes 8.
    plugin.barStart = std::floor(notes * transport.barStart + 0.5) / notes;
  }
}

void MHostAdapter::TakeTransport(const MHostTransport& transport) {
  TakePosition(transport);
  MAudioPlugin& plugin = *m_plugin;
  const bool isCycling = transport.cycleEnd - 1e-20 > transport.cycleStart;
  plugin.cycleStart = isCycling ? transport.cycleStart : -1.0;
  plugin.cycleEnd = isCycling ? transport.cycleEnd : -1.0;

  const bool wasPlaying = plugin.isPlaying;
  // Without a position there is no place in a song to be at.
  plugin.isPlaying = transport.isPlaying && std::isfinite(transport.position);
  // More than two beats from the last played block is a jump: 12 to 16 is one, 12 to 12.02 isn't.
  // The last position stays while stopped, so starting elsewhere counts as well.
  plugin.positionJumped = plugin.isPlaying && std::fabs(m_lastPosition - plugin.position) > 2;
  if (plugin.isPlaying) m_lastPosition = plugin.position;
  plugin.transportChanged = plugin.isPlaying != wasPlaying;
}

// --- State

MSharedBuffer MHostAdapter::SaveState() {
  MXMLItem settings("settings");
  MXMLExchange exchange{true, &settings};
  m_plugin->Store(exchange);
  MMemoryStream stream;
  settings.SaveToCompressedOrPlainStream(stream, "utf-8");
  stream.Compact();
  return stream.GetSharedBuffer();
}

void MHostAdapter::LoadState(const void* data, int64_t size) {
  if (!data || size < 1 || size > INT32_MAX) return;
  MMemoryStream stream(data, static_cast<int32_t>(size));
  MXMLItem settings;
  settings.LoadFromCompressedOrPlainStream(stream);
  if (settings.name.IsEmpty()) return;
  const MHostPause pause(this);
  // Must precede Store: it discards all waiting values, and afterwards would discard those that
  // loading has left for the host.
  m_messages->ExpectHostValues();
  MXMLExchange exchange{false, &settings};
  m_plugin->Store(exchange);
  m_plugin->KeepAllKnownToHost();
}

// --- MIDI

void MHostAdapter::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
  MLockGuard guard(&m_midiLock);
  if (m_queuedMIDI.count == kLargestMIDIQueue) return;
  MIDIMessage& queued = m_queuedMIDI.messages[m_queuedMIDI.count++];
  queued.offset = offset;
  // Copies all four bytes whatever the message's length, so the caller must provide that many.
  std::copy_n(message, sizeof(queued.data), queued.data);
}

// The copy is made under the lock and read without it, so the plug-in can queue new messages while
// the caller goes through these.
std::span<const MHostAdapter::MIDIMessage> MHostAdapter::TakeMIDI() {
  MLockGuard guard(&m_midiLock);
  m_takenMIDI.count = std::exchange(m_queuedMIDI.count, 0);
  std::copy_n(m_queuedMIDI.messages.begin(), m_takenMIDI.count, m_takenMIDI.messages.begin());
  return {m_takenMIDI.messages.data(), static_cast<size_t>(m_takenMIDI.count)};
}
