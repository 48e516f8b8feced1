#include "gui/layouts/MLayoutOccupyBorder.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "gui/xml/attributes.h"

void MLayoutOccupyBorder::AddControl(MControl&) {
  throw MException("", Format(Translate("Service \"{0}\" is not implemented."), "add control to occupy-space layout"),
                   MExceptionNotImplemented);
}

void MLayoutOccupyBorder::LoadFromXML(MXMLItem& element) {
  MLayout::LoadFromXML(element);
  ReadSizeAttribute(element, "x1", x1);
  ReadSizeAttribute(element, "y1", y1);
  ReadSizeAttribute(element, "x2", x2);
  ReadSizeAttribute(element, "y2", y2);
}

MRect MLayoutOccupyBorder::Arrange(const MRect& free) {
  const int32_t left = free.left + x1;
  const int32_t top = free.top + y1;
  return {left, top, std::max(left, free.right - x2), std::max(top, free.bottom - y2)};
}

void MLayoutOccupyBorder::ComputeSize(MLayoutNeeds& needs, const SizeComputer&) {
  const int32_t width = x1 + x2;
  const int32_t height = y1 + y2;
  needs.usedWidth += width;
  needs.usedHeight += height;
  needs.innerWidth = std::max(0, needs.innerWidth - width);
  needs.innerHeight = std::max({0, needs.innerHeight - height, height});
  needs.ClearGaps();
}
