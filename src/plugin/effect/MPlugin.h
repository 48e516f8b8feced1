// An effect: a list of parameters and the settings beside them. It knows nothing of the plug-in formats; a host drives
// it through numbered operations and hears from it through a callback of the same shape.
#pragma once

#include "core/containers/MList.h"
#include "core/events/MEvent.h"
#include "core/threading/MLock.h"
#include "plugin/effect/MPluginArguments.h"
#include "plugin/effect/MPluginParameter.h"

class MControl;
class MXMLExchange;
class MXMLItem;

// Something of an effect with many values, which are automated together: its kind says what `object` is.
struct MPluginSpecialParameter {
  enum Kind : int32_t {
    SignalGenerator = 0,
    SignalGeneratorWithHarmonics = 1,
    ADSR = 2,
    Envelope = 3,
    EnvelopeGraph = 4,
    OwnAdapter = 5,  // `object` is the automation adapter itself, and stays the effect's
  };
  Kind kind = OwnAdapter;
  MString name;
  MString section;
  void* object = nullptr;
  int32_t option = 0;
  int32_t tag = 0;
  int32_t randomDivisor = 1;  // full randomisation picks a preset for it once in so many times
};

// What the host learns of an effect, and reads in place.
struct MPluginParameterBlock {
  uint8_t panelLayout = 0;
  bool hasReduction = false;      // supplies a reduction value a channel for the output meters
  bool actualisePending = false;  // set by a change that needs it, taken on the audio thread
  MList<MPluginParameter*> parameters;
  MList<MPluginSpecialParameter*> specials;
  int32_t inputGroups = 1;  // 1 the main input, 2 with a side-chain
  int32_t largestInputGroups = 1;
};

class MPlugin : public MEventTarget {
 public:
  MPlugin() : lockPointer(&m_lock) {}

  virtual intptr_t Dispatch(int32_t opcode, MPluginArguments* arguments);
  virtual MPlugin* SetHostCallback(intptr_t context, MPluginFunction callback);
  virtual void OnConnected() {}
  // Takes each continuous value as the one it had before.
  virtual void SettleParameters();
  // Index -1 stands for all.
  virtual void ParameterChanged(int32_t /*index*/) {}
  // Computes the processing state from the parameters.
  virtual void Actualise() {}
  virtual void CreateEditor(MControl* /*parent*/) {}
  virtual void DestroyEditor(MControl* /*parent*/) {}
  // Both answer false; a parameter that is missing takes its default.
  virtual bool Store(MXMLItem& item);
  virtual bool Load(MXMLItem& item);
  // The settings that are no parameters, in the direction of the exchange.
  virtual void StoreSettings(MXMLExchange& /*exchange*/) {}
  // The parameters from the index up to the next group, under names without their band's number.
  virtual void StoreGroup(int32_t firstIndex, MXMLItem& item);
  virtual void LoadGroup(int32_t firstIndex, MXMLItem& item);
  virtual void OnLoaded() {}
  virtual void Command13() {}
  virtual int32_t Command14(intptr_t) { return -1; }
  virtual int32_t Randomize(double amount);
  virtual void RandomizeAttached() {}
  virtual void NotifyAttached() {}
  virtual int32_t Command20(intptr_t, intptr_t) { return -1; }

  MPluginParameterBlock parameterBlock;
  MLock* lockPointer;  // guards the processing state; the host may put its own in place

 protected:
  // -1 without a host.
  intptr_t CallHost(int32_t opcode, MPluginArguments arguments = {});

 private:
  MPluginFunction m_hostCallback = nullptr;
  intptr_t m_hostContext = 0;
  MLock m_lock;
};
