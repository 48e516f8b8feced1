/*
 * Keeps translations in 256 buckets: text and context together choose the bucket by hash, and the
 * order in which Add keeps a bucket is the one that Lookup searches it by.
 */
#include "core/text/MTranslationTable.h"

#include "core/text/Translate.h"

constinit MTranslationTable* g_TranslationTable = nullptr;

namespace {

auto OrderBy(const MString& text, const MString& context) {
  // Holds both texts by reference, so it must not outlive them. The context decides only between
  // equal texts.
  return [&](const MTranslationEntry* entry) {
    const int32_t order = MLocale::CompareNoCase(entry->text, text);
    return order ? order : MLocale::CompareNoCase(entry->context, context);
  };
}

}  // namespace

void MTranslationTable::Add(const MString& text, const MString& context, const MString& translation) {
  Bucket& bucket = m_buckets[BucketOf(text, context)];
  const auto order = OrderBy(text, context);
  const int32_t place = bucket.FindPlace(order);
  if (place < bucket.Count() && order(bucket[place]) == 0) {
    bucket[place]->translation = translation;
  } else {
    // Freed here if Insert throws; once the bucket has the entry, release gives up this second
    // ownership.
    auto entry = std::make_unique<MTranslationEntry>(MTranslationEntry{text, context, translation});
    bucket.Insert(place, entry.get());
    entry.release();
  }
}

MString MTranslationTable::Lookup(const MString& text, const MString& context) const {
  const Bucket& bucket = m_buckets[BucketOf(text, context)];
  const int32_t index = bucket.FindSorted(0, bucket.Count() - 1, OrderBy(text, context));
  return index < 0 ? text : bucket[index]->translation;
}

MString Translate(const MString& text, const MString& context) {
  return g_TranslationTable ? g_TranslationTable->Lookup(text, context) : text;
}
