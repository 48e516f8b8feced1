/*
 * Exercises events that call their handlers at once through Raise or later through a processor
 * that delivers posts in order. Most tests connect a Listener, which writes each item into a
 * shared vector and may then run an action that posts, disconnects, destroys or throws, so the
 * vector shows exactly who was called and when. Further tests cover delivery while other threads
 * post, plain callbacks, keyboard shortcuts and lambdas as handlers.
 */
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <thread>
#include <vector>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/events/MOnKeyboardShortcut.h"

namespace {

using ItemEvent = MEvent<MOnItemParams<int>>;

// Notes what it hears, and then does what the test says.
class Listener : public MEventTarget {
 public:
  explicit Listener(std::vector<int>* heard, std::function<void(int)> then = {})
      : m_heard(heard), m_then(std::move(then)) {}
  void OnItem(MOnItemParams<int>* params) {
    // Noting comes first, so an item counts as heard even if the action throws or destroys the
    // event.
    m_heard->push_back(params->item);
    if (m_then) m_then(params->item);
  }

 private:
  std::vector<int>* m_heard;
  std::function<void(int)> m_then;
};

using Heard = std::vector<int>;

TEST(MEvent, DeliversPostsInOrderAcrossEvents) {
  MEventProcessor processor;
  ItemEvent first;
  ItemEvent second;
  // Nobody is connected yet, so nothing is queued and Post says so.
  EXPECT_FALSE(first.Post(&processor, {nullptr, nullptr, 0}));

  Heard heard;
  Listener listener(&heard, [&](int item) {
    // Posted during delivery, 4 lines up behind 3 and is still delivered by the same
    // ExecuteEvents.
    if (item == 1) first.Post(&processor, {nullptr, nullptr, 4});
  });
  first.Connect(&listener, &Listener::OnItem);
  second.Connect(&listener, &Listener::OnItem);
  EXPECT_TRUE(first.Post(&processor, {nullptr, nullptr, 1}));
  EXPECT_TRUE(second.Post(&processor, {nullptr, nullptr, 2}));
  EXPECT_TRUE(first.Post(&processor, {nullptr, nullptr, 3}));
  EXPECT_TRUE(heard.empty());
  processor.ExecuteEvents();
  EXPECT_EQ(heard, (Heard{1, 2, 3, 4}));

  first.Post(&processor, {nullptr, nullptr, 5});
  second.Post(&processor, {nullptr, nullptr, 6});
  first.Post(&processor, {nullptr, nullptr, 7});
  // Only the posts of this event are dropped, 5 and 7; the 6 from the other event stays. With the
  // four items before, that makes five.
  first.CancelQueued();
  processor.ExecuteEvents();
  EXPECT_EQ(heard.back(), 6);
  EXPECT_EQ(heard.size(), 5u);
}

TEST(MEvent, ForgetsTargetsAndEventsThatAreGone) {
  MEventProcessor processor;
  Heard heard;
  auto listener = std::make_unique<Listener>(&heard);
  ItemEvent kept;
  {
    // The event dies with two posts queued, and its destructor must take them out, or the
    // processor would call through a dead event.
    ItemEvent gone;
    gone.Connect(listener.get(), &Listener::OnItem);
    gone.Post(&processor, {nullptr, nullptr, 1});
    gone.Post(&processor, {nullptr, nullptr, 2});
  }
  kept.Connect(listener.get(), &Listener::OnItem);
  // Connecting the same handler again adds a second connection, so one post is heard twice.
  kept.Connect(listener.get(), &Listener::OnItem);
  kept.Post(&processor, {nullptr, nullptr, 3});
  processor.ExecuteEvents();
  EXPECT_EQ(heard, (Heard{3, 3}));

  // A dying target disconnects itself, so the event finds no one to call and answers false.
  listener.reset();
  EXPECT_FALSE(kept.Raise({nullptr, nullptr, 4}));
}

// Each handler changes the event that is calling it. The answers are those that the rest of the system is written for.
TEST(MEvent, HandlersMayChangeTheEventThatCallsThem) {
  for (const bool posted : {false, true}) {
    SCOPED_TRACE(posted ? "posted" : "raised");
    MEventProcessor processor;
    Heard heard;
    auto event = std::make_unique<ItemEvent>();
    const auto send = [&](int item) {
      if (posted) {
        event->Post(&processor, {nullptr, nullptr, item});
        processor.ExecuteEvents();
      } else {
        event->Raise({nullptr, nullptr, item});
      }
    };

    // The one behind a handler that disconnects itself takes its place, and is passed over this time.
    Listener* self = nullptr;
    // The lambda captures self by reference because the listener's address is known only after it
    // has been constructed.
    Listener leaving(&heard, [&](int) { event->Disconnect(self); });
    self = &leaving;
    Listener staying(&heard);
    event->Connect(&leaving, &Listener::OnItem);
    event->Connect(&staying, &Listener::OnItem);
    // Here leaving hears 1 and staying is passed over; the next send reaches staying alone, which
    // gives 1 and 2.
    send(1);
    send(2);
    EXPECT_EQ(heard, (Heard{1, 2}));

    Listener destroying(&heard, [&](int) { event.reset(); });
    event->Connect(&destroying, &Listener::OnItem);
    event->Connect(&staying, &Listener::OnItem);
    // The connections are now staying, destroying, staying. The first two hear 3, then the event
    // is gone, and the third must not be called any more.
    send(3);
    EXPECT_EQ(heard, (Heard{1, 2, 3, 3}));
  }
}

TEST(MEvent, AHandlerThatThrowsLosesNoOtherPost) {
  MEventProcessor processor;
  ItemEvent event;
  Heard heard;
  Listener listener(&heard, [](int item) {
    if (item == 1) throw MException("", "No.", 0);
  });
  event.Connect(&listener, &Listener::OnItem);
  event.Post(&processor, {nullptr, nullptr, 1});
  event.Post(&processor, {nullptr, nullptr, 2});
  // The exception passes through ExecuteEvents. Item 1 must already be off the queue and item 2
  // still on it, or the next call would repeat the first or lose the second.
  EXPECT_THROW(processor.ExecuteEvents(), MException);
  processor.ExecuteEvents();
  EXPECT_EQ(heard, (Heard{1, 2}));
}

TEST(MEvent, ForwardsTheWayItCame) {
  MEventProcessor processor;
  ItemEvent source;
  ItemEvent target;
  Heard heard;
  Listener listener(&heard);
  // An event is itself a target, so events can be chained. A raised item gets through without the
  // processor, and one ExecuteEvents is enough for a posted item to pass both events.
  source.Connect(&target, &ItemEvent::Forward);
  target.Connect(&listener, &Listener::OnItem);
  source.Raise({nullptr, nullptr, 1});
  EXPECT_EQ(heard, (Heard{1}));
  source.Post(&processor, {nullptr, nullptr, 2});
  processor.ExecuteEvents();
  EXPECT_EQ(heard, (Heard{1, 2}));
}

TEST(MEvent, ThreadsPostConnectAndDestroyWhileAnotherDelivers) {
  MEventProcessor processor;
  std::atomic<int> delivered = 0;
  struct Counter : MEventTarget {
    explicit Counter(std::atomic<int>* count) : m_count(count) {}
    void OnItem(MOnItemParams<int>*) { ++*m_count; }
    std::atomic<int>* m_count;
  } counter(&delivered);

  std::atomic<int> running = 4;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    // Each round creates, connects, uses and destroys an event while the main thread delivers.
    // Posts still queued when their event dies are dropped, so how many arrive depends on timing.
    threads.emplace_back([&] {
      for (int n = 0; n < 300; ++n) {
        ItemEvent event;
        event.Connect(&counter, &Counter::OnItem);
        event.Post(&processor, {nullptr, nullptr, n});
        event.Post(&processor, {nullptr, nullptr, n});
        if (n % 2) event.CancelQueued();
      }
      --running;
    });
  }
  while (running > 0) processor.ExecuteEvents();
  for (std::thread& thread : threads) thread.join();
  processor.ExecuteEvents();
  // Only an upper bound of 2400 can be checked. The main purpose is that nothing crashes or hangs.
  EXPECT_LE(delivered, 4 * 300 * 2);
}

