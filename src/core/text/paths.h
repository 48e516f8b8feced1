// Paths as texts: taking them apart and joining them, without asking the file system. MFile (io/files) does the rest.
//
// Paths inside the system are absolute, start with a drive and use "/"; "C:" is the root of the file system.
#pragma once

#include <string>
#include <string_view>

#include "core/text/MString.h"

// The text behind the last backslash, else behind the last slash, else all of it.
MString GetFileName(const MString& path);
// The file name's text behind its last '.', or the empty string.
MString GetFileExtension(const MString& path);
// The file name without its extension.
MString GetFileBaseName(const MString& path);
// The whole path without its extension. A '.' at the very end stays.
MString StripFileExtension(const MString& path);
// Exchanges the extension, or appends it when there is none.
MString ReplaceFileExtension(const MString& path, const MString& extension);
MString AppendExtension(const MString& name, const MString& extension);
// The text before the last backslash, else before the last slash, else the empty string.
MString GetPathDirectory(const MString& path);

// Joins the two with "/". Each ".." at the start of the relative path takes a component off the base; "." stays as it
// is. An empty part gives the other one.
MString CombinePath(MString base, MString relative);
// A path that is given relative to the folder of another file.
MString ResolveRelativePath(const MString& relative, const MString& file);
// The directory as seen from the base; unchanged when they share nothing.
MString GetRelativePath(const MString& directory, const MString& base);

// Crossing the border to the operating system, see platform/paths.h.
std::string PathToNative(const MString& path);
MString PathFromNative(std::string_view path);
