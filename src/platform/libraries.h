// Libraries that are loaded while the program runs. Paths are native.
#pragma once

#include <memory>
#include <string>

// Null when there is no such library.
void* LoadSharedLibrary(const std::string& path);
// The same for a library that keeps to its own functions where the program has others of the same names.
void* LoadPrivateLibrary(const std::string& path);
// Null when the library has no such function.
void* FindSharedFunction(void* library, const std::string& name);
void FreeSharedLibrary(void* library);
// The file that this code was loaded from.
std::string GetOwnLibraryPath();
// One more handle of it; null in a program. Whoever unloads the library waits for some of its threads: it isn't for
// them.
void* OpenOwnLibrary();
// The same for as long as somebody has a copy.
std::shared_ptr<void> HoldOwnLibrary();
