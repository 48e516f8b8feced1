/*
 * Gives each text back unchanged and ignores the context.
 */
#include "core/text/Translate.h"

MString Translate(const MString& text, const MString&) { return text; }
