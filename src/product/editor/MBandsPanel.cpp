/*
 * Lays out one grid row of controls for each band, and puts the Reset and Invert commands in the
 * caption. Each Row binds its controls to its band through MBandBindings, so a moved slider
 * reaches the equalizer without the panel's help. The way back is the band editor's refreshEvent,
 * on which a row rereads the type and the enabled state and adjusts what can be used. The two
 * commands change the equalizer directly and then tell the band editor.
 */
#include "product/editor/MBandsPanel.h"

#include "core/text/Translate.h"
#include "dsp/editor/equalizer/MBandBindings.h"
#include "dsp/editor/equalizer/MPictureButton.h"
#include "dsp/editor/equalizer/bandHelp.h"
#include "dsp/editor/equalizer/bandValues.h"
#include "dsp/filters/FilterType.h"
#include "graphs/bands/bandPictures.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "product/editor/ConfirmReset.h"
#include "widgets/labels/MStatic.h"

namespace {

constexpr int32_t kButtonColumns = 2;
constexpr const char* kEnableHelp =
    "<name>Band button</name> enables or disables the band. Use the right mouse button to open its settings.";
constexpr const char* kTypeHelp =
    "<name>Filter type button</name> shows what kind of filter the band is, and opens its settings. Use the right "
    "mouse button to open its advanced dynamic settings.";
// The titles follow the order in which AddSliders fills a row; if one moves without the other, a
// header stands over the wrong slider.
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
    // Needs the pointers that AddButtons and AddSliders set, so it comes after both.
    UpdateBandTypeControls();
    editor.refreshEvent.Connect(this, [this] { UpdateBandTypeControls(); });
  }

 private:
  void AddButtons() {
    auto& enable = m_grid.Add<MPictureButton>("enable" + m_number, [index = m_bindings.index](const MButton& button) {
      return MakePicture(GetBandPointImage(index, button), button.IsSwitched(), button.ScaleX(2));
    });
    Describe(enable, kEnableHelp);
    enable.rightClickEvent.Connect(this, [this] { ShowBandWindow(); });
    m_bindings.Bind(enable, m_band.enabled);

    m_typeButton = &m_grid.Add<MPictureButton>("type" + m_number, [this](const MButton& button) {
      return MakePicture(GetFilterTypeImage(GetFilterTypeInfo(m_shownType), button), m_isShownEnabled,
                         button.ScaleX(3));
    });
    Describe(*m_typeButton, kTypeHelp);
    m_typeButton->clickEvent.Connect(this, [this] { ShowBandWindow(); });
    m_typeButton->rightClickEvent.Connect(
        this, [this] { m_bindings.editor.ShowAdvancedDynamicSettings(m_bindings.index, MBandWindowMode::Staying); });
    enable.layoutRatioX = m_typeButton->layoutRatioX = 0;
  }

  static MContentDataRef MakePicture(const MBitmap& image, bool isEnabled, int32_t border) {
    MContentDataRef picture = MContentDataRef(&image).WithBorder(border, 0);
    // MakeUnique comes first, so that the opacity is set on this picture alone and not on content
    // shared with others.
    if (!isEnabled) picture.MakeUnique().imageOpacity = kDisabledBandOpacity;
    return picture;
  }

  void AddSliders() {
    auto& dynamics = m_band.dynamics;
    // Frequency and Q bring value objects of their own; the other five sliders take the one from
    // MakeBandValue by way of the shorter overload.
    AddSlider("freq", MakeBandFrequencyValue(m_bindings.index, MDynamicBandPoint::kCount), m_band.x,
              BandHelp::kFrequency);
    m_q = AddSlider("q", MakeBandQValue(m_band), m_band.width, BandHelp::kQ);
    m_gainSliders = {AddSlider("gain", m_band.y, BandHelp::kGain),
                     AddSlider("dynamics", dynamics.depth, BandHelp::kDynamics)};
    AddSlider("attack", dynamics.attack, BandHelp::kAttack);
    AddSlider("release", dynamics.release, BandHelp::kRelease);
    AddSlider("threshold", dynamics.threshold, BandHelp::kThreshold);
  }

  // Once for all bands is enough in the help of the panel.
  void Describe(MControl& control, const char* help) {
    control.SetHelpText(Translate(help));
    control.flags.listedInParentHelp = m_bindings.index == 0;
  }

  MControl* AddSlider(const char* name, MShared<double>& setting, const char* help) {
    return AddSlider(name, MakeBandValue(m_band, setting), setting, help);
  }
  MControl* AddSlider(const char* name, MValueHolder value, MShared<double>& setting, const char* help) {
    auto& slider = m_grid.Add<MTracker>(name + m_number, std::move(value));
    Describe(slider, help);
    m_bindings.Bind(slider, setting);
    return m_sliders.emplace_back(&slider);
  }

  void ShowBandWindow() { m_bindings.editor.ShowBandWindow(m_bindings.index, MBandWindowMode::Staying); }

  void UpdateBandTypeControls() {
    const MBandType type = m_bindings.Read(m_band.type);
    const bool isEnabled = m_bindings.Read(m_band.enabled);
    const MFilterTypeInfo& info = GetFilterTypeInfo(type);
    // std::exchange stores the new state and returns the old, so the button is redrawn only on a
    // change. In the constructor's call the fields normally hold what is read already, and just
    // the sliders are set.
    if (std::exchange(m_isShownEnabled, isEnabled) != isEnabled) m_typeButton->Invalidate();
    if (std::exchange(m_shownType, type) != type) {
      m_typeButton->Invalidate();
      m_q->Actualise();  // some types write it differently
    }
    for (MControl* slider : m_sliders) {
      const bool isGain = std::ranges::count(m_gainSliders, slider) > 0;
      // Example: for an enabled band whose type has Q but no gain, the gain and dynamics sliders
      // are disabled and the other five stay usable. A disabled band turns off all seven.
      slider->SetEnabled(isEnabled && (info.hasGain || !isGain) && (info.hasQ || slider != m_q));
    }
  }

  MLayoutGrid& m_grid;
  MBandBindings<OmbrellProcessor> m_bindings;
  MDynamicBandPoint& m_band;
  const MString m_number;

  MButton* m_typeButton = nullptr;
  // Initialized through m_bindings and m_band, so these two have to stay declared above.
  MBandType m_shownType = m_bindings.Read(m_band.type);
  bool m_isShownEnabled = m_bindings.Read(m_band.enabled);
  std::vector<MControl*> m_sliders;
  std::array<MControl*, 2> m_gainSliders = {};
  MControl* m_q = nullptr;
};

