/*
 * Checks that Translate falls back to the given text without a table or a matching entry, and that
 * ids and contexts match whatever their case.
 */
#include <gtest/gtest.h>

#include "core/text/MTranslationTable.h"
#include "core/text/Translate.h"
#include "support/print.h"

namespace {

TEST(Translate, AnswersTheTextItselfWithoutATableOrAnEntry) {
  EXPECT_EQ(Translate("Cancel", "Menu"), "Cancel");

  MTranslationTable table;
  g_TranslationTable = &table;
  table.Add("Cancel", "", "Abbrechen");
  table.Add("Close", "Menu", "Beenden");
  table.Add("Close", "", "Zu");
  // Differs from the entry before only in case and so takes its place.
  table.Add("close", "", u"Schließen");
  for (int i = 0; i < 1000; ++i) table.Add(MString::FromInt64(i), "", MString::FromInt64(-i));
  EXPECT_EQ(Translate("cancel"), "Abbrechen");
  EXPECT_EQ(Translate("Cancel", "Menu"), "Cancel");
  EXPECT_EQ(Translate("Close", "menu"), "Beenden");
  EXPECT_EQ(Translate("Close"), u"Schließen");
  for (int i = 0; i < 1000; ++i) EXPECT_EQ(Translate(MString::FromInt64(i)), MString::FromInt64(-i));
  // The table ends with this test, so the global pointer must not outlast it.
  g_TranslationTable = nullptr;
}

}  // namespace
