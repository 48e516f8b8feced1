#include "graphs/bands/bandPictures.h"

#include <map>
#include <mutex>
#include <string>

#include "core/ShieldEntry.h"
#include "dsp/filters/FilterType.h"
#include "graphics/MBitmap.h"
#include "gui/controls/MControl.h"
#include "io/xml/MResourcePackage.h"
#include "io/xml/embeddedResources.h"

namespace {

// In percent, and alike in both directions, so that discs stay round. A little larger, a picture would only be blurred.
int32_t GetPictureZoom(const MControl& shownIn) {
  const int32_t zoom = std::min(shownIn.ScaleX(100), shownIn.ScaleY(100));
  return zoom >= 150 ? zoom : 100;
}

// `finish` gets the picture once, after it was loaded.
template <class Finish>
const MBitmap& GetImage(const std::string& id, const MControl& shownIn, Finish finish) {
  static std::mutex mutex;
  static std::map<std::pair<std::string, int32_t>, MBitmap> images;
  const int32_t zoom = GetPictureZoom(shownIn);
  const std::scoped_lock guard(mutex);
  const auto [entry, isNew] = images.try_emplace({id, zoom});
  MBitmap& image = entry->second;
  if (!isNew) return image;
  ShieldEntry("Load point image", [&] {
    MMemoryStream embedded(g_EmbeddedResources.data, g_EmbeddedResources.size);
    MResourcePackage resources;
    resources.AttachMemoryStream(embedded);
    image.LoadTGAFromResource(resources, id.c_str());
    finish(image);
    // What has a pixel at its centre keeps one.
    const auto zoomed = [zoom](int32_t size) { return (size * zoom / 100) | (size & 1); };
    image.Resize(zoomed(image.GetWidth()), zoomed(image.GetHeight()));
  });
  return image;
}

}  // namespace

MColor GetBandColor(int32_t band) {
  MColor color(0, 0, 0);
  color.FromHSV(static_cast<uint8_t>(band % 8 == 0 ? 0 : band % 8 * 32 - 1), 200, 150);
  return color;
}

const MBitmap& GetBandPointImage(int32_t band, const MControl& shownIn) {
  return GetImage("eqeqpoint" + std::to_string(band + 1), shownIn,
                  [band](MBitmap& image) { image.ReplaceHue(GetBandColor(band)); });
}

const MBitmap& GetFilterTypeImage(const MFilterTypeInfo& type, const MControl& shownIn) {
  return GetImage(std::string("eq") + type.image, shownIn, [](MBitmap&) {});
}
