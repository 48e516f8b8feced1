// Every setting of one band: its filter type, frequency, width and gain, its harmonics, and where it has them its
// dynamics. Edits take effect at once. MBandEditor opens and owns it.
#pragma once

#include <optional>
#include <vector>

#include "core/containers/MStringList.h"
#include "dsp/editor/equalizer/MBandBindings.h"
#include "dsp/editor/equalizer/MClipboardManagerT.h"
#include "dsp/editor/equalizer/bandValues.h"
#include "gui/controls/MWindow.h"

class MBandMeters;
class MButton;
class MSelector;

template <class Equalizer>
class MBandWindow final : public MWindow {
 public:
  MBandWindow(MBandEditor<Equalizer>& editor, int32_t bandIndex);
  ~MBandWindow() override;

  void OnClose() override;

 private:
  using Band = typename Equalizer::BandPoint;
  using Type = typename Band::Type;
  // Decided at compile time. Methods that require it are left out when the class is instantiated
  // for an equalizer without dynamics, so calls to them have to stand in an if constexpr branch.
  static constexpr bool kIsDynamic = kHasDynamics<Equalizer>;

  void AddTypeButtons();
  void AddGeneralPanel();
  void AddChannelSelector(MControl& panel) requires kIsDynamic;
  void AddDynamicsPanel() requires kIsDynamic;
  void AddHarmonicsPanel();

  MControl& AddPanel(const char* panelName, const char* title, const char* help);
  // Takes range, default and texts from the setting's own row. The setting must belong to m_band
  // and have such a row, because MakeBandValue dereferences what FindBandSetting returns.
  template <class T>
  MControlValue& AddValue(MControl& panel, const char* valueName, const char* label, T& setting, const char* help) {
    return AddValue(panel, valueName, label, MakeBandValue(m_band, setting), setting, help);
  }
  // Takes a value made by the caller, which allows one that depends on more than the row, such as
  // a frequency whose default follows from the band's index.
  template <class T>
  MControlValue& AddValue(MControl& panel, const char* valueName, const char* label, MValueHolder value, T& setting,
                          const char* help);
  template <class T>
  MControl& AddSwitcher(MControl& panel, const char* label, MValueHolder value, T& setting, const char* help);
  void AddCaptionSwitch(MControl& panel, MCaptionButton& button, bool& setting, const char* help);
  void StartListOfRows(MControl& panel);

  void UpdateTypeButtons();
  void UpdateChannelNames() requires kIsDynamic;
  void OnInvertGain();
  void OnAdvanced() requires kIsDynamic;

  MBandBindings<Equalizer> m_bindings;
  // A reference, so the band must outlive the window. It stands before m_clipboard because members
  // are initialised in the order of their declaration.
  Band& m_band;
  const MValueControlKind m_kind;
  MClipboardManagerT<Band> m_clipboard;
  MStringList m_orderTexts;

  std::vector<MButton*> m_typeButtons;
  MControl* m_q = nullptr;
  MControl* m_gain = nullptr;
  MControl* m_order = nullptr;
  MSelector* m_channels = nullptr;
  MBandMeters* m_meters = nullptr;
  int32_t m_shownOrder = -1;  // in the names of the types
  // Has three states: empty means that neither naming has been shown yet, which a plain bool could
  // not tell from false.
  std::optional<bool> m_showsMidSide;
};

extern template class MBandWindow<OmbrellProcessor>;
extern template class MBandWindow<MEqualizerProcessor>;
