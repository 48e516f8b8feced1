// XML for tests, written as text.
#pragma once

#include "io/xml/MXMLItem.h"
#include "support/ByteStream.h"

inline MXMLItem ParseXml(const std::string& text) {
  ByteStream stream(text);
  MXMLItem item;
  item.LoadFromStream(stream);
  return item;
}
