// What the directory tree and the file list have in common: their rows of buttons, and the steps of a command.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "io/files/MFileFilter.h"

class MControl;
class MLayout;
class MVisitedFolders;

inline constexpr int32_t kRowHeightWithIcons = 18;

// Whether all the filters together name exactly one extension. False for a null list.
bool HasOneExtension(const MFileFilterList* filters);

// The drive as users know it.
inline constexpr char kFileSystem[] = "File system";

// A path as this system writes it, which users type and copy from other programs, also from the home folder "~". What
// is none stays as it is.
MString ReadTypedPath(const MString& text);

// Whether it starts with a drive. Any other would be taken from the host's working directory.
bool IsAbsolutePath(const MString& path);

// Another thread visits the root and what lies on the way to the place below it, and the folders know what it has
// found. Answers false when the owner has gone meanwhile, or the user has had enough.
[[nodiscard]] bool WaitForFolders(MControl& owner, std::shared_ptr<MVisitedFolders> folders, const MString& rootPath,
                                  const MString& place = {});
// The same for several places, which that thread has to find first.
using FindPlaces = std::function<void(MStringList& places)>;
[[nodiscard]] bool WaitForFolders(MControl& owner, std::shared_ptr<MVisitedFolders> folders, const MString& rootPath,
                                  FindPlaces findPlaces);

void AddCommandButton(MLayout& row, const MString& name, const char* caption, bool noBackground,
                      std::function<void()> command);

// These run modal windows, and answer nothing, or false, also when the owner was deleted meanwhile.
std::optional<MString> AskForName(MControl& owner, const MString& prompt, const MString& name = {});
std::optional<MString> AskForNewName(MControl& owner, const MString& name, bool isDirectory);
bool ConfirmDeletion(MControl& owner, const MString& name, bool isDirectory);

// Runs the operation on another thread, as WaitForFolders does: it owns all that it uses, and touches no control. What
// it throws is thrown here. Answers false when the owner has gone meanwhile, or the user has had enough.
[[nodiscard]] bool WaitForFile(MControl& owner, std::function<void()> operation);

enum class MFileOutcome { Done, Failed, GivenUp };
// The same, and shows a failure in the error box. Unless all is done, the owner may have gone.
MFileOutcome RunFileOperation(MControl& owner, std::function<void()> operation);
