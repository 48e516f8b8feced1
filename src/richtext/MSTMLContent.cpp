#include "richtext/MSTMLContent.h"

MSTMLContent::MSTMLContent(const MString& markup, bool singleLine) {
  document.singleLineDefault = singleLine;
  document.Parse(markup);
}

int32_t MSTMLContent::GetMinimalWidth(MDrawer& drawer, MStdFont font) { return document.GetMinimumWidth(drawer, font); }

int32_t MSTMLContent::GetHeight(MDrawer& drawer, MStdFont font) { return document.GetMinimumHeight(drawer, font); }

int32_t MSTMLContent::GetWidthForHeight(MDrawer& drawer, MStdFont font, int32_t height) {
  return document.GetWidthForHeight(drawer, height, font);
}

MSize MSTMLContent::GetSizeForWidth(MDrawer& drawer, MStdFont font, int32_t width) {
  MSize size;
  size.height = document.GetHeightForWidth(drawer, width, &size.width, font);
  return size;
}

void MSTMLContent::Draw(MDrawer& drawer, MStdFont font, const MRect& rect, MColor color) {
  document.Draw(drawer, rect, false, font, color);
}

std::unique_ptr<MContentObject> ParseRichText(const MString& markup, bool singleLine) {
  return std::make_unique<MSTMLContent>(markup, singleLine);
}
