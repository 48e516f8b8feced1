// The identifiers of the drawing vocabulary, as definitions of styles and controls spell them, in any letter case.
// Unlike with FindIdentifier, a text that names no member throws.
#pragma once

#include <cstdint>

class MString;
enum class MAlignment : int32_t;
enum class MBitmapFill : int32_t;
enum class MColorOp : int32_t;

MBitmapFill ParseBitmapFill(const MString& text);  // the empty text is Stretch
MColorOp ParseColorOp(const MString& text);        // the empty text is Alphablend
MAlignment ParseAlignment(const MString& text);    // the empty text is the centre
