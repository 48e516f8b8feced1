#include "core/text/MFormatParser.h"

#include <algorithm>

#include "core/text/MFormatPlace.h"
#include "core/text/MLocale.h"
#include "core/text/characters.h"

MFormatParser::MFormatParser(const MString& format, const MString& text) : m_text(text) {
  static_assert(std::tuple_size_v<decltype(m_places)> == MFormatPlace::kCount);
  Match(format);
}

void MFormatParser::Match(const MString& format) {
  const int32_t formatEnd = format.Length();
  const int32_t textEnd = m_text.Length();
  int32_t f = 0;
  int32_t t = 0;
  while (f < formatEnd && t < textEnd) {
    char16_t c = format[f++];
    const bool isPlace = c == '{' && !(f < formatEnd && format[f] == '{');
    if (isPlace) {
      const MFormatPlace place = MFormatPlace::Read(format, f);
      // The value goes up to the character that follows the place.
      const char16_t next = f < formatEnd ? format[f] : u' ';
      if (place.hasPlus && m_text[t] == '+') ++t;  // integers are read without it
      const int32_t start = t;
      while (t < textEnd && (IsBlank(next) ? !IsBlank(m_text[t]) : m_text[t] != next)) ++t;
      if (place.HasValidNumber()) {
        m_places[place.number] = {start, t - start, place.isHexadecimal};
        m_matched = std::min(m_matched + 1, MFormatPlace::kCount);
      }
      continue;
    }

    if (c == '{' || c == '}') {  // the character behind it is meant
      if (f >= formatEnd) return;
      c = format[f++];
    }
    if (IsBlank(c)) {  // any blanks match any blanks
      if (!IsBlank(m_text[t])) return;
      while (f < formatEnd && IsBlank(format[f])) ++f;
      while (t < textEnd && IsBlank(m_text[t])) ++t;
    } else if (m_text[t++] != c) {
      return;
    }
  }
}

int64_t MFormatParser::ReadInteger(int32_t* used) const {
  const Place& place = m_places[m_current];
  return MLocale::ParseInt64(m_text, place.start, place.length, place.isHexadecimal ? 16 : 10, used);
}

MFormatParser& MFormatParser::GetInt64(int64_t& value) {
  if (m_current >= m_matched) return *this;
  value = ReadInteger(nullptr);
  ++m_current;
  return *this;
}

template <class T>
MFormatParser& MFormatParser::GetNarrow(T& value) {
  if (m_current >= m_matched) return *this;
  int32_t used = 0;
  value = static_cast<T>(ReadInteger(&used));
  if (used > 0) {
    ++m_current;
  } else {
    m_matched = m_current;
  }
  return *this;
}
template MFormatParser& MFormatParser::GetNarrow(int32_t&);
template MFormatParser& MFormatParser::GetNarrow(int16_t&);
template MFormatParser& MFormatParser::GetNarrow(int8_t&);

MFormatParser& MFormatParser::GetDouble(double& value) {
  if (m_current >= m_matched) return *this;
  const Place& place = m_places[m_current++];
  value = MString::ToDouble(m_text.Mid(place.start, place.length));
  return *this;
}

MFormatParser& MFormatParser::GetFloat(float& value) {
  double number = value;
  GetDouble(number);
  value = static_cast<float>(number);
  return *this;
}
