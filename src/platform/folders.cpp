/*
 * Finds the user's folders from environment variables, the desktop's settings and the password
 * database, and answers fixed paths for the common ones. GetShellFolder chooses the rule for each
 * folder; those for the user's own fall back on GetHomeFolder when no variable or setting gives an
 * absolute path. Nothing is cached, so a changed variable counts at the next call.
 */
#include "platform/folders.h"

#include <pwd.h>
#include <stdlib.h>
#include <unistd.h>

#include <fstream>
#include <string_view>
#include <vector>

std::string GetHomeFolder() {
  if (const char* home = getenv("HOME"); home && *home == '/') return home;
  std::vector<char> text(16384);
  passwd record, *found = nullptr;
  // The record's strings lie in `text`, which has to live until pw_dir has been copied into the
  // answer.
  getpwuid_r(getuid(), &record, text.data(), text.size(), &found);
  return found ? found->pw_dir : "";
}

namespace {

// An unknown home folder gives an empty answer, not `folder` at the root of the file system.
std::string BelowHome(std::string_view folder) {
  const std::string home = GetHomeFolder();
  return home.empty() ? home : home + std::string(folder);
}

// A folder below the home folder, unless the variable names another place.
std::string GetBaseFolder(const char* variable, std::string_view belowHome) {
  const char* value = getenv(variable);
  return value && *value == '/' ? value : BelowHome(belowHome);
}

// The folders that have a translated name stand in the desktop's settings, as lines like
// XDG_DESKTOP_DIR="$HOME/Plocha".
std::string GetDesktopFolder(std::string_view name, std::string_view belowHome) {
  std::ifstream settings(GetBaseFolder("XDG_CONFIG_HOME", "/.config") + "/user-dirs.dirs");
  const std::string start = std::string(name) + "=\"";
  for (std::string line; std::getline(settings, line);) {
    // In a line that ends right after its opening quote, that quote would also pass for the
    // closing one, and the length below would wrap around.
    if (!line.starts_with(start) || !line.ends_with('"') || line.size() == start.size()) continue;
    const std::string value = line.substr(start.size(), line.size() - start.size() - 1);
    // Keeps the slash: "$HOME/Plocha" gives "/Plocha" to append. A value of neither form is passed
    // over and the search goes on.
    if (value.starts_with("$HOME/")) return BelowHome(value.substr(5));
    if (value.starts_with('/')) return value;
  }
  return BelowHome(belowHome);
}

}  // namespace

std::string GetShellFolder(ShellFolder folder) {
  switch (folder) {
    case ShellFolder::CommonAppData: return "/usr/share";
    case ShellFolder::AppData: return GetBaseFolder("XDG_DATA_HOME", "/.local/share");
    case ShellFolder::Documents: return GetDesktopFolder("XDG_DOCUMENTS_DIR", "/Documents");
    case ShellFolder::ProgramFiles: return "/opt";
    case ShellFolder::CommonProgramFiles: return "/usr/lib";
    case ShellFolder::CommonStartMenu:
    case ShellFolder::CommonPrograms: return "/usr/share/applications";
    case ShellFolder::StartMenu:
    case ShellFolder::Programs: return GetBaseFolder("XDG_DATA_HOME", "/.local/share") + "/applications";
    case ShellFolder::Desktop: return GetDesktopFolder("XDG_DESKTOP_DIR", "/Desktop");
    case ShellFolder::System: return "/usr";
    case ShellFolder::Fonts: return "/usr/share/fonts";
    case ShellFolder::CommonDocuments:
    case ShellFolder::CommonDesktop: break;
  }
  return "";
}
