// What the file system offers beyond the standard library. Paths are native.
#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>
#include <system_error>

// The letters of the drives that paths inside the system may start with.
std::u16string_view GetDriveLetters();

// For reading; null when there is no regular file. A path may come from a stranger's preset, and devices and pipes can
// keep whoever opens or reads them waiting for ever.
std::FILE* OpenRegularFile(const std::string& path);
int64_t GetFileSize(std::FILE* file);
// Answers false when it stays as it is.
bool ResizeFile(std::FILE* file, int64_t size);

// Refuses when there is something named `to`.
std::error_code RenameWithoutOverwriting(const std::string& from, const std::string& to);

// Where a symbolic link leads, whether something is there or not; any other path as it is. So is a link that somebody
// else has put into a folder open to everybody.
std::string FollowLinks(const std::string& path);

constexpr size_t kLongestFileName = 255;  // in bytes
// The name of a file that belongs to another and lies beside it. A name that would be too long loses its end.
std::string AppendToFileName(const std::string& path, std::string_view end);

// Opens or makes a file that is there to be locked, and waits until nobody else has it: no other process, and no other
// caller in this one.
std::error_code LockFile(const std::string& path, int& file);
// The same for one that holds something. It must be there, and stays as it is.
std::error_code LockExistingFile(const std::string& path, int& file);
void UnlockFile(int file);
