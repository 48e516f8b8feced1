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
    static const Definition definition;  // takes seconds to make
    setenv("LOCPATH", definition.folder.c_str(), 1);
    if (!setlocale(LC_ALL, "de_DE.UTF-8")) throw std::runtime_error("cannot make the locale de_DE");
  }
  ~CommaLocale() {
    setlocale(LC_ALL, "C");
    unsetenv("LOCPATH");
  }

 private:
  struct Definition {
    Definition() {
      char name[] = "/tmp/comma-locale-XXXXXX";
      folder = mkdtemp(name);
      const std::string make = "localedef -i de_DE -f UTF-8 " + folder + "/de_DE.UTF-8 >/dev/null 2>&1";
      if (std::system(make.c_str()) != 0) throw std::runtime_error("cannot make the locale de_DE");
    }
    ~Definition() { std::filesystem::remove_all(folder); }

    std::string folder;
  };
};
