// The active presets: a few states of the plug-in that come with the product, for playing on stage. While there are
// any, the editor can show nothing but these and the meters.
//
// They lie in a file beside the preset library, which is only read.
#pragma once

#include "core/containers/MList.h"
#include "core/text/MString.h"

class MXMLItem;
struct MXMLExchange;

class MActivePresets {
 public:
  // A missing or broken file gives what can be read of it.
  void Load(const MString& productName);
  bool IsEmpty() const { return m_presets.IsEmpty(); }
  int32_t Count() const { return m_presets.Count(); }
  const MString& GetName(int32_t index) const { return m_presets[index].name; }  // may hold formatting

  // The plug-in's state that the current preset holds. Throws when it holds none.
  void ReadCurrent(MXMLItem& state) const;

  // All states tell what the editor shows, but only the host's sets it: slots and presets are loaded on stage.
  void StoreActivePresets(const MXMLExchange& exchange);
  void LoadView(const MXMLItem& state);

  int32_t current = 0;
  bool isEditing = true;  // the editor shows everything

 private:
  struct Preset {
    MString name;
    MString data;  // as hexadecimal digits
  };
  MList<Preset> m_presets;
};
