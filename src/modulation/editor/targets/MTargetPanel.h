// The panel "Parameters" in the window of a modulator or a multiparameter: the list of its targets, and the parameter,
// range and shape of the selected one.
//
// The targets may be replaced at any time by another thread. The panel only remembers a position in the list, and looks
// the target up under their lock each time.
#pragma once

#include "dsp/editor/MEnvelopeCopy.h"
#include "gui/controls/MPanel.h"
#include "modulation/targets/MParameterToEditContainer.h"
#include "widgets/lists/MListBox.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MEnvelopeEditorControl;
class MLayoutSwitch;

template <class Target>
class MTargetPanel final : public MPanel {
 public:
  MTargetPanel(MControl* parentControl, const MString& panelName, MParameterToEditContainer<Target>& container,
               MAudioPlugin& plugin, MValueControlKind valueKind);
  ~MTargetPanel() override;

  // Fills the list anew. Actualise only fetches the selected target's settings.
  void Refresh();
  void Actualise() override;
  // Raised after Refresh, and when the user has selected another target.
  MEvent<MOnNotifyParams> refreshedEvent;

  // Both under the container's lock.
  int32_t GetSelectedPosition() const { return std::clamp(m_selectedTarget, 0, m_container.targets.Count() - 1); }
  Target& GetSelectedTarget() const { return *m_container.targets[GetSelectedPosition()]; }

  // Below the parameter stands a page with the range and the shape. The owner may add others.
  MLayoutSwitch& GetPages() const { return *m_pages; }
  MControl& GetRangePage() const { return *m_rangePage; }

 private:
  static constexpr bool kIsModulator = std::is_same_v<Target, MLFOParameter>;

  void AddList();
  void AddParameterRow();
  void AddRange(MControl& settings, MValueControlKind valueKind);
  void AddShape();
  template <class Control, class Field>
  Control& BindField(Control& control, Field MParameterTarget::*field);

  void ShowSelectedTarget();
  void EnableRangeControls();
  MString GetName(const Target& target) const;

  void OnTargetSelected();
  void OnTargetChecked(const MStringListBoxItem& item);
  void OnChooseParameter();
  void OnAddTarget();
  void OnDeleteTarget();
  void OnTargetValueChanged();
  void OnShapeChanged();

  MParameterToEditContainer<Target>& m_container;
  MAudioPlugin& m_plugin;
  MBindings m_settings{&m_container.GetLock(), [this] { EnableRangeControls(); }};
  MBindings m_range{&m_container.GetLock(), [this] { OnTargetValueChanged(); }};
  int32_t m_selectedTarget = 0;
  int32_t m_parameter = 0;      // of the selected target
  int32_t m_editedSetting = 0;  // its value, maximal value or depth
  MEnvelopeCopy m_shape;

  MStringListBox* m_list = nullptr;
  MButton* m_parameterButton = nullptr;
  MLayoutSwitch* m_pages = nullptr;
  MControl* m_rangePage = nullptr;
  MControl* m_rangeMode = nullptr;
  std::array<MControl*, 3> m_rangeControls{};
  MControl* m_useFirstRange = nullptr;
  MEnvelopeEditorControl* m_shapeEditor = nullptr;
};
