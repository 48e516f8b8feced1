// The host's side of an effect: sends it the commands and hears its notifications.
#pragma once

#include <functional>
#include <memory>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "plugin/effect/MAudioEffectPlugin.h"

class MPluginHost {
 public:
  explicit MPluginHost(MPluginFunction entry) : m_entry(entry) {}
  ~MPluginHost();  // the effect deletes itself
  MPluginHost(const MPluginHost&) = delete;
  MPluginHost& operator=(const MPluginHost&) = delete;

  // -1 without an entry function.
  intptr_t SendCommand(MPluginCommand command, MPluginArguments arguments = {});

  // Makes an effect. False when it didn't come.
  bool Connect();
  MPlugin* GetPluginObject();
  void ParameterChanged(int32_t index);
  void OpenEditor(MControl* parent);
  void CloseEditor(MControl* parent);

  // What the effect tells, on any thread. Set them before the effect processes.
  struct {
    std::function<void()> notified;
    std::function<void()> temporaryParametersGo;  // their adapters have to go now
    std::function<void()> parametersChanged;      // adapters are to be made again
    std::function<void()> editorObjectsChanged;
    std::function<void()> largestBlockChanged;
  } callbacks;
  // What it tells its editor. Both are posted to the window thread.
  MEvent<MOnNotifyParams> groupLoadedEvent;
  MEvent<MOnItemParams<int32_t>> valuesChangedEvent;  // the parameter's number; -1 for all

  MPluginParameterBlock* parameterBlock = nullptr;
  MString name;
  bool isEditorOpen = false;

 private:
  intptr_t HostCallback(int32_t notification, const MPluginArguments& arguments);

  MPluginFunction m_entry;
  intptr_t m_effect = 0;  // the context of every command
};

class MAudioEffectPluginHost : public MPluginHost {
 public:
  using MPluginHost::MPluginHost;

  MAudioEffectPlugin* GetPluginObject();  // null when the effect is of another kind
  int32_t GetTailSize();
  void ProcessUpdate();
};

class MPluginSystem {
 public:
  enum Result : int32_t { Created = 0, NoEntry = 4, DidNotConnect = 5, NoParameters = 6 };

  static Result CreatePlugin(MPluginFunction entry, const MString& name, std::unique_ptr<MAudioEffectPluginHost>* host);
};
