/*
 * Checks that dates and times survive the way to text or to a number and back, and that the two
 * clocks agree.
 */
#include <gtest/gtest.h>

#include "core/MException.h"
#include "core/text/MDateTime.h"
#include "support/print.h"

namespace {

TEST(MDateTime, TextFormsAreReadBackAsWritten) {
  MDateTime time;
  time.hour = 9;
  time.minute = 7;
  time.date = {2024, 3, 5};
  EXPECT_EQ(time.ToString(), "2024-03-05 09:07:00");
  EXPECT_EQ(MDateTime::FromString(time.ToString()), time);

  time.microseconds = 5;
  // The digits behind the point are a plain count of microseconds, so .5 means five of them and
  // not half a second.
  EXPECT_EQ(time.TimeToString(true), "09:07:00.5");
  MDateTime read = time;
  read.TimeFromString("09:07:00.5");
  EXPECT_EQ(read, time);
}

TEST(MDateTime, TakesWhatATextLacksFromTheFirstOf1980) {
  EXPECT_EQ(MDateTime::FromString("  2024-03-05 09:07  ").ToString(), "2024-03-05 09:07:00");
  EXPECT_EQ(MDateTime::FromString("2024 x").ToString(), "2024-01-01 00:00:00");
  // An unreadable year becomes 0, while month and day keep their default of 1.
  EXPECT_EQ(MDateTime::FromString("x x").ToString(), "0000-01-01 00:00:00");
  EXPECT_THROW(MDateTime::FromString("2024-03-05"), MException);
}

TEST(MDateTime, CountsSecondsFromTheYear1) {
  MDateTime time;
  time.SetFromSeconds(86401);
  EXPECT_EQ(time.ToString(), "0001-01-02 00:00:01");
  EXPECT_EQ(time.ToSeconds(), 86401);
  time.microseconds = 3;
  EXPECT_EQ(time.ToMicroseconds(), 86401000003);
  // Days of the year count from 0: 31 and 29 days come before March in 2000, but 1900 was no leap
  // year.
  EXPECT_EQ((MDate{2000, 3, 1}.GetDayOfYear()), 60);
  EXPECT_EQ((MDate{1900, 3, 1}.GetDayOfYear()), 59);

  MDate date;
  int32_t number = 0;
  // Visits each day from 0001-01-01, number 0, to 9999-12-31.
  do {
    date.SetFromDayNumber(number);
    ASSERT_EQ(date.GetDayNumber(), number);
    MDate again{date.year, 1, 1};
    again.SetFromDayOfYear(date.GetDayOfYear());
    ASSERT_EQ(again, date);
    ++number;
  } while (date != MDate{9999, 12, 31});
  EXPECT_EQ(number, 3652059);
}

TEST(MDateTime, BothClocksTellTheSameMoment) {
  // Whole hours are compared, since local time may differ from UTC by up to 14.
  const int64_t hours = (MDateTime::Now().ToSeconds() - MDateTime::NowUTC().ToSeconds()) / 3600;
  EXPECT_LE(std::abs(hours), 14);
  EXPECT_GT(MDateTime::NowUTC().date.year, 2023);
}

}  // namespace
