// While one of these lives, the process has a locale with a decimal comma, as a host may set.
#pragma once

#include <locale.h>
#include <stdlib.h>

#include <filesystem>
#include <stdexcept>
#include <string>

class CommaLocale {
 public:
  CommaLocale() {
    char name[] = "/tmp/comma-locale-XXXXXX";
    m_folder = mkdtemp(name);
    const std::string make = "localedef -i de_DE -f UTF-8 " + m_folder + "/de_DE.UTF-8 >/dev/null 2>&1";
    const int status = std::system(make.c_str());
    setenv("LOCPATH", m_folder.c_str(), 1);
    if (status != 0 || !setlocale(LC_ALL, "de_DE.UTF-8")) throw std::runtime_error("cannot make the locale de_DE");
  }
  ~CommaLocale() {
    setlocale(LC_ALL, "C");
    unsetenv("LOCPATH");
    std::filesystem::remove_all(m_folder);
  }

 private:
  std::string m_folder;
};
