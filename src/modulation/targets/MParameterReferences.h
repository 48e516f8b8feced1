// Finds the parameter that a stored ID means. Parameters have had other names in older versions of the plug-in, and
// what was stored then is still loaded.
#pragma once

#include "core/containers/MNameHash.h"

class MAudioPlugin;

class MParameterReferences {
 public:
  explicit MParameterReferences(MAudioPlugin& plugin) : m_plugin(plugin) {}

  // The parameter's number. An empty ID means the first parameter; -1 when nothing is like the ID.
  int32_t Find(const MString& id);
  // The plug-in has other parameters now.
  void Clear() { m_formerIDs.Clear(); }

  // "Gain (Band 3)" as "Band 3 Gain": the names once had this form.
  static MString MoveParenthesesToFront(MString id);

 private:
  const MNameValue<int32_t>* FindFormer(const MString& id);
  int32_t FindMostSimilar(const MString& id);

  MAudioPlugin& m_plugin;
  MNameHash<32, MNameValue<int32_t>> m_formerIDs;  // filled by the first search that needs it
};
