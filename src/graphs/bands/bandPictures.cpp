#include "graphs/bands/bandPictures.h"

#include <map>
#include <mutex>
#include <string>

#include "core/ShieldEntry.h"
#include "dsp/filters/FilterType.h"
#include "graphics/MBitmap.h"
#include "io/xml/MResourcePackage.h"
#include "io/xml/embeddedResources.h"

namespace {

// `finish` gets the picture once, after it was loaded.
template <class Finish>
const MBitmap& GetImage(const std::string& id, Finish finish) {
  static std::mutex mutex;
  static std::map<std::string, MBitmap> images;
  const std::scoped_lock guard(mutex);
  const auto [entry, isNew] = images.try_emplace(id);
  MBitmap& image = entry->second;
  if (!isNew) return image;
  ShieldEntry("Load point image", [&] {
    MMemoryStream embedded(g_EmbeddedResources.data, g_EmbeddedResources.size);
    MResourcePackage resources;
    resources.AttachMemoryStream(embedded);
    image.LoadTGAFromResource(resources, id.c_str());
    finish(image);
  });
  return image;
}

}  // namespace

MColor GetBandColor(int32_t band) {
  MColor color(0, 0, 0);
  color.FromHSV(static_cast<uint8_t>(band % 8 == 0 ? 0 : band % 8 * 32 - 1), 200, 150);
  return color;
}

const MBitmap& GetBandPointImage(int32_t band) {
  return GetImage("eqeqpoint" + std::to_string(band + 1),
                  [band](MBitmap& image) { image.ReplaceHue(GetBandColor(band)); });
}

const MBitmap& GetFilterTypeImage(const MFilterTypeInfo& type) {
  return GetImage(std::string("eq") + type.image, [](MBitmap&) {});
}
