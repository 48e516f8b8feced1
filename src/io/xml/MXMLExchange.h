// Lets one routine both store and load an object's settings: it works on `item` in the direction that `storing` tells.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>

#include "core/threading/MShared.h"
#include "io/xml/MXMLItem.h"

struct MXMLExchange {
  bool storing;
  MXMLItem* item;

  // Empty when the item has no such attribute.
  MString GetAttribute(const MString& name) const { return item->GetAttributeDefault(name, {}); }
  // The value that the item's last HasAttribute found.
  MString GetCachedAttribute() const { return item->GetAttribute(); }

  // One double, int32_t, int64_t, bool or text. The first form always writes it, and a missing attribute leaves the
  // value as it is. The second leaves it out while it is the default, which a missing attribute gives.
  template <class T>
  void ExchangeValue(const MString& name, T& value) const {
    if (storing) {
      WriteValue(name, value);
    } else if (item->HasAttribute(name)) {
      ReadValue(item->GetAttribute(), value);
    }
  }
  template <class T>
  void ExchangeUnlessDefault(const MString& name, T& value, std::type_identity_t<T> defaultValue = {}) const {
    if (storing && value == defaultValue) {
      item->RemoveAttribute(name);
    } else {
      if (!storing) value = defaultValue;
      ExchangeValue(name, value);
    }
  }
  // Those who read a shared value meanwhile see the old or the new one.
  template <class T>
  void ExchangeValue(const MString& name, MShared<T>& shared) const {
    T value = shared;
    ExchangeValue(name, value);
    if (!storing) shared = value;
  }
  template <class T>
  void ExchangeUnlessDefault(const MString& name, MShared<T>& shared, std::type_identity_t<T> defaultValue = {}) const {
    T value = shared;
    ExchangeUnlessDefault(name, value, defaultValue);
    if (!storing) shared = value;
  }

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
  void WriteValue(const MString& name, double value) const { item->SetAttributeDouble(name, value); }
  void WriteValue(const MString& name, int64_t value) const { item->SetAttributeInt64(name, value); }
  void WriteValue(const MString& name, int32_t value) const { item->SetAttributeInt(name, value); }
  void WriteValue(const MString& name, bool value) const { item->SetAttributeInt(name, value); }
  void WriteValue(const MString& name, const MString& value) const { item->SetAttribute(name, value); }
  static void ReadValue(const MString& text, double& value) { value = MString::ToDouble(text); }
  static void ReadValue(const MString& text, int64_t& value) { value = MLocale::ParseInt64(text, 10); }
  static void ReadValue(const MString& text, int32_t& value) {
    value = static_cast<int32_t>(MLocale::ParseInt64(text, 10));
  }
  static void ReadValue(const MString& text, bool& value) {
    value = static_cast<uint8_t>(MLocale::ParseInt64(text, 10));
  }
  static void ReadValue(const MString& text, MString& value) { value = text; }
  template <class Element>
  void ExchangeBytes(std::span<Element> elements, const MString& prefix, int32_t first, Element defaultValue) const;
  bool FindElement(const MString& name, MString& value) const;
};
