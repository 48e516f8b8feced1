#include "io/files/SystemError.h"

#include <cerrno>

void ThrowSystemError(const MString& message, std::error_code error) {
  errno = error.value();
  throw MException("", error ? message + " " + GetLastErrorText() : message, MExceptionGeneral);
}
