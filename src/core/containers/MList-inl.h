// The bodies of MList.h's larger operations.
#pragma once

// Rounds counts above 2 up to a power of two, starting at 4: 3 gives 4, 5 gives 8, 9 gives 16. A
// count of 0 gives 0, so an empty list asks for no slots.
template <class T, class Items>
int32_t MList<T, Items>::CapacityFor(int32_t count) {
  if (count <= 2) return count;
  // Unsigned, because a count above 2^30 doubles this to 2^31, which int32_t can't hold; the
  // result is then cut to INT32_MAX.
  uint32_t capacity = 4;
  while (capacity < static_cast<uint32_t>(count)) capacity *= 2;
  return static_cast<int32_t>(std::min<uint32_t>(capacity, INT32_MAX));
}

// The capacity must not be below m_count, for every present item is carried over. Pointers into
// the old slots are invalid afterwards.
template <class T, class Items>
void MList<T, Items>::Reallocate(int32_t capacity) {
  const size_t size = static_cast<size_t>(capacity) * sizeof(Slot);
  if constexpr (kBytewise) {
    m_items = static_cast<Slot*>(MemoryReallocate(m_items, size));
  } else {
    Slot* items = capacity ? static_cast<Slot*>(MemoryAllocate(size)) : nullptr;
    // The new slots are raw memory, so items are constructed there, not assigned. The moved-from
    // ones still need their destructors before the memory goes.
    std::uninitialized_move(begin(), end(), items);
    std::destroy(begin(), end());
    if (m_items) MemoryFree(m_items);
    m_items = items;
  }
  m_capacity = capacity;
}

// Expects an empty list. The count rises only after a slot is constructed, so if a copy throws,
// the destructor sees finished items only.
template <class T, class Items>
void MList<T, Items>::CopyFrom(const MList& other) {
  if (other.m_count) Reallocate(CapacityFor(other.m_count));
  for (const Slot& slot : other) {
    new (m_items + m_count) Slot(CopyOf(slot));
    ++m_count;
  }
}

template <class T, class Items>
void MList<T, Items>::AppendFill(int32_t count, const Slot& value) {
  if (count <= 0) return;
  const Slot copy = value;  // `value` may lie in this list
  Grow(m_count + count);
  std::uninitialized_fill_n(m_items + m_count, count, copy);
  m_count += count;
}

template <class T, class Items>
void MList<T, Items>::AppendList(const MList& other) {
  // Read once, because m_count grows during the loop when the other list is this one: 3 items
  // appended to themselves give 6.
  const int32_t added = other.m_count;
  Grow(m_count + added);
  for (int32_t i = 0; i < added; ++i) Append(CopyOf(other.m_items[i]));
}

template <class T, class Items>
int32_t MList<T, Items>::Insert(int32_t index, Slot item) {
  index = std::clamp(index, 0, m_count);
  if constexpr (kBytewise) {
    Grow(m_count + 1);
    // Uses the old count, so m_count rises later. With 4 items and index 1, three slots move up by
    // one.
    ShiftBytes(index, index + 1);
    // Constructed, not assigned: the gap still holds the bytes of an item that now lives one slot
    // higher.
    new (m_items + index) Slot(std::move(item));
    ++m_count;
  } else {
    Append(std::move(item));
    // Turns the appended item into its place and keeps the others in order: a b c X with index 1
    // becomes a X b c.
    std::rotate(m_items + index, m_items + m_count - 1, m_items + m_count);
  }
  return index;
}

template <class T, class Items>
void MList<T, Items>::Remove(int32_t index) {
  CheckIndex(index);
  if constexpr (kBytewise) {
    std::destroy_at(m_items + index);
    // The count is still the old one here, so exactly the items behind the gap move down.
    ShiftBytes(index + 1, index);
    --m_count;
  } else {
    std::move(m_items + index + 1, m_items + m_count, m_items + index);
    std::destroy_at(m_items + --m_count);
  }
  // May reallocate even though the list got shorter: going from 5 items to 4 takes the capacity
  // from 8 to 4.
  FitCapacity();
}

template <class T, class Items>
void MList<T, Items>::Delete(int32_t index, bool keep) {
  CheckIndex(index);
  if constexpr (kOwned) {
    // Holds the item until Remove has closed the gap, so its destructor sees a list without it.
    std::unique_ptr<T> item(keep ? nullptr : m_items[index]);
    Remove(index);
  } else {
    Remove(index);
  }
}

template <class T, class Items>
void MList<T, Items>::Truncate(int32_t n, bool keep) {
  if (std::max(n, 0) >= m_count) return;
  TruncateInPlace(n, keep);
  FitCapacity();
}

template <class T, class Items>
void MList<T, Items>::TruncateInPlace(int32_t n, bool keep) {
  n = std::max(n, 0);
  if (n >= m_count) return;
  // The count drops before any item is destroyed, so destructors that look at the list find only
  // the remaining items.
  const int32_t old = std::exchange(m_count, n);
  if constexpr (kOwned) {
    if (!keep) std::for_each(m_items + n, m_items + old, std::default_delete<T>());
  }
  std::destroy(m_items + n, m_items + old);
}

