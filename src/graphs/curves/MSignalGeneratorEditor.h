// The editor of a signal generator: in its normal mode the sources of the wave above a picture of it, in harmonics mode
// the level and the phase of each harmonic. It opens the windows for all the rest, which go with it.
//
// It edits under the generator's lock, makes the wave anew, and posts its changeEvent. Actualise shows what others have
// changed, and may run at every tick. The preset buttons stand in its caption. Window thread only.
#pragma once

#include <array>
#include <memory>

#include "dsp/curves/MSignalGeneratorLink.h"
#include "graphics/MAlphaMask.h"
#include "graphs/axes/axisRenderers.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MButton;
class MMenu;
class MPresetBar;

class MSignalGeneratorEditor : public MControl {
 public:
  // Wide is two controls a row. Buttons are wide by default, and trackers are not.
  enum class Width { Narrow, Default, Wide };

  // A generator that the link names must outlive the editor. Knobs are for the harmonics generator's window alone.
  MSignalGeneratorEditor(MControl* parent, const MString& name, const MSignalGeneratorLink& link = {},
                         MValueControlKind kind = MValueControlKind::Tracker, Width width = Width::Default);
  ~MSignalGeneratorEditor() override;

  MSignalGenerator& GetGenerator() const { return *m_link.target; }

  // --- What the user has changed, for those who tell the host. All are posted.
  MEvent<MOnNotifyParams> valuesChanged;  // shape, the two depths, smoothness
  MEvent<MOnNotifyParams> phaseChanged;   // in the picture
  MEvent<MOnNotifyParams> transformChanged;
  MEvent<MOnNotifyParams> customShapeChanged;
  MEvent<MOnNotifyParams> harmonicsGeneratorChanged;
  // With the index of the step or the harmonic.
  MEvent<MOnItemParams<int32_t>> stepChanged;
  MEvent<MOnItemParams<int32_t>> stepTypeChanged;
  MEvent<MOnItemParams<int32_t>> shapeHarmonicChanged;
  MEvent<MOnItemParams<int32_t>> shapeHarmonicPhaseChanged;
  MEvent<MOnItemParams<int32_t>> harmonicMagnitudeChanged;
  MEvent<MOnItemParams<int32_t>> harmonicPhaseChanged;

  // Follows every change of the settings, also in the editor's windows. Hold no lock.
  void OnValueChanged();
  // Makes one under the lock. A host that saves gets all of it, or nothing.
  void Edit(const std::function<void()>& change);

  void LoadFromXML(MXMLItem& element) override;  // "type" names a built-in shape
  void Realign() override;
  void Actualise() override;
  void FillHelp(MXMLItem& help) override;
  bool HasBuiltInHelp() const override { return true; }
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  using Settings = MSignalGeneratorSettings;
  struct Mode {
    MAlphaMask image;
    MButton* button = nullptr;
    MControl* panel = nullptr;
  };

  void AddModeButtons();
  void AddModeButton(MLayout& column, MSignalGeneratorMode mode, const char* help);
  void AddNormalPanel(MControl& panel, bool isWide);
  MControlValue& AddSetting(MControl& panel, const char* settingName, const char* label,
                            MShared<double> Settings::*setting, MValueHolder value);
  void AddHarmonicsPanel(MControl& panel);
  void AddBars(MLayout& column, const char* barsName, float* values, const char* help,
               MEvent<MOnItemParams<int32_t>>& changed);

  void UpdateMode(MSignalGeneratorMode mode);
  void OnRandomizeHarmonics();
  void OnEditCustomShape();
  void OpenStepSequencer();
  void OnAdvanced();
  void OnHarmonicsGenerator();
  void ReadRememberedSample();
  void ShowShapeMenu();
  void OnShapeMenuItem(int32_t item);

  MSignalGeneratorLink m_link;
  const MValueControlKind m_kind;
  MBindings m_bindings;
  MPresetBar* m_presetBar = nullptr;

  std::array<Mode, 2> m_modes;
  int32_t m_shownMode = -1;
  MButton* m_convertButton = nullptr;

  MAxisRendererIntegers m_harmonicAxis{0, 1, 1};
  int32_t m_labelledCount = 0;

  MControl* m_customShapeWindow = nullptr;  // while it runs
  // Each stays when it is closed, until the next one opens.
  std::unique_ptr<MControl> m_advancedWindow, m_stepWindow, m_harmonicsWindow;
  std::unique_ptr<MMenu> m_shapeMenu;
};
