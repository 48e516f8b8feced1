/*
 * Defines the one shared random state, seeded from the low 32 bits of a millisecond count.
 */
#include "core/MRandom.h"

#include <chrono>

std::atomic<uint32_t> g_RandomState(static_cast<uint32_t>(
    std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch())
        .count()));
