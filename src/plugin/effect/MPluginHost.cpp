/*
 * Drives an effect through its entry function and receives what the effect reports back. Connect
 * sends the first command with context 0, which makes the effect, and keeps the answer as the
 * context for later commands. Notifications come in through HostCallback, which either calls a
 * callback directly on the effect's thread or posts an event for the editor. CreatePlugin runs
 * these steps in their required order.
 */
#include "plugin/effect/MPluginHost.h"

#include "core/ShieldEntry.h"
#include "core/events/PostToUI.h"

MPluginHost::~MPluginHost() {
  // Without a connected effect there is nothing to delete.
  if (m_effect) SendCommand(PluginDelete);
}

intptr_t MPluginHost::SendCommand(MPluginCommand command, MPluginArguments arguments) {
  return m_entry ? m_entry(m_effect, command, &arguments) : -1;
}

bool MPluginHost::Connect() {
  // A lambda without captures can become a plain function pointer, so the host travels as the
  // context instead. That address must stay valid, which is why a host can't be copied. Exceptions
  // from callbacks stop here and answer -1.
  const MPluginFunction callback = [](intptr_t context, int32_t notification, MPluginArguments* arguments) {
    return ShieldEntry("MPluginHost::HostCallback", intptr_t{-1},
                       [&] { return reinterpret_cast<MPluginHost*>(context)->HostCallback(notification, *arguments); });
  };
  const intptr_t effect = SendCommand(PluginSetHostCallback, {this, reinterpret_cast<intptr_t>(callback)});
  // -1 means that there was no entry function, 0 that no effect could be made. Both leave a new
  // host unconnected.
  if (effect != -1) m_effect = effect;
  return m_effect != 0;
}

MPlugin* MPluginHost::GetPluginObject() { return reinterpret_cast<MPlugin*>(SendCommand(PluginGetObject)); }

void MPluginHost::ParameterChanged(int32_t index) { SendCommand(PluginParameterChanged, {index}); }

void MPluginHost::OpenEditor(MControl* parent) {
  isEditorOpen = true;
  SendCommand(PluginCreateEditor, {parent});
}

void MPluginHost::CloseEditor(MControl* parent) {
  isEditorOpen = false;
  SendCommand(PluginDestroyEditor, {parent});
}

intptr_t MPluginHost::HostCallback(int32_t notification, const MPluginArguments& arguments) {
  const auto call = [](const auto& callback, auto... values) -> intptr_t {
    // A callback that nobody set still counts as handled and answers 0; -1 is for unknown
    // notifications.
    if (callback) callback(values...);
    return 0;
  };
  switch (notification) {
    case HostNotified: return call(callbacks.notified);
    case HostGroupLoaded: PostToUI(groupLoadedEvent, {}); return 0;
    case HostValuesChanged:
      PostToUI(valuesChangedEvent, {nullptr, nullptr, static_cast<int32_t>(arguments.GetValue(0))});
      return 0;
    case HostTemporaryParametersGo: return call(callbacks.temporaryParametersGo);
    case HostParametersChanged: return call(callbacks.parametersChanged);
    case HostEditorObjectsChanged: return call(callbacks.editorObjectsChanged);
    case HostLargestBlockChanged: return call(callbacks.largestBlockChanged);
    default: return -1;
  }
}

MAudioEffectPlugin* MAudioEffectPluginHost::GetPluginObject() {
  // Hides the base method of the same name and checks the kind at run time.
  return dynamic_cast<MAudioEffectPlugin*>(MPluginHost::GetPluginObject());
}

int32_t MAudioEffectPluginHost::GetTailSize() { return static_cast<int32_t>(SendCommand(PluginGetTailSize)); }

void MAudioEffectPluginHost::ProcessUpdate() { SendCommand(PluginProcessUpdate); }

MPluginSystem::Result MPluginSystem::CreatePlugin(MPluginFunction entry, const MString& name,
                                                  std::unique_ptr<MAudioEffectPluginHost>* host) {
  if (!entry) return NoEntry;
  auto created = std::make_unique<MAudioEffectPluginHost>(entry);
  // From here on, an early return destroys the host, whose destructor also deletes an effect that
  // has connected.
  if (!created->Connect()) return DidNotConnect;
  created->parameterBlock = reinterpret_cast<MPluginParameterBlock*>(created->SendCommand(PluginGetParameterBlock));
  if (!created->parameterBlock) return NoParameters;
  created->name = name;
  // Sent when the block and the name are in place. The callbacks are still empty, so notifications
  // that would call one have no effect yet.
  created->SendCommand(PluginConnected);
  *host = std::move(created);
  return Created;
}
