// MBaseStyle: its package, and the user's settings that are laid over it.
#include "core/MException.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/streams/MStdFileStream.h"
#include "io/xml/MResourcePackage.h"
#include "io/xml/embeddedResources.h"
#include "platform/libraries.h"
#include "styles/MBaseStyle.h"
#include "styles/MStyleServices.h"
#include "styles/keys.h"

MBaseStyle::Package MBaseStyle::ReadPackage(MStream& source) {
  // The package is filled before anyone else holds it. When loading throws, LoadPackage has not
  // yet assigned it, and the style keeps the one it had.
  auto package = std::make_shared<MResourcePackage>();
  package->LoadFromStream(source);
  return package;
}

void MBaseStyle::LoadPackage(MStream& source) { m_package = ReadPackage(source); }

void MBaseStyle::SavePackage(MStream& target) { GetResourcePackage().SaveToStream(target); }

MBaseStyle::Package MBaseStyle::ReadDefaultPackage() {
  // Declared before the resources that are attached to it, so that it is destroyed after them.
  MMemoryStream embedded(g_EmbeddedResources.data, g_EmbeddedResources.size);
  MResourcePackage resources;
  resources.AttachMemoryStream(embedded);
  return ReadDefaultPackage(resources, GetPathDirectory(PathFromNative(GetOwnLibraryPath())));
}

MBaseStyle::Package MBaseStyle::ReadDefaultPackage(MResourcePackage& moduleResources, const MString& moduleFolder) {
  // A resource that is missing and one that cannot be read both lead to the files. There the first
  // that exists decides: if it is damaged, its exception goes on, and the second folder is not
  // tried.
  try {
    return ReadPackage(moduleResources.GetResource("mstyle")->GetStream());
  } catch (const MException&) {
    for (const MString& folder : {moduleFolder, GetCurrentDirectoryPath()}) {
      const MString path = CombinePath(folder, "mstyle.mrf");
      if (!PathExists(path)) continue;
      MStdFileStream file(path, MStdFileStream::ForReading);
      return ReadPackage(file);
    }
    throw MException("", "No style definition has been found.", MExceptionGeneral);
  }
}

MResourcePackage& MBaseStyle::GetResourcePackage() const {
  if (!m_package) throw MException("", "Style resources have not been loaded.", MExceptionGeneral);
  return *m_package;
}

// --- Settings

void MBaseStyle::LoadSettings(const MXMLItem& settings) {
  // Settings are written into the index of the loaded package, so a package must come first, and
  // nothing shows until Initialize reads the index again.
  MXMLItem& root = GetResourcePackage().GetIndex();
  for (size_t i = 0; i < m_mainColors.size(); ++i) {
    const MString key = NumberedKey("maincolor", i);
    for (const MAttribute& attribute : settings.GetAttributes()) {
      // The name may differ in case, but it is stored under the key that Initialize looks up. A
      // colour that the settings lack keeps the package's value.
      if (MLocale::CompareNoCase(attribute.name, key) == 0) root.SetAttribute(key, attribute.value);
    }
  }
  // Unlike the colours, a zoom that the settings lack goes back to 1, whatever the package says.
  for (const char* key : {"ResizeX", "ResizeY"}) root.SetAttributeDouble(key, ReadRealKey(settings, key, 1));
}

void MBaseStyle::SaveSettings(MXMLItem& settings) const {
  const MXMLItem& root = GetResourcePackage().GetIndex();
  for (size_t i = 0; i < m_mainColors.size(); ++i) {
    const MString key = NumberedKey("maincolor", i);
    settings.SetAttribute(key, root.GetRequiredAttribute(key));
  }
  // The zoom is the one in use, after ReadZoom has checked it, while the colours are the texts in
  // the index, even if they have not been initialized yet.
  settings.SetAttributeDouble("ResizeX", m_zoomX);
  settings.SetAttributeDouble("ResizeY", m_zoomY);
}

void MBaseStyle::SetMainColors(const MainColors& colors) {
  MXMLItem& root = GetResourcePackage().GetIndex();
  // Only the index changes; GetMainColors gives the old colours until the next Initialize.
  for (size_t i = 0; i < colors.size(); ++i) root.SetAttribute(NumberedKey("maincolor", i), colors[i].ToHexText());
}

// --- Changing a style that is in use

void MBaseStyle::Reconfigure(const std::function<void()>& change) {
  MXMLItem& root = GetResourcePackage().GetIndex();
  // This second owner keeps the old package alive when the change loads another, and with it the
  // index that `root` refers to.
  const std::shared_ptr<MResourcePackage> package = m_package;
  const MList<MAttribute> attributes = root.GetAttributes();
  try {
    change();
    Initialize(m_windows);
  } catch (...) {
    m_package = package;
    // Attributes that the change has added must go too, so all are removed before the saved ones
    // return. The loop runs over a copy because removing alters the list itself.
    for (const MAttribute& attribute : MList<MAttribute>(root.GetAttributes())) root.RemoveAttribute(attribute.name);
    for (const MAttribute& attribute : attributes) root.SetAttribute(attribute.name, attribute.value);
    // The tables may be half filled by the failed attempt, so they are read again from the
    // restored package.
    Initialize(m_windows);
    throw;
  }
}

bool MBaseStyle::EditConfiguration(MControl* parent) {
  // Without an installed window the answer is false, the same as for a style left unchanged.
  return g_StyleServices.editBaseStyle && g_StyleServices.editBaseStyle(parent, *this);
}
