// The file system: what exists, where things are kept, listing, creating, renaming, deleting, and opening things with
// other programs.
//
// Paths are absolute, start with a drive and use "/"; NormalizePath makes one from what a user typed. Failures are
// MExceptions that end with the operating system's own words.
#pragma once

#include <cstdint>

#include "core/containers/MStringList.h"
#include "io/files/MFileFilter.h"

// False only when it is sure that nothing is there. What can't be looked at, as in a network folder that doesn't
// answer, counts as there: opening it will tell what is wrong. True for the empty path.
bool PathExists(const MString& path);
// The first of path, path2, path3 ... where nothing is.
MString FindFreePath(const MString& path);
// True for the empty path and for a bare drive.
bool DirectoryExists(const MString& path);
// The same, but false for what lies on a drive that is not there.
bool DirectoryExistsOnReadyVolume(const MString& path);

MString GetCurrentDirectoryPath();

// Decides which directories a listing enters.
class MDirectoryFilter {
 public:
  virtual bool Accept(const MString& directory) = 0;

 protected:
  ~MDirectoryFilter() = default;
};

class MFile {
 public:
  enum SystemPath : int32_t {
    PathData,
    PathUserData,  // settings, presets and whatever else the system keeps for its user
    PathUser,
    PathDocuments,
    PathUserDocuments,
    PathProgramFiles,
    PathComponents,
    PathStartMenu,
    PathUserStartMenu,
    PathStartMenuPrograms,
    PathUserStartMenuPrograms,
    PathDesktop,
    PathUserDesktop,
    PathSystem,
    PathFonts,
    PathTemp,
  };

  // The folder need not exist.
  static MString GetSystemPath(SystemPath kind);
  // Absolute, with slashes only and none at the end. The empty path stays empty.
  static MString NormalizePath(const MString& path);
  // Appends "C:" and so on.
  static void GetDriveRoots(MStringList& list);

  // --- Listing

  // Appends what lies in the directory `path`, or the path itself when it is a file. The names are seen from `base`;
  // with an empty base they are whole paths. Without `recursive` the list is sorted in the end.
  static void FindFiles(bool includeDirectories, bool includeFiles, const MString& base, const MString& path,
                        bool recursive, MStringList& list, const MFileFilterList* fileTypes = nullptr,
                        MDirectoryFilter* directoryFilter = nullptr);
  // The same without sorting; `prefix` is put in front of the names.
  static void ListDirectory(bool includeDirectories, bool includeFiles, const MString& directory, const MString& prefix,
                            bool recursive, MStringList& list, const MFileFilterList* fileTypes = nullptr,
                            MDirectoryFilter* directoryFilter = nullptr);

  // Calls back for everything below the path, a directory after its contents, and in the end for the path itself unless
  // it is skipped. A link counts as a file: what it leads to is not entered.
  using Visitor = void (*)(const MString& path, intptr_t user, bool isDirectory);
  static void EnumerateDirectory(const MString& path, Visitor visitor, intptr_t user, bool skipSelf);

  // --- Changing

  static void CreateDirectory(const MString& path);
  // Creates every missing directory on the way.
  static bool CreatePath(const MString& path);
  // Refuses to replace what is there.
  static void RenameFile(const MString& from, const MString& to);
  static void DeleteFile(const MString& path);
  // Removes an empty directory.
  static void RemoveDirectory(const MString& path);
  // Whether the path stands for a drive as a whole, under whatever name: "", "C:", "C:/tmp/.." ...
  static bool IsWholeDrive(const MString& path);
  // Deletes the directory, or the file, with everything in it. With `keepRoot` the directory itself stays. Stops at the
  // first thing that cannot be deleted. Refuses a whole drive.
  static void DeleteDirectory(const MString& path, bool keepRoot = false);

  // --- Other programs

  // Runs a program, or opens a document, which needs no arguments, with the program that the desktop has for it.
  // Answers the exit code when it waits. The working directory becomes that of this process, and stays.
  static int32_t Execute(const MString& file, const MStringList* arguments, const MString& workingDirectory, bool wait);
  // Opens a page in the user's browser. Failures are ignored.
  static void ExecuteWWW(const MString& address);
  // Opens a new message in the user's mail program.
  static void ExecuteMail(const MString& address, const MString& subject);
};
