/*
 * Moves arrays of flags, bytes and floats between an object and the numbered attributes of an
 * item, one per element, in the direction given by storing. Flags and bytes share ExchangeBytes,
 * and FindElement looks up each value on loading.
 */
#include "io/xml/MXMLExchange.h"

void MXMLExchange::ExchangeBoolArray(std::span<bool> flags, const MString& prefix, int32_t first,
                                     bool defaultValue) const {
  ExchangeBytes(flags, prefix, first, defaultValue);
}

void MXMLExchange::ExchangeByteArray(std::span<uint8_t> bytes, const MString& prefix, int32_t first,
                                     uint8_t defaultValue) const {
  ExchangeBytes(bytes, prefix, first, defaultValue);
}

template <class Element>
void MXMLExchange::ExchangeBytes(std::span<Element> elements, const MString& prefix, int32_t first,
                                 Element defaultValue) const {
  for (Element& element : elements) {
    const MString name = prefix + MString::FromInt64(first++);
    MString value;
    if (!storing) {
      element = FindElement(name, value) ? static_cast<uint8_t>(MLocale::ParseInt64(value, 10)) : defaultValue;
    } else if (!element == !defaultValue) {
      // Removed, not just left out, so that a value from an earlier store cannot be loaded again.
      item->RemoveAttribute(name);
    } else {
      // Bytes are written as signed numbers: 200 becomes "-56", and the cast to uint8_t on loading
      // makes it 200 again.
      item->SetAttributeInt(name, static_cast<int8_t>(element));
    }
  }
}

void MXMLExchange::ExchangeFloatArray(std::span<float> values, const MString& prefix, int32_t first) const {
  for (float& element : values) {
    const MString name = prefix + MString::FromInt64(first++);
    MString value;
    if (storing) {
      item->SetAttribute(name, MString::FromDouble(element, 6));
    } else {
      element = FindElement(name, value) ? static_cast<float>(MString::ToDouble(value)) : 0.0f;
    }
  }
}

// Settings of older versions hold a sub-item with a value in place of an attribute.
bool MXMLExchange::FindElement(const MString& name, MString& value) const {
  // A sub-item goes before an attribute of the same name, and throws when it has no "value".
  if (item->HasSubItem(name)) {
    value = item->GetSubItem()->GetRequiredAttribute("value");
  } else if (item->HasAttribute(name)) {
    value = item->GetAttribute();
  } else {
    return false;
  }
  return true;
}
