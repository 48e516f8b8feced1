// What stands on the page of each of a modulator's modes.
#pragma once

#include <functional>

class MModulatorPage;

void FillNormalPage(MModulatorPage& page);
void FillFollowerPage(MModulatorPage& page, std::function<void()> openAdvancedSettings);
void FillEnvelopePage(MModulatorPage& page);
void FillRandomPage(MModulatorPage& page);
void FillPitchPage(MModulatorPage& page);
