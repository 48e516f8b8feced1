#include "product/editor/MBandsPanel.h"

#include <optional>

#include "core/text/Translate.h"
#include "dsp/editor/equalizer/MBandBindings.h"
#include "dsp/editor/equalizer/bandValues.h"
#include "dsp/filters/FilterType.h"
#include "graphs/bands/bandPictures.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "widgets/buttons/MButton.h"
#include "widgets/labels/MStatic.h"

namespace {

constexpr int32_t kButtonColumns = 2;
constexpr struct {
  const char* name;
  const char* title;
} kHeaders[] = {{"headerfreq", "Frequency"},     {"headerq", "Q"},           {"headergain", "Gain"},
                {"headerdynamics", "Dynamics"},  {"headerattack", "Attack"}, {"headerrelease", "Release"},
                {"headerthreshold", "Threshold"}};

}  // namespace

class MBandsPanel::Row : public MEventTarget {
 public:
  Row(MLayoutGrid& grid, MBandEditor<OmbrellProcessor>& editor, int32_t index)
      : m_grid(grid), m_bindings(editor, index), m_band(m_bindings.band), m_number(MString::FromInt64(index + 1)) {
    AddButtons();
    AddSliders();
    UpdateBandTypeControls();
    editor.refreshEvent.Connect(this, [this] { UpdateBandTypeControls(); });
  }

 private:
  void AddButtons() {
    MContentDataRef on = MContentDataRef(&GetBandPointImage(m_bindings.index)).WithBorder(2, 0), off = on;
    off.MakeUnique().imageOpacity = kDisabledBandOpacity;
    auto& enable = m_grid.Add<MButton>("enable" + m_number, off);
    enable.SetSwitchedContent(on);
    enable.rightClickEvent.Connect(this, [this] { ShowBandWindow(); });
    m_bindings.Bind(enable, m_band.enabled, BandParameter::Enable);

    m_typeButton = &m_grid.Add<MButton>("type" + m_number, "", [this] { ShowBandWindow(); });
    m_typeButton->rightClickEvent.Connect(
        this, [this] { m_bindings.editor.ShowAdvancedDynamicSettings(m_bindings.index, MBandWindowMode::Staying); });
    enable.layoutRatioX = m_typeButton->layoutRatioX = 0;
  }

  void AddSliders() {
    using enum BandParameter::Index;
    auto& dynamics = m_band.dynamics;
    AddSlider("freq", MakeBandFrequencyValue(m_bindings.index, MDynamicBandPoint::kCount), m_band.x, Frequency);
    m_q = AddSlider("q", MakeBandQValue(m_band), m_band.width, Q);
    m_gainSliders = {AddSlider("gain", MakeBandGainValue(), m_band.y, Gain),
                     AddSlider("dynamics", MakeBandGainValue(), dynamics.depth, Dynamics)};
    AddSlider("attack", MakeBandAttackValue(MZeroTime::AsNumber), dynamics.attack, Attack);
    AddSlider("release", MakeBandReleaseValue(MZeroTime::AsNumber), dynamics.release, Release);
    AddSlider("threshold", MakeBandThresholdValue(), dynamics.threshold, Threshold);
  }

  MControl* AddSlider(const char* name, MValueHolder value, double& setting, BandParameter::Index parameter) {
    auto& slider = m_grid.Add<MTracker>(name + m_number, std::move(value));
    m_bindings.Bind(slider, setting, parameter);
    return m_sliders.emplace_back(&slider);
  }

  void ShowBandWindow() { m_bindings.editor.ShowBandWindow(m_bindings.index, MBandWindowMode::Staying); }

  void UpdateBandTypeControls() {
    const MBandType type = m_bindings.Read(m_band.type);
    const bool isEnabled = m_bindings.Read(m_band.enabled);
    const MFilterTypeInfo& info = GetFilterTypeInfo(type);
    if (std::exchange(m_shownType, type) != type) {
      m_typeButton->SetContent(MContentDataRef(&GetFilterTypeImage(info)).WithBorder(3, 0));
      m_q->Actualise();  // some types write it differently
    }
    for (MControl* slider : m_sliders) {
      const bool isGain = std::ranges::count(m_gainSliders, slider) > 0;
      slider->SetEnabled(isEnabled && (info.hasGain || !isGain) && (info.hasQ || slider != m_q));
    }
  }

  MLayoutGrid& m_grid;
  MBandBindings<OmbrellProcessor> m_bindings;
  MDynamicBandPoint& m_band;
  const MString m_number;

  MButton* m_typeButton = nullptr;
  std::optional<MBandType> m_shownType;
  std::vector<MControl*> m_sliders;
  std::array<MControl*, 2> m_gainSliders = {};
  MControl* m_q = nullptr;
};

MBandsPanel::MBandsPanel(MControl* parentControl, const MString& panelName, MBandEditor<OmbrellProcessor>& editor)
    : MCollapsiblePanel(parentControl, panelName, Translate("Bands")), m_editor(editor) {
  AddCommand("Reset", "<name>Reset button</name> restores the original equalizer settings.",
             &OmbrellProcessor::ResetBands);
  AddCommand("Invert", "<name>Invert button</name> inverts gains of all bands.", &OmbrellProcessor::InvertBands);

  auto& grid = AddLayout<MLayoutGrid>(kButtonColumns + static_cast<int32_t>(std::size(kHeaders)));
  grid.SkipCells(kButtonColumns);
  for (const auto& header : kHeaders)
    grid.Add<MStatic>(header.name, MContentDataRef(Translate(header.title), MContentDataRef::kCentered),
                      MStatic::Stretched);
  for (int32_t i = 0; i < MDynamicBandPoint::kCount; ++i) m_rows.push_back(std::make_unique<Row>(grid, editor, i));
}

MBandsPanel::~MBandsPanel() = default;

void MBandsPanel::AddCommand(const char* title, const char* help, void (OmbrellProcessor::*command)()) {
  MCaptionButton& button = AddCaptionButton(title, Translate(title));
  button.infoText = Translate(help);
  button.clickEvent.Connect(this, [this, run = std::function<void(OmbrellProcessor&)>(command)] {
    {
      const MLockGuard guard(m_editor.equalizer.lock);
      run(m_editor.equalizer);
    }
    m_editor.OnSettingsChanged();
  });
}
