#include "widgets/lists/MItemFeatures.h"

#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"

void MItemFeatures::LoadFeaturesFromXML(MXMLItem& element) {
  if (const auto check = FindIntAttribute(element, "check")) m_check = CheckStateFromNumber(*check);
  ReadAttribute(element, "hascheckbox", hasCheckBox);
  ReadAttribute(element, "enabled", enabled);
}

MCheckBoxState CheckStateFromNumber(int32_t number) {
  return std::min(static_cast<MCheckBoxState>(number & 3), MCheckBoxState::Grayed);
}

void ReadCountAttribute(MXMLItem& element, const MString& name, int32_t least, int32_t& field) {
  constexpr int32_t kMost = 1000;
  if (const auto count = FindIntAttribute(element, name)) field = std::clamp(*count, least, kMost);
}

int32_t GetUnzoomedRowHeight(const MStyle& style, MStdMetric metric) {
  constexpr int32_t kUnit = 1000;
  const int64_t zoom = std::max(1, style.ScaleY(kUnit));
  return static_cast<int32_t>((int64_t{style.GetMetric(metric)} * kUnit + zoom - 1) / zoom);
}
