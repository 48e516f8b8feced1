// Where this system keeps what: the user's folders and the common ones.
#pragma once

#include <string>

enum class ShellFolder {
  CommonAppData,
  AppData,
  Documents,
  CommonDocuments,
  ProgramFiles,
  CommonProgramFiles,
  CommonStartMenu,
  StartMenu,
  CommonPrograms,
  Programs,
  CommonDesktop,
  Desktop,
  System,
  Fonts,
};

// The native path, which need not exist; empty when this system has no such folder.
std::string GetShellFolder(ShellFolder folder);

// The native path that "~" stands for.
std::string GetHomeFolder();
