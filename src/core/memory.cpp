#include "core/memory.h"

#include <cstdlib>

#include "core/MException.h"
#include "core/text/Translate.h"

MLibraryFunctionTable g_LibraryFunctions = {MemoryAllocate, MemoryFree, MemoryReallocate, [] {}, [] {}};

namespace {

void* OrThrow(void* block) {
  if (!block) RaiseOutOfMemory();
  return block;
}

}  // namespace

void RaiseOutOfMemory() { throw MException("", Translate("Out of memory."), MExceptionGeneral); }

void* MemoryAllocate(size_t size) { return OrThrow(std::malloc(size ? size : 1)); }

void MemoryFree(void* block) {
  if (!block) throw MException("", "NULL cannot be released.", MExceptionGeneral);
  std::free(block);
}

void* MemoryReallocate(void* block, size_t size) {
  if (size == 0) {
    if (block) g_LibraryFunctions.free(block);
    return nullptr;
  }
  if (!block) return g_LibraryFunctions.allocate(size);
  return OrThrow(std::realloc(block, size));
}
