#include "widgets/files/MVisitedFolders.h"

#include <algorithm>
#include <filesystem>

#include "core/ShieldEntry.h"
#include "core/text/paths.h"
#include "io/files/MDirectoryEnumerator.h"
#include "io/files/MFile.h"
#include "io/files/contents.h"
#include "io/streams/MStdFileStream.h"
#include "io/xml/MXMLItem.h"

namespace {

// Anybody may have put these files there, and a few bytes on the disk may stand for any length. What is larger counts
// as damaged.
constexpr int64_t kLargestIconFile = 1 << 20, kLargestSettingsFile = 1 << 16;
constexpr int32_t kLongestIconSide = 256;
constexpr int64_t kMostIconPixels = 1 << 24;  // of all folders that are shown together

void OpenSmallFile(const MString& path, int64_t mostBytes, MStdFileStream& file) {
  file.Open(path, MStdFileStream::ForReading);
  if (file.GetSize() > mostBytes) ThrowInvalidContents("The file is too large.");
}

// None for a damaged picture, too: it must not keep the user from his files.
MFolderIcon LoadIcon(const MString& directory) {
  const MString path = CombinePath(directory, ".directoryicon");
  if (!PathExists(path)) return {};
  try {
    MStdFileStream file;
    OpenSmallFile(path, kLargestIconFile, file);
    MBitmap picture;
    picture.LoadPNG(file, kLongestIconSide);
    return MFolderIcon(std::move(picture));
  } catch (const MException&) {
    return {};
  }
}

// Below a directory that has one, all others have it too.
MFolderIcon FindIcon(MString directory) {
  MFolderIcon icon;
  for (; !directory.IsEmpty() && icon.IsEmpty(); directory = GetPathDirectory(directory)) icon = LoadIcon(directory);
  return icon;
}

std::optional<MStdFont> ReadFont(const MString& directory) {
  return ShieldEntry("Load directory settings", std::optional<MStdFont>(), [&]() -> std::optional<MStdFont> {
    const MString path = CombinePath(directory, ".dirsettings");
    if (!PathExists(path)) return {};
    MStdFileStream file;
    OpenSmallFile(path, kLargestSettingsFile, file);
    MXMLItem settings;
    if (!settings.LoadFromStream(file)) return {};
    const MString* fontName = settings.FindAttribute("font");
    return fontName ? std::optional(FindIdentifier<MStdFont>(*fontName)) : std::nullopt;
  });
}

void LookInto(const MString& directory, MVisitedFolders::Entry& entry) {
  entry.isEmpty = true;
  std::error_code error, unknown;
  std::filesystem::directory_iterator inner(PathToNative(directory), error), end;
  for (; !error && inner != end && !entry.hasDirectories; inner.increment(error)) {
    entry.isEmpty = false;
    entry.hasDirectories = inner->is_directory(unknown);
  }
  if (!error) return;
  entry.isEmpty = false;  // nobody knows
  entry.hasDirectories = true;
}

std::shared_ptr<const MVisitedFolders::Entries> Visit(const MString& path) {
  auto entries = std::make_shared<MVisitedFolders::Entries>();
  try {
    const MFolderIcon inheritedIcon = FindIcon(path);
    int64_t pixelsLeft = kMostIconPixels;
    MDirectoryEnumerator listing(path, true, true);
    for (MDirectoryEnumerator::Entry found; listing.Next(found);) {
      MVisitedFolders::Entry& entry = entries->emplace_back();
      entry.name = found.name;
      entry.isDirectory = found.isDirectory;
      if (!found.isDirectory) continue;
      const MString inner = CombinePath(path, found.name);
      LookInto(inner, entry);
      if (pixelsLeft > 0) entry.icon = LoadIcon(inner);
      if (const MBitmap* own = entry.icon.GetPicture()) {
        pixelsLeft -= int64_t{own->GetWidth()} * own->GetHeight();
      } else {
        entry.icon = inheritedIcon;
      }
      entry.font = ReadFont(inner);
    }
  } catch (const MException&) {
    return {};
  }
  std::ranges::stable_sort(*entries, [](const auto& a, const auto& b) {
    return a.isDirectory != b.isDirectory ? a.isDirectory : MLocale::CompareNoCase(a.name, b.name) < 0;
  });
  return entries;
}

}  // namespace

std::shared_ptr<const MVisitedFolders::Entries> MVisitedFolders::Find(const MString& path) {
  const auto known = std::ranges::find(m_folders, path, &Folder::path);
  if (known != m_folders.end()) return known->entries;
  if (!m_goesItself) return {};
  return m_folders.emplace_back(Folder{path, Visit(path)}).entries;
}

void MVisitedFolders::Take(MVisitedFolders& found) {
  m_goesItself = false;
  for (Folder& folder : found.m_folders) {
    std::erase_if(m_folders, [&](const Folder& known) { return known.path == folder.path; });
    m_folders.push_back(std::move(folder));
  }
}
