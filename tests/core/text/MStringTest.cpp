/*
 * Compares MString with expected texts, and in one long run of random steps with std::u16string as
 * a model. Much of it is about where the characters lie: in a literal, in the string itself or in
 * a text shared by copies, where a change to one copy must not show in the others. The rest covers
 * numbers, locale, UTF-8 and hashing, and MLocale's comparing, naming and parsing. Hex makes
 * buffers readable in failures.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <string>
#include <thread>
#include <vector>

#include "core/MException.h"
#include "core/containers/MSharedBuffer.h"
#include "core/text/MLocale.h"
#include "core/text/MString.h"
#include "support/CommaLocale.h"
#include "support/print.h"

namespace {

std::string Hex(const MSharedBuffer& bytes) {
  std::string text;
  for (int32_t i = 0; i < bytes.Size(); ++i) {
    char digits[4];
    std::snprintf(digits, sizeof(digits), "%s%02X", i ? " " : "", bytes.Data()[i]);
    text += digits;
  }
  return text;
}

TEST(MString, LiteralsAreReferredToAndCopiesShareUntilOneIsChanged) {
  static constinit const MString constant("constant");
  EXPECT_TRUE(constant.IsLiteral());
  EXPECT_TRUE(constant.Mid(0, 100).IsLiteral());

  MString a = MString::CopyCString("shared");
  MString b = a;
  b.Append(" no more");
  EXPECT_EQ(a, "shared");
  EXPECT_EQ(b, "shared no more");
  // The byte is widened with its sign, so 0xE9 becomes 0xFFE9 and not U+00E9.
  EXPECT_EQ(MString("\xE9")[0], 0xFFE9);
}

TEST(MString, OperationsAcceptTheStringItself) {
  MString s = MString::CopyCString("aba");
  s = *&s;
  // The source is the very text that grows here, so its characters must outlive any move to a
  // larger buffer.
  s.Append(s);
  EXPECT_EQ(s, "abaaba");
  s.Insert(1, s);
  EXPECT_EQ(s, "aabaababaaba");
  MString t = MString::CopyCString("aba");
  EXPECT_EQ(t.ReplaceChar('a', t), 2);
  EXPECT_EQ(t, "abababa");
}

TEST(MString, DoesWhatAPlainStringDoesWhereverItsCharactersLie) {
  uint32_t state = 1;
  const auto random = [&](int32_t below) {
    // The fixed seed makes each run take the same steps, so a failing step number can be repeated.
    // The lowest eight bits are shifted out because they repeat after short periods.
    state = state * 1664525 + 1013904223;
    return static_cast<int32_t>((state >> 8) % below);
  };
  static constexpr char kLiteral[] = "a literal of some length";
  std::array<MString, 4> texts;
  std::array<std::u16string, 4> models;
  for (int step = 0; step < 200000; ++step) {
    const int i = random(4);
    const int k = random(4);
    MString& text = texts[i];
    std::u16string& model = models[i];
    const auto length = static_cast<int32_t>(model.size());
    const int32_t at = random(length + 1);
    const int32_t count = random(10);
    switch (random(11)) {
      case 0: text = texts[k], model = models[k]; break;
      case 1:
        text = std::move(texts[k]);
        // Moving a string onto itself must keep its text; when it comes from another string, that
        // one is left empty.
        if (i != k) model = std::exchange(models[k], {});
        break;
      // The literal has 24 characters, so the start is 0 to 23 and at least one character is left.
      case 2: text = kLiteral + at % 24, model.assign(kLiteral + at % 24, std::end(kLiteral) - 1); break;
      case 3: text.Append(texts[k]), model.append(std::u16string(models[k])); break;
      case 4: text.AppendChar('x'), model.push_back('x'); break;
      case 5: text.Insert(at, texts[k]), model.insert(at, std::u16string(models[k])); break;
      case 6: text.Delete(at, count), model.erase(at, count); break;
      case 7: text = text.Mid(at, count), model = model.substr(at, count); break;
      case 8: text.AppendRepeated('y', count), model.append(count, 'y'); break;
      case 9: swap(text, texts[k]), swap(model, models[k]); break;
      case 10:
        text.ReplaceChar('l', "LL");
        for (size_t l; (l = model.find('l')) != model.npos;) model.replace(l, 1, u"LL");
        break;
    }
    // A string appended to itself doubles, so lengths are cut back here to keep the steps quick.
    if (model.size() > 300) text.Clear(), model.clear();
    ASSERT_EQ(text, MString::FromUnits(model.data(), static_cast<int32_t>(model.size()))) << step;
    // The index one past the text must be readable and give the terminating null.
    ASSERT_EQ(text[text.Length()], 0);
    ASSERT_EQ(text.CopyToWideBuffer(false).Size(), 2 * text.Length());
  }
}

TEST(MString, ThreadsMayCopyChangeAndReleaseOneText) {
  const MString original = MString::CopyCString("a text that is too long for the string itself");
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    // Each thread owns its MString object; only the characters behind the copies are common to
    // them.
    threads.emplace_back([copy = original] {
      for (int step = 0; step < 10000; ++step) {
        MString own = copy;
        const MString second = own;
        own.AppendChar('!');
        ASSERT_EQ(own.Length(), second.Length() + 1);
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(original, "a text that is too long for the string itself");
}

TEST(MString, RefusesToGrowBeyondWhatItsSizesCanHold) {
  MString text("kept");
  // 2^29 units of two bytes make 1 GiB. The refusal has to leave the text as it was.
  EXPECT_THROW(text.AppendRepeated('x', 1 << 29), MException);
  EXPECT_EQ(text, "kept");
}

TEST(MString, CutsAndFindsWithinTheText) {
  const MString text = MString::CopyCString("abcdef");
  EXPECT_EQ(text.Mid(2, 100), "cdef");
  // A start before the text gives nothing and isn't moved to 0, while a count past the end is
  // merely cut.
  EXPECT_EQ(text.Mid(-1, 3), "");
  EXPECT_EQ(text.Mid(6, 1), "");
  EXPECT_EQ(text.IndexOf('a', 6), -1);
  EXPECT_EQ(text.LastIndexOf('f', 1000), 5);
  EXPECT_EQ(text.FindString(""), -1);
  EXPECT_EQ(MString("xAbC").FindNoCase("ABC"), 1);
  MString cut = text;
  cut.Delete(4, 100);
  cut.Delete(-1, 2);
  EXPECT_EQ(cut, "abcd");
  MString band("Band 12 ");
  band.TrimRightDigitsAndSpaces();
  EXPECT_EQ(band, "Band");
}

TEST(MString, HashIsTheOneThatTablesAreSortedBy) {
  // The shift binds tighter than the xor: 0x61 ^ 0xC4 is 0xA5, from the lower-case letters.
  EXPECT_EQ(MString("Ab").HashNoCase(), 0x61 ^ 0x62 << 1);
  EXPECT_EQ(MString("aB").HashNoCase(), MString("Ab").HashNoCase());
  EXPECT_EQ(MString("Zbcdefghijklmnop").HashNoCase(), 'z');
  // Of 16 characters only the first shows in the hash, of 20 the first and the fifth, shifted by
  // its index 4.
  EXPECT_EQ(MString("Zbcdefghijklmnopqrst").HashNoCase(), 'z' ^ 'e' << 4);
}

TEST(MString, NumbersBecomeText) {
  EXPECT_EQ(MString::FromInt64(-255, 16, 4, '0'), "-00FF");
  EXPECT_EQ(MString::FromInt64(INT64_MIN), "-9223372036854775808");
  EXPECT_EQ(MString::FromInt64(0), "0");
  EXPECT_EQ(MString::FromInt64(5, 10, 1000).Length(), 62);
  EXPECT_EQ(MString::FromUInt64(UINT64_MAX), "18446744073709551615");
  EXPECT_EQ(MString::FromDouble(3.14159, 2), "3.14");
  EXPECT_EQ(MString::FromDouble(1234.5678, 12), "1234.5678");
  EXPECT_EQ(MString::FromDouble(1e-7, 12), "1e-07");
}

TEST(MString, TextBecomesNumbersAndAnythingElseIsZero) {
  const struct {
    const char* text;
    double value;
  } cases[] = {{"0.5x", 0.5}, {"  +2e3", 2000}, {"-.25", -0.25},     {"nan", 0}, {"inf", 0},
               {"-inf", 0},   {"0x10", 0},      {"1e999", HUGE_VAL}, {"", 0},    {"x1", 0}};
  for (const auto& c : cases) EXPECT_EQ(MString::ToDouble(c.text), c.value) << c.text;
}

TEST(MString, TheHostsLocaleDoesNotMatter) {
  const CommaLocale locale;
  char text[8];
  std::snprintf(text, sizeof(text), "%.1f", 0.5);
  // Without a comma in force here the checks below would prove nothing.
  ASSERT_STREQ(text, "0,5");
  EXPECT_EQ(MString::FromDouble(1234.5678, 12), "1234.5678");
  EXPECT_EQ(MString::FromPrintf("%.1f", 0.5), "0.5");
  EXPECT_EQ(MString::ToDouble("0.5"), 0.5);
}

TEST(MString, Utf8KeepsWhatIsWellFormedAndDropsTheRest) {
  const char16_t units[] = {0x41, 0xDC00, 0xD800, 0x42, 0xDBFF, 0xDE41, 0x20AC};
  EXPECT_EQ(Hex(MString::FromUnits(units, 7).ToUTF8Buffer(false)), "41 41 E2 82 AC");
  // The surrogate pair becomes one sequence of four bytes, and true adds the terminating null.
  EXPECT_EQ(Hex(MString(u"\U0001F600A").ToUTF8Buffer(true)), "F0 9F 98 80 41 00");
}

TEST(MLocale, CompareIgnoresAccentsAndOnRequestCase) {
  EXPECT_EQ(MLocale::CompareNoCase(u"Ärger", "arger"), 0);
  // With the accent gone, A (0x41) comes before a (0x61); by its own code Ä (0xC4) would come
  // after.
  EXPECT_LT(MLocale::Compare(u"Ärger", "arger"), 0);
  EXPECT_LT(MLocale::CompareNoCase("abc", "abcd"), 0);
  EXPECT_GT(MLocale::CompareNoCase("abcd", "abc"), 0);
  EXPECT_EQ(MLocale::CompareNoCase("abc", 0, "abx", 0, 2), 0);
  EXPECT_EQ(MapDiacriticToBase(0x2126), 0x2126);
  EXPECT_EQ(MapDiacriticToBase(0x0390), 0x03B9);
}

TEST(MLocale, KnowsLanguagesAndCountriesByNumber) {
  EXPECT_EQ(MLocale::GetLanguageName(MLocale::Language{1}), "C");
  EXPECT_EQ(MLocale::GetLanguageName(MLocale::Language{141}), "Nynorsk");
  EXPECT_EQ(MLocale::GetCountryName(MLocale::Country::Default), "Default");
  EXPECT_EQ(MLocale::GetCountryName(MLocale::Country{240}), "Zimbabwe");
}

TEST(MLocale, FormatsDurationsInTheirTwoLargestUnits) {
  // Parts below the second unit are dropped: 93784 seconds are 1 day, 2 hours, 3 minutes and 4
  // seconds.
  const struct {
    int64_t seconds;
    const char* text;
  } cases[] = {{86400, "1 days, 0 hours"}, {86399, "23 hours, 59 min"}, {3599, "59 min, 59 sec"},
               {0, "0 min, 0 sec"},        {-30, "0 min, -30 sec"},     {93784, "1 days, 2 hours"}};
  for (const auto& c : cases) EXPECT_EQ(MLocale::FormatDuration(c.seconds), c.text);
}

TEST(MLocale, ParsesDigitsFromTheVeryStart) {
  const struct {
    const char* text;
    int32_t base;
    int64_t value;
    int32_t used;
  } cases[] = {{"-12abc", 10, -12, 3}, {"ff", 16, 255, 2}, {"FF", 10, 0, 0},
               {"+5", 10, 0, 0},       {"-", 10, 0, 1},    {"", 10, 0, 0}};
  for (const auto& c : cases) {
    // Starts at a value no case expects, so that a count left unwritten shows.
    int32_t used = -1;
    EXPECT_EQ(MLocale::ParseInt64(c.text, c.base, &used), c.value) << c.text;
    EXPECT_EQ(used, c.used) << c.text;
  }
}

}  // namespace
