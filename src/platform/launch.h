// Starting other programs.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Starts the program that arguments[0] names, found along PATH. Answers its exit code when it is waited for, else its
// process number; -1 when it cannot be started, with the reason in errno. The program has the standard streams and no
// other file of this process, and no signal is blocked in it.
int32_t StartProgram(const std::vector<std::string>& arguments, bool wait);

// Opens a file or an address with the program that the desktop has for it; answers as StartProgram does. The target is
// one argument and never reaches a shell. Tests put their own function here.
using DesktopOpener = int32_t(const std::string& target, bool wait);
extern DesktopOpener* g_OpenWithDesktop;
