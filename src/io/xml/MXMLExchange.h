// Lets one routine both store and load an object's settings: it works on `item` in the direction that `storing` tells.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <utility>

#include "io/xml/MXMLItem.h"

struct MXMLExchange {
  bool storing;
  MXMLItem* item;

  // Empty when the item has no such attribute.
  MString GetAttribute(const MString& name) const { return item->GetAttributeDefault(name, {}); }
  // The value that the item's last HasAttribute found.
  MString GetCachedAttribute() const { return item->GetAttribute(); }

  // Arrays take an attribute for each element, named by the prefix and a number that counts up from `first`. Flags and
  // bytes that are as true or as false as the default are left out; numbers are always written.
  void ExchangeBoolArray(std::span<bool> flags, const MString& prefix, int32_t first, bool defaultValue) const;
  void ExchangeByteArray(std::span<uint8_t> bytes, const MString& prefix, int32_t first, uint8_t defaultValue) const;
  void ExchangeFloatArray(std::span<float> values, const MString& prefix, int32_t first) const;

  // Records go into a sub-item each, through their Store(exchange, context...). Loading appends to the list, which is
  // emptied before when asked.
  template <class Record, class... Context>
  void ExchangeList(MOwnedList<Record>& list, const MString& itemName, bool clearFirst, Context&&... context) const {
    if (storing) {
      for (Record* record : list) record->Store(MXMLExchange{true, item->AddSubItem(itemName)}, context...);
      return;
    }
    if (clearFirst) list.Clear();
    for (MXMLItemIterator it(item, itemName); it.Next();) {
      auto record = std::make_unique<Record>();
      record->Store(MXMLExchange{false, it.GetCurrent()}, context...);
      list.Append(std::move(record));
    }
  }

 private:
  template <class Element>
  void ExchangeBytes(std::span<Element> elements, const MString& prefix, int32_t first, Element defaultValue) const;
  bool FindElement(const MString& name, MString& value) const;
};
