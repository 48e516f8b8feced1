/*
 * Sets up the module object and links it with other modules. Initialize needs the path first, as
 * the default name and the name of the resource file come from it. DLLLoaded stores the module
 * pointer that a loaded library answers, and service calls made on that library end in
 * ServiceAccess here.
 */
#include "plugin/module/MModule.h"

#include "core/ShieldEntry.h"
#include "core/events/MEventLock.h"
#include "core/text/MTranslationTable.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/xml/embeddedResources.h"
#include "platform/libraries.h"
#include "plugin/effect/MPluginArguments.h"
#include "plugin/module/MDynamicLibrary.h"
#include "plugin/module/library.h"

MModule::~MModule() {
  // Threads that nobody waits for may still look whether there is one.
  if (g_TranslationTable) delete std::exchange(g_TranslationTable, nullptr);
}

void MModule::Initialize() {
  ShieldEntry("MModule::Initialize", [&] {
    path = MFile::NormalizePath(PathFromNative(GetOwnLibraryPath()));
    LoadGlobalResources();
    // A subclass that sets its name before it calls this keeps it.
    if (name.IsEmpty()) name = StripFileExtension(path);
    const MString file = ReplaceFileExtension(path, "mrf");
    if (resources.IsEmpty() && PathExists(file)) resources.LoadFromFile(file);
  });
}

void MModule::LoadGlobalResources() {
  ShieldEntry("MLoadGlobalResources", [&] {
    MMemoryStream embedded(g_EmbeddedResources.data, g_EmbeddedResources.size);
    resources.AttachMemoryStream(embedded);
  });
}

void MModule::DLLLoaded(MDynamicLibrary& library) {
  ShieldEntry("MModule::DLLLoaded", [&] {
    const auto share = reinterpret_cast<MLibraryInitializer>(library.GetFunction("MLibraryDLLInitialize"));
    const MLibraryParameters parameters{&g_LibraryFunctions, g_EventLock, library.path};
    // Without the export, library.module stays null and service calls on the library throw.
    if (share) library.module = share(&parameters);
  });
}

MString MModule::GetText(const MUserData& argument) {
  return MString::CopyCStringOrEmpty(static_cast<const char*>(argument.GetPointer()));
}

int32_t MModule::ServiceAccess(const MString& service, MPluginArguments* arguments) {
  const MPluginArguments none;
  const MPluginArguments& given = arguments ? *arguments : none;
  // Compared before the list, so a service added under this name is never reached.
  if (MLocale::CompareNoCase(service, "MRegisterAllPlugins") == 0) {
    RegisterAllPlugins(GetText(given.values[0]));
    return 0;
  }
  // Of two services with one name, the one added first runs.
  for (const NamedService& candidate : m_services) {
    if (MLocale::CompareNoCase(service, candidate.name) == 0) return candidate.function(*this, given);
  }
  return -1;
}
