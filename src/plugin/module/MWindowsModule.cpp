/*
 * Passes one window manager along a chain of modules: each takes the pointer through a service of
 * its own, and calls the same service on the libraries that it loads.
 */
#include "plugin/module/MWindowsModule.h"

#include "core/ShieldEntry.h"
#include "plugin/effect/MPluginArguments.h"
#include "plugin/module/MDynamicLibrary.h"

void MWindowsModule::Initialize() {
  MModule::Initialize();
  AddService("MWindowsConfiguration", [](MModule&, const MPluginArguments& arguments) {
    g_Windows = static_cast<MWindows*>(arguments.values[0].GetPointer());
    return 0;
  });
  AddService("MWindowsCreateStyle", [](MModule& module, const MPluginArguments& arguments) {
    // The cast holds because ServiceAccess passes the object whose Initialize added the service.
    return static_cast<MWindowsModule&>(module).CreateStyle(GetText(arguments.values[0]));
  });
  AddService("MWindowsRegisterStyle", [](MModule& module, const MPluginArguments& arguments) {
    // The pointer itself is the flag: null means false.
    static_cast<MWindowsModule&>(module).RegisterStyle(arguments.values[0].GetPointer());
    return 0;
  });
}

void MWindowsModule::DLLLoaded(MDynamicLibrary& library) {
  MModule::DLLLoaded(library);
  if (!g_Windows) return;
  ShieldEntry("MWindowsModule::DLLLoaded", [&] {
    MPluginArguments arguments(g_Windows);
    library.ServiceAccess("MWindowsConfiguration", &arguments);
  });
}
