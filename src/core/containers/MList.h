// The one growable array of the system.
//
//   MList<float>, MList<MString>, MList<MControl*>   values: each slot holds one; what is removed is destroyed
//   MOwnedList<MXMLItem>                             each slot holds a pointer; the list deletes what it removes
//
// Up to two items take exactly their slots; above that the capacity is a power of two, so appending costs constant
// time. Removing and copying shrink the capacity to fit. No lock: the owner serialises access.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

#include "core/MException.h"
#include "core/memory.h"
#include "core/text/MLocale.h"

// How a list keeps its items: the second argument of MList.
struct MValueItems {
  static constexpr bool kOwned = false;
  template <class T>
  using Slot = T;
};
struct MOwnedItems {
  static constexpr bool kOwned = true;
  template <class T>
  using Slot = T*;
};

// Items that keep working when their bytes are copied elsewhere and the old ones forgotten.
template <class T>
inline constexpr bool kMovesBytewise = std::is_trivially_copyable_v<T>;
template <>
inline constexpr bool kMovesBytewise<MString> = true;

template <class T, class Items = MValueItems>
class MList {
 public:
  using Slot = typename Items::template Slot<T>;
  static constexpr bool kOwned = Items::kOwned;

  MList() = default;
  MList(const MList& other) : MList() { CopyFrom(other); }
  MList(MList&& other) noexcept { Swap(other); }
  ~MList() { Clear(); }
  MList& operator=(const MList& other) {
    if (this != &other) {
      MList copy(other);
      Swap(copy);
    }
    return *this;
  }
  MList& operator=(MList&& other) noexcept {
    if (this != &other) {
      Clear();
      Swap(other);
    }
    return *this;
  }

  int32_t Count() const { return m_count; }
  int32_t Capacity() const { return m_capacity; }
  bool IsEmpty() const { return m_count == 0; }

  // Indices below the count; not checked.
  Slot& operator[](int32_t index) { return m_items[index]; }
  const Slot& operator[](int32_t index) const { return m_items[index]; }
  Slot* Data() { return m_items; }
  const Slot* Data() const { return m_items; }
  Slot* begin() { return m_items; }
  Slot* end() { return m_items + m_count; }
  const Slot* begin() const { return m_items; }
  const Slot* end() const { return m_items + m_count; }

  // Answers the new count. An owning list takes the item over.
  int32_t Append(Slot item) {
    Grow(m_count + 1);
    new (m_items + m_count) Slot(std::move(item));
    return ++m_count;
  }
  int32_t Append(std::unique_ptr<T> item) requires kOwned {
    Grow(m_count + 1);
    return Append(item.release());
  }
  void AppendFill(int32_t count, const Slot& value);
  // Appends copies of the other list's items, which may be this list itself.
  void AppendList(const MList& other);

  // The index is clamped into the list; answers the one used.
  int32_t Insert(int32_t index, Slot item);

  // Takes the item out without deleting it.
  void Remove(int32_t index);
  // Takes the item out and deletes it, unless an owning list is told to keep it alive.
  void Delete(int32_t index, bool keep = false);
  // Shortens the list to n items; a longer n changes nothing.
  void Truncate(int32_t n, bool keep = false);
  // The same, but the slots stay, for a list that is filled again and again.
  void TruncateInPlace(int32_t n, bool keep = false);
  void Clear(bool keep = false);
  // Frees the slots and leaves the items of an owning list alive.
  void FreeStorage() { Clear(true); }

  // Hands all items to the target, behind the ones it has.
  void MoveTo(MList& target);
  // Takes one item to another place; both indices are clamped.
  void Move(int32_t from, int32_t to);
  void Swap(int32_t i, int32_t j) {
    using std::swap;
    swap(m_items[i], m_items[j]);
  }
  void Swap(MList& other) noexcept {
    std::swap(m_capacity, other.m_capacity);
    std::swap(m_items, other.m_items);
    std::swap(m_count, other.m_count);
  }
  void Reverse() { std::reverse(begin(), end()); }

