// What goes into the packages, by subject.
#pragma once

#include "Package.h"
#include "Palette.h"

// --- A style

void AddIcons(Package& package, const Palette& palette);
void AddMessagePictures(Package& package, const Palette& palette);
void AddCursors(Package& package);
// The root of the index: colours, measures, fonts and the sections of all controls. Adds the textures that it names.
Xml DefineStyle(Package& package, const Palette& palette);

std::string PrepareFont(const std::string& file);
// The ids that the definition expects the font files under.
constexpr const char* kRegularFont = "fontregular";
constexpr const char* kBoldFont = "fontbold";

// --- The module

// The logo, the shapes of the filters and the points of the bands. They stand on the grounds of every style.
void AddModulePictures(Package& package);
