// The files that hold what the user has set, and that all instances of the plug-in share, in all processes: settings
// and libraries of presets. Nothing in them may ever be lost, so no copy is kept and written back.
#pragma once

#include <functional>

#include "core/text/MString.h"

class MXMLItem;

// Answers false for a damaged file; `root` then holds what can be read, from the beginning. A missing file holds
// nothing. Throws when the file is there but can't be read.
bool ReadSharedFile(const MString& file, MXMLItem& root);

// Gets the document, and whether that is all of it. Answers whether to save it. It must be quick: others wait.
using MSharedFileChange = std::function<bool(MXMLItem& root, bool isWhole)>;

// The one way in which such a file is written: locks it, reads it afresh, lets it be changed, and replaces it in one
// step. A damaged one is first copied to its name with ".damaged". Answers what the change did. Throws when the file
// can't be read or saved; it is then as it was.
bool ChangeSharedFile(const MString& file, const MString& rootName, const MSharedFileChange& change);
