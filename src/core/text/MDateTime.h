// Calendar time: when a preset was made, when presets were last exchanged. The text forms are stored and sent, so they
// don't change. No time zone is kept; the Gregorian calendar is counted from 0001-01-01.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

struct MDate {
  int16_t year = 1980;
  int8_t month = 1;
  int8_t day = 1;

  // Both count from 0: the days since the first of January, and since 0001-01-01.
  int32_t GetDayOfYear() const;
  int32_t GetDayNumber() const;
  void SetFromDayOfYear(int32_t dayOfYear);
  void SetFromDayNumber(int32_t dayNumber);

  // "2024-03-05". Parts that a text lacks are those of 1980-01-01.
  MString ToString() const;
  static MDate FromString(const MString& text);

  bool operator==(const MDate&) const = default;
};

struct MDateTime {
  int8_t hour = 0;
  int8_t minute = 0;
  int8_t second = 0;
  int32_t microseconds = 0;
  MDate date;

  static MDateTime Now();
  static MDateTime NowUTC();

  // Since 0001-01-01 00:00:00.
  int64_t ToSeconds() const;
  int64_t ToMicroseconds() const { return ToSeconds() * 1000000 + microseconds; }
  void SetFromSeconds(int64_t seconds);

  // "2024-03-05 09:07:00". Reading throws for a text without a space between date and time.
  MString ToString() const;
  static MDateTime FromString(const MString& text);

  // "09:07:00", or "09:07:00.5" for 5 microseconds: they are written and read as a plain number.
  MString TimeToString(bool withMicroseconds) const;
  void TimeFromString(const MString& text);

  bool operator==(const MDateTime&) const = default;
};
