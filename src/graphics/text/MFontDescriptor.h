// What is known of a font without opening it: where its file is, how it is called, and whether it is bold or italic.
#pragma once

#include "core/MObject.h"
#include "core/text/MString.h"

struct FT_FaceRec_;

class MFontDescriptor : public MObject {
 public:
  // Takes the name and the styles of an open face.
  void SetFromFace(const FT_FaceRec_& face);

  // Negative, 0 or positive. By name, whatever the letter case and accents; of one name the plain face comes first and
  // the one that is bold and italic last.
  int32_t Compare(const MFontDescriptor& other) const;

  MString file;  // empty for a font that was opened from memory
  MString name;  // the family, and the style unless it is a usual one: "DejaVu Sans", "DejaVu Sans Condensed"
  bool isBold = false;
  bool isItalic = false;
};
