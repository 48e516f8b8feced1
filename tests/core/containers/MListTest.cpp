/*
 * Pins down how the list grows, owns, clamps and sorts, and how a table of fixed size keyed by
 * integers replaces and removes entries. Counted keeps a static tally of living objects, so that a
 * missed or repeated deletion shows as a wrong number. Joined turns a list into one string, which
 * lets a whole order be compared at once.
 */
#include <gtest/gtest.h>

#include "core/containers/MList.h"
#include "core/containers/MStringList.h"
#include "core/containers/MUserData.h"
#include "support/print.h"

namespace {

struct Counted {
  static inline int alive = 0;
  Counted() { ++alive; }
  Counted(const Counted&) { ++alive; }
  ~Counted() { --alive; }
};

std::string Joined(const MList<MString>& list) {
  std::string text;
  for (const MString& item : list) text += (text.empty() ? "" : " ") + Utf8(item);
  return text;
}

TEST(MList, CapacityFollowsTheCount) {
  MList<int> list;
  std::string capacities;
  for (int i = 0; i < 9; ++i) {
    list.Append(i);
    capacities += std::to_string(list.Capacity()) + " ";
  }
  EXPECT_EQ(capacities, "1 2 4 4 8 8 8 8 16 ");
  // Truncate also gives storage back, here from 16 places to 4, while TruncateInPlace below keeps
  // it. A count above the present one changes nothing, and a negative one empties the list and
  // frees its storage.
  list.Truncate(4);
  EXPECT_EQ(list.Capacity(), 4);
  list.Truncate(5);
  EXPECT_EQ(list.Count(), 4);
  list.TruncateInPlace(1);
  EXPECT_EQ(list.Capacity(), 4);
  list.Truncate(-5);
  EXPECT_EQ(list.Data(), nullptr);
}

TEST(MList, AnOwningListDeletesWhatItRemovesUnlessToldToKeepIt) {
  {
    MOwnedList<Counted> list;
    for (int i = 0; i < 5; ++i) list.Append(std::make_unique<Counted>());
    MOwnedList<Counted> copy = list;
    EXPECT_EQ(Counted::alive, 10);
    list = list;
    // Five objects in each list make 10 alive. Assigning a list to itself must not delete them,
    // and appending copy to itself clones its five, which gives 15.
    copy.AppendList(copy);
    EXPECT_EQ(Counted::alive, 15);
    list.Delete(4);
    EXPECT_EQ(Counted::alive, 14);
    std::unique_ptr<Counted> kept(list[0]);
    // The object belongs to kept by now, so the list must drop the pointer without deleting it.
    // That leaves three items to move behind the ten in copy.
    list.Delete(0, true);
    list.MoveTo(copy);
    EXPECT_EQ(copy.Count(), 13);
    EXPECT_EQ(list.Capacity(), 0);
  }
  EXPECT_EQ(Counted::alive, 0);
}

TEST(MList, IndicesAreClampedOrRefused) {
  MList<MString> list;
  EXPECT_EQ(list.Insert(-3, "b"), 0);
  EXPECT_EQ(list.Insert(100, "c"), 1);
  EXPECT_EQ(list.Insert(0, "a"), 0);
  EXPECT_THROW(list.Remove(3), MException);
  EXPECT_THROW(list.Delete(-1), MException);
  list.Move(0, 99);
  EXPECT_EQ(Joined(list), "b c a");
}

TEST(MList, SortsInTheOrderThatUsersSee) {
  MStringList list;
  for (const char* text : {"e", "B", "a", "D", "b", "A", "c", "C", "E", "d"}) list.Append(text);
  list.Sort();
  // Letter case does not separate equal letters; here they stand in the order in which they were
  // appended, B before b but a before A.
  EXPECT_EQ(Joined(list), "a A B b c C D d e E");
  EXPECT_GE(list.FindSortedNoCase("D"), 6);
  EXPECT_EQ(list.FindSortedNoCase("f"), -1);
  EXPECT_EQ(list.InsertSortedNoCase("B"), 2);

  MList<MString> stable;
  for (const char* text : {"b", "A", "c", "a"}) stable.Append(text);
  stable.SortByExchange([](const MString& a, const MString& b) { return MLocale::CompareNoCase(a, b); });
  EXPECT_EQ(Joined(stable), "A a b c");
}

TEST(MList, SortsRandomLists) {
  uint32_t state = 1;
  for (int round = 0; round < 2000; ++round) {
    MList<int> list;
    // Lengths run from 0 to 60 and values from 0 to 15, so empty lists and many duplicates occur,
    // and the subtraction that compares them cannot overflow.
    for (int i = round % 61; i > 0; --i) list.Append((state = state * 1664525 + 1013904223) >> 28);
    list.Sort(0, list.Count() - 1, [](int a, int b) { return a - b; });
    ASSERT_TRUE(std::is_sorted(list.begin(), list.end()));
  }
}

TEST(MUserDataTable, FindsAKeyBehindOneThatWasRemoved) {
  MUserDataTable<16> table;
  table.Insert(1, 10);
  table.Insert(17, 170);
  EXPECT_TRUE(table.Remove(1));
  EXPECT_FALSE(table.Find(1));
  ASSERT_TRUE(table.Find(17));

  // If this took the place that key 1 left instead of replacing the entry further on, the key
  // would be there twice and the second Remove would succeed.
  table.Insert(17, 171);
  EXPECT_TRUE(table.Remove(17));
  EXPECT_FALSE(table.Remove(17)) << "it stood there twice";
}

TEST(MUserDataTable, KeepsOneValueAKeyAndSaysWhenItIsFull) {
  struct Object : MObject {
    explicit Object(int* count) : deleted(count) {}
    ~Object() override { ++*deleted; }
    int* deleted;
  };
  int deleted = 0;
  MUserDataTable<8> table;
  table.Insert(0, MUserData(std::make_unique<Object>(&deleted)));
  table.Insert(0x101, intptr_t{5});  // starts at the same slot
  EXPECT_EQ(table.Find(0x101)->value.GetValue(), 5);
  table.Insert(0, intptr_t{7});
  EXPECT_EQ(deleted, 1);
  EXPECT_EQ(table.Find(0)->value.GetValue(), 7);
  // Keys 0 and 0x101 are in already, so these six fill the eight places.
  for (int key = 1; key < 7; ++key) EXPECT_NE(table.Insert(key, intptr_t{key}), nullptr);
  EXPECT_EQ(table.Insert(99, intptr_t{1}), nullptr);
  EXPECT_EQ(table.Find(99), nullptr);
}

}  // namespace
