/*
 * Converts colours by rotating them eight bits, which moves alpha between the front of the number
 * and the end of the text. The storing flag decides which way an exchange goes.
 */
#include "io/xml/ExchangeColor.h"

#include <bit>

// 0x80FF0000 becomes "FF000080". Leading zeros are kept, as the length matters when reading.
MString ColorToHexText(uint32_t color) { return MString::FromUInt64(std::rotl(color, 8), 16, 8, '0'); }

uint32_t ColorFromHexText(const MString& text) {
  const auto digits = static_cast<uint32_t>(MLocale::ParseInt64(text, 16));
  // "FF0000" becomes 0xFFFF0000.
  return text.Length() == 8 ? std::rotr(digits, 8) : digits | 0xFF000000;
}

void ExchangeColor(const MXMLExchange& exchange, const MString& name, uint32_t& color) {
  if (exchange.storing) {
    exchange.item->SetAttribute(name, ColorToHexText(color));
  } else if (exchange.item->HasAttribute(name)) {
    color = ColorFromHexText(exchange.GetCachedAttribute());
  }
}

void ExchangeColorSet(const MXMLExchange& exchange, std::span<uint32_t> colors) {
  for (size_t i = 0; i < colors.size(); ++i)
    ExchangeColor(exchange, "Color" + MString::FromInt64(static_cast<int64_t>(i)), colors[i]);
}
