#include "core/text/MDateTime.h"

#include <time.h>

#include <algorithm>
#include <chrono>

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/MFormatParser.h"

namespace {

constexpr char kDate[] = "{0:04}-{1:02}-{2:02}";
constexpr char kTime[] = "{0:02}:{1:02}:{2:02}";
constexpr char kTimeWithMicroseconds[] = "{0:02}:{1:02}:{2:02}.{3}";

constexpr std::chrono::sys_days kFirstDay = std::chrono::year{1} / 1 / 1;

std::chrono::sys_days FirstOf(int32_t year, int32_t month) {
  return std::chrono::year{year} / std::clamp(month, 1, 12) / 1;
}

MDateTime ReadClock(tm* (*split)(const time_t*, tm*)) {
  using namespace std::chrono;
  const auto now = time_point_cast<milliseconds>(system_clock::now());
  const auto seconds = floor<std::chrono::seconds>(now);
  const time_t time = system_clock::to_time_t(seconds);
  tm fields = {};
  split(&time, &fields);

  MDateTime result;
  result.hour = static_cast<int8_t>(fields.tm_hour);
  result.minute = static_cast<int8_t>(fields.tm_min);
  result.second = static_cast<int8_t>(std::min(fields.tm_sec, 59));  // a leap second has no place of its own
  result.microseconds = static_cast<int32_t>(microseconds(now - seconds).count());
  result.date = {static_cast<int16_t>(fields.tm_year + 1900), static_cast<int8_t>(fields.tm_mon + 1),
                 static_cast<int8_t>(fields.tm_mday)};
  return result;
}

}  // namespace

int32_t MDate::GetDayOfYear() const {
  return static_cast<int32_t>((FirstOf(year, month) - FirstOf(year, 1)).count()) + day - 1;
}

int32_t MDate::GetDayNumber() const {
  return static_cast<int32_t>((FirstOf(year, 1) - kFirstDay).count()) + GetDayOfYear();
}

void MDate::SetFromDayOfYear(int32_t dayOfYear) {
  const std::chrono::year_month_day date = FirstOf(year, 1) + std::chrono::days(dayOfYear);
  month = static_cast<int8_t>(static_cast<unsigned>(date.month()));
  day = static_cast<int8_t>(static_cast<unsigned>(date.day()));
}

void MDate::SetFromDayNumber(int32_t dayNumber) {
  const std::chrono::year_month_day date = kFirstDay + std::chrono::days(dayNumber);
  year = static_cast<int16_t>(static_cast<int>(date.year()));
  month = static_cast<int8_t>(static_cast<unsigned>(date.month()));
  day = static_cast<int8_t>(static_cast<unsigned>(date.day()));
}

MString MDate::ToString() const { return Format(kDate, year, month, day); }

MDate MDate::FromString(const MString& text) {
  MDate date;
  MFormatParser(kDate, text).GetInt16(date.year).GetInt8(date.month).GetInt8(date.day);
  return date;
}

MDateTime MDateTime::Now() { return ReadClock(localtime_r); }
MDateTime MDateTime::NowUTC() { return ReadClock(gmtime_r); }

int64_t MDateTime::ToSeconds() const {
  return int64_t{date.GetDayNumber()} * 86400 + hour * 3600 + minute * 60 + second;
}

void MDateTime::SetFromSeconds(int64_t seconds) {
  const auto time = static_cast<int32_t>(seconds % 86400);
  hour = static_cast<int8_t>(time / 3600);
  minute = static_cast<int8_t>(time / 60 % 60);
  second = static_cast<int8_t>(time % 60);
  microseconds = 0;
  date.SetFromDayNumber(static_cast<int32_t>(seconds / 86400));
}

MString MDateTime::ToString() const { return date.ToString() + " " + TimeToString(false); }

MDateTime MDateTime::FromString(const MString& text) {
  const MString trimmed = text.Trimmed();
  const int32_t space = trimmed.IndexOf(' ');
  if (space < 0) throw MException("", "Invalid datetime format.", MExceptionGeneral);
  MDateTime result;
  result.date = MDate::FromString(trimmed.Mid(0, space));
  result.TimeFromString(trimmed.Mid(space + 1));
  return result;
}

MString MDateTime::TimeToString(bool withMicroseconds) const {
  return withMicroseconds ? Format(kTimeWithMicroseconds, hour, minute, second, microseconds)
                          : Format(kTime, hour, minute, second);
}

void MDateTime::TimeFromString(const MString& text) {
  hour = minute = second = 0;
  microseconds = 0;
  MFormatParser(kTimeWithMicroseconds, text).GetInt8(hour).GetInt8(minute).GetInt8(second).GetInt32(microseconds);
}
