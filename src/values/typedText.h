// Numbers as people type and paste them: "3,5", "+3.50 dB", "12kHz", "- 6". A comma is a decimal point; case and blanks
// don't matter. Whatever is left over makes the text meaningless, so that a slip of the hand changes nothing.
//
// All of these answer not-a-number for a text that means none.
#pragma once

#include <initializer_list>
#include <string>

#include "core/text/MString.h"

struct MTypedUnit {
  std::u16string_view name;  // in small letters, without blanks
  double factor = 1;
};

// The number, which stands alone or before one of the units.
double ParseTyped(const MString& text, std::initializer_list<MTypedUnit> units = {});
// The number, which stands alone or between the same words as the one in `shown`.
double ParseTypedLike(const MString& text, const MString& shown);
// 1 for "On", 0 for "Off".
double ParseOnOff(const MString& text);

// What values/units.h writes without a number, or with several.
double ParseTimeOrAuto(const MString& text);
double ParseSignalGeneratorMix(const MString& text);

// Whether both say the same: "25 % LEFT" and "25% left".
bool IsTypedLike(const MString& text, const MString& shown);
