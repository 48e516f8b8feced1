// What a caller attaches to an object of ours: nothing, a plain value or pointer, or an object that goes with it.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <utility>

#include "core/MObject.h"

// The layout is shared with other modules of the framework: a kind and a pointer-sized value, 16 bytes.
class MUserData {
 public:
  enum Kind : int32_t { Empty = 0, Plain = 1, Owned = 2 };

  MUserData() = default;
  MUserData(intptr_t value) : m_kind(Plain), m_value(value) {}
  // Refers to something that outlives this.
  MUserData(const void* pointer) : MUserData(reinterpret_cast<intptr_t>(pointer)) {}
  // Takes the object over.
  template <class T>
  MUserData(std::unique_ptr<T> object)
      : m_kind(Owned), m_value(reinterpret_cast<intptr_t>(static_cast<MObject*>(object.release()))) {}

  MUserData(MUserData&& other) noexcept
      : m_kind(std::exchange(other.m_kind, Empty)), m_value(std::exchange(other.m_value, 0)) {}
  MUserData& operator=(MUserData&& other) noexcept {
    std::swap(m_kind, other.m_kind);
    std::swap(m_value, other.m_value);
    if (this != &other) other.Clear();
    return *this;
  }
  ~MUserData() { Clear(); }

  void Clear() {
    if (m_kind == Owned) DeleteObject();
    m_kind = Empty;
    m_value = 0;
  }

  Kind GetKind() const { return m_kind; }
  bool IsEmpty() const { return m_kind == Empty; }
  // What was attached as a value or pointer; 0 and null otherwise.
  intptr_t GetValue() const { return m_kind == Plain ? m_value : 0; }
  void* GetPointer() const { return reinterpret_cast<void*>(GetValue()); }
  // The object that was handed over, else null.
  MObject* GetObject() const { return m_kind == Owned ? reinterpret_cast<MObject*>(m_value) : nullptr; }

 private:
  void DeleteObject() noexcept;

  Kind m_kind = Empty;
  intptr_t m_value = 0;
};
static_assert(sizeof(MUserData) == 16);

// A small table of user data by key, kept inside its owner and emptied with it. Keys are any values but the one with
// all bits set: small numbers, four-character codes, pointers. N is a power of two.
template <int N>
class MUserDataTable {
  static_assert(N > 0 && (N & (N - 1)) == 0);

 public:
  struct Entry {
    uintptr_t key = kFree;
    MUserData value;
  };

  // Replaces the value of a key that is there. Null when the table is full; the value is then gone.
  Entry* Insert(uintptr_t key, MUserData value) {
    Entry* entry = Probe(key, key);
    if (!entry) entry = Probe(key, kFree);
    if (entry) {
      entry->key = key;
      entry->value = std::move(value);
    }
    return entry;
  }

  // Null when the key is not there.
  Entry* Find(uintptr_t key) { return key == kFree ? nullptr : Probe(key, key); }
  const Entry* Find(uintptr_t key) const { return const_cast<MUserDataTable*>(this)->Find(key); }

  // Answers whether the key was there. Its value goes when the entry is free already.
  bool Remove(uintptr_t key) {
    Entry* entry = Find(key);
    if (!entry) return false;
    const Entry removed = std::exchange(*entry, {});
    return true;
  }

  void Clear() {
    for (Entry& entry : m_entries) entry = {};
  }

 private:
  static constexpr uintptr_t kFree = ~uintptr_t{0};

  // The first entry on the key's way that holds `wanted`. Free entries don't end the way: they may have been removed.
  Entry* Probe(uintptr_t key, uintptr_t wanted) {
    const uint32_t k = static_cast<uint32_t>(key) ^ static_cast<uint32_t>(static_cast<uint64_t>(key) >> 32);
    const uint32_t start = k ^ k >> 8 ^ k >> 16 ^ k >> 24;
    for (uint32_t i = 0; i < N; ++i) {
      Entry& entry = m_entries[(start + i) & (N - 1)];
      if (entry.key == wanted) return &entry;
    }
    return nullptr;
  }

  std::array<Entry, N> m_entries;
};
