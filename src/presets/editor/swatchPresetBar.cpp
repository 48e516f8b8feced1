/*
 * Shows presets as rows of colour swatches in a preset bar. The installed function builds the bar
 * for a control, which then owns it. The bar draws each entry through Draw, while storing and
 * loading go on to the callbacks in MSwatchPresets.
 */
#include "presets/editor/swatchPresetBar.h"

#include "graphics/MBitmap.h"
#include "gui/controls/MControl.h"
#include "presets/editor/MPresetBar.h"
#include "styles/keys.h"
#include "widgets/colors/swatchPresets.h"

namespace {

class SwatchPresetBar : public MObject {
 public:
  SwatchPresetBar(MControl& captioned, MSwatchPresets presets)
      : m_presets(std::move(presets)),
        m_manager(*this, m_presets.library, MPresetNames::None),
        m_bar(captioned, m_manager, [this](MXMLItem& preset, MControl& window) { return Draw(preset, window); }) {
    if (m_presets.random) m_bar.CreateRandomButton();
    m_bar.CreatePresetBar(true, false);
  }

  void StorePreset(MXMLItem& preset) { m_presets.store(preset); }
  bool LoadPreset(MXMLItem& preset) {
    m_presets.load(preset);
    return true;
  }

 private:
  MContentDataRef Draw(const MXMLItem& preset, const MControl& window) const {
    const int32_t width = window.ScaleX(m_presets.swatchSize.width);
    const int32_t height = window.ScaleY(m_presets.swatchSize.height);
    const auto picture = std::make_shared<MBitmap>(width * static_cast<int32_t>(m_presets.attributes.size()), height);
    int32_t left = 0;
    for (const MString& attribute : m_presets.attributes) {
      // The rectangle includes its right and bottom edges, hence the minus one: at a width of 10
      // the first swatch covers 0 to 9 and the second begins at 10.
      picture->FillRect({left, 0, left + width - 1, height - 1}, ReadColorKey(preset, attribute, ""));
      left += width;
    }
    return picture;
  }

  // The order of these three matters: the manager is built from the library in `m_presets`, and
  // the bar from the manager.
  const MSwatchPresets m_presets;
  MPresetManagerT<SwatchPresetBar> m_manager;
  MPresetBar m_bar;
};

}  // namespace

void InstallSwatchPresetBar() {
  g_AddSwatchPresetBar = [](MControl& captioned, MSwatchPresets presets) {
    captioned.ownedObject = std::make_unique<SwatchPresetBar>(captioned, std::move(presets));
  };
}
