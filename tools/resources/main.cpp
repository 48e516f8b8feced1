// Makes the look of the product when it is built:
//
//   make-resources REGULAR.ttf BOLD.ttf STYLE-FOLDER MODULE-PACKAGE
//
// The folder receives the light and the dark style. The module's own package holds the small pictures of its editors
// and the light style again, so that the module needs no other file.
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "contents.h"

namespace fs = std::filesystem;

namespace {

std::string Read(const fs::path& path) {
  std::string bytes(fs::file_size(path), '\0');
  if (!std::ifstream(path, std::ios::binary).read(bytes.data(), std::ssize(bytes))) {
    throw std::runtime_error("cannot read " + path.string());
  }
  return bytes;
}

void Write(const fs::path& path, const std::string& bytes) {
  fs::create_directories(fs::absolute(path).parent_path());
  if (!std::ofstream(path, std::ios::binary).write(bytes.data(), std::ssize(bytes)).flush()) {
    throw std::runtime_error("cannot write " + path.string());
  }
}

std::string MakeStyle(const Palette& palette, const std::string& regularFont, const std::string& boldFont) {
  Package package;
  package.Add(kRegularFont, regularFont);
  package.Add(kBoldFont, boldFont);
  AddIcons(package, palette);
  AddMessagePictures(package, palette);
  AddCursors(package);
  const Xml definition = DefineStyle(package, palette);
  return package.ToBytes(definition);
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 5) {
    std::fputs("usage: make-resources REGULAR.ttf BOLD.ttf STYLE-FOLDER MODULE-PACKAGE\n", stderr);
    return 2;
  }
  const std::string regularFont = PrepareFont(Read(arguments[1])), boldFont = PrepareFont(Read(arguments[2]));
  Package module;
  AddModulePictures(module);
  for (const Palette* palette : {&kLight, &kDark}) {
    const std::string style = MakeStyle(*palette, regularFont, boldFont);
    Write(fs::path(arguments[3]) / (std::string(palette->name) + ".mrf"), style);
    if (palette == &kLight) module.AddCompressed("mstyle", style);
  }
  Write(arguments[4], module.ToBytes(Xml("solution")));
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "make-resources: %s\n", error.what());
  return 1;
}
