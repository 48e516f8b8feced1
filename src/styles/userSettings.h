// The style that the user has chosen, which is kept in the file "Style.cfg" of the module's data folder.
#pragma once

#include <memory>

#include "core/text/MString.h"

class MStyle;

// A style with its package and settings, for the window manager to initialize. Without readable settings it is the
// light one, and without a sound package the module's own.
std::unique_ptr<MStyle> CreateUserStyle(const MString& dataFolder);
void SaveUserStyle(const MStyle& style, const MString& dataFolder);
// The next start is like the first. A file that can't be deleted stays, silently.
void ForgetUserStyle(const MString& dataFolder);
