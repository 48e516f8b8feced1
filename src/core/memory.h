// The module's memory functions. Blocks that one module of the framework allocates may be freed by another: a host
// built on the same framework hands over its own table when it loads this module.
#pragma once

#include <cstddef>

struct MLibraryFunctionTable {
  void* (*allocate)(size_t size);
  void (*free)(void* block);
  void* (*reallocate)(void* block, size_t size);
  void (*reserved1)();
  void (*reserved2)();
};
extern MLibraryFunctionTable g_LibraryFunctions;

// Throws "Out of memory.".
void* MemoryAllocate(size_t size);
[[noreturn]] void RaiseOutOfMemory();

// Throws "NULL cannot be released." for null.
void MemoryFree(void* block);

// Size 0 frees the block and answers null; a null block allocates. When memory has run out it throws "Out of memory."
// and the old block is as it was.
void* MemoryReallocate(void* block, size_t size);
