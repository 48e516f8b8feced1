#include "io/files/MFile.h"

#include <cerrno>
#include <filesystem>

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "io/files/MDirectoryEnumerator.h"
#include "io/files/SystemError.h"
#include "io/net/url.h"
#include "platform/files.h"
#include "platform/folders.h"
#include "platform/launch.h"

namespace fs = std::filesystem;

namespace {

// The maker's folder among the data of other programs.
constexpr char kMakerFolder[] = "Vantorel";

bool IsDirectory(const MString& path) {
  std::error_code error;
  return fs::is_directory(PathToNative(path), error);
}

bool IsLink(const MString& path) {
  std::string native = PathToNative(path);
  // With a slash behind it the name would stand for what the link leads to.
  while (native.size() > 1 && native.ends_with('/')) native.pop_back();
  std::error_code error;
  return fs::is_symlink(native, error);
}

// Whether the directory is one of those on the way to itself, as a link can make it.
bool IsLoop(const MString& directory) {
  const fs::path native = PathToNative(directory);
  std::error_code error;
  for (fs::path above = native; above.has_relative_path();) {
    above = above.parent_path();
    if (fs::equivalent(above, native, error)) return true;
  }
  return false;
}

// Hands a file or an address over to the desktop, which chooses the program.
int32_t Open(const MString& target, bool wait) {
  const int32_t result = g_OpenWithDesktop(PathToNative(target), wait);
  if (result == -1) {
    const std::error_code error(errno, std::system_category());
    ThrowSystemError(Format(Translate("Could not execute file \"{0}\"."), ToShownPath(target)), error);
  }
  return result;
}

}  // namespace

bool PathExists(const MString& path) {
  if (path.IsEmpty()) return true;
  std::error_code error;
  return fs::status(PathToNative(path), error).type() != fs::file_type::not_found &&
         error != std::errc::filename_too_long;
}

MString FindFreePath(const MString& path) {
  constexpr int32_t kMostTries = 1000;  // where nothing can be looked at, each seems taken
  MString free = path;
  for (int32_t i = 2; i < kMostTries && PathExists(free); ++i) free = path + MString::FromInt64(i);
  return free;
}

bool DirectoryExists(const MString& path) {
  return path.IsEmpty() || (path.Length() == 2 && path[1] == u':') || IsDirectory(path);
}

bool DirectoryExistsOnReadyVolume(const MString& path) {
  if (path.IsEmpty()) return true;
  const auto drive = static_cast<char16_t>(path[0] & ~0x20);
  return GetDriveLetters().find(drive) != std::u16string_view::npos && IsDirectory(path);
}

MString GetCurrentDirectoryPath() {
  std::error_code error;
  return MFile::NormalizePath(PathFromNative(fs::current_path(error).native()));
}

MString MFile::NormalizePath(const MString& path) {
  if (path.IsEmpty()) return {};
  MString result = path[1] == u':' ? path : GetCurrentDirectoryPath() + "/" + path;
  result.ReplaceChar(u'\\', "/");
  if (result[result.Length() - 1] == u'/') result = result.Mid(0, result.Length() - 1);
  return result;
}

MString MFile::GetSystemPath(SystemPath kind) {
  constexpr ShellFolder kFolders[] = {
      ShellFolder::CommonAppData,
      ShellFolder::AppData,
      ShellFolder::Documents,
      ShellFolder::CommonDocuments,
      ShellFolder::Documents,
      ShellFolder::ProgramFiles,
      ShellFolder::CommonProgramFiles,
      ShellFolder::CommonStartMenu,
      ShellFolder::StartMenu,
      ShellFolder::CommonPrograms,
      ShellFolder::Programs,
      ShellFolder::CommonDesktop,
      ShellFolder::Desktop,
      ShellFolder::System,
      ShellFolder::Fonts,
  };
  static_assert(std::size(kFolders) == PathTemp, "each but the last has its folder");
  if (kind == PathTemp) {
    std::error_code error;
    const fs::path folder = fs::temp_directory_path(error);
    return error ? CombinePath(GetSystemPath(PathSystem), "temp") : NormalizePath(PathFromNative(folder.native()));
  }
  const MString folder = NormalizePath(PathFromNative(GetShellFolder(kFolders[kind])));
  if (folder.IsEmpty()) {
    if (kind == PathDocuments) return GetSystemPath(PathUserDocuments);
    ThrowSystemError(Translate("Could not retrieve system path."));
  }
  switch (kind) {
    case PathData:
    case PathUserData: return CombinePath(folder, kMakerFolder);
    case PathUser: return GetPathDirectory(folder);
    default: return folder;
  }
}

void MFile::GetDriveRoots(MStringList& list) {
  for (const char16_t letter : GetDriveLetters()) list.Append(MString::FromChar(letter) + ":");
}

// --- Listing

void MFile::FindFiles(bool includeDirectories, bool includeFiles, const MString& base, const MString& path,
                      bool recursive, MStringList& list, const MFileFilterList* fileTypes,
                      MDirectoryFilter* directoryFilter) {
  const MString directory = NormalizePath(path);
  const MString prefix = base.IsEmpty() ? directory : GetRelativePath(directory, NormalizePath(base));
  if (DirectoryExists(directory)) {
    ListDirectory(includeDirectories, includeFiles, directory, prefix, recursive, list, fileTypes, directoryFilter);
    if (!recursive) list.Sort();
  } else if (includeFiles && PathExists(directory) && AcceptsFile(fileTypes, directory)) {
    list.Append(prefix);
  }
}

