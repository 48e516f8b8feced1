// The one way from the plug-in to its host. Whoever has something to say leaves it here, on any thread and under any
// lock. The host hears it when nobody can be waiting for us: from its own thread when that comes by, which it does
// while it shows the editor; else from a short-lived thread of the module's.
//
// A host may do anything meanwhile: call back, wait for another of its threads that is in a call to us, or close the
// plug-in. So no lock of ours is held around a call to it, and nobody waits for one to return.
//
// In the end the host knows what the plug-in has, whoever sets what when: values change under the processing lock, and
// under it SendValue and KeepHostValue note here what the host is still to hear; a call that was on its way while the
// host set the value has another one behind it.
#pragma once

#include <atomic>
#include <chrono>
#include <cmath>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

#include "plugin/MEchoFilter.h"
#include "plugin/MHostLink.h"

class MHostMessages : public std::enable_shared_from_this<MHostMessages> {
 public:
  MHostMessages(std::unique_ptr<MHostLink> host, int32_t parameterCount);
  MHostLink& GetHost() { return *m_host; }

  // --- What the host is to be told. Of each kind, and of each parameter, the latest counts. Any thread.

  // Hosts have no other parameters than the plug-in's first, and the bypass.
  void SendValue(int32_t index, double value);
  // The user has set it, and SendValue follows. Until the host has heard of it, what that only repeats is older.
  void KeepEdit(int32_t index, double value);
  // The same for what came with other settings. The host's song may have asked for them, and go on with a value that it
  // has set before: that is its own as soon as it has heard, and before that unless it repeats itself block by block.
  void KeepLoaded(int32_t index, double value);
  void SendLatency(int32_t samples);
  void SendSize(MEditorSize size);
  // Each value belongs to an edit, which hosts record. While the user's hand is on something, the edits that it makes
  // stay open.
  void HoldEdits(bool isHandOn);

  void DropLatency() { m_latency = kNothing; }
  void DropSize() { m_size.Exchange({}); }

  // In between nothing is told: a host that asks back then finds all of what changes together.
  void Pause() { ++m_pauses; }
  void Resume() {
    if (--m_pauses == 0) SeeToDelivery();
  }

  // While it renders, seconds of its song pass before a value could come back. So it is told nothing, and whatever it
  // sets is its own.
  void SetRendering(bool isRendering);

  // --- The host's threads

  // Whether it will call Deliver again and again.
  void SetHostComesBy(bool comesBy);
  // Tells what waits. The host may have closed the plug-in when this returns.
  void Deliver();
  // What a block has changed, behind it. The host's audio thread.
  void TellFromBlock(int32_t index, double value);
  // The host hears nothing more. It may end its process next, so a thread of ours has a moment to end before it.
  void Close();
  // For a host that closes something: a call that is under way has a moment to return, but may be waiting for it.
  void AwaitCall();

  // --- What the host sets

  // Whether it only sends back what it has heard. What it gets in other ways is expected as well. Else it sets the
  // parameter now, which has the value when KeepHostValue is called. `isBeingLoaded`: see MAudioPlugin.
  bool IsEcho(int32_t index, double value, bool comesWithBlock, bool isBeingLoaded = false);
  void KeepHostValue(int32_t index, double value);
  // It sets them all.
  void ExpectHostValues();
  void ExpectEcho(int32_t index, double value) { m_echoes.Expect(index - MHostLink::kBypass, value); }
  void StartBlock() {
    ++m_blocks;
    m_echoes.StartBlock();
  }

 private:
  static constexpr int32_t kNothing = -1;
  static constexpr std::chrono::milliseconds kPeriod{20};  // of the module's own thread, as of hosts that come by
  // So many periods a host that closes something waits at most. What it closes is gone then, and a call that goes on
  // would crash it: on a busy machine, a thread of ours may not run for a while.
  static constexpr int32_t kPatience = 25;

  struct Value {
    std::atomic<double> waiting = NAN;
    std::atomic<bool> isEdit = false, isLoaded = false;  // what waits
    std::atomic<uint32_t> block = 0;                     // in which it was loaded, or the host last repeated itself
    // The calls that tell the host the value, and how many had ended when it set the value last.
    std::atomic<uint32_t> begun = 0, ended = 0, endedWhenSet = 0;
    bool isEditOpen = false;  // for whoever delivers
  };
  class BeingTold;
  struct Size {
    std::optional<MEditorSize> Exchange(std::optional<MEditorSize> size) {
      const std::lock_guard lock(mutex);
      return std::exchange(latest, size);
    }
    std::mutex mutex;
    std::optional<MEditorSize> latest;
  };

  // Null when the host has no such parameter.
  Value* FindValue(int32_t index);
  int32_t GetPlace(const Value& value) const { return static_cast<int32_t>(&value - m_values.data()); }
  void Announce();
  bool NeedsOwnThread() const { return m_hasNews && m_pauses == 0 && !m_hostComesBy; }
  void SeeToDelivery();
  void DeliverFromOwnThread();
  bool HasOwnThreadEnded() const;
  void TellAll();
  void TellValue(Value& value);
  template <class Call>
  void CallHost(Call call);

  const std::unique_ptr<MHostLink> m_host;
  MEchoFilter m_echoes;
  std::vector<Value> m_values;  // the first one is the bypass
  std::atomic<uint32_t> m_blocks = 0;
  std::atomic<int32_t> m_latency = kNothing;
  Size m_size;
  std::atomic<bool> m_hasNews = false;
  std::atomic<bool> m_isHandOn = false;
  std::atomic<int32_t> m_pauses = 0;
  std::atomic<bool> m_isRendering = false;

  std::atomic<bool> m_hostComesBy = false;
  std::atomic<bool> m_hasOwnThread = false;
  std::atomic<int32_t> m_ownThread = 0;  // the number of the latest one
  std::atomic<bool> m_isDelivering = false;

  // Guards what follows; never held around a call.
  std::mutex m_mutex;
  std::condition_variable m_changed;
  std::thread::id m_caller;  // who is in a call to the host
  bool m_isClosed = false;
  std::shared_ptr<void> m_library;  // keeps the module loaded, for the thread of ours
};
