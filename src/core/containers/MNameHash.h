// A table that finds its entries by name, or by number, in constant time. Letter case does not matter in names.
//
//   MNameHash<32, MNameValue<int32_t>>     a value for each name
//   MNameHash<32, MString>                 a set of names
//   MNameHash<32, Creator, MOwnedItems>    objects with a field `name`, deleted with the table
//   MNameHash<8, Pair>                     records with an integer field `key`
//
// There are N buckets, a power of two, each a short sorted list. No lock: the owner serialises access.
#pragma once

#include <array>
#include <concepts>

#include "core/containers/MList.h"
#include "core/containers/MUserData.h"

template <class Value>
struct MNameValue {
  MString name;
  Value value = {};
};

// What an entry is found by.
template <class Slot>
const auto& GetHashKey(const Slot& slot) {
  if constexpr (std::is_pointer_v<Slot>) {
    return GetHashKey(*slot);
  } else if constexpr (requires { slot.name; }) {
    return slot.name;
  } else if constexpr (requires { slot.key; }) {
    return slot.key;
  } else {
    return slot;
  }
}

template <int N, class Entry, class Items = MValueItems>
class MNameHash {
  static_assert(N > 0 && (N & (N - 1)) == 0);

 public:
  using Bucket = MList<Entry, Items>;
  using Slot = typename Bucket::Slot;
  using Key = std::remove_cvref_t<decltype(GetHashKey(std::declval<const Slot&>()))>;

  int32_t Count() const { return m_count; }

  // In front of entries with an equal key.
  void Insert(Slot entry) {
    Bucket& bucket = m_buckets[Hash(GetHashKey(entry))];
    const int32_t index =
        bucket.FindPlace([&](const Slot& slot) { return Compare(GetHashKey(slot), GetHashKey(entry)); });
    bucket.Insert(index, std::move(entry));
    ++m_count;
  }
  void Insert(std::unique_ptr<Entry> entry) requires Bucket::kOwned {
    Insert(entry.get());
    entry.release();
  }

  // One of the entries with this key, or null. It stays where it is until the table changes.
  const Slot* Find(const Key& key) const {
    const Bucket& bucket = m_buckets[Hash(key)];
    const int32_t index =
        bucket.FindSorted(0, bucket.Count() - 1, [&](const Slot& slot) { return Compare(GetHashKey(slot), key); });
    return index < 0 ? nullptr : &bucket[index];
  }
  Slot* Find(const Key& key) { return const_cast<Slot*>(std::as_const(*this).Find(key)); }

  // Bucket by bucket, sorted within each.
  template <class Visitor>
  void ForEach(Visitor visitor) const {
    for (const Bucket& bucket : m_buckets) {
      for (const Slot& slot : bucket) visitor(slot);
    }
  }

  void Clear() {
    m_count = 0;
    for (Bucket& bucket : m_buckets) bucket.Clear();
    userData.Clear();
  }

  MUserData userData;  // the owner's

 private:
  static uint32_t Hash(const Key& key) {
    if constexpr (std::integral<Key>) {
      return static_cast<uint32_t>(key) & (N - 1);
    } else {
      return static_cast<uint32_t>(key.HashNoCase()) & (N - 1);
    }
  }
  static int32_t Compare(const Key& a, const Key& b) {
    if constexpr (std::integral<Key>) {
      return a < b ? -1 : a > b ? 1 : 0;
    } else {
      return MLocale::CompareNoCase(a, b);
    }
  }

  std::array<Bucket, N> m_buckets;
  int32_t m_count = 0;
};
