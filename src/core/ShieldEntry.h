// Keeps every exception inside the module. Each function that a host or the operating system calls runs its body
// through ShieldEntry, which answers `fallback` when the body throws.
#pragma once

#include <utility>

#include "core/MException.h"

// Receives "SYSTEM EXCEPTION! {0}" with the entry's name for everything that is not an MException, and discards it.
void ReportSystemException(MString text) noexcept;

// Formats and hands over the report; never throws.
void ReportSystemExceptionIn(const char* entry) noexcept;

template <class Result, class Body>
Result ShieldEntry(const char* entry, Result fallback, Body&& body) noexcept {
  try {
    return std::forward<Body>(body)();
  } catch (const MException&) {
  } catch (...) {
    ReportSystemExceptionIn(entry);
  }
  return fallback;
}

template <class Body>
void ShieldEntry(const char* entry, Body&& body) noexcept {
  try {
    std::forward<Body>(body)();
  } catch (const MException&) {
  } catch (...) {
    ReportSystemExceptionIn(entry);
  }
}
