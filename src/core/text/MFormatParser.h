// Reads text that MFormat wrote, with the same format:
//
//   MFormatParser("{0:04}-{1:02}-{2:02}", text).GetInt16(year).GetInt8(month).GetInt8(day);
//
// The text may end early or differ from the format: what has not been found leaves its variable as it was.
#pragma once

#include <array>

#include "core/text/MString.h"

class MFormatParser {
 public:
  // Throws when the format ends inside a place.
  MFormatParser(const MString& format, const MString& text);

  // How many places of the format the text reached.
  int32_t GetMatchedCount() const { return m_matched; }

  // Each hands out the next value, in the order of the numbers. A place without a number gives 0; for GetInt32 and
  // narrower types it also ends the sequence.
  MFormatParser& GetInt64(int64_t& value);
  MFormatParser& GetInt32(int32_t& value) { return GetNarrow(value); }
  MFormatParser& GetInt16(int16_t& value) { return GetNarrow(value); }
  MFormatParser& GetInt8(int8_t& value) { return GetNarrow(value); }
  MFormatParser& GetDouble(double& value);
  MFormatParser& GetFloat(float& value);

 private:
  // What the text has at one place of the format.
  struct Place {
    int32_t start = 0;
    int32_t length = 0;
    bool isHexadecimal = false;
  };

  void Match(const MString& format);
  int64_t ReadInteger(int32_t* used) const;
  template <class T>
  MFormatParser& GetNarrow(T& value);

  MString m_text;
  std::array<Place, 32> m_places;
  int32_t m_matched = 0;
  int32_t m_current = 0;
};