  // Orders the slots lo..hi, both included; not stable. compare(a, b) > 0 when a belongs behind b.
  template <class Compare>
  void Sort(int32_t lo, int32_t hi, Compare compare);
  // Stable, for short lists.
  template <class Compare>
  void SortByExchange(Compare compare);

  // --- Lists sorted by name: MString items, or items (or pointers to items) with a field `name`.

  // Puts the item in front of those with an equal name; answers its index.
  int32_t InsertSortedNoCase(Slot item);
  // -1 when there is none.
  int32_t FindSortedNoCase(int32_t lo, int32_t hi, const MString& name) const {
    return FindSorted(lo, hi, [&](const Slot& slot) { return MLocale::CompareNoCase(NameOf(slot), name); });
  }
  int32_t FindSortedNoCase(const MString& name) const { return FindSortedNoCase(0, m_count - 1, name); }
  int32_t FindSortedByNameNoCase(int32_t lo, int32_t hi, const MString& name) const {
    return FindSortedNoCase(lo, hi, name);
  }

  // Lists sorted by an integer field `key`.
  template <class Key>
  int32_t FindSortedByKey(int32_t lo, int32_t hi, Key key) const {
    return FindSorted(lo, hi, [&](const Slot& slot) {
      const auto own = Deref(slot).key;
      return own < key ? -1 : own > key ? 1 : 0;
    });
  }

  // Binary search; order(slot) is negative for slots before the sought one, positive behind it.
  template <class Order>
  int32_t FindSorted(int32_t lo, int32_t hi, Order order) const;
  // Where an item belongs: the first slot for which order(slot) is not negative, or the end.
  template <class Order>
  int32_t FindPlace(Order order) const {
    const auto isBefore = [&](const Slot& slot) { return order(slot) < 0; };
    if (m_count == 0 || isBefore(m_items[m_count - 1])) return m_count;  // most items come in order
    return static_cast<int32_t>(std::partition_point(begin(), end(), isBefore) - begin());
  }

  // Makes room for the count items that are there, as appending and removing do.
  void GrowCapacity() { Grow(m_count); }
  void FitCapacity() {
    if (m_capacity != CapacityFor(m_count)) Reallocate(CapacityFor(m_count));
  }

 private:
  static constexpr bool kBytewise = kMovesBytewise<Slot>;

  static int32_t CapacityFor(int32_t count);
  void Grow(int32_t count) {
    if (m_capacity < count) Reallocate(CapacityFor(count));
  }
  void Reallocate(int32_t capacity);
  // Moves the bytes of the items from one slot on, which leaves a gap or closes one.
  void ShiftBytes(int32_t from, int32_t to) {
    std::memmove(static_cast<void*>(m_items + to), m_items + from, (m_count - from) * sizeof(Slot));
  }
  void CopyFrom(const MList& other);
  void CheckIndex(int32_t index) const {
    if (index < 0 || index >= m_count) throw MException("", "Index out of range.", MExceptionGeneral);
  }
  static Slot CopyOf(const Slot& slot) {
    if constexpr (kOwned) {
      return slot ? new T(*slot) : nullptr;
    } else {
      return slot;
    }
  }
  static const auto& Deref(const Slot& slot) {
    if constexpr (std::is_pointer_v<Slot>) {
      return *slot;
    } else {
      return slot;
    }
  }
  static const MString& NameOf(const Slot& slot) {
    if constexpr (std::is_convertible_v<decltype(Deref(slot)), const MString&>) {
      return Deref(slot);
    } else {
      return Deref(slot).name;
    }
  }

  int32_t m_capacity = 0;
  int32_t m_count = 0;
  Slot* m_items = nullptr;
};

template <class T>
using MOwnedList = MList<T, MOwnedItems>;

#include "core/containers/MList-inl.h"
