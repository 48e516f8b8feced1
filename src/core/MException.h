// The one exception type of the system: thrown by value, caught by reference.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

// What went wrong, for handlers that care; the message carries the detail.
enum MExceptionCode : int32_t {
  MExceptionGeneral = 0,           // bad index, bad state, bad text
  MExceptionNotImplemented = 1,    // the object does not offer this operation
  MExceptionBadArgument = 2,       // an argument outside its set
  MExceptionStreamData = 256,      // data not read or written, or damaged
  MExceptionOpenFailed = 257,      // a file, codec or compressor could not be made or opened
  MExceptionNotInitialized = 258,  // a stream used before it was opened
  MExceptionNetwork = 512,
  MExceptionHttp = 513,
  MExceptionGraphics = 768,
};

class MException {
 public:
  // Every throw site passes the empty string as `first`. Messages that a user may see are translated before they are
  // formatted: throw MException("", Format(Translate("Could not open file {0}."), name), MExceptionOpenFailed).
  MException(const MString& first, const MString& message, int32_t code)
      : m_first(first), m_message(message), m_code(code) {}
  virtual ~MException() = default;

  const MString& GetMessage() const { return m_message; }
  int32_t GetCode() const { return m_code; }

 private:
  MString m_first;
  MString m_message;
  int32_t m_code;
};
