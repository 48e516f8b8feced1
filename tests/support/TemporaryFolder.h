// A folder of its own for each test, gone afterwards.
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "core/text/paths.h"

class TemporaryFolder {
 public:
  TemporaryFolder() {
    std::string name = std::filesystem::temp_directory_path() / "tessivar-test-XXXXXX";
    m_native = std::filesystem::canonical(mkdtemp(name.data()));
  }
  TemporaryFolder(const TemporaryFolder&) = delete;
  ~TemporaryFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(m_native, ignored);
  }

  const std::filesystem::path& Native() const { return m_native; }
  // The path as the system sees it, with something below it.
  MString Path(const std::string& name = "") const {
    return PathFromNative((name.empty() ? m_native : m_native / name).native());
  }

  MString Write(const std::string& name, const std::string& content = "") const {
    std::filesystem::create_directories((m_native / name).parent_path());
    std::ofstream(m_native / name, std::ios::binary) << content;
    return Path(name);
  }

 private:
  std::filesystem::path m_native;
};
