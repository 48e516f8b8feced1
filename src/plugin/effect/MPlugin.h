// An effect: a list of parameters and the settings beside them. It knows nothing of the plug-in formats; a host drives
// it through numbered commands, and through these operations when both lie in one module.
#pragma once

#include <atomic>
#include <memory>
#include <variant>

#include "core/containers/MList.h"
#include "core/events/MEventTarget.h"
#include "core/threading/MLock.h"
#include "plugin/effect/MPluginArguments.h"
#include "plugin/effect/MPluginParameter.h"

class MADSR;
class MControl;
class MEnvelope;
class MEnvelopeGraphModel;
class MSignalGenerator;
class MXMLItem;
struct MXMLExchange;

// Something of an effect with many values, which are automated together. The last kind brings its own adapter, which
// stays the effect's.
struct MPluginSpecialParameter {
  std::variant<MSignalGenerator*, MADSR*, MEnvelope*, MEnvelopeGraphModel*, AutomationAdapter*> object;
  bool hasHarmonics = false;  // of a signal generator: they are automated too
  MString name;
  MString section;
  int32_t orderKey = 0;
  MPresetManagerBase* presets = nullptr;  // of a signal generator
  int32_t randomDivisor = 1;              // full randomisation loads one of them once in so many times
};

// What the host learns of an effect, and reads in place. The temporary lists go and come while the effect lives; it
// tells its host. Their numbers follow those of the others.
struct MPluginParameterBlock {
  // Set by a change on any thread, taken by the host on the audio thread: it then calls Actualise before Process.
  std::atomic<bool> actualisePending{false};
  MEffectEditorLayout editorLayout;
  int32_t inputGroups = 1;  // 1 the main input, 2 with a side-chain
  int32_t largestInputGroups = 1;
  MList<MPluginParameter*> parameters;
  MList<MPluginSpecialParameter*> specials;
  MList<MPluginParameter*> temporaryParameters;
  MList<MPluginSpecialParameter*> temporarySpecials;
};

// What the effect learns of the plug-in around it.
struct MPluginProcessInfo {
  std::atomic<bool> isMidSide{false};  // a channel mode that makes sum and difference of the pair
  // For each channel which of a pair it is, 0 or 1: modes leave out some, or swap them. Changes before InitProcessing.
  std::array<int32_t, 8> sides = {0, 1, 0, 1, 0, 1, 0, 1};
  std::atomic<bool> isEditorOpen{false};
  int32_t editorMode = 0;
};

class MPlugin : public MEventTarget {
 public:
  virtual intptr_t Dispatch(int32_t command, const MPluginArguments& arguments);
  MPlugin* SetHostCallback(intptr_t context, MPluginFunction callback);
  virtual void OnConnected() {}

  // -1 stands for all.
  virtual void ParameterChanged(int32_t /*index*/) {}
  // Computes the processing state from the parameters.
  virtual void Actualise() {}
  // Lets no continuous value move from the one that it had before.
  void SettleParameters();

  virtual void CreateEditor(MControl* /*parent*/) {}
  virtual void DestroyEditor(MControl* /*parent*/) {}

  void Store(MXMLItem& item);
  void Load(MXMLItem& item);
  // The settings that are no parameters, in the direction of the exchange. Takes the lock for what blocks use.
  virtual void StoreSettings(const MXMLExchange& /*exchange*/) {}
  virtual void OnLoaded() {}
  // The parameters from the index up to the next group. Numbers at the end of their names are left out, so what one
  // band stored loads into another.
  void StoreGroup(int32_t firstIndex, MXMLItem& item);
  void LoadGroup(int32_t firstIndex, MXMLItem& item);

  // 1 draws new values, less moves the present ones by at most the amount.
  virtual void Randomize(double amount);
  void RandomizeGeneratorPresets();
  void RandomizeGroupPresets();

  // These two start as the effect's own; the plug-in that hosts it puts its own in place.
  MSynchronizer* lockPointer = &m_lock;  // guards the processing state
  MPluginProcessInfo* processInfo = &m_processInfo;

  MPluginParameterBlock parameterBlock;

 protected:
  // -1 without a host.
  intptr_t CallHost(MPluginNotification notification, MPluginArguments arguments = {});

 private:
  template <class Visitor>
  void ForEachInGroup(int32_t firstIndex, Visitor visit);
  void ApplyLoaded();

  MPluginFunction m_hostCallback = nullptr;
  intptr_t m_hostContext = 0;
  MLock m_lock;
  MPluginProcessInfo m_processInfo;
};

// The entry function of an effect class, such as PluginEntry<MyEffect>. No exception leaves it.
intptr_t RunPluginEntry(intptr_t context, int32_t command, const MPluginArguments* arguments,
                        std::unique_ptr<MPlugin> (*create)()) noexcept;
template <class Effect>
intptr_t PluginEntry(intptr_t context, int32_t command, MPluginArguments* arguments) {
  return RunPluginEntry(context, command, arguments,
                        []() -> std::unique_ptr<MPlugin> { return std::make_unique<Effect>(); });
}
