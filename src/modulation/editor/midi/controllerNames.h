// The values by which the user chooses a MIDI channel or controller. The index is the number that the settings hold.
#pragma once

#include <memory>

#include "values/MValue.h"

std::unique_ptr<MValue> MakeChannelValue();
std::unique_ptr<MValue> MakeControllerValue();
