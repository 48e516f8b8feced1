// Paths inside the system are absolute, start with a drive and use "/": "C:" is the root of the file system. The first
// two functions are the border; every path that comes from or goes to the operating system passes through one of them.
#pragma once

#include <string>
#include <string_view>

// "C:/home/a" becomes "/home/a", in UTF-8. A path without a drive is taken as it is.
std::string ToNativePath(std::u16string_view path);

// "/home/a" becomes "C:/home/a".
std::u16string FromNativePath(std::string_view path);

// Tests may put "C:" somewhere else, while no other thread uses paths: a folder without a slash at its end. Empty is
// the root of the file system. A path from outside that folder is taken as lying in it.
void SetDriveRoot(std::string_view folder);
