// Colours among stored settings. In memory a colour is 0xAARRGGBB; as text it is eight hexadecimal digits, two each for
// red, green, blue and alpha.
#pragma once

#include "io/xml/MXMLExchange.h"

MString ColorToHexText(uint32_t color);
// Six digits mean an opaque colour.
uint32_t ColorFromHexText(const MString& text);

// A missing attribute leaves the colour as it is.
void ExchangeColor(const MXMLExchange& exchange, const MString& name, uint32_t& color);
// The same for several, as "Color0", "Color1" ...
void ExchangeColorSet(const MXMLExchange& exchange, std::span<uint32_t> colors);
