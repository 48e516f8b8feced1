/*
 * Turns the attributes of an XML item into integers, bytes, real numbers and colours. A default
 * takes the same road as text from the file: it is written out as text and then parsed, so it
 * meets the same limits. The readers without a default leave a missing attribute to
 * GetRequiredAttribute.
 */
#include "styles/keys.h"

#include <algorithm>

#include "core/text/MLocale.h"

namespace {

constexpr int32_t kLargestNumber = 32767;

int32_t ParseInteger(const MString& text) {
  // The clamp works on 64 bits, before the narrowing, so 70000 becomes 32767 and doesn't wrap
  // round.
  return static_cast<int32_t>(std::clamp<int64_t>(MLocale::ParseInt64(text, 10), -kLargestNumber, kLargestNumber));
}

MColor ParseColor(const MString& text) {
  MColor color;
  color.FromHexText(text);
  return color;
}

}  // namespace

int32_t ReadIntegerKey(const MXMLItem& item, const MString& key, int32_t otherwise) {
  return ParseInteger(item.GetAttributeDefault(key, MString::FromInt64(otherwise)));
}

int32_t ReadRequiredIntegerKey(const MXMLItem& item, const MString& key) {
  return ParseInteger(item.GetRequiredAttribute(key));
}

uint8_t ReadByteKey(const MXMLItem& item, const MString& key, uint8_t otherwise) {
  // Cut rather than clamped: 300 gives 44, and -1 gives 255.
  return static_cast<uint8_t>(MLocale::ParseInt64(item.GetAttributeDefault(key, MString::FromInt64(otherwise)), 10));
}

double ReadRealKey(const MXMLItem& item, const MString& key, double otherwise) {
  const double number = MString::ToDouble(item.GetAttributeDefault(key, MString::FromDouble(otherwise, 6)));
  return std::clamp<double>(number, -kLargestNumber, kLargestNumber);
}

MColor ReadColorKey(const MXMLItem& item, const MString& key, const MString& otherwise) {
  return ParseColor(item.GetAttributeDefault(key, otherwise));
}

MColor ReadRequiredColorKey(const MXMLItem& item, const MString& key) {
  return ParseColor(item.GetRequiredAttribute(key));
}

MString NumberedKey(const MString& key, size_t number) { return key + MString::FromUInt64(number); }
