// The module's name, and where it keeps its files. This is the part of the module object that the screen knows: the
// window manager has it, for state files and documentation.
#pragma once

#include "core/MObject.h"
#include "core/containers/MStringList.h"

class MModuleData : public MObject {
 public:
  // Folders among the user's data, made when they are missing: a named one, this module's, and the one that all modules
  // share.
  static MString GetDataPath(const MString& folder);
  MString GetDataPath() const { return GetDataPath(name); }
  static MString GetGlobalDataPath();

  // The text of a section, from the user's documentation folder; empty when it isn't there.
  MString LoadDocumentation(const MString& section) const;

  MString name;
  MString documentationFolder = "Doc";
  MStringList documentationExports;  // files that the export of the documentation writes besides
};
