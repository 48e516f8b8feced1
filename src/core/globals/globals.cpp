#include "core/globals/globals.h"

#include <type_traits>

#include "core/events/MEventLock.h"
#include "core/events/MEventProcessor.h"

namespace {

// Never destroyed, because the destructors of other globals take it.
static_assert(std::is_trivially_destructible_v<MLock>);
constinit MLock g_OwnEventLock;

}  // namespace

constinit std::atomic<MLock*> g_EventLock = &g_OwnEventLock;
constinit std::atomic<bool> g_ModuleUnloading = false;

// Made before the globals of other files, and so released behind them.
[[gnu::init_priority(101)]] constinit MEventProcessor g_EventProcessor;
