#include "richtext/MSTML.h"

#include "richtext/MSTMLParser.h"

namespace {

constexpr uint32_t kNoKey = 0xFFFFFFFF;

}  // namespace

MSTML::MSTML(const MSTML& other)
    : MSTMLContainer(other),
      singleLineDefault(other.singleLineDefault),
      m_pictures(other.m_pictures),
      m_pass(other.m_pass) {}

void MSTML::Parse(const MString& markup) { MSTMLParser(*this, m_openRows, singleLineDefault).Parse(markup); }

void MSTML::RegisterPicture(uint32_t key, Picture picture) {
  if (key != kNoKey) m_pictures.push_back({key, picture});
}

const MBitmap* MSTML::FindImage(uint32_t key, MDrawer& drawer) const {
  const auto entry = std::ranges::find(m_pictures, key, &PictureEntry::key);
  if (entry == m_pictures.end()) return nullptr;
  if (const auto* icon = std::get_if<MStdIcon>(&entry->picture)) return drawer.GetBitmap(*icon);
  if (const auto* bitmap = std::get_if<MStdBitmap>(&entry->picture)) return drawer.GetSecondaryBitmap(*bitmap);
  return std::get<const MBitmap*>(entry->picture);
}

MSTMLContext MSTML::MakeContext(MDrawer& drawer, MStdFont font, MColor color) {
  return {*this, drawer, font == MDrawer::kControlFont ? MStdFont::Normal : font,
          color.alpha > 0 ? color : drawer.GetColor(MStdColor::Text), ++m_pass};
}

void MSTML::Draw(MDrawer& drawer, const MRect& rect, bool inverted, MStdFont font, MColor color) {
  const MSTMLContext context = MakeContext(drawer, font, color);
  const MRect area = ClampRect(rect.left, rect.top, rect.right, rect.bottom);
  Layout(context, area.right - area.left + 1, area.bottom - area.top + 1);
  Paint(context, area, inverted);
}

int32_t MSTML::GetHeightForWidth(MDrawer& drawer, int32_t width, int32_t* usedWidth, MStdFont font) {
  int32_t used = 0;
  const int32_t height = Measure(MakeContext(drawer, font), width, used);
  if (usedWidth) *usedWidth = ClampPixels(used);
  return ClampPixels(height);
}

int32_t MSTML::GetWidthForHeight(MDrawer& drawer, int32_t height, MStdFont font) {
  const MSTMLContext context = MakeContext(drawer, font);
  int32_t used = 0;
  int32_t narrow = ClampPixels(MinimumWidth(context));
  Measure(context, kUnlimitedLength, used);
  int32_t wide = ClampPixels(used);
  while (wide - narrow > 1) {
    const int32_t middle = (narrow + wide) / 2;
    (Measure(context, middle, used) > height ? narrow : wide) = middle;
  }
  return wide;
}

int32_t MSTML::GetMinimumWidth(MDrawer& drawer, MStdFont font) {
  return ClampPixels(MinimumWidth(MakeContext(drawer, font)));
}

int32_t MSTML::GetMinimumHeight(MDrawer& drawer, MStdFont font) {
  return ClampPixels(MinimumHeight(MakeContext(drawer, font)));
}
