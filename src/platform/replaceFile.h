// How a file gets new contents without ever losing the old ones. Paths are native.
#pragma once

#include <string>
#include <string_view>
#include <system_error>

// Writes a draft beside the file, which takes its place once it is safe on the disk: whatever happens before, the old
// file is still there. It keeps its permissions, and a link to it stays. Where only the file itself can be written to,
// room for the new contents is taken first, and the old ones are put back after a failure.
//
// Drafts of processes that were killed go when the same file is saved a day later.
//
// A private file is its owner's alone, also when others could read the old one.
std::error_code ReplaceFileContents(const std::string& path, std::string_view contents, bool isPrivate);
