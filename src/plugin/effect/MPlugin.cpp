/*
 * Carries out the numbered commands for an effect and handles its parameters as one list. Commands
 * enter through RunPluginEntry, which makes the effect when there is no context yet and passes
 * them to Dispatch, which subclasses extend. Loading and randomising change the values first and
 * end with Actualise, which derives the processing state from them. Store, Load and LoadGroup hold
 * the lock while they go through the parameters, and loading releases it before that last step.
 */
#include "plugin/effect/MPlugin.h"

#include "core/MRandom.h"
#include "core/ShieldEntry.h"
#include "io/xml/MXMLExchange.h"
#include "presets/MPresetManager.h"

// --- Commands

intptr_t MPlugin::Dispatch(int32_t command, const MPluginArguments& arguments) {
  switch (command) {
    case PluginSetHostCallback:
      return reinterpret_cast<intptr_t>(
          SetHostCallback(arguments.GetValue(0), reinterpret_cast<MPluginFunction>(arguments.GetValue(1))));
    case PluginDelete: {
      // Whoever is still processing finishes.
      { MLockGuard guard(lockPointer); }
      // The guard has to be gone by now: the lock may be m_lock, which dies with the effect.
      delete this;
      return 0;
    }
    case PluginGetParameterBlock: return reinterpret_cast<intptr_t>(&parameterBlock);
    case PluginConnected: OnConnected(); return 0;
    case PluginParameterChanged: {
      const auto index = static_cast<int32_t>(arguments.GetValue(0));
      ParameterChanged(index);
      const MList<MPluginParameter*>& parameters = parameterBlock.parameters;
      // A number outside the list, such as -1, names no single parameter, so the state is computed
      // anew without asking needsActualise.
      if (index < 0 || index >= parameters.Count() || parameters[index]->needsActualise) Actualise();
      return 0;
    }
    case PluginCreateEditor: CreateEditor(arguments.GetPointer<MControl>(0)); return 0;
    case PluginDestroyEditor: DestroyEditor(arguments.GetPointer<MControl>(0)); return 0;
    case PluginStore:
      if (auto* item = arguments.GetPointer<MXMLItem>(0)) Store(*item);
      return 0;
    case PluginLoad:
      if (auto* item = arguments.GetPointer<MXMLItem>(0)) Load(*item);
      return 0;
    case PluginReserved13: return 0;
    case PluginRandomize:
      if (const auto* amount = arguments.GetPointer<double>(0)) Randomize(*amount);
      return 0;
    default: return -1;
  }
}

intptr_t RunPluginEntry(intptr_t context, int32_t command, const MPluginArguments* arguments,
                        std::unique_ptr<MPlugin> (*create)()) noexcept {
  // The commands that answer with a pointer have no other way to tell that they failed.
  const bool answersPlugin = command == PluginSetHostCallback || command == PluginGetObject;
  // 0 is the null pointer for commands that answer with an address; for the others it would look
  // like success.
  const intptr_t failure = answersPlugin || command == PluginGetParameterBlock ? 0 : -1;
  return ShieldEntry("MPlugin::Dispatch", failure, [&]() -> intptr_t {
    // Owns a new effect until its first command has succeeded. If Dispatch throws, the effect is
    // deleted here and the host gets the failure value.
    std::unique_ptr<MPlugin> created;
    auto* plugin = reinterpret_cast<MPlugin*>(context);
    if (!plugin) {
      // Nobody could ever reach a new effect whose address isn't answered.
      if (!answersPlugin) return failure;
      created = create();
      plugin = created.get();
    }
    const MPluginArguments none;
    const intptr_t result = command == PluginGetObject ? reinterpret_cast<intptr_t>(plugin)
                                                       : plugin->Dispatch(command, arguments ? *arguments : none);
    // From here on the host owns the effect and ends it with PluginDelete. For an effect that
    // existed before, this does nothing.
    created.release();
    return result;
  });
}

MPlugin* MPlugin::SetHostCallback(intptr_t context, MPluginFunction callback) {
  m_hostContext = context;
  m_hostCallback = callback;
  return this;
}

