// The two faces of an editor that has active presets: the full one, and one for the stage with nothing but these
// presets, the named multiparameters and large meters. The switch "Edit" flips between them.
#pragma once

#include "graphs/meters/MPeakMeter.h"
#include "modulation/editor/MModulationEditor.h"
#include "plugin/editor/MEditor.h"
#include "widgets/values/MBindings.h"

class MLayoutSwitch;

class MPerformanceView final : public MContainer {
 public:
  MPerformanceView(MControl* parentControl, const MString& viewName, MAudioPlugin::MEditor& editor,
                   MModulationEditor& modulation);
  ~MPerformanceView() override;

  // To be filled with the full editor's contents.
  MControl& GetEditorPage() const { return *m_editorPage; }
  // One more control of the full editor, which stands elsewhere in the window.
  void ShowOnlyWhileEditing(MControl& control) { m_editingControl = &control; }

 private:
  void AddEditButton(MControl& page);
  void AddSelector(MControl& page);
  void AddMeters(MControl& page);

  bool IsEditing() const;
  void SetEditing(bool isEditing);
  void Choose(int32_t preset);
  // Shows the face that the plug-in's state asks for.
  void Refresh();
  void ConnectMeters(bool isFed);
  void UpdateMeters();

  MModulationEditor& m_modulation;
  MAudioEffectPluginToAudioPluginAdapter& m_plugin;
  MLayoutSwitch& m_pages;
  MControl* m_performancePage;
  MControl* m_editorPage;
  MControl* m_multiParameters;
  MWeakControl m_editingControl;

  MPeakMeter m_meters{MPeakMeter::Upright};
  decltype(m_plugin.meters) m_meterInputs;
  MBindings m_bindings;  // getters and setters take the locks that they need
};
