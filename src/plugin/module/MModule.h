// The module object: what all plug-ins of this module share. It comes with the first plug-in and goes with the last,
// see library.h.
//
// Other modules of the framework reach it through named services.
#pragma once

#include "io/files/MModuleData.h"
#include "io/xml/MResourcePackage.h"

class MDynamicLibrary;
class MUserData;
struct MPluginArguments;

class MModule : public MModuleData {
 public:
  ~MModule() override;

  // Finds the module's file and loads the resources: those that the module carries, else those in the file beside it
  // that has its name and the extension "mrf".
  virtual void Initialize();
  // Lets a module of the framework that this one has loaded share the memory functions and the event lock.
  virtual void DLLLoaded(MDynamicLibrary& library);
  // For modules that register their plug-ins when a service call asks for it.
  virtual void RegisterAllPlugins(const MString& /*argument*/) {}

  // Runs the service with this name, in any letter case; -1 when there is none.
  int32_t ServiceAccess(const MString& service, MPluginArguments* arguments);

  MString path;  // of the module's file
  MResourcePackage resources;

 protected:
  virtual void LoadGlobalResources();

  using Service = int32_t (*)(MModule& module, const MPluginArguments& arguments);
  void AddService(const MString& service, Service function) { m_services.Append({service, function}); }
  // An argument that is a text: a pointer to its characters; empty for null.
  static MString GetText(const MUserData& argument);

 private:
  struct NamedService {
    MString name;
    Service function;
  };
  MList<NamedService> m_services;
};
