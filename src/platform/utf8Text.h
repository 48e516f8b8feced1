// Text to and from the UTF-8 that the operating system and the desktop use. Bytes that are no UTF-8 survive the way
// there and back.
#pragma once

#include <string>
#include <string_view>

std::string ToUtf8(std::u16string_view text);
std::u16string FromUtf8(std::string_view text);

// The longest start of the text that has at most that many bytes and cuts no character in two.
std::string_view CutUtf8(std::string_view text, size_t bytes);
