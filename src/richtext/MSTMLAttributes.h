// The attributes of one element of the markup, read as values. Each reader leaves its target alone when the attribute
// is missing, and takes the last one when it is repeated. The letter case of names does not matter.
#pragma once

#include <type_traits>

#include "io/xml/MXMLItem.h"
#include "richtext/MSTMLContext.h"

class MSTMLAttributes {
 public:
  // The list must outlive this.
  explicit MSTMLAttributes(const MList<MAttribute>& list) : m_list(list) {}

  const MList<MAttribute>& GetList() const { return m_list; }
  static bool IsNamed(const MAttribute& attribute, const char* name) {
    return MLocale::CompareNoCase(attribute.name, name) == 0;
  }

  // Null when there is none.
  const MString* FindFirst(const char* name) const {
    for (const MAttribute& attribute : m_list) {
      if (IsNamed(attribute, name)) return &attribute.value;
    }
    return nullptr;
  }
  const MString* FindLast(const char* name) const {
    for (int32_t i = m_list.Count() - 1; i >= 0; --i) {
      if (IsNamed(m_list[i], name)) return &m_list[i].value;
    }
    return nullptr;
  }

  // Numbers keep the low bits that their target has room for.
  template <class Integer>
  void ReadDecimal(const char* name, Integer& target) const {
    if (const MString* text = FindLast(name)) target = static_cast<Integer>(MLocale::ParseInt64(*text, 10));
  }
  void ReadHexadecimal(const char* name, uint8_t& target) const {
    if (const MString* text = FindLast(name)) target = static_cast<uint8_t>(MLocale::ParseInt64(*text, 16));
  }
  // On when a number of that type is not 0.
  template <class Integer>
  void ReadFlag(const char* name, bool& target) const {
    Integer number = target;
    ReadDecimal(name, number);
    target = number != 0;
  }

  void Read(const char* name, double& target) const {
    if (const MString* text = FindLast(name)) target = MString::ToDouble(*text);
  }
  void Read(const char* name, MColor& target) const {
    if (const MString* text = FindLast(name)) target.FromHexText(*text);
  }
  void Read(const char* name, MSTMLSize& target) const {
    if (const MString* text = FindLast(name)) target = MSTMLSize::Parse(*text);
  }
  template <class Enumeration>
  requires std::is_enum_v<Enumeration>
  void Read(const char* name, Enumeration& target) const {
    if (const MString* text = FindLast(name)) target = FindIdentifier<Enumeration>(*text);
  }

 private:
  const MList<MAttribute>& m_list;
};
