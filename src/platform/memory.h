#pragma once

#include <cstddef>

// Asks for large pages behind a big block that is about to be filled, which spares most of the time that its first use
// costs. Changes nothing else.
void PreferLargePages(void* block, size_t size);
