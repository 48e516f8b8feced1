// Reading the attributes of a control's or a layout's description. One that is missing leaves its field alone.
#pragma once

#include <concepts>
#include <optional>

#include "core/text/MLocale.h"
#include "io/xml/MXMLItem.h"
#include "graphics/ParseIdentifier.h"

inline std::optional<MString> FindTextAttribute(MXMLItem& element, const MString& name) {
  if (!element.HasAttribute(name)) return std::nullopt;
  return element.GetAttribute();
}

// The low 32 bits of the decimal number that the text starts with, 0 when there is none.
inline std::optional<int32_t> FindIntAttribute(MXMLItem& element, const MString& name) {
  if (!element.HasAttribute(name)) return std::nullopt;
  return static_cast<int32_t>(MLocale::ParseInt64(element.GetAttribute(), 10));
}

// For numbers and flags.
template <std::integral Number>
void ReadAttribute(MXMLItem& element, const MString& name, Number& field) {
  if (const auto number = FindIntAttribute(element, name)) field = static_cast<Number>(*number);
}
inline void ReadAttribute(MXMLItem& element, const MString& name, double& field) {
  if (element.HasAttribute(name)) field = MString::ToDouble(element.GetAttribute());
}

// A number of pixels, a ratio or the like. It is limited to what no screen reaches, so that sums of many stay small.
void ReadSizeAttribute(MXMLItem& element, const MString& name, int32_t& field);