intptr_t MPlugin::CallHost(MPluginNotification notification, MPluginArguments arguments) {
  // The host gets the address of a local copy, so it must read the arguments before it returns.
  return m_hostCallback ? m_hostCallback(m_hostContext, notification, &arguments) : -1;
}

// --- Parameters

void MPlugin::SettleParameters() {
  for (MPluginParameter* parameter : parameterBlock.parameters) {
    // With both equal, GetRamp has no distance to cover from the old value.
    if (parameter->kind == MPluginParameter::Continuous) parameter->continuous.previous = parameter->continuous.value;
  }
}

namespace {

MString GetAttributeName(const MPluginParameter& parameter) { return "parameter" + parameter.identifier; }

// "parameterGain 2" becomes "parameterGain". Identifiers within one group therefore have to differ
// in more than their last digits, or they would share an attribute.
MString GetAttributeNameInGroup(const MPluginParameter& parameter) {
  MString name = GetAttributeName(parameter);
  name.TrimRightDigitsAndSpaces();
  return name;
}

}  // namespace

void MPlugin::Store(MXMLItem& item) {
  {
    const MLockGuard guard(lockPointer);
    for (const MPluginParameter* parameter : parameterBlock.parameters)
      parameter->Store(item, GetAttributeName(*parameter));
  }
  StoreSettings({true, &item});
}

void MPlugin::Load(MXMLItem& item) {
  {
    // Held over parameters and settings together, so that a block that takes the lock can't meet a
    // half-loaded state.
    MLockGuard guard(lockPointer);
    for (MPluginParameter* parameter : parameterBlock.parameters) parameter->Load(item, GetAttributeName(*parameter));
    StoreSettings({false, &item});
  }
  ApplyLoaded();
}

// The first parameter is visited even if it is a group, since it is usually the heading itself. In
// a list of group, slider, switch, group, index 0 visits the first three. An index outside the
// list visits nothing.
template <class Visitor>
void MPlugin::ForEachInGroup(int32_t firstIndex, Visitor visit) {
  const MList<MPluginParameter*>& parameters = parameterBlock.parameters;
  for (int32_t i = firstIndex; i >= 0 && i < parameters.Count(); ++i) {
    if (i > firstIndex && parameters[i]->kind == MPluginParameter::Group) return;
    visit(*parameters[i], GetAttributeNameInGroup(*parameters[i]));
  }
}

void MPlugin::StoreGroup(int32_t firstIndex, MXMLItem& item) {
  ForEachInGroup(firstIndex,
                 [&](const MPluginParameter& parameter, const MString& name) { parameter.Store(item, name); });
}

void MPlugin::LoadGroup(int32_t firstIndex, MXMLItem& item) {
  {
    MLockGuard guard(lockPointer);
    ForEachInGroup(firstIndex, [&](MPluginParameter& parameter, const MString& name) { parameter.Load(item, name); });
  }
  ApplyLoaded();
  // Comes last, so that listeners find the loaded values already applied.
  CallHost(HostGroupLoaded);
}

void MPlugin::ApplyLoaded() {
  // Before Actualise, so that whatever an effect adjusts here enters the computed state.
  OnLoaded();
  Actualise();
}

// --- Random settings

void MPlugin::Randomize(double amount) {
  for (MPluginParameter* parameter : parameterBlock.parameters) parameter->Randomize(amount);
  if (amount == 1) RandomizeGeneratorPresets();
  Actualise();
}

void MPlugin::RandomizeGeneratorPresets() {
  for (const MPluginSpecialParameter* special : parameterBlock.specials) {
    // A divisor of 1 loads a preset each time, one of 4 about every fourth time. It must not be 0.
    if (MRandom::Next() % special->randomDivisor == 0 && special->presets) special->presets->LoadRandomPreset();
  }
}

void MPlugin::RandomizeGroupPresets() {
  for (const MPluginParameter* parameter : parameterBlock.parameters) {
    if (parameter->presets) parameter->presets->LoadRandomPreset();
  }
}
