#include "richtext/MSTMLContent.h"

namespace {

MStdFont FindFont(MDrawer& drawer, const MFont& font) {
  for (size_t i = 0; i < IdentifiersOf(MStdFont{}).size(); ++i) {
    if (drawer.GetFont(static_cast<MStdFont>(i)) == &font) return static_cast<MStdFont>(i);
  }
  return MStdFont::Normal;
}

}  // namespace

MSTMLContent::MSTMLContent(const MString& markup, bool singleLine) {
  document.singleLineDefault = singleLine;
  document.Parse(markup);
}

int32_t MSTMLContent::GetMinimalWidth(MDrawer& drawer, MFont& font) {
  return document.GetMinimumWidth(drawer, FindFont(drawer, font));
}

int32_t MSTMLContent::GetHeight(MDrawer& drawer, MFont& font) {
  return document.GetMinimumHeight(drawer, FindFont(drawer, font));
}

int32_t MSTMLContent::GetWidthForHeight(MDrawer& drawer, MFont& font, int32_t height) {
  return document.GetWidthForHeight(drawer, height, FindFont(drawer, font));
}

MSize MSTMLContent::GetSizeForWidth(MDrawer& drawer, MFont& font, int32_t width) {
  MSize size;
  size.height = document.GetHeightForWidth(drawer, width, &size.width, FindFont(drawer, font));
  return size;
}

void MSTMLContent::Draw(MDrawer& drawer, MFont& font, const MRect& rect, MColor colour) {
  document.Draw(drawer, rect, false, FindFont(drawer, font), colour);
}

std::unique_ptr<MContentObject> ParseRichText(const MString& markup, bool singleLine) {
  return std::make_unique<MSTMLContent>(markup, singleLine);
}
