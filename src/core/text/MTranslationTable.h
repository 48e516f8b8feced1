// The texts of one language, by the original text and the context that it is used in. Letter case and accents do not
// matter in either.
#pragma once

#include <array>

#include "core/containers/MList.h"
#include "core/containers/MUserData.h"

struct MTranslationEntry {
  MString text;
  MString context;
  MString translation;
};

class MTranslationTable {
 public:
  // A pair that is there gets the new translation.
  void Add(const MString& text, const MString& context, const MString& translation);
  // The text itself when the pair is not there.
  MString Lookup(const MString& text, const MString& context) const;

  MUserData userData;  // the owner's

 private:
  using Bucket = MOwnedList<MTranslationEntry>;

  static size_t BucketOf(const MString& text, const MString& context) {
    return static_cast<uint32_t>(context.HashNoCase() ^ text.HashNoCase()) & 255;
  }

  std::array<Bucket, 256> m_buckets;  // each sorted by text and context
};

// What Translate looks in: null while there is no table. Set before the first translation; the module object owns the
// table and deletes it.
extern MTranslationTable* g_TranslationTable;
