/*
 * Limits a number from an attribute to -32767 to 32767, so 100000 becomes 32767.
 */
#include "gui/xml/attributes.h"

#include "core/text/MFormat.h"

void ReadSizeAttribute(MXMLItem& element, const MString& name, int32_t& field) {
  constexpr int32_t kLimit = INT16_MAX;
  if (const auto number = FindIntAttribute(element, name)) field = std::clamp(*number, -kLimit, kLimit);
}