TEST(MCallback, CallsItsHandlersAtOnce) {
  Heard heard;
  Listener listener(&heard);
  MCallback<MOnItemParams<int>> callback;
  callback.Connect(&listener, &Listener::OnItem);
  callback.Call({nullptr, nullptr, 1});
  callback.Disconnect(&listener);
  callback.Call({nullptr, nullptr, 2});
  EXPECT_EQ(heard, (Heard{1}));
}

TEST(MOnKeyboardShortcut, MatchesKeyModifiersAndScope) {
  constexpr uint8_t kCtrl = 0x10, kShift = 0x40, kLeftButton = 0x01;
  struct Target : MEventTarget {
    void OnKey(MOnKeyboardShortcutParams* params) { heard.push_back(static_cast<int>(params->additional1)); }
    Heard heard;
  } target;
  MEventProcessor processor;
  MOnKeyboardShortcut event;
  // The value in additional1 tells the test which of the three connections was called.
  event.Connect({.key = 'S', .modifiers = kCtrl, .additional1 = 1}, &target, &Target::OnKey);
  event.Connect({.key = 'S', .modifiers = kCtrl, .allowsMoreModifiers = true, .additional1 = 2}, &target,
                &Target::OnKey);
  event.Connect({.key = 'D', .forDescendant = true, .additional1 = 3}, &target, &Target::OnKey);

  // Control with Shift reaches only the connection that allows more modifiers. A held mouse button
  // does not count as one, so both answer. The scope must agree too, which is why S meant for a
  // descendant finds nobody.
  const struct {
    int key;
    uint8_t modifiers;
    bool forDescendant;
    Heard expected;
  } cases[] = {
      {'S', kCtrl, false, {1, 2}},
      {'S', kCtrl | kLeftButton, false, {1, 2}},
      {'S', kCtrl | kShift, false, {2}},
      {'S', kCtrl, true, {}},
      {'S', 0, false, {}},
      {'D', 0, true, {3}},
  };
  for (const auto& c : cases) {
    target.heard.clear();
    const bool posted =
        event.PostKey(&processor, {.key = c.key, .modifiers = c.modifiers, .forDescendant = c.forDescendant});
    processor.ExecuteEvents();
    EXPECT_EQ(target.heard, c.expected) << static_cast<char>(c.key) << int{c.modifiers};
    EXPECT_EQ(posted, !c.expected.empty());
  }
  EXPECT_TRUE(event.MatchesDescendantKey('D', 0));
  // Unlike PostKey, this query gets no leniency for a mouse button: the modifiers must match as
  // they are.
  EXPECT_FALSE(event.MatchesDescendantKey('D', kLeftButton));
  EXPECT_FALSE(event.MatchesOwnKey('D', 0));
}

}  // namespace

TEST(MEvent, CallsLambdasWhileTheirTargetLives) {
  MEvent<MOnNotifyParams> event;
  auto target = std::make_unique<MEventTarget>();
  int calls = 0;
  event.Connect(target.get(), [&](MOnNotifyParams* params) { calls += params->sender == &event; });
  // This handler destroys its own target while it runs. The event must keep the lambda alive until
  // it returns, or step would be gone before it is read. The handlers add 1 and 10, and the second
  // Raise finds nobody.
  event.Connect(target.get(), [&, step = std::make_shared<int>(10)] {
    target.reset();
    calls += *step;
  });
  EXPECT_TRUE(event.Raise({nullptr, &event}));
  EXPECT_FALSE(event.Raise({nullptr, &event}));
  EXPECT_EQ(calls, 11);
}
