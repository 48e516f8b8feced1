// The hook that every text a user reads passes through, before it is formatted.
#pragma once

#include "core/text/MString.h"

// The translation of the text, or the text itself when there is none. The context tells apart equal texts that are
// used in different places; messages have none.
MString Translate(const MString& text, const MString& context = {});
