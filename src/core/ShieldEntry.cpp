/*
 * Sorts the exception in flight by type and prints it to stderr in debug builds; otherwise it does
 * nothing.
 */
#include "core/ShieldEntry.h"

#ifdef TESSIVAR_DEBUG

#include <cstdio>
#include <exception>

#include "core/containers/MSharedBuffer.h"

void ReportException(const char* entry) noexcept {
  try {
    // Throws the current exception again to learn its type. This needs an active handler: without
    // one, a bare throw ends the program.
    throw;
  } catch (const MException& exception) {
    const MSharedBuffer message = exception.GetMessage().ToUTF8Buffer(true);
    std::fprintf(stderr, "%s: %s\n", entry, reinterpret_cast<const char*>(message->data));
  } catch (const std::exception& exception) {
    std::fprintf(stderr, "SYSTEM EXCEPTION! %s: %s\n", entry, exception.what());
  } catch (...) {
    std::fprintf(stderr, "SYSTEM EXCEPTION! %s\n", entry);
  }
}

#else

void ReportException(const char*) noexcept {}

#endif
