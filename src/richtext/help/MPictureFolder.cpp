#include "richtext/help/MPictureFolder.h"

#include "core/ShieldEntry.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"

namespace {

// The list is a file like any other, and may say anything.
bool IsPlainPictureName(const MString& name) {
  return GetFileName(name) == name && name.IndexOf('/') < 0 && GetFileExtension(name) == "png";
}

}  // namespace

MPictureFolder::MPictureFolder(const MString& path) : m_path(path) {
  ShieldEntry("MPictureFolder::MPictureFolder", [&] {
    MXMLItem last;
    if (!PathExists(GetListPath()) || !last.LoadFromFile(GetListPath())) return;
    for (const MXMLItem* picture : last.GetSubItems()) {
      const MString name = picture->GetAttributeDefault("name", {});
      if (IsPlainPictureName(name)) ShieldEntry("MFile::DeleteFile", [&] { MFile::DeleteFile(m_path + "/" + name); });
    }
    MFile::DeleteFile(GetListPath());
  });
}

MPictureFolder::~MPictureFolder() {
  if (m_list.GetSubItems().IsEmpty()) return;
  ShieldEntry("MPictureFolder::~MPictureFolder", [&] { m_list.SaveToFile(GetListPath(), false, "utf-8"); });
}

MString MPictureFolder::GetListPath() const { return CombinePath(m_path, ".exported"); }

MString MPictureFolder::Add(const MString& fileName) {
  if (!fileName.IsEmpty()) m_list.AddSubItem("picture")->SetAttribute("name", fileName);
  MString address = fileName;
  for (const char16_t special : {u'%', u'#', u'?', u'"', u'\\', u'<', u'>'}) {
    address.ReplaceChar(special, "%" + MString::FromInt64(special, 16));
  }
  return address;
}
