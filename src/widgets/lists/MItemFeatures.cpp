/*
 * Reads the features that items share from XML, with stored numbers brought into their valid
 * range.
 */
#include "widgets/lists/MItemFeatures.h"

#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"
#include "widgets/unscale.h"

void MItemFeatures::LoadFeaturesFromXML(MXMLItem& element) {
  if (const auto check = FindIntAttribute(element, "check")) m_check = CheckStateFromNumber(*check);
  ReadAttribute(element, "hascheckbox", hasCheckBox);
  ReadAttribute(element, "enabled", enabled);
}

MCheckBoxState CheckStateFromNumber(int32_t number) {
  // Only the two lowest bits count, so 5 is read as 1; a state above Grayed becomes Grayed.
  return std::min(static_cast<MCheckBoxState>(number & 3), MCheckBoxState::Grayed);
}

void ReadCountAttribute(MXMLItem& element, const MString& name, int32_t least, int32_t& field) {
  constexpr int32_t kMost = 1000;
  // A missing attribute leaves the field as it was; 5000 becomes 1000.
  if (const auto count = FindIntAttribute(element, name)) field = std::clamp(*count, least, kMost);
}

int32_t GetUnzoomedRowHeight(const MStyle& style, MStdMetric metric) {
  return UnscaleY(style, style.GetMetric(metric));
}
