// Lets GoogleTest print the system's texts.
#pragma once

#include <gtest/gtest-printers.h>

#include <ostream>
#include <string>

#include "core/containers/MSharedBuffer.h"
#include "core/text/MString.h"

inline std::string Utf8(const MString& text) {
  const MSharedBuffer bytes = text.ToUTF8Buffer(false);
  return {reinterpret_cast<const char*>(bytes.Data()), static_cast<size_t>(bytes.Size())};
}

inline void PrintTo(const MString& text, std::ostream* out) { *out << '"' << Utf8(text) << '"'; }

// A plain text is printed as one, too, where it is compared with such a text. Otherwise it would be an address.
template <>
class testing::internal::FormatForComparison<const char*, MString> {
 public:
  static std::string Format(const char* text) { return PrintToString(std::string(text)); }
};
