// Keeps every exception inside the module. Each function that a host or the operating system calls runs its body
// through ShieldEntry, which answers `fallback` when the body throws.
//
// Users hear nothing of it. A debug build tells on the error output what was thrown, and where:
//   MAudioPluginVSTAdapter::setChunk: The XML does not contain any elements.
#pragma once

#include <utility>

#include "core/MException.h"

// Tells of the exception that is being handled.
void ReportException(const char* entry) noexcept;

template <class Result, class Body>
Result ShieldEntry(const char* entry, Result fallback, Body&& body) noexcept {
  try {
    return std::forward<Body>(body)();
  } catch (...) {
    ReportException(entry);
  }
  return fallback;
}

template <class Body>
void ShieldEntry(const char* entry, Body&& body) noexcept {
  try {
    std::forward<Body>(body)();
  } catch (...) {
    ReportException(entry);
  }
}
