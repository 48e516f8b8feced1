#pragma once

#include "core/text/MString.h"

// A path as other programs of this system write it, for all that a user reads: "/home/ann" for "C:/home/ann", and "/"
// for "C:". What has no drive stays as it is.
MString ToShownPath(const MString& path);
