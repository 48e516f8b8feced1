// The value of a setting that is an index into texts known only at run time, or used in one place: MIDI channels, beat
// lengths, the names of presets.
//
// The texts belong to the caller, who keeps them while the value lives.
#pragma once

#include "values/MValueChoice.h"
#include "values/MValueRef.h"

class MStringList;

class MValueList : public MValueChoice {
 public:
  // The index is limited at once, and what it then is becomes the default.
  MValueList(const MValueRef<int32_t>& ref, const char* const* texts, int32_t count);
  MValueList(const MValueRef<int32_t>& ref, const MStringList& texts);

  int32_t Get() const { return m_variable.Get(); }
  bool Set(int32_t index) { return m_variable.Set(index); }
  bool Bind(const MValueRef<int32_t>& ref) { return m_variable.Bind(ref); }

  // What is stored is the item's text, whatever a text callback shows.
  MString ToString() const override { return FormatText(); }
  void FromString(const MString& text) override { ParseText(text); }

  // A text that is not in the list changes nothing.
  bool ParseText(const MString& text) override;
  int32_t GetCount() const override;
  MString GetItemContent(int32_t index) const override;

 protected:
  int32_t GetStored() const override { return Get(); }
  bool Store(int32_t index) override { return Set(index); }

 private:
  const char* const* m_literals = nullptr;
  int32_t m_literalCount = 0;
  const MStringList* m_list = nullptr;
  MBoundVariable<int32_t> m_variable;
};
