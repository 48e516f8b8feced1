// What events tell their handlers. Every record starts with the processor that it was posted through, null when the
// event was raised at once; events with parameters of their own define them beside their sender.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

class MControl;
class MEventProcessor;
class MObject;
class MThread;

struct MOnNotifyParams {
  MEventProcessor* processor = nullptr;
  MObject* sender = nullptr;
};

struct MOnThreadNotifyParams {
  MEventProcessor* processor = nullptr;
  MThread* thread = nullptr;
};

struct MOnClickParams {
  MEventProcessor* processor = nullptr;
  MControl* sender = nullptr;
  int32_t x = 0;  // in the root window
  int32_t y = 0;
};

template <class T>
struct MOnItemParams {
  MEventProcessor* processor = nullptr;
  MObject* sender = nullptr;
  T item = {};
};

struct MOnStringParams {
  MEventProcessor* processor = nullptr;
  MObject* sender = nullptr;
  MString text;
};
