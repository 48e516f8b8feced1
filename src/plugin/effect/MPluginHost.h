// The host's side of an effect: sends it the numbered operations and receives its notifications.
#pragma once

#include <functional>
#include <memory>

#include "core/containers/MUserData.h"
#include "core/events/MEvent.h"
#include "plugin/effect/MAudioEffectPlugin.h"

class MPluginHost : public MEventTarget {
 public:
  explicit MPluginHost(MPluginFunction entry) : m_entry(entry) {}
  ~MPluginHost() override;  // disconnects the effect, which deletes itself

  // -1 without an entry function.
  intptr_t SendCommand(int32_t opcode, MPluginArguments arguments = {});

  // True when it FAILED.
  virtual bool Connect();
  virtual void OnConnected() {}
  MPlugin* GetPluginObject();
  void ParameterChanged(int32_t index);
  void OpenEditor(MControl* parent);
  void CloseEditor(MControl* parent);
  void Disconnect();

  // What the effect tells, by its numbered notification; an empty function ignores it.
  struct {
    std::function<void()> notified;                    // 1
    std::function<void()> groupLoaded;                 // 2
    std::function<void(int32_t index)> valuesChanged;  // 3; -1 for all
    std::function<void()> dropTemporaryParameters;     // 4
    std::function<void()> parametersChanged;           // 5
    std::function<void()> reconnectEditors;            // 6
    std::function<void()> largestBlockChanged;         // 7
  } callbacks;

  MPluginParameterBlock* parameterBlock = nullptr;
  MString name;
  bool isEditorOpen = false;
  MUserDataTable<8> data;  // the owner's; key 0 is the owner itself

 protected:
  virtual intptr_t OnPluginRequest(intptr_t /*value*/) { return -1; }
  intptr_t HostCallback(int32_t opcode, MPluginArguments* arguments);

  MPluginFunction m_entry;
  intptr_t m_effect = 0;  // what the entry function answered when it connected
};

class MAudioEffectPluginHost : public MPluginHost {
 public:
  using MPluginHost::MPluginHost;
  int32_t GetTailSize();
  void ProcessUpdate();
};

class MPluginSystem : public MObject {
 public:
  enum Result : int32_t { Created = 0, NoEntry = 4, DidNotConnect = 5, NoParameters = 6 };
  int32_t CreatePlugin(MPluginFunction entry, const MString& name, std::unique_ptr<MAudioEffectPluginHost>* host);
};
