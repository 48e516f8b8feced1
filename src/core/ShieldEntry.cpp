#include "core/ShieldEntry.h"

#include "core/text/MFormat.h"

void ReportSystemException(MString) noexcept {}

void ReportSystemExceptionIn(const char* entry) noexcept {
  try {
    ReportSystemException(Format("SYSTEM EXCEPTION! {0}", entry));
  } catch (...) {
    // Out of memory while reporting: there is nothing left to tell.
  }
}
