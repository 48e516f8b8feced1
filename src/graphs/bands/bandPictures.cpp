#include "graphs/bands/bandPictures.h"

#include <map>
#include <span>
#include <string>

#include "core/ShieldEntry.h"
#include "dsp/filters/FilterType.h"
#include "graphics/MBitmap.h"
#include "gui/controls/MControl.h"
#include "gui/style/MStyle.h"
#include "io/xml/MResourcePackage.h"
#include "io/xml/embeddedResources.h"

namespace {

// In percent, and alike in both directions, so that discs stay round. A little larger, a picture would only be blurred.
int32_t GetPictureZoom(const MControl& shownIn) {
  const int32_t zoom = std::min(shownIn.ScaleX(100), shownIn.ScaleY(100));
  return zoom >= 150 ? zoom : 100;
}

struct Picture {
  MBitmap image;
  MColor color;  // that it was made for
};

// `paint` gets the picture once for each colour, after it was loaded.
template <class Paint>
const MBitmap& GetImage(const std::string& id, const MControl& shownIn, MColor color, Paint paint) {
  static std::map<std::pair<std::string, int32_t>, Picture> pictures;
  const int32_t zoom = GetPictureZoom(shownIn);
  const auto [entry, isNew] = pictures.try_emplace({id, zoom});
  auto& [image, paintedColor] = entry->second;
  if (!isNew && paintedColor == color) return image;
  paintedColor = color;
  ShieldEntry("Load point image", [&] {
    MMemoryStream embedded(g_EmbeddedResources.data, g_EmbeddedResources.size);
    MResourcePackage resources;
    resources.AttachMemoryStream(embedded);
    image.LoadTGAFromResource(resources, id.c_str());
    // What has a pixel at its centre keeps one.
    const auto zoomed = [zoom](int32_t size) { return (size * zoom / 100) | (size & 1); };
    const MSize size = {zoomed(image.GetWidth()), zoomed(image.GetHeight())};
    if (zoom > 100) image.LoadTGAFromResource(resources, (id + "@2x").c_str());
    paint(image, color);
    image.Resize(size.width, size.height);
  });
  return image;
}

// The accent, and some of the text's colour, without which it would be lost on the button that is chosen.
MColor GetCurveColor(const MStyle& style) {
  const MColor accent = style.GetColor(MStdColor::Highlight), text = style.GetColor(MStdColor::Text);
  const auto mix = [](int32_t most, int32_t some) { return static_cast<uint8_t>((3 * most + some) / 4); };
  return {mix(accent.red, text.red), mix(accent.green, text.green), mix(accent.blue, text.blue)};
}

}  // namespace

MColor GetBandColor(int32_t band) {
  MColor color(0, 0, 0);
  color.FromHSV(static_cast<uint8_t>(band % 8 == 0 ? 0 : band % 8 * 32 - 1), 200, 150);
  return color;
}

const MBitmap& GetBandPointImage(int32_t band, const MControl& shownIn) {
  return GetImage("eqeqpoint" + std::to_string(band + 1), shownIn, GetBandColor(band),
                  [](MBitmap& image, MColor color) { image.ReplaceHue(color); });
}

const MBitmap& GetFilterTypeImage(const MFilterTypeInfo& type, const MControl& shownIn) {
  return GetImage(std::string("eq") + type.image, shownIn, GetCurveColor(shownIn.GetStyle()),
                  [](MBitmap& image, MColor color) {
                    for (int32_t y = 0; y < image.GetHeight(); ++y) {
                      for (MColor& pixel : std::span(image.GetRow(y), image.GetWidth()))
                        pixel = {color.red, color.green, color.blue, pixel.alpha};
                    }
                  });
}
