#include "core/events/PostToUI.h"

constinit std::atomic<void (*)()> g_WakeWindowSystem{nullptr};
