#include "plugin/MHostMessages.h"

#include "core/ShieldEntry.h"
#include "platform/libraries.h"
#include "platform/threads.h"

MHostMessages::MHostMessages(std::unique_ptr<MHostLink> host, int32_t parameterCount)
    : m_host(std::move(host)),
      m_echoes(parameterCount + 1),
      m_values(parameterCount + 1),
      m_library(HoldOwnLibrary()) {}

// --- Messages

MHostMessages::Value* MHostMessages::FindValue(int32_t index) {
  const int32_t place = index - MHostLink::kBypass;
  return place >= 0 && place < std::ssize(m_values) ? &m_values[place] : nullptr;
}

void MHostMessages::SendValue(int32_t index, double value) {
  Value* const told = FindValue(index);
  if (!told) return;
  told->waiting = value;
  Announce();
}

void MHostMessages::KeepEdit(int32_t index, double value) {
  Value* const told = FindValue(index);
  if (!told) return;
  told->waiting = value;
  told->isEdit = true;
}

void MHostMessages::KeepLoaded(int32_t index, double value) {
  Value* const told = FindValue(index);
  if (!told) return;
  told->waiting = value;
  told->block = m_blocks.load();
  told->isLoaded = true;
}

void MHostMessages::SendLatency(int32_t samples) {
  m_latency = samples;
  Announce();
}

void MHostMessages::SendSize(MEditorSize size) {
  m_size.Exchange(size);
  Announce();
}

void MHostMessages::HoldEdits(bool isHandOn) {
  m_isHandOn = isHandOn;
  if (!isHandOn) Announce();
}

void MHostMessages::SetRendering(bool isRendering) {
  if (m_isRendering.exchange(isRendering) != isRendering) isRendering ? Pause() : Resume();
}

// --- Who delivers

void MHostMessages::Announce() {
  m_hasNews = true;
  SeeToDelivery();
}

void MHostMessages::SeeToDelivery() {
  if (!NeedsOwnThread() || m_hasOwnThread.exchange(true)) return;
  const bool isStarted = ShieldEntry("MHostMessages::SeeToDelivery", false, [&] {
    std::unique_lock lock(m_mutex);
    const std::shared_ptr<void> library = m_library;
    lock.unlock();
    RunDetached(library, [self = shared_from_this()] { self->DeliverFromOwnThread(); });
    return true;
  });
  if (!isStarted) m_hasOwnThread = false;
}

void MHostMessages::DeliverFromOwnThread() {
  m_ownThread = GetNativeThread();
  do {
    while (NeedsOwnThread()) {
      Deliver();
      std::unique_lock lock(m_mutex);
      m_changed.wait_for(lock, kPeriod, [&] { return m_isClosed; });
    }
    m_hasOwnThread = false;
  } while (NeedsOwnThread() && !m_hasOwnThread.exchange(true));
}

void MHostMessages::SetHostComesBy(bool comesBy) {
  // Whoever unloads a module without closing its plug-ins can do so, but not while a thread of ours may start.
  std::shared_ptr<void> library = comesBy ? nullptr : HoldOwnLibrary();
  {
    const std::lock_guard lock(m_mutex);
    if (m_isClosed) return;
    m_library.swap(library);
    m_hostComesBy = comesBy;
  }
  SeeToDelivery();
}

