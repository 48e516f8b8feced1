// The characters that markup spells as references: &amp; &lt; &gt; &apos; &quot; and &#10; for the line feed.
#pragma once

#include "core/text/MString.h"

class MMLEntityTable {
 public:
  static MString Encode(const MString& text);
  // Names are recognised in any letter case, and the character behind a name is taken for its ';'. Other references
  // stay as they are.
  static MString Decode(MString text);
};
