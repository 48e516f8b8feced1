// The functions that the module exports, and with them the ways in: VST 2.4, VST 3, and the framework's own.
//
// exports.map lists them for the linker; everything else stays inside, so that neither the host nor another module of
// the framework can take the place of what this one uses.
#include "core/ShieldEntry.h"
#include "core/globals/MUnloadHook.h"
#include "core/globals/globals.h"
#include "plugin/entry/process.h"
#include "plugin/entry/product.h"
#include "plugin/module/library.h"
#include "plugin/vst2/MAudioPluginVSTAdapter.h"
#include "plugin/vst3/MAudioPluginVST3Adapter.h"
#include "plugin/vst3/MPluginFactory.h"

namespace {

vst2::Effect* CreateVst2Plugin(vst2::HostCallback host) {
  return ShieldEntry("VST Plugin main", static_cast<vst2::Effect*>(nullptr), [&] {
    const MModuleUse module;
    return (new MAudioPluginVSTAdapter(host, CreateProductPlugin()))->GetEffect();
  });
}

vst3::FUnknown* CreateVst3Instance() {
  return ShieldEntry("VST3 Plugin main", static_cast<vst3::FUnknown*>(nullptr), []() -> vst3::FUnknown* {
    const MModuleUse module;
    return static_cast<vst3::IAudioProcessor*>(new MAudioPluginVST3Adapter(CreateProductPlugin()));
  });
}

constinit MPluginFactory g_Factory("Vantorel", {.id = "ZqnoWbreKwzoKwzo",
                                                .name = "Tessivar",
                                                .subCategories = "Fx|EQ",
                                                .version = "7.10",
                                                .create = CreateVst3Instance});

// Runs before the destructors of all globals. When the process exits, these are not called.
[[gnu::destructor]] void OnUnload() {
  if (!IsProcessOfModule()) return;
  g_ModuleUnloading = true;
  MUnloadHook::RunAll();
  DeleteModuleInstance();
}

}  // namespace

#pragma GCC visibility push(default)
extern "C" {

// --- VST 2.4. The linker also exports it as "main".

vst2::Effect* VSTPluginMain(vst2::HostCallback host) {
  const bool isHost = host && host(nullptr, vst2::HostVersion, 0, 0, nullptr, 0.0f) != 0;
  return isHost ? CreateVst2Plugin(host) : nullptr;
}

// --- VST 3

vst3::IPluginFactory* GetPluginFactory() {
  g_Factory.addRef();
  return &g_Factory;
}

bool ModuleEntry(void* /*library*/) { return true; }
bool ModuleExit() { return true; }
bool InitDll() { return true; }
bool ExitDll() { return true; }

// --- The framework's own: for a module of the framework that has loaded this one

MModule* MLibraryDLLInitialize(const MLibraryParameters* parameters) {
  return ShieldEntry("MLibraryDLLInitialize", static_cast<MModule*>(nullptr),
                     [&] { return parameters ? ShareLibrary(*parameters) : nullptr; });
}

}  // extern "C"
#pragma GCC visibility pop
