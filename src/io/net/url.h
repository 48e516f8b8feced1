// Web addresses as texts.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

// "http://host:port/path": the scheme is dropped, the path begins with "/", and the port is 80 when none is given.
void ParseURL(const MString& url, MString& host, MString& path, uint16_t& port);

// For the path of a request: blanks, control characters and everything beyond ASCII become "%20" and the like.
MString EncodeURLPath(const MString& path);

// For a value in a query: everything but ASCII letters and digits is encoded. Both look at the low 8 bits of a
// character; EncodeURLValueUTF8 encodes the bytes of the text's UTF-8 form instead.
MString EncodeURLValue(const MString& value);
MString EncodeURLValueUTF8(const MString& value);
