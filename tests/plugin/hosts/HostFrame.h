/*
 * Plays the window that a VST 3 host puts around a view. The view finds the run loop through
 * queryInterface and registers its timers there, which fire only when a test calls RunTimers. A
 * request for a new size is noted and granted at once through onSize.
 */
#pragma once

#include <set>

#include "plugin/hosts/Vst3Instance.h"

// A VST 3 host's window around a view, and its loop.
class HostFrame : public HostObject<vst3::IPlugFrame> {
 public:
  struct Loop : HostObject<vst3::IRunLoop> {
    int32_t registerEventHandler(FUnknown*, int32_t) override { return vst3::False; }
    int32_t unregisterEventHandler(FUnknown*) override { return vst3::False; }
    // Gives 0 for a new timer and 1 for one that is already registered.
    int32_t registerTimer(vst3::ITimerHandler* timer, uint64_t) override { return !timers.insert(timer).second; }
    int32_t unregisterTimer(vst3::ITimerHandler* timer) override { return !timers.erase(timer); }
    std::set<vst3::ITimerHandler*> timers;
  };

  int32_t queryInterface(const vst3::Id* id, void** object) override {
    return *id == vst3::IRunLoop::kId ? loop.queryInterface(id, object) : HostObject::queryInterface(id, object);
  }
  int32_t resizeView(vst3::IPlugView* view, vst3::ViewRect* rect) override {
    widths.push_back(rect->right);
    view->onSize(rect);
    return vst3::Ok;
  }
  void RunTimers() {
    // Goes through a copy, because a timer may unregister itself while it is called.
    for (vst3::ITimerHandler* timer : std::set(loop.timers)) timer->onTimer();
  }

  Loop loop;
  std::vector<int32_t> widths;  // that the view asked for
};
