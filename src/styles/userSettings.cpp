/*
 * Creates the user's style from a settings file, writes its settings back and deletes that file.
 * Reading and deleting absorb an MException, so a damaged file does not prevent a start, while
 * saving lets exceptions through to the caller.
 */
#include "styles/userSettings.h"

#include "core/MException.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/xml/MXMLItem.h"
#include "styles/MTexturedStyle.h"

namespace {

MString GetSettingsPath(const MString& dataFolder) { return CombinePath(dataFolder, "Style.cfg"); }

// The main colours are the package's own.
MXMLItem MakeFirstSettings() {
  MXMLItem settings;
  settings.SetAttribute("Style", "Default (light)");
  return settings;
}

MXMLItem ReadSettings(const MString& dataFolder) {
  try {
    MXMLItem settings;
    // A file that can't be loaded and one that throws while it is read both lead to the first
    // settings.
    return settings.LoadFromFile(GetSettingsPath(dataFolder)) ? settings : MakeFirstSettings();
  } catch (const MException&) {
    return MakeFirstSettings();
  }
}

}  // namespace

std::unique_ptr<MStyle> CreateUserStyle(const MString& dataFolder) {
  auto style = std::make_unique<MTexturedStyle>();
  style->LoadSettingsOrBuiltIn(ReadSettings(dataFolder));
  return style;
}

void SaveUserStyle(const MStyle& style, const MString& dataFolder) {
  // Starts from an empty item, so nothing of the former file is carried over.
  MXMLItem settings("StyleConfiguration");
  style.SaveSettings(settings);
  settings.SaveToFile(GetSettingsPath(dataFolder), false, "utf-8");
}

void ForgetUserStyle(const MString& dataFolder) {
  try {
    MFile::DeleteFile(GetSettingsPath(dataFolder));
  } catch (const MException&) {
  }
}
