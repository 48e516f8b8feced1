#include "io/files/MModuleData.h"

#include "core/ShieldEntry.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/streams/MStdFileStream.h"

namespace {

MString MakeDataPath(const char* entry, const MString& folder) {
  MString path;
  ShieldEntry(entry, [&] {
    path = MFile::NormalizePath(CombinePath(MFile::GetSystemPath(MFile::PathUserData), folder));
    MFile::CreatePath(path);
  });
  return path;
}

}  // namespace

MString MModuleData::GetDataPath(const MString& folder) { return MakeDataPath("MModule::GetDataPath", folder); }
MString MModuleData::GetGlobalDataPath() { return MakeDataPath("MModule::GetGlobalDataPath", "Data"); }

MString MModuleData::LoadDocumentation(const MString& section) const {
  return ShieldEntry("MModule::LoadDocumentation", MString(), [&] {
    const MString file = CombinePath(CombinePath(GetGlobalDataPath(), documentationFolder), section + ".txt");
    return PathExists(file) ? MStdFileStream(file, MStdFileStream::ForReading).ReadAllText(true) : MString();
  });
}
