// The "{0}" formatter. Places are numbered, so a translated text may reorder them:
//
//   Format(Translate("Could not read {0} of {1} bytes."), read, size)
//
// Behind the number a place may tell how its value is written: {0:04} width 4 padded with zeros, {0x} hexadecimal,
// {0+} with a plus sign, {0.2} two digits after the point (4 when nothing is said). "{{" and "}}" are braces.
#pragma once

#include <concepts>
#include <memory>

#include "core/text/MString.h"

class MCompiledFormat;

class MFormat {
 public:
  // Throws when the text ends inside a place.
  explicit MFormat(const MString& format);

  // Each writes the next argument, in the order of the numbers. Bound text is never read for places again.
  MFormat& BindInt64(int64_t value);
  MFormat& BindUInt64(uint64_t value);
  MFormat& BindDouble(double value);
  MFormat& BindString(const MString& value);
  MFormat& BindCString(const char* value) { return BindString(value); }

  MString GetResult() const;

  template <class T>
  MFormat& Bind(const T& value) {
    if constexpr (std::signed_integral<T>) {
      return BindInt64(value);
    } else if constexpr (std::unsigned_integral<T>) {
      return BindUInt64(value);
    } else if constexpr (std::floating_point<T>) {
      return BindDouble(value);
    } else {
      return BindString(value);
    }
  }

 private:
  std::shared_ptr<MCompiledFormat> m_compiled;
};

template <class... Arguments>
MString Format(const MString& format, const Arguments&... arguments) {
  MFormat result(format);
  (result.Bind(arguments), ...);
  return result.GetResult();
}
