// The queue of posted events. Any thread posts; the thread that runs the user interface drains the queue at fixed
// points of its message handling, and delivers in the order of the posts. A processor outlives the events that were
// posted to it.
#pragma once

#include "core/MObject.h"
#include "core/containers/MList.h"
#include "core/events/MEventLock.h"

class MEventBase;

class MEventProcessor : public MObject {
 public:
  // Delivers everything that is queued, and what is posted meanwhile. Handlers may post, cancel, destroy events or
  // drain the queue themselves. What a handler throws ends the call; the next one goes on behind it.
  void ExecuteEvents();

  // For threads that have posted: tells the draining thread to look. The window system polls, so this does nothing.
  virtual void Wake() {}

  // Kept by the events: one entry for each of their queued parameters.
  void AddEvent(MEventBase* event);
  void RemoveEvent(MEventBase* event);

 private:
  MList<MEventBase*> m_queue GUARDED_BY(GetEventLock());  // oldest first
};

// The module's own, which every poster uses.
extern MEventProcessor g_EventProcessor;
