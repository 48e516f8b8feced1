// Typed events. An event is a member of its sender; handlers are member functions of other objects:
//
//   MEvent<MOnNotifyParams> m_changed;                        in the sender
//   sender.m_changed.Connect(this, &MyWindow::OnChanged);     void MyWindow::OnChanged(MOnNotifyParams* params)
//   sender.m_changed.Connect(this, [this] { Refresh(); });    or a lambda, with or without params, while `this` lives
//   m_changed.Raise({nullptr, this});                         calls the handlers now, on this thread
//   m_changed.Post(&g_EventProcessor, {nullptr, this});       they run later, on the user interface's thread
//
// Any thread may connect, disconnect, post, cancel and destroy. Raise takes no lock: it belongs to the thread that owns
// the handlers' data. A handler may do anything, also destroy the event that called it.
#pragma once

#include <memory>
#include <type_traits>

#include "core/events/MEventProcessor.h"
#include "core/events/MEventTarget.h"

// The usual kind of handler: an object and its member function, or a lambda that goes with the object. The second
// argument of MEvent is a class like this one.
struct MHandlerNoAdditionals {
  template <class Params>
  class Record {
   public:
    template <class Target, class Owner>
    Record(Target* target, void (Owner::*method)(Params*))
        : m_target(target), m_method(static_cast<Method>(static_cast<void (Target::*)(Params*)>(method))) {}
    template <class Function>
    requires std::is_invocable_v<Function&, Params*> || std::is_invocable_v<Function&> Record(MEventTarget* target,
                                                                                              Function function)
        : m_target(target), m_function(new Function(std::move(function))), m_call(&CallFunction<Function>) {}

    MEventTarget* GetTarget() const { return m_target; }
    void Invoke(Params* params) const { m_call ? m_call(m_function.get(), params) : (m_target->*m_method)(params); }

   private:
    template <class Function>
    static void CallFunction(void* function, [[maybe_unused]] Params* params) {
      if constexpr (std::is_invocable_v<Function&, Params*>) {
        (*static_cast<Function*>(function))(params);
      } else {
        (*static_cast<Function*>(function))();
      }
    }

    using Method = void (MEventTarget::*)(Params*);
    MEventTarget* m_target;
    Method m_method = nullptr;
    std::shared_ptr<void> m_function;  // shared with the copy that runs, so that it may disconnect itself
    void (*m_call)(void*, Params*) = nullptr;
  };
};

// The handlers of one event or callback, in the order they were connected. Whoever calls them holds on to the list,
// because a handler may destroy its owner.
template <class Record>
class MHandlerList : public MList<Record> {
 public:
  // The count is read again before every call: handlers connect and disconnect.
  template <class Params>
  bool Call(Params* params) const {
    int32_t i = 0;
    for (; i < this->Count(); ++i) {
      const Record record = (*this)[i];
      record.Invoke(params);
    }
    return i > 0;
  }

  // Answers whether there were any.
  bool RemoveTarget(const MEventTarget* target) {
    const int32_t count = this->Count();
    for (int32_t i = 0; i < this->Count();) {
      if ((*this)[i].GetTarget() == target) {
        this->Remove(i);
      } else {
        ++i;
      }
    }
    return this->Count() < count;
  }
};

template <class Params, class Handler = MHandlerNoAdditionals>
class MEvent : public MEventBase {
 public:
  using Record = typename Handler::template Record<Params>;

  ~MEvent() override {
    MEventLock lock;
    if (m_processor) m_processor->RemoveEvent(this);
    for (const Record& record : *m_handlers) record.GetTarget()->RemoveEvent(this);
    m_handlers->Clear();
  }

  template <class Target, class Owner>
  void Connect(Target* target, void (Owner::*method)(Params*)) {
    ConnectHandler(Record(target, method));
  }
  template <class Function>
  requires std::is_class_v<Function>
  void Connect(MEventTarget* target, Function function) { ConnectHandler(Record(target, std::move(function))); }
  void ConnectHandler(const Record& record) {
    MEventLock lock;
    m_handlers->Append(record);
    record.GetTarget()->AddEvent(this);
  }
  void Disconnect(MEventTarget* target) override {
    MEventLock lock;
    if (m_handlers->RemoveTarget(target)) target->RemoveEvent(this);
  }

  bool HasHandlers() const {
    MEventLock lock;
    return !m_handlers->IsEmpty();
  }
  // Both answer whether there is a handler.
  bool Raise(Params params) {
    const auto handlers = m_handlers;
    return handlers->Call(&params);
  }
  bool Post(MEventProcessor* processor, Params params) {
    MEventLock lock;
    if (m_handlers->IsEmpty()) return false;
    m_processor = processor;
    params.processor = processor;
    m_queue.Append(std::move(params));
    processor->AddEvent(this);
    return true;
  }

  void ExecuteQueued(MEventLock& lock) override REQUIRES(GetEventLock());
  // Whether it has been posted, and its handlers are still to run.
  bool IsQueued() const {
    MEventLock lock;
    return !m_queue.IsEmpty();
  }
  void CancelQueued() override {
    MEventLock lock;
    if (m_queue.IsEmpty()) return;
    m_processor->RemoveEvent(this);
    m_queue.Clear();
  }

  // A handler that passes an event of another sender on, the way it came:
  //   source.Connect(&target, &MEvent<MOnNotifyParams>::Forward);
  void Forward(Params* params) {
    if (params->processor) {
      Post(params->processor, *params);
    } else {
      Raise(*params);
    }
  }

 protected:
  const MHandlerList<Record>& GetHandlers() const { return *m_handlers; }

 private:
  MEventProcessor* m_processor GUARDED_BY(GetEventLock()) = nullptr;  // of the latest post
  std::shared_ptr<MHandlerList<Record>> m_handlers = std::make_shared<MHandlerList<Record>>();
  MList<Params> m_queue GUARDED_BY(GetEventLock());  // oldest first
};

// The compiler can't follow a lock that the caller took and this releases.
template <class Params, class Handler>
void MEvent<Params, Handler>::ExecuteQueued(MEventLock& lock) NO_THREAD_SAFETY_ANALYSIS {
  if (m_queue.IsEmpty()) throw MException("", "Index out of range.", MExceptionGeneral);
  Params params = m_queue[0];
  m_queue.Remove(0);
  const auto handlers = m_handlers;
  const int32_t count = handlers->Count();
  lock.Release();

  // Handlers that are connected meanwhile wait for the next event.
  for (int32_t i = 0; i < count; ++i) {
    MEventLock reading;
    if (i >= handlers->Count()) return;
    const Record record = (*handlers)[i];
    reading.Release();
    record.Invoke(&params);
  }
}

// A list of handlers that are only ever called at once. The targets are not told: whoever owns the callback disconnects
// them, or they outlive it.
template <class Params, class Handler = MHandlerNoAdditionals>
class MCallback : public MObject {
 public:
  using Record = typename Handler::template Record<Params>;

  template <class Target, class Owner>
  void Connect(Target* target, void (Owner::*method)(Params*)) {
    MEventLock lock;
    m_handlers->Append(Record(target, method));
  }
  virtual void Disconnect(MEventTarget* target) {
    MEventLock lock;
    m_handlers->RemoveTarget(target);
  }
  void Call(Params params) {
    const auto handlers = m_handlers;
    handlers->Call(&params);
  }

 private:
  std::shared_ptr<MHandlerList<Record>> m_handlers = std::make_shared<MHandlerList<Record>>();
};
