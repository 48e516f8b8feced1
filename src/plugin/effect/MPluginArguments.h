// How an effect and its host talk: each has one function, which takes a command and four values. The two may lie in
// different modules, so numbers and layout are fixed.
#pragma once

#include "core/containers/MUserData.h"

// Floating-point numbers travel as a pointer to a double.
struct MPluginArguments {
  MPluginArguments() = default;
  MPluginArguments(MUserData a, MUserData b = {}, MUserData c = {}, MUserData d = {})
      : values{std::move(a), std::move(b), std::move(c), std::move(d)} {}

  intptr_t GetValue(int32_t index) const { return values[index].GetValue(); }
  template <class T>
  T* GetPointer(int32_t index) const {
    return static_cast<T*>(values[index].GetPointer());
  }

  MUserData values[4];
};
static_assert(sizeof(MPluginArguments) == 64);

// The effect's function has the effect as its context; without one it makes an effect. Unknown commands answer -1.
using MPluginFunction = intptr_t (*)(intptr_t context, int32_t command, MPluginArguments* arguments);

// What the host tells the effect, with the arguments and the answer.
enum MPluginCommand : int32_t {
  PluginSetHostCallback = 0,    // the host's context and its function; the effect
  PluginDelete = 1,             // the effect deletes itself
  PluginGetParameterBlock = 2,  // its MPluginParameterBlock
  PluginConnected = 3,
  PluginParameterChanged = 4,  // number, -1 for all
  PluginCreateEditor = 5,      // parent control
  PluginDestroyEditor = 6,     // parent control
  PluginGetObject = 7,         // the effect
  PluginStore = 11,            // item
  PluginLoad = 12,             // item
  PluginReserved13 = 13,       // 0
  PluginRandomize = 15,        // pointer to the amount

  // Audio effects
  PluginInitProcessing = 100,  // channels, pointer to the sample rate
  PluginProcess = 101,         // time, inputs, outputs, count
  PluginReserved102 = 102,     // 0
  PluginGetProcessingLatency = 103,
  PluginCommand104 = 104,  // number
  PluginGetTailSize = 105,
  PluginProcessUpdate = 106,
  PluginInitProcessingGUI = 107,
};

// What the effect tells its host.
enum MPluginNotification : int32_t {
  HostNotified = 1,
  HostGroupLoaded = 2,
  HostValuesChanged = 3,  // number, -1 for all
  HostTemporaryParametersGo = 4,
  HostParametersChanged = 5,
  HostEditorObjectsChanged = 6,
  HostLargestBlockChanged = 7,
};
