/*
 * Checks lookup by name and by number, the order inside a bucket, and the deletion of owned
 * objects.
 */
#include <gtest/gtest.h>

#include "core/containers/MNameHash.h"
#include "core/text/MFormat.h"
#include "support/print.h"

namespace {

TEST(MNameHash, FindsNamesInAnyLetterCase) {
  MNameHash<32, MNameValue<int>> hash;
  for (int i = 0; i < 1000; ++i) hash.Insert({Format("Band {0} gain", i), i});
  EXPECT_EQ(hash.Count(), 1000);
  for (int i = 0; i < 1000; ++i) ASSERT_EQ(hash.Find(Format("BAND {0} Gain", i))->value, i);
  EXPECT_EQ(hash.Find("Band 1000 gain"), nullptr);
  hash.Clear();
  EXPECT_EQ(hash.Count(), 0);
  EXPECT_EQ(hash.Find("Band 1 gain"), nullptr);
}

TEST(MNameHash, GoesThroughEachBucketInOrder) {
  // One bucket makes the whole order visible. Names that differ only in letter case are both kept,
  // and the later a comes before the earlier A.
  MNameHash<1, MString> names;
  for (const char* name : {"b", "A", "c", "a"}) names.Insert(name);
  std::string order;
  names.ForEach([&](const MString& name) { order += Utf8(name); });
  EXPECT_EQ(order, "aAbc");
}

TEST(MNameHash, DeletesTheObjectsItOwns) {
  struct Named {
    MString name;
    int* deleted;
    ~Named() { ++*deleted; }
  };
  int deleted = 0;
  {
    MNameHash<8, Named, MOwnedItems> objects;
    for (const char* name : {"Knob", "Slider"}) objects.Insert(std::unique_ptr<Named>(new Named{name, &deleted}));
    EXPECT_EQ((*objects.Find("knob"))->name, "Knob");
    EXPECT_EQ(deleted, 0);
  }
  // Insert took ownership of both objects, so they die with the table and not before.
  EXPECT_EQ(deleted, 2);
}

TEST(MNameHash, FindsNumbers) {
  struct Pair {
    char16_t key;
    uint8_t byte;
  };
  MNameHash<32, Pair> hash;
  // The stored byte is the upper half of the key, 1 for U+0141, which shows that the right entry
  // was found.
  for (const char16_t key : {u'A', u'\u0141', u'!', u'\uFFFD'}) hash.Insert({key, static_cast<uint8_t>(key >> 8)});
  EXPECT_EQ(hash.Find(u'\u0141')->byte, 1);
  EXPECT_EQ(hash.Find(u'\uFFFD')->byte, 0xFF);
  // Unlike names, numeric keys are compared exactly, so a does not find A.
  EXPECT_EQ(hash.Find(u'a'), nullptr);
}

}  // namespace
