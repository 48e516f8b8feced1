// The life of the module object. Whoever holds a plug-in holds an MModuleUse: the first one makes the object, and with
// the last one it goes. A module of the framework that has asked for the object keeps it until this module is unloaded.
#pragma once

#include "core/memory.h"
#include "core/text/MString.h"

class MLock;
class MModule;

// Null while there is none. Stays as it is while a plug-in lives.
extern MModule* g_Module;

class MModuleUse {
 public:
  MModuleUse();
  ~MModuleUse();
  MModuleUse(const MModuleUse&) = delete;
  MModuleUse& operator=(const MModuleUse&) = delete;
};

// What a module of the framework hands to one that it has loaded, through the export "MLibraryDLLInitialize".
struct MLibraryParameters {
  const MLibraryFunctionTable* functions;
  MLock* eventLock;
  MString path;  // of the loaded module's file
};
using MLibraryInitializer = MModule* (*)(const MLibraryParameters* parameters);

// The other end: uses what the loading module gives, and answers the module object.
MModule* ShareLibrary(const MLibraryParameters& parameters);

// When this module is unloaded.
void DeleteModuleInstance();