MBandsPanel::MBandsPanel(MControl* parentControl, const MString& panelName, MBandEditor<OmbrellProcessor>& editor)
    : MCollapsiblePanel(parentControl, panelName, Translate("Bands")), m_editor(editor) {
  // A true answer also means that the panel still exists, so ChangeAll may use its members.
  AddCommand("Reset", "<name>Reset button</name> restores the original equalizer settings.", [this] {
    if (ConfirmReset("Are you sure you want to reset all bands?", *this)) ChangeAll(&OmbrellProcessor::ResetBands);
  });
  AddCommand("Invert", "<name>Invert button</name> inverts gains of all bands.",
             [this] { ChangeAll(&OmbrellProcessor::InvertBands); });

  // 2 + 7 = 9 columns. The header row skips the two button cells, so "Frequency" stands over the
  // third column, and each Row then adds exactly nine controls.
  auto& grid = AddLayout<MLayoutGrid>(kButtonColumns + static_cast<int32_t>(std::size(kHeaders)));
  grid.SkipCells(kButtonColumns);
  for (const auto& header : kHeaders)
    grid.Add<MStatic>(header.name, MContentDataRef(Translate(header.title), MContentDataRef::kCentered),
                      MStatic::Stretched);
  // The rows are held by pointer, because their handlers capture `this` and a Row must not move
  // when the vector grows.
  for (int32_t i = 0; i < MDynamicBandPoint::kCount; ++i) m_rows.push_back(std::make_unique<Row>(grid, editor, i));
}

MBandsPanel::~MBandsPanel() {
  DeleteChildren();  // they refer to the rows
}

void MBandsPanel::AddCommand(const char* title, const char* help, const std::function<void()>& command) {
  MCaptionButton& button = AddCaptionButton(title, Translate(title));
  button.infoText = Translate(help);
  button.clickEvent.Connect(this, command);
}

void MBandsPanel::ChangeAll(const std::function<void(OmbrellProcessor&)>& change) {
  {
    // Held for the change alone; the scope ends before the band editor is told, so whatever that
    // sets off doesn't run under this lock.
    const MLockGuard guard(m_editor.equalizer.lock);
    change(m_editor.equalizer);
  }
  for (int32_t band = 0; band < MDynamicBandPoint::kCount; ++band) m_editor.OnBandChanged(band);
  m_editor.OnSettingsChanged();
}
