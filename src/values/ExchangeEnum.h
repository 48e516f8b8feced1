// Stores and loads a member of an enumeration by its name.
#pragma once

#include "io/xml/MXMLExchange.h"
#include "values/Enumerations.h"

// A missing attribute leaves the value as it is; a text that names no member gives `otherwise`.
template <class Variable, class E = MUnshared<Variable>>
void ExchangeEnum(const MXMLExchange& exchange, const MString& name, Variable& value,
                  MUnshared<Variable> otherwise = {}) {
  if (exchange.storing) {
    exchange.item->SetAttribute(name, EnumToString<E>(value));
  } else if (exchange.item->HasAttribute(name)) {
    value = FindIdentifier<E>(exchange.GetCachedAttribute(), otherwise);
  }
}
