#include "gui/xml/attributes.h"

#include "core/text/MFormat.h"

void ReadSizeAttribute(MXMLItem& element, const MString& name, int32_t& field) {
  constexpr int32_t kLimit = INT16_MAX;
  if (const auto number = FindIntAttribute(element, name)) field = std::clamp(*number, -kLimit, kLimit);
}

MAlignment ParseAlignment(const MString& text) {
  constexpr auto kUnknown = static_cast<MAlignment>(-1);
  const MAlignment alignment = FindIdentifier(text, kUnknown);
  if (alignment != kUnknown) return alignment;
  throw MException("", Format("Invalid MAlignment identifier to parse ({0}).", text), MExceptionGeneral);
}
