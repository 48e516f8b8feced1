// MTexturedStyle: which of the installed packages it takes.
#include "core/MException.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/streams/MStdFileStream.h"
#include "io/xml/MXMLItem.h"
#include "styles/MStyleServices.h"
#include "styles/MTexturedStyle.h"

namespace {

constexpr const char* kFolderName = "MTexturedStyles";
constexpr const char* kExtension = "mrf";
constexpr const char* kDefaultStyleName = "Default";

// Finds the files with the package extension in the folder. LoadSettings opens an entry as it is,
// while GetStyleNames reduces each to its base name.
MStringList FindPackageFiles(const MString& folder) {
  MFileFilterList filters;
  filters.Append(std::make_unique<MFileFilter>());
  filters[0]->extensions.Append(kExtension);
  MStringList files;
  MFile::FindFiles(false, true, "", folder, false, files, &filters);
  return files;
}

// An empty name is treated like a missing one.
MString GetWantedStyleName(const MXMLItem& settings) {
  const MString name = settings.GetAttributeDefault("Style", "");
  return name.IsEmpty() ? kDefaultStyleName : name;
}

}  // namespace

// A folder that has been set wins, then the user's own if it exists, then the shared one. The
// folders are not merged: an existing user folder hides the shared packages.
MString MTexturedStyle::GetStyleFolder() const {
  if (!m_folder.IsEmpty()) return m_folder;
  const MString own = CombinePath(MFile::GetSystemPath(MFile::PathUserData), kFolderName);
  return DirectoryExists(own) ? own : CombinePath(MFile::GetSystemPath(MFile::PathData), kFolderName);
}

MStringList MTexturedStyle::GetStyleNames() const {
  MStringList names = FindPackageFiles(GetStyleFolder());
  for (MString& name : names) name = GetFileBaseName(name);
  return names;
}

// Tries the wanted package, then the default one, then the first one found. With no package at all
// it throws, which LoadSettingsOrBuiltIn answers with the built-in style.
void MTexturedStyle::LoadSettings(const MXMLItem& settings) {
  const MString folder = GetStyleFolder();
  const auto pathOf = [&](const MString& name) { return CombinePath(folder, name + "." + kExtension); };

  MString name = GetWantedStyleName(settings);
  if (!PathExists(pathOf(name))) name = kDefaultStyleName;
  MString path = pathOf(name);
  if (!PathExists(path)) {
    const MStringList files = FindPackageFiles(folder);
    if (files.IsEmpty()) {
      throw MException("", Translate("No styles are available. Please reinstall the software."), MExceptionGeneral);
    }
    path = files[0];
    name = GetFileBaseName(path);
  }

  MStdFileStream file(path, MStdFileStream::ForReading);
  LoadPackage(file);
  // Set only after the package has loaded, so a failure keeps the former name. It names the
  // package that was really taken, which need not be the wanted one.
  m_styleName = name;
  MBaseStyle::LoadSettings(settings);
}

void MTexturedStyle::LoadSettingsOrBuiltIn(const MXMLItem& settings) {
  try {
    LoadSettings(settings);
    // Reached only if the settings could be loaded; after a failure the start settings are not
    // touched.
    m_startSettings = std::make_unique<MXMLItem>(settings);
  } catch (const MException&) {
    LoadBuiltIn(settings);
  }
}

void MTexturedStyle::LoadBuiltIn(const MXMLItem& settings) {
  LoadDefaultPackage();
  // The wanted name is kept although another package is in use, so SaveSettings writes the user's
  // choice back and a later start can try it again.
  m_styleName = GetWantedStyleName(settings);
  MBaseStyle::LoadSettings(settings);
}

void MTexturedStyle::SaveSettings(MXMLItem& settings) const {
  MBaseStyle::SaveSettings(settings);
  settings.SetAttribute("Style", m_styleName);
}

void MTexturedStyle::Reconfigure(const std::function<void()>& change) {
  // LoadSettings may change the name during the change. If the change fails, the old name is put
  // back before the exception goes on to the caller.
  const MString name = m_styleName;
  try {
    MBaseStyle::Reconfigure(change);
  } catch (...) {
    m_styleName = name;
    throw;
  }
}

bool MTexturedStyle::EditConfiguration(MControl* parent) {
  // False also when no editor has been installed in the services.
  return g_StyleServices.editTexturedStyle && g_StyleServices.editTexturedStyle(parent, *this);
}
