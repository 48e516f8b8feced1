// What the file system offers beyond the standard library. Paths are native.
#pragma once

#include <string>
#include <string_view>
#include <system_error>

// The letters of the drives that paths inside the system may start with.
std::u16string_view GetDriveLetters();

// Refuses when there is something named `to`.
std::error_code RenameWithoutOverwriting(const std::string& from, const std::string& to);
