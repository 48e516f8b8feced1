// Tells which preset of a library is the current one, also after others have added, deleted and replaced some: by the
// names of its folders and its own. Where several share these, or it has no name, also by what it holds.
#pragma once

#include "core/containers/MList.h"
#include "core/text/MString.h"

class MXMLItem;
struct MXMLExchange;

class MPresetReference {
 public:
  MPresetReference() = default;  // to none
  // A "preset" element of a library's document.
  explicit MPresetReference(MXMLItem& preset);

  bool operator==(const MPresetReference&) const = default;

  // Where it stood then.
  int32_t GetIndex() const { return m_index; }
  // Where it stands among the presets of a library now; -1 when it isn't there.
  int32_t Find(const MList<MXMLItem*>& presets) const;
  // The index of the preset so many steps further. The ends meet.
  int32_t FindNext(const MList<MXMLItem*>& presets, int32_t step) const;

  // With the settings that were loaded from it. Those of old versions only tell the index.
  void Store(const MXMLExchange& exchange);
  static void RemoveFrom(MXMLItem& settings);

 private:
  bool IsNumberOnly() const { return m_names.IsEmpty() && m_sum.IsEmpty(); }

  int32_t m_index = 0;
  MString m_names;  // a line for each
  MString m_sum;    // of what it holds
};
