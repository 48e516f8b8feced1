#include "gui/style/MStyle.h"

#include "core/text/paths.h"
#include "io/files/MFile.h"

MString MStyle::GetStyleFolder() const {
  return m_folder.IsEmpty() ? CombinePath(MFile::GetSystemPath(MFile::PathData), "MStyles") : m_folder;
}
