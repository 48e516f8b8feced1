#include "values/MValueList.h"

#include "core/containers/MStringList.h"
#include "values/typedText.h"

MValueList::MValueList(const MValueRef<int32_t>& ref, const char* const* texts, int32_t count)
    : m_literals(texts), m_literalCount(count), m_variable(ref) {
  Clamp();
  defaultIndex = Get();
}

MValueList::MValueList(const MValueRef<int32_t>& ref, const MStringList& texts) : m_list(&texts), m_variable(ref) {
  Clamp();
  defaultIndex = Get();
}

int32_t MValueList::GetCount() const { return m_list ? m_list->Count() : m_literalCount; }

MString MValueList::GetItemContent(int32_t index) const {
  if (index < 0 || index >= GetCount()) return {};
  return m_list ? (*m_list)[index] : MString(m_literals[index]);
}

bool MValueList::ParseText(const MString& text) {
  for (int32_t i = 0; i < GetCount(); ++i) {
    if (IsTypedLike(text, GetItemContent(i))) return Set(i);
  }
  return false;
}