template <class T, class Items>
void MList<T, Items>::Clear(bool keep) {
  if (!m_items) return;
  // The list is empty before the first item goes, for items that look at their list while they are destroyed.
  Slot* items = std::exchange(m_items, nullptr);
  const int32_t count = std::exchange(m_count, 0);
  m_capacity = 0;
  if constexpr (kOwned) {
    if (!keep) std::for_each(items, items + count, std::default_delete<T>());
  }
  std::destroy(items, items + count);
  MemoryFree(items);
}

template <class T, class Items>
void MList<T, Items>::MoveTo(MList& target) {
  if (this == &target) return;
  if (target.m_count == 0) {
    target.Clear();
    target.Swap(*this);
    return;
  }
  target.Grow(target.m_count + m_count);
  for (Slot& slot : *this) target.Append(std::move(slot));
  // The slots still hold pointers that now belong to the target; a plain Clear would delete those
  // objects.
  FreeStorage();
}

template <class T, class Items>
void MList<T, Items>::Move(int32_t from, int32_t to) {
  // Without this, the upper bound of the clamps would be -1, below the lower one, which std::clamp
  // doesn't allow.
  if (m_count == 0) return;
  from = std::clamp(from, 0, m_count - 1);
  to = std::clamp(to, 0, m_count - 1);
  // The items between the two places shift by one. In a b c d, moving 0 to 2 gives b c a d, and
  // moving 2 to 0 gives c a b d.
  if (from < to) {
    std::rotate(m_items + from, m_items + from + 1, m_items + to + 1);
  } else {
    std::rotate(m_items + to, m_items + from, m_items + from + 1);
  }
}

// The order of equal items is part of the behaviour: lists that users see are sorted with it. Every cursor moves first
// and tests then.
template <class T, class Items>
template <class Compare>
void MList<T, Items>::Sort(int32_t lo, int32_t hi, Compare compare) {
  const auto order = [&](int32_t i, int32_t j) {
    return compare(std::as_const(m_items[i]), std::as_const(m_items[j]));
  };

  while (hi - lo + 1 >= 8) {
    int32_t mid = lo + (hi - lo) / 2;
    // Puts the first, middle and last items in order, so the middle one serves as pivot: 3 1 2
    // becomes 1 2 3.
    if (order(lo, hi) > 0) Swap(lo, hi);
    if (order(lo, mid) > 0) Swap(lo, mid);
    if (order(mid, hi) > 0) Swap(mid, hi);

    int32_t a = lo;
    int32_t b = hi;
    for (;;) {
      if (mid > a) {
        do {
          ++a;
        } while (a < mid && order(a, mid) <= 0);
      }
      if (mid <= a) {
        do {
          ++a;
        } while (a <= hi && order(a, mid) <= 0);
      }
      do {
        --b;
      } while (b > mid && order(b, mid) > 0);
      if (b < a) break;
      Swap(a, b);
      // The pivot is followed by index. The cursor a never stops on it, so only a swap at b can
      // carry it away.
      if (mid == b) mid = a;
    }

    // Steps b down over items equal to the pivot, which then belong to neither part. Eight equal
    // items are finished in a single pass.
    ++b;
    if (mid < b) {
      do {
        --b;
      } while (b > mid && order(b, mid) == 0);
    }
    if (mid >= b) {
      do {
        --b;
      } while (b > lo && order(b, mid) == 0);
    }

    // The larger part stays in the loop, so that the stack stays small whatever the order was.
    if (b - lo < hi - a) {
      Sort(lo, b, compare);
      lo = a;
    } else {
      Sort(a, hi, compare);
      hi = b;
    }
  }

  // Short ranges: the greatest item goes to the end, then the range shrinks by one.
  for (; hi > lo; --hi) {
    int32_t greatest = lo;
    for (int32_t i = lo + 1; i <= hi; ++i) {
      if (order(i, greatest) > 0) greatest = i;
    }
    Swap(greatest, hi);
  }
}

template <class T, class Items>
template <class Compare>
void MList<T, Items>::SortByExchange(Compare compare) {
  const auto exchange = [&](int32_t i) {
    // Equal neighbours stay as they are, which makes this sort stable.
    if (compare(std::as_const(m_items[i - 1]), std::as_const(m_items[i])) <= 0) return false;
    Swap(i - 1, i);
    return true;
  };
  bool exchanged = m_count > 1;
  while (exchanged) {
    exchanged = false;
    for (int32_t i = 1; i < m_count; ++i) exchanged |= exchange(i);
    if (!exchanged) return;
    exchanged = false;
    for (int32_t i = m_count - 1; i > 0; --i) exchanged |= exchange(i);
  }
}

template <class T, class Items>
int32_t MList<T, Items>::InsertSortedNoCase(Slot item) {
  const int32_t index = FindPlace([&](const Slot& slot) { return MLocale::CompareNoCase(NameOf(slot), NameOf(item)); });
  return Insert(index, std::move(item));
}

template <class T, class Items>
template <class Order>
int32_t MList<T, Items>::FindSorted(int32_t lo, int32_t hi, Order order) const {
  // An empty range, such as 0 to -1, gives -1. Among equal items, the one hit first is answered,
  // not necessarily the first in the list.
  while (lo <= hi) {
    const int32_t mid = lo + (hi - lo) / 2;
    const int32_t side = order(m_items[mid]);
    if (side == 0) return mid;
    if (side < 0) {
      lo = mid + 1;
    } else {
      hi = mid - 1;
    }
  }
  return -1;
}
