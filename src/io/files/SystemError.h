#pragma once

#include <system_error>

#include "core/MException.h"

// Throws the message with the operating system's text for the error behind it, when there is one.
[[noreturn]] void ThrowSystemError(const MString& message, std::error_code error = {});
