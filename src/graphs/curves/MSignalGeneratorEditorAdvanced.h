// "Advanced settings" of a signal generator: the custom sample, the operations on the wave, its added harmonics and the
// two transformations. It belongs to the generator's editor, which hears of every change; closing it keeps them.
#pragma once

#include <array>

#include "gui/controls/MWindow.h"
#include "widgets/values/MBindings.h"

class MEnvelope;
class MEnvelopeEditorControl;
class MSignalGenerator;
class MSignalGeneratorEditor;

class MSignalGeneratorEditorAdvanced : public MWindow {
 public:
  explicit MSignalGeneratorEditorAdvanced(MSignalGeneratorEditor& editor);

  // Shows what others have changed.
  void Actualise() override;

 private:
  struct Transformation {
    MEnvelopeEditorControl* control = nullptr;
    MCaptionButton* button = nullptr;
    bool* enabled = nullptr;  // the generator's
    bool shownEnabled = false;
  };

  void AddCustomSamplePanel(MControl& container);
  void AddShapePanel(MControl& container);
  void AddHarmonicsPanel(MControl& container);
  Transformation AddTransformation(MLayout& row, const char* controlName, const char* title, const char* help,
                                   MEnvelope& envelope, bool& enabled);
  MControl& AddTracker(MControl& panel, const MString& trackerName, MValueHolder value, auto& setting);

  void UpdateTransformSections();
  void OnLoadCustomSample();

  MSignalGeneratorEditor& m_editor;
  MSignalGenerator& m_generator;
  MBindings m_bindings;
  MControl* m_customSamplePanel = nullptr;
  std::array<Transformation, 2> m_transformations;
};
