/*
 * Builds small item trees, changes them and compares them as one line of text. Drawing a tree also
 * checks its parent and neighbour links, so each comparison covers the structure as well as the
 * content. Errors are compared by their message. The mixing tests set the global random state
 * first, because the order in which the mixing draws is part of what they expect.
 */
#include <gtest/gtest.h>

#include <chrono>

#include "core/MException.h"
#include "core/MRandom.h"
#include "io/xml/MXMLItem.h"
#include "support/print.h"

namespace {

// The tree on one line: name attribute=value "text" (sub-items). Checks the links between the items on its way.
std::string Drawn(const MXMLItem& item) {
  std::string drawn = Utf8(item.name);
  for (const MAttribute& attribute : item.GetAttributes()) {
    drawn += " " + Utf8(attribute.name) + "=" + Utf8(attribute.value);
  }
  if (!item.text.IsEmpty()) drawn += " \"" + Utf8(item.text) + "\"";
  if (item.GetSubItems().IsEmpty()) return drawn;
  drawn += " (";
  const MXMLItem* previous = nullptr;
  for (const MXMLItem* sub : item.GetSubItems()) {
    EXPECT_EQ(sub->GetParent(), &item);
    EXPECT_EQ(sub->GetPrevious(), previous);
    // The first sub-item has no predecessor and is compared with itself.
    EXPECT_EQ(previous ? previous->GetNext() : sub, sub);
    drawn += (previous ? ", " : "") + Drawn(*sub);
    previous = sub;
  }
  // The list isn't empty here, so previous points to its last item.
  EXPECT_EQ(previous->GetNext(), nullptr);
  return drawn + ")";
}

template <class Call>
std::string MessageOf(Call call) {
  // Other exception types pass through and fail the test by themselves.
  try {
    call();
  } catch (const MException& exception) {
    return Utf8(exception.GetMessage());
  }
  return "nothing thrown";
}

TEST(MXMLItem, KeepsAttributesSortedByName) {
  MXMLItem item("i");
  item.SetAttribute("b", "1");
  item.SetAttribute("A", "2");
  item.SetAttribute("d", "3");
  item.SetAttribute("c", "4");
  // Names match without regard to case: "B" changes the value of "b" and leaves its spelling.
  item.SetAttribute("B", "5");
  item.SetAttributeInt("n", -5);
  item.SetAttributeInt64("o", INT64_MIN);
  item.SetAttributeUInt64("p", UINT64_MAX);
  // Twelve digits are kept, so a third is cut off while 0.1 stays short.
  item.SetAttributeDouble("q", 1.0 / 3.0);
  item.SetAttributeDouble("r", 0.1);
  EXPECT_EQ(Drawn(item), "i A=2 b=5 c=4 d=3 n=-5 o=-9223372036854775808 p=18446744073709551615 q=0.333333333333 r=0.1");
}

TEST(MXMLItem, AnswersTheAttributeThatTheLastSearchFound) {
  MXMLItem item;
  item.SetAttribute(u"Café", "1");
  // The search ignores accents as well as case, and it remembers what it found for GetAttribute.
  EXPECT_TRUE(item.HasAttribute("CAFE"));
  // "a" is sorted in before "Café" and moves it from place 0 to 1. The remembered attribute must
  // still be the same one.
  item.SetAttribute("a", "2");
  EXPECT_EQ(item.GetAttribute(), "1");
  // A search that fails also empties the memory, so GetAttribute can't answer with an older find.
  EXPECT_FALSE(item.HasAttribute("missing"));
  const std::string none =
      "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.";
  EXPECT_EQ(MessageOf([&] { item.GetAttribute(); }), none);
  item.HasAttribute("cafe");
  // Removing the remembered attribute has to forget it, or GetAttribute would answer with
  // something that is gone.
  item.RemoveAttribute("cafe");
  EXPECT_EQ(MessageOf([&] { item.GetAttribute(); }), none);
  EXPECT_EQ(item.GetAttributeDefault("cafe", "default"), "default");
  EXPECT_EQ(MessageOf([&] { item.GetRequiredAttribute("x"); }), "Could not find required attribute (x).");
}

TEST(MXMLItem, FindsAddsAndRemovesSubItems) {
  MXMLItem root("root");
  for (const char* name : {"a", "b", "A", "c"}) root.AddSubItem(name);
  // Several sub-items may share a name; the first one wins.
  EXPECT_EQ(root.FindSubItem("A"), root.GetSubItems()[0]);
  EXPECT_EQ(root.GetOrAddSubItem("C"), root.GetSubItems()[3]);
  EXPECT_EQ(root.GetOrAddSubItem("new")->GetDepth(), 1);
  root.GetSubItems()[2]->SetAttribute("id", "X");
  // Item 0 has the name but not the attribute, so the search must go on to item 2.
  EXPECT_EQ(root.FindSubItemWithAttribute("a", "ID", "x"), root.GetSubItems()[2]);
  EXPECT_TRUE(root.HasSubItem("a"));
  // Both "a" and "A" go, and with them the item that HasSubItem has just remembered.
  root.RemoveSubItems("a");
  EXPECT_EQ(Drawn(root), "root (b, c, new)");
  EXPECT_EQ(MessageOf([&] { root.GetSubItem(); }),
            "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
  // An item takes itself out of its parent; Drawn then checks that its neighbours are linked to
  // each other.
  root.GetSubItems()[1]->Delete();
  EXPECT_EQ(Drawn(root), "root (b, new)");
  EXPECT_EQ(MessageOf([&] { root.GetRequiredSubItem("c"); }), "Could not find required subitem (c).");
}

TEST(MXMLItem, CopiesDeeplyAlsoFromItsOwnSubItems) {
  MXMLItem root("root");
  root.SetAttribute("x", "1");
  MXMLItem* inner = root.AddSubItem("inner");
  inner->text = "text";
  inner->AddSubItem("leaf")->SetAttribute("y", "2");
  MXMLItem copy = root;
  EXPECT_EQ(Drawn(copy), "root x=1 (inner \"text\" (leaf y=2))");
  // The copies are appended, which gives two sub-items. Source and target are the same list, so
  // copying must not run after its own additions.
  copy.CopySubItems(copy);
  // The source is part of what gets replaced, so its content has to survive until it has been
  // copied.
  copy.CopyFrom(*copy.GetSubItems()[1]);
  EXPECT_EQ(Drawn(copy), "inner \"text\" (leaf y=2)");
  EXPECT_EQ(Drawn(root), "root x=1 (inner \"text\" (leaf y=2))");
}

TEST(MXMLItem, WalksSubItemsByNameAndByPrefix) {
  MXMLItem root;
  for (const char* name : {"xresource", "Resource", "res", "resourceEq", "RESOURCE"}) root.AddSubItem(name);
  std::string visited;
  MXMLItemIterator it(&root, "resource");
  // An iterator stands before the first match until Next or NextPrefixed has been called.
  EXPECT_EQ(MessageOf([&] { it.GetCurrent(); }), "XML item iterator has not been initialized.");
  while (it.Next()) visited += Utf8(it.GetCurrent()->name) + " ";
  // Init starts the same iterator again. By prefix "resourceEq" matches too, while "xresource" and
  // "res" match in neither walk.
  for (it.Init(&root, "resource"); it.NextPrefixed();) visited += Utf8(it.GetCurrent()->name) + " ";
  EXPECT_EQ(visited, "Resource RESOURCE Resource resourceEq RESOURCE ");
}

TEST(MXMLItemTreeIterator, WalksParentsFirstWhileItemsAreDeleted) {
  MXMLItem root;
  for (const char* name : {"a", "b", "c", "d"}) {
    MXMLItem* sub = root.AddSubItem(name);
    sub->AddSubItem(MString(name) + "1");
    sub->AddSubItem(MString(name) + "2");
  }
  std::string visited;
  for (MXMLItemTreeIterator it(&root); MXMLItem* item = it.Next();) {
    visited += Utf8(item->name) + " ";
    // "c" is the current item when it loses its sub-items, so the iterator must not have stepped
    // to them yet.
    if (item->name == "c") item->ClearSubItems();
    // Deleting "b" drops b1 and b2 unvisited, and the walk goes on with "c". The item is gone
    // after this call, so its name is read before.
    if (item->name == "b" || item->name == "a1" || item->name == "d2") it.DeleteCurrent();
  }
  EXPECT_EQ(visited, "a a1 a2 b c d d1 d2 ");
  // The root has no name, hence the leading blank.
  EXPECT_EQ(Drawn(root), " (a (a2), c, d (d1))");
}

// Makes the next draws come out as told: heads or tails in the lowest bit, or a digit in the lowest three.
void SetNextDraws(const std::string& draws) {
  const auto isWanted = [](char wanted) {
    const uint32_t draw = MRandom::Next();
    return wanted == 'h' || wanted == 't' ? (draw & 1) == (wanted == 'h') : (draw & 7) == uint32_t(wanted - '0');
  };
  uint32_t seed = 0;
  // Tries seeds from 1 until the whole sequence fits. A coin fixes one bit and a digit three, so
  // the 15 bits of the first test below take some 32768 seeds on average. A longer sequence soon
  // gets slow.
  do {
    g_RandomState = ++seed;
  } while (!std::all_of(draws.begin(), draws.end(), isWanted));
  // The trial has used up the draws, so the state goes back to the seed for the code under test.
  g_RandomState = seed;
}

TEST(MXMLItem, MixesTwoTreesByOneDrawForEachChoice) {
  MXMLItem mine("mine");
  for (const char* name : {"kept", "copied", "mixed", "alone"}) mine.AddSubItem(name)->text = "mine";
  MXMLItem other("other");
  other.text = "other";
  other.SetAttribute("a", "1");
  other.SetAttribute("b", "2");
  for (const char* name : {"mixed", "copied", "kept", "left", "taken"}) other.AddSubItem(name)->text = "other";
  other.FindSubItem("taken")->AddSubItem("dropped");

  // text; kept, copied, mixed and its text; left, taken; a, b
  SetNextDraws(
      "h"
      "014h"
      "th"
      "th");
  // Heads takes the other's text, a new sub-item or an attribute; tails doesn't. For a pair of one
  // name 0 keeps mine, 1 copies the other and 4 mixes the two, which draws again for their texts.
  // "alone" has no partner and costs no draw.
  mine.MixRandomly(other, true);
  EXPECT_EQ(Drawn(mine),
            "mine b=2 \"other\" (kept \"mine\", copied \"other\", mixed \"other\", alone \"mine\", taken \"other\")");
  // Sub-items that found a partner have left the other tree. "taken" was copied without its own
  // sub-item and stays.
  EXPECT_EQ(Drawn(other), "other a=1 b=2 \"other\" (left \"other\", taken \"other\" (dropped))");
}

TEST(MXMLItem, MixesEachWithTheFirstThatIsLeftOfItsName) {
  MXMLItem mine("mine"), other("other");
  mine.SetAttribute("b", "mine");
  for (const char* name : {"a", "b", "A", "a", "a"}) mine.AddSubItem(name);
  for (const char* text : {"1", "2", "3"}) other.AddSubItem("a")->text = text;
  for (const char* name : {"c", "B", "a"}) other.SetAttribute(name, "other");
  // Tails keeps the text. The three 1s copy "1", "2" and "3" to the first three items named a or
  // A; the fourth finds none left and costs no draw. Three heads then take the attributes.
  SetNextDraws("t111hhh");
  mine.MixRandomly(other, true);
  EXPECT_EQ(Drawn(mine), "mine a=other b=other c=other (a \"1\", b, a \"2\", a \"3\", a)");
  EXPECT_EQ(Drawn(other), "other a=other B=other c=other");
}

// A preset of a kilobyte can hold as much.
TEST(MXMLItem, MixesAHundredThousandElementsInNoTime) {
  MXMLItem mine("mine"), other("other");
  for (int32_t i = 0; i < 100000; ++i) {
    mine.AddSubItem(MString::FromInt64(i));
    // The names run in opposite order. Searching from the front for each would take about 100000 *
    // 100000 / 2 = 5 billion steps.
    other.AddSubItem(MString::FromInt64(99999 - i));
  }
  MXMLItem attributes("other");
  // Six digits with leading zeros make the order by name equal to the order by number.
  for (int32_t i = 0; i < 100000; ++i) attributes.SetAttribute(MString::FromPrintf("%06d", i), "");
  const auto start = std::chrono::steady_clock::now();
  mine.MixRandomly(other, true);
  mine.MixRandomly(attributes, true);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
}

}  // namespace
