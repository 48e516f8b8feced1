#include "io/files/contents.h"

#include <algorithm>

#include "core/MException.h"
#include "core/streams/MStream.h"
#include "core/text/Translate.h"

void ThrowInvalidContents(const MString& message) {
  throw MException("", Translate("Invalid file contents. ") + Translate(message), MExceptionStreamData);
}

int64_t CountBytesLeft(MStream& stream) { return std::max<int64_t>(stream.GetSize() - stream.GetPosition(), 0); }

void SkipBytes(MStream& stream, int64_t count) {
  stream.Seek(std::min(count, CountBytesLeft(stream)), MStream::FromCurrent);
}
