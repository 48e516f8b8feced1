// The identifiers of the drawing vocabulary, as definitions of styles and controls spell them, in any letter case.
// Unlike with FindIdentifier, a text that names no member throws.
#pragma once

#include "values/Enumerations.h"

MBitmapFill ParseBitmapFill(const MString& text);  // the empty text is Stretch
MColorOp ParseColorOp(const MString& text);        // the empty text is Alphablend
MAlignment ParseAlignment(const MString& text);    // the empty text is the centre
