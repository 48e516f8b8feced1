// What is seldom changed about a level follower: how it detects, the shapes of its attack and its release, and the
// equalizer in front of it. Edits are written at once, under the lock; the window's changeEvent then asks the owner to
// apply them.
#pragma once

#include "dsp/dynamics/MDynamicsProcessorFollower.h"
#include "dsp/dynamics/MFollowerSideChain.h"
#include "gui/controls/MWindow.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MDynamicsProcessorAdvancedSettings final : public MWindow {
 public:
  // All of it outlives the window.
  struct Subject {
    MDynamicsProcessorFollower& follower;
    MDynamicsProcessorFollower::Settings& settings;
    MFollowerSideChain& sideChain;
    MSynchronizer& lock;
  };

  MDynamicsProcessorAdvancedSettings(const MString& windowName, const MString& title, Subject subject,
                                     MValueControlKind valueKind);

  // After settings have been loaded.
  void Actualise() override;

 private:
  struct Shape {
    const MAttackReleaseMode& mode;
    MControl& editor;
  };

  void AddLevelDetector(MControl& panel);
  void AddEnvelopeDetector(MControl& panel);
  void AddEqualizer(MControl& panel, MValueControlKind valueKind);
  void ShowCustomShapes();

  const Subject m_subject;
  MBindings m_bindings{&m_subject.lock, [this] {
                         ShowCustomShapes();
                         PostChangeEvent();
                       }};
  std::vector<Shape> m_shapes;
  MControl* m_equalizer = nullptr;
};
