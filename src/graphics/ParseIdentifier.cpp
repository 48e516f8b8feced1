/*
 * Turns the spelling of a drawing enum's member into its value through one shared template, which
 * answers a default for empty text and throws for an unknown one.
 */
#include "graphics/ParseIdentifier.h"

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "graphics/drawer/MDrawer.h"
#include "graphics/geometry.h"

namespace {

template <class E>
E Parse(const MString& text, E whenEmpty, const char* complaint) {
  if (text.IsEmpty()) return whenEmpty;
  // The value -1 marks a failed search, so no member of E may have it.
  constexpr E kNoMember = static_cast<E>(-1);
  const E member = FindIdentifier(text, kNoMember);
  if (member == kNoMember) throw MException("", Format(complaint, text), MExceptionGeneral);
  return member;
}

}  // namespace

MBitmapFill ParseBitmapFill(const MString& text) {
  return Parse(text, MBitmapFill::Stretch, "Invalid MBitmapFill identifier to parse ({0}).");
}

MColorOp ParseColorOp(const MString& text) {
  return Parse(text, MColorOp::Alphablend, "Invalid MColorOp identifier to parse ({0}).");
}

MAlignment ParseAlignment(const MString& text) {
  return Parse(text, MAlignment::CenterCenter, "Invalid MAlignment identifier to parse ({0}).");
}
