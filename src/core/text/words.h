// Names made of words: joining, cleaning and comparing them. Splitting and matching are operations of MString.
#pragma once

#include "core/containers/MStringList.h"
#include "core/text/MString.h"

// "a - b", or the one that is not empty.
MString JoinWithDash(const MString& a, const MString& b);

// Leaves letters and digits only, drops words that become empty, and joins a number to the word before it: "Low", "2",
// "-", "Cut" becomes "Low 2", "Cut".
void NormalizeWordList(MStringList& words);
