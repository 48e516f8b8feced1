// While one of these lives, the settings of the user lie in a folder of its own, not in the home folder.
#pragma once

#include "support/TemporaryFolder.h"

class UserFolder : public TemporaryFolder {
 public:
  UserFolder() {
    if (const char* old = getenv(kVariable)) m_old = old;
    setenv(kVariable, Native().c_str(), 1);
  }
  ~UserFolder() {
    if (m_old.empty()) {
      unsetenv(kVariable);
    } else {
      setenv(kVariable, m_old.c_str(), 1);
    }
  }

 private:
  static constexpr const char* kVariable = "XDG_DATA_HOME";
  std::string m_old;
};
