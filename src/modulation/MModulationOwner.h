// What modulators and multiparameters see of the plug-in that owns them: its parameters and locks, and its editor. The
// effect adapter derives from it.
#pragma once

#include "core/threading/MFairLock.h"
#include "plugin/MAudioPlugin.h"

enum class MModulationKind { Modulator, MultiParameter };

// What they say to the open editor, which derives from it; without an editor nothing happens. Called on the thread that
// made the change, and under any of the locks: a view only takes a note, and acts later.
class MModulationView {
 public:
  virtual ~MModulationView() = default;

  // Names, values, learning: everything that the buttons of the modulators and multiparameters show.
  virtual void RefreshCaptions() {}
  // This one has other targets now. The records of the old ones are deleted when this returns.
  virtual void TargetsReplaced(MModulationKind, int32_t /*index*/) {}
  virtual void CloseEditor(MModulationKind, int32_t /*index*/) {}
  // The host or a modulator changed settings, which controls now show.
  virtual void SettingsChanged(MModulationKind, int32_t /*index*/) {}
  virtual void MIDISettingsChanged() {}
  // Lets the user choose what moves the MIDI controller's parameter; with `learn`, by playing it.
  virtual void OpenMIDISettings(int32_t /*controller*/, bool /*learn*/) {}
  virtual void ShowError(const MString& /*message*/) {}
};

class MModulationOwner {
 public:
  explicit MModulationOwner(MAudioPlugin& audioPlugin) : plugin(audioPlugin) {}
  virtual ~MModulationOwner() = default;

  MAudioPlugin& plugin;

  // These guard the targets, which the audio thread writes to. Whoever needs the plug-in's processing lock too takes
  // that one first; who needs both of these, takes them in this order.
  MFairLock modulatorLock{MLockOrder::Modulator};
  MFairLock multiParameterLock{MLockOrder::MultiParameter};

  // The number of the parameter that a stored name means, also one that an older version gave; -1 when there is none.
  virtual int32_t ResolveParameterReference(const MString& id) { return plugin.FindParameterByID(id); }
  // Gives the parameter a free MIDI controller and lets the user choose which. Throws when all are in use.
  virtual void AttachMIDIController(const MString& /*parameterID*/) {}

  // The visitor sees the plug-in with random settings. Nobody else does, and then it has its own again.
  virtual void VisitRandomSettings(const std::function<void()>& visitor) { visitor(); }

  MModulationView& GetView() { return *m_view; }
  void SetView(MModulationView* view) { m_view = view ? view : &m_noView; }

 private:
  MModulationView m_noView;
  std::atomic<MModulationView*> m_view = &m_noView;
};
