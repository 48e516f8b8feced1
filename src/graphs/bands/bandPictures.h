// The colours and small pictures by which all editors of an equalizer tell its bands and their filters apart. The
// pictures are loaded at their first use, and shared by all instances of the plug-in. Window thread only.
#pragma once

#include <cstdint>

#include "graphics/MColor.h"

class MBitmap;
class MControl;
struct MFilterTypeInfo;

inline constexpr uint8_t kDisabledBandOpacity = 180;

// Bands count from 0. The colour is a deep one: see GetReadableColor.
MColor GetBandColor(int32_t band);

// Both have the size for the zoom of the control's style, and are empty when they could not be loaded. The first is the
// band's number on a disc of its hue, the second a curve that stands out from every button of the style.
const MBitmap& GetBandPointImage(int32_t band, const MControl& shownIn);
const MBitmap& GetFilterTypeImage(const MFilterTypeInfo& type, const MControl& shownIn);