void MFile::ListDirectory(bool includeDirectories, bool includeFiles, const MString& directory, const MString& prefix,
                          bool recursive, MStringList& list, const MFileFilterList* fileTypes,
                          MDirectoryFilter* directoryFilter) {
  if (directoryFilter && !directoryFilter->Accept(directory)) return;
  MDirectoryEnumerator entries(directory, recursive || includeDirectories, includeFiles, fileTypes);
  for (MDirectoryEnumerator::Entry entry; entries.Next(entry);) {
    const MString name = CombinePath(prefix, entry.name);
    if (!entry.isDirectory || includeDirectories) list.Append(name);
    if (!entry.isDirectory || !recursive) continue;
    const MString inner = CombinePath(directory, entry.name);
    if (IsLink(inner) && IsLoop(inner)) continue;
    ListDirectory(includeDirectories, includeFiles, inner, name, recursive, list, fileTypes, directoryFilter);
  }
}

void MFile::EnumerateDirectory(const MString& path, Visitor visitor, intptr_t user, bool skipSelf) {
  if (IsLink(path) || !DirectoryExists(path)) {
    visitor(path, user, false);
    return;
  }
  MDirectoryEnumerator entries(path, true, true);
  for (MDirectoryEnumerator::Entry entry; entries.Next(entry);) {
    const MString inner = CombinePath(path, entry.name);
    if (entry.isDirectory) {
      EnumerateDirectory(inner, visitor, user, false);
    } else {
      visitor(inner, user, false);
    }
  }
  if (!skipSelf) visitor(path, user, true);
}

// --- Changing

void MFile::CreateDirectory(const MString& path) {
  if (DirectoryExists(path)) return;
  std::error_code error;
  fs::create_directory(PathToNative(path), error);
  if (error) ThrowSystemError(Format(Translate("Could not create path \"{0}\"."), ToShownPath(path)), error);
}

bool MFile::CreatePath(const MString& path) {
  if (DirectoryExists(path)) return true;
  for (int32_t slash = path.IndexOf(u'/'); slash >= 0; slash = path.IndexOf(u'/', slash + 1)) {
    CreateDirectory(path.Mid(0, slash));
  }
  CreateDirectory(path);
  return true;
}

void MFile::RenameFile(const MString& from, const MString& to) {
  if (from == to) return;
  if (const std::error_code error = RenameWithoutOverwriting(PathToNative(from), PathToNative(to))) {
    ThrowSystemError(Format(Translate("Could not rename file \"{0}\" to \"{1}\"."), ToShownPath(from), ToShownPath(to)),
                     error);
  }
}

void MFile::DeleteFile(const MString& path) {
  const std::string native = PathToNative(path);
  std::error_code error;
  if (fs::is_directory(fs::symlink_status(native, error))) {
    error = std::make_error_code(std::errc::is_a_directory);
  } else if (!fs::remove(native, error) && !error) {
    error = std::make_error_code(std::errc::no_such_file_or_directory);
  }
  if (error) ThrowSystemError(Format(Translate("Could not delete file \"{0}\"."), ToShownPath(path)), error);
}

void MFile::RemoveDirectory(const MString& path) {
  const std::string native = PathToNative(path);
  std::error_code error;
  if (!fs::is_directory(fs::symlink_status(native, error))) {
    error = std::make_error_code(std::errc::not_a_directory);
  } else {
    fs::remove(native, error);
  }
  if (error) ThrowSystemError(Format(Translate("Could not remove directory \"{0}\"."), ToShownPath(path)), error);
}

bool MFile::IsWholeDrive(const MString& path) {
  std::error_code error;
  return path.IsEmpty() || fs::equivalent(PathToNative(path), PathToNative("C:"), error);
}

void MFile::DeleteDirectory(const MString& path, bool keepRoot) {
  // A link can go, but what it leads to is never touched.
  const bool isLink = IsLink(path);
  if (isLink ? keepRoot : IsWholeDrive(path)) {
    ThrowSystemError(Format(Translate("Could not remove directory \"{0}\"."), ToShownPath(path)));
  }
  const auto remove = [](const MString& entry, intptr_t, bool isDirectory) {
    isDirectory ? RemoveDirectory(entry) : DeleteFile(entry);
  };
  EnumerateDirectory(path, remove, 0, keepRoot);
}

// --- Other programs

int32_t MFile::Execute(const MString& file, const MStringList* arguments, const MString& workingDirectory, bool wait) {
  std::error_code error;
  if (!workingDirectory.IsEmpty()) fs::current_path(PathToNative(workingDirectory), error);

  std::vector<std::string> texts = {PathToNative(file)};
  if (arguments) {
    for (const MString& argument : *arguments) texts.push_back(PathToNative(argument));
  }
  const int32_t result = StartProgram(texts, wait);
  return result == -1 ? Open(file, wait) : result;
}

void MFile::ExecuteWWW(const MString& address) {
  if (address.IsEmpty()) return;
  try {
    Open(address.IndexOf(u':') < 0 ? "http://" + address : address, false);
  } catch (const MException&) {
  }
}

void MFile::ExecuteMail(const MString& address, const MString& subject) {
  MString text = "mailto: " + address;
  if (!subject.IsEmpty()) text.Append("?subject=" + EncodeURLValueUTF8(subject));
  Open(text, false);
}