void MHostMessages::Close() {
  {
    const std::lock_guard lock(m_mutex);
    m_isClosed = true;
    m_hostComesBy = true;  // no thread of ours starts any more
  }
  m_changed.notify_all();
  AwaitCall();
  // It may be the last to let go of the module, and the C library can't unload one while the process exits.
  const auto end = std::chrono::steady_clock::now() + kPatience * kPeriod;
  while (!HasOwnThreadEnded() && std::chrono::steady_clock::now() < end) {
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
}

bool MHostMessages::HasOwnThreadEnded() const {
  const int32_t thread = m_ownThread;
  return thread == GetNativeThread() || (!m_hasOwnThread && (thread == 0 || HasNativeThreadEnded(thread)));
}

void MHostMessages::AwaitCall() {
  const auto isOver = [&] { return m_caller == std::thread::id() || m_caller == std::this_thread::get_id(); };
  std::unique_lock lock(m_mutex);
  // Many short waits: when the whole machine has stood still, that was one of them.
  for (int32_t i = 0; i < kPatience && !m_changed.wait_for(lock, kPeriod, isOver); ++i) continue;
}

// --- Calls

// For its scope, the host hears the value on this thread.
class MHostMessages::BeingTold {
 public:
  explicit BeingTold(Value& value) : m_value(value), m_outer(std::exchange(s_innermost, this)) { ++value.begun; }
  ~BeingTold() {
    ++m_value.ended;
    s_innermost = m_outer;
  }
  // Whatever the host sets there is its answer.
  static bool IsWithin(const Value& value) { return s_innermost && &s_innermost->m_value == &value; }

 private:
  static thread_local const BeingTold* s_innermost;

  Value& m_value;
  const BeingTold* const m_outer;
};

thread_local const MHostMessages::BeingTold* MHostMessages::BeingTold::s_innermost = nullptr;

void MHostMessages::Deliver() {
  const auto self = shared_from_this();  // the host may close the plug-in when it hears the news
  // Another thread that is at it, or a call around this one, also tells what has come since.
  while (m_hasNews && m_pauses == 0 && !m_isDelivering.exchange(true)) {
    m_hasNews = false;
    TellAll();
    m_isDelivering = false;
  }
}

template <class Call>
void MHostMessages::CallHost(Call call) {
  {
    const std::lock_guard lock(m_mutex);
    if (m_isClosed) return;
    m_caller = std::this_thread::get_id();
  }
  ShieldEntry("MHostMessages::CallHost", call);
  {
    const std::lock_guard lock(m_mutex);
    m_caller = {};
  }
  m_changed.notify_all();
}

void MHostMessages::TellAll() {
  for (Value& value : m_values) TellValue(value);
  const int32_t latency = m_latency.exchange(kNothing);
  if (latency != kNothing) CallHost([&] { m_host->ReportLatency(latency); });
  if (const auto size = m_size.Exchange({})) CallHost([&] { m_host->ChangeEditorSize(*size); });
}

void MHostMessages::TellValue(Value& value) {
  const int32_t place = GetPlace(value);
  const int32_t index = place + MHostLink::kBypass;
  bool isHandOn;
  do {
    isHandOn = m_isHandOn;
    if (std::isnan(value.waiting)) break;
    if (!std::exchange(value.isEditOpen, true)) CallHost([&] { m_host->BeginEdit(index); });
    const BeingTold telling(value);
    const double told = value.waiting.exchange(NAN);
    if (std::isnan(told)) break;
    m_echoes.Expect(place, told);
    if (value.isEdit.exchange(false)) m_echoes.KeepEdit(place);
    value.isLoaded = false;
    CallHost([&] { m_host->SetValue(index, told); });
  } while (!isHandOn);
  if (!value.isEditOpen || isHandOn) return;
  value.isEditOpen = false;
  CallHost([&] { m_host->EndEdit(index); });
}

void MHostMessages::TellFromBlock(int32_t index, double value) {
  Value* const told = FindValue(index);
  if (!told) return;
  const auto self = shared_from_this();
  m_echoes.Expect(GetPlace(*told), value);
  const BeingTold telling(*told);
  m_host->SetValue(index, value);
}

bool MHostMessages::IsEcho(int32_t index, double value, bool comesWithBlock, bool isBeingLoaded) {
  Value* const told = FindValue(index);
  if (!told || BeingTold::IsWithin(*told)) return true;
  // Hosts may take over what they hear just now. Then either its echo passes, or another call comes behind it.
  const uint32_t ended = told->ended;
  // Automation that is played repeats itself with each block, or misses one.
  const bool isRepeating = told->isLoaded && m_blocks - told->block < 3;
  const bool isEditWaiting =
      (m_pauses > 0 && isBeingLoaded) || isRepeating || told->isEdit || m_host->IsYetToHear(index);
  if (!m_isRendering && !m_echoes.Passes(GetPlace(*told), value, comesWithBlock, isEditWaiting)) {
    told->block = m_blocks.load();
    return true;
  }
  told->endedWhenSet = ended;
  return false;
}

// What waits would come back from it, into what it sets.
void MHostMessages::ExpectHostValues() {
  m_echoes.ForgetHostValues();
  for (Value& value : m_values) {
    value.endedWhenSet = value.ended.load();
    value.waiting = NAN;
  }
}

void MHostMessages::KeepHostValue(int32_t index, double value) {
  Value* const told = FindValue(index);
  if (!told) return;
  m_echoes.KeepHostValue(GetPlace(*told), value);
  told->waiting = NAN;  // it is older
  told->isEdit = told->isLoaded = false;
  if (told->begun == told->endedWhenSet) return;
  // So may be what the host has heard since.
  told->waiting = value;
  Announce();
}
