// What the readers of files share: XML, audio, pictures.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

class MStream;

// "Invalid file contents. " and what is wrong with them.
[[noreturn]] void ThrowInvalidContents(const MString& message);

// Sizes that a file claims are compared with this before memory is taken for them.
int64_t CountBytesLeft(MStream& stream);

// Goes to the end at most.
void SkipBytes(MStream& stream, int64_t count);
