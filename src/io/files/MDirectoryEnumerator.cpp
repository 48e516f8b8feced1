#include "io/files/MDirectoryEnumerator.h"

#include <filesystem>

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "io/files/MFile.h"
#include "io/files/SystemError.h"

MDirectoryEnumerator::MDirectoryEnumerator(const MString& path, bool directories, bool files,
                                           const MFileFilterList* fileTypes)
    : m_directories(directories), m_files(files), m_fileTypes(fileTypes) {
  if (path.IsEmpty()) {
    MStringList drives;
    if (directories) MFile::GetDriveRoots(drives);
    for (const MString& drive : drives) m_entries.push_back({drive, true});
    return;
  }
  std::error_code error;
  if (!DirectoryExistsOnReadyVolume(path)) {
    ThrowSystemError(Format(Translate("Could not access path \"{0}\" to get file list."), ToShownPath(path)),
                     std::make_error_code(std::errc::no_such_file_or_directory));
  }
  for (std::filesystem::directory_iterator entry(PathToNative(path), error), end; !error && entry != end;
       entry.increment(error)) {
    std::error_code unknown;
    m_entries.push_back({PathFromNative(entry->path().filename().native()), entry->is_directory(unknown)});
  }
}

bool MDirectoryEnumerator::Next(Entry& entry) {
  while (m_next < m_entries.size()) {
    entry = m_entries[m_next++];
    if (Accept(entry)) return true;
  }
  return false;
}

bool MDirectoryEnumerator::Accept(const Entry& entry) const {
  return entry.isDirectory ? m_directories : m_files && AcceptsFile(m_fileTypes, entry.name);
}
