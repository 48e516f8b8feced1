/*
 * Moves arrays and lists between variables and an XML item, where one flag in the exchange object
 * decides the direction. The same call therefore stores and loads, and the tests run it both ways
 * on one item. Values that equal the default are left out when storing, so loading has to put the
 * default back.
 */
#include <gtest/gtest.h>

#include "core/MException.h"
#include "io/xml/MXMLExchange.h"
#include "support/print.h"

namespace {

TEST(MXMLExchange, LeavesFlagsOutThatEqualTheDefault) {
  MXMLItem item;
  item.SetAttribute("Band1", "1");
  bool flags[16] = {false, true};
  // Numbering starts at the 1 given here, so flags[0] belongs to Band1. It equals the default,
  // which removes the attribute set before.
  MXMLExchange{true, &item}.ExchangeBoolArray(flags, "Band", 1, false);
  ASSERT_EQ(item.GetAttributes().Count(), 1);
  EXPECT_EQ(item.GetRequiredAttribute("Band2"), "1");

  item.AddSubItem("Band3")->SetAttribute("value", "1");  // the older form
  // The first and the fourth flag start as true to show that loading overwrites them with the
  // default.
  bool loaded[16] = {true, false, false, true};
  MXMLExchange{false, &item}.ExchangeBoolArray(loaded, "Band", 1, false);
  for (int i = 0; i < 16; ++i) EXPECT_EQ(loaded[i], i == 1 || i == 2) << i;

  // A sub-item of the older form must have its value; without one, loading throws instead of
  // taking the default.
  item.AddSubItem("Band4");
  EXPECT_THROW((MXMLExchange{false, &item}.ExchangeBoolArray(loaded, "Band", 1, false)), MException);
}

TEST(MXMLExchange, StoresBytesAndNumbersAndLoadsThemAgain) {
  MXMLItem item;
  uint8_t types[] = {0, 200, 7};
  float values[] = {1.0f, -0.5f, 0.1234567f};
  MXMLExchange{true, &item}.ExchangeByteArray(types, "Types", 0, 0);
  MXMLExchange{true, &item}.ExchangeFloatArray(values, "Item", 0);
  EXPECT_FALSE(item.HasAttribute("Types0"));
  EXPECT_EQ(item.GetRequiredAttribute("Item0"), "1.000000");
  EXPECT_EQ(item.GetRequiredAttribute("Item2"), "0.123457");

  uint8_t loadedTypes[] = {9, 9, 9};
  // There is one place more than values were stored, and it must end as 0, not 9.
  float loadedValues[] = {9, 9, 9, 9};
  MXMLExchange{false, &item}.ExchangeByteArray(loadedTypes, "Types", 0, 0);
  MXMLExchange{false, &item}.ExchangeFloatArray(loadedValues, "Item", 0);
  // 200 would turn into -56 if a byte were read as signed.
  EXPECT_EQ(std::vector<int>(loadedTypes, loadedTypes + 3), (std::vector<int>{0, 200, 7}));
  EXPECT_EQ(std::vector<float>(loadedValues, loadedValues + 4), (std::vector<float>{1.0f, -0.5f, 0.123457f, 0.0f}));
}

TEST(MXMLExchange, StoresEachRecordOfAListInASubItem) {
  struct Record {
    MString id;
    // ExchangeList calls this for each record with the record's own sub-item and passes "Id" on.
    void Store(const MXMLExchange& exchange, const char* attribute) {
      if (exchange.storing) {
        exchange.item->SetAttribute(attribute, id);
      } else {
        id = exchange.GetAttribute(attribute);
      }
    }
  };
  MOwnedList<Record> list;
  for (const char* id : {"x", "y"}) list.Append(std::make_unique<Record>(Record{id}));
  MXMLItem item;
  item.AddSubItem("Other");
  MXMLExchange{true, &item}.ExchangeList(list, "Parameter", false, "Id");
  EXPECT_EQ(item.GetSubItems().Count(), 3);

  // With false the loaded records join those in the list, 2 + 2 = 4; with true below they replace
  // them.
  MXMLExchange{false, &item}.ExchangeList(list, "PARAMETER", false, "Id");
  ASSERT_EQ(list.Count(), 4);
  EXPECT_EQ(list[3]->id, "y");
  MXMLExchange{false, &item}.ExchangeList(list, "parameter", true, "Id");
  EXPECT_EQ(list.Count(), 2);
}

}  // namespace
