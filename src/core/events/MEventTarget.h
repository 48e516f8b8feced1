// The base of every object that handles events. It knows the events it is connected to, and disconnects itself from all
// of them when it is destroyed: no event calls into an object that is gone.
#pragma once

#include "core/MObject.h"
#include "core/containers/MList.h"
#include "core/events/MEventLock.h"

class MEventBase;

class MEventTarget : public MObject {
 public:
  MEventTarget() = default;
  MEventTarget(const MEventTarget&) = delete;
  MEventTarget& operator=(const MEventTarget&) = delete;
  ~MEventTarget() override;

  // Kept by the events themselves.
  void AddEvent(MEventBase* event);
  void RemoveEvent(MEventBase* event);

 private:
  MList<MEventBase*> m_events GUARDED_BY(GetEventLock());  // each once
};

// What all events have in common, whatever their parameters.
class MEventBase : public MEventTarget {
 public:
  // Delivers the oldest of the queued parameters. The caller's lock is released for the handlers.
  virtual void ExecuteQueued(MEventLock& lock) REQUIRES(GetEventLock()) = 0;
  // Drops everything that is queued.
  virtual void CancelQueued() = 0;
  // Removes every handler of the target.
  virtual void Disconnect(MEventTarget* target) = 0;
};
