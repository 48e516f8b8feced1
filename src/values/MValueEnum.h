// The value of a setting that is an enumeration with names.
//
//   MValueEnum<MChannelMode> mode(&settings.channelMode);
//
// It shows, reads and stores the member's name. A name that no member has means the first one.
#pragma once

#include "values/Enumerations.h"
#include "values/MValueChoice.h"
#include "values/MValueRef.h"

template <class E>
class MValueEnum : public MValueChoice {
 public:
  // The variable is limited at once, and what it then holds becomes the default.
  explicit MValueEnum(const MValueRef<E>& ref) : m_variable(ref) {
    Clamp();
    defaultIndex = GetStored();
  }

  E Get() const { return m_variable.Get(); }
  bool Set(E member) { return m_variable.Set(member); }
  bool Bind(const MValueRef<E>& ref) { return m_variable.Bind(ref); }

  // A text callback applies to what is stored, too.
  MString ToString() const override { return GetText(); }
  void FromString(const MString& text) override { SetText(text); }

  void LoadDefinition(MXMLItem& definition) override { LoadChoice(definition); }

  bool ParseText(const MString& text) override { return Set(FindIdentifier<E>(text)); }
  int32_t GetCount() const override { return static_cast<int32_t>(IdentifiersOf(E{}).size()); }
  MString GetItemContent(int32_t index) const override { return EnumToString(static_cast<E>(index)); }

 protected:
  int32_t GetStored() const override { return static_cast<int32_t>(Get()); }
  bool Store(int32_t index) override { return Set(static_cast<E>(index)); }

 private:
  MBoundVariable<E> m_variable;
};
