#include "core/text/MFormat.h"

#include <algorithm>
#include <array>

#include "core/MException.h"
#include "core/text/MLocale.h"

namespace {

constexpr int32_t kSlots = 32;
constexpr int32_t kWidestNumber = 62;

// One numbered place of a format.
struct Slot {
  int32_t position = -1;  // in the result; -1 when the number does not occur
  bool isHexadecimal = false;
  bool hasPlus = false;
  int32_t width = 0;
  char16_t pad = ' ';
  int32_t precision = 4;
  int32_t order = 0;  // among the places at the same position
};
constexpr Slot kNoSlot{};

}  // namespace

// The literal text of a format, into which the arguments are inserted one after another.
class MCompiledFormat {
 public:
  void Compile(const MString& format);

  // The place of the next argument; one that does not occur when there are no more.
  const Slot& Current() const { return m_current < kSlots ? m_slots[m_current] : kNoSlot; }

  void Bind(const MString& text) {
    if (const Slot bound = Current(); bound.position >= 0) {
      m_result.Insert(bound.position, text);
      AdvanceArgument(bound, text.Length());
    }
    ++m_current;
  }

  const MString& GetResult() const { return m_result; }

 private:
  void AddPlace(int32_t number, const Slot& place);
  void AdvanceArgument(const Slot& bound, int32_t length);

  std::array<Slot, kSlots> m_slots;
  MString m_result;
  int32_t m_slotCount = 0;
  int32_t m_current = 0;
};

void MCompiledFormat::Compile(const MString& format) {
  // Reads a number from at most `most` characters, and moves behind it.
  int32_t at = 0;
  const auto readNumber = [&](int32_t most) {
    int32_t used = 0;
    const int64_t number = MLocale::ParseInt64(format, at, most, 10, &used);
    at += used;
    return static_cast<int32_t>(number);
  };

  const int32_t length = format.Length();
  m_result.EnsureWritable(length + 1);
  while (at < length) {
    const char16_t c = format[at++];
    if (c == '}') {
      if (at < length) m_result.AppendChar(format[at++]);
    } else if (c != '{') {
      m_result.AppendChar(c);
    } else if (at < length && format[at] == '{') {
      m_result.AppendChar('{');
      ++at;
    } else {
      const int32_t number = readNumber(3);
      Slot place;
      for (;;) {
        if (at >= length) {
          throw MException("", "Formatting string ends in an argument specification.", MExceptionGeneral);
        }
        const char16_t specifier = format[at++];
        if (specifier == '}') break;
        switch (specifier & 0xFF) {
          case 'x': place.isHexadecimal = true; break;
          case '+': place.hasPlus = true; break;
          case ' ':
          case '0':
            place.pad = specifier & 0xFF;
            place.width = std::clamp(readNumber(2), 0, kWidestNumber);
            break;
          case '.': place.precision = std::max(readNumber(2), 0); break;
          default: break;
        }
      }
      AddPlace(number, place);
    }
  }
}

void MCompiledFormat::AddPlace(int32_t number, const Slot& place) {
  if (number < 0 || number >= kSlots) return;
  m_slotCount = std::max(m_slotCount, number + 1);
  const int32_t order = m_slots[number].order;
  m_slots[number] = place;
  m_slots[number].position = m_result.Length();
  m_slots[number].order = order;
  for (int32_t i = 0; i < m_slotCount; ++i) {
    if (i != number && m_slots[i].position == m_slots[number].position) ++m_slots[number].order;
  }
}

// Moves the places that are still to be bound and lie behind the text that was inserted.
void MCompiledFormat::AdvanceArgument(const Slot& bound, int32_t length) {
  for (int32_t i = m_current + 1; i < m_slotCount; ++i) {
    Slot& slot = m_slots[i];
    if (slot.position > bound.position || (slot.position == bound.position && slot.order > bound.order)) {
      slot.position += length;
    }
  }
}

MFormat::MFormat(const MString& format) : m_compiled(std::make_shared<MCompiledFormat>()) {
  m_compiled->Compile(format);
}

namespace {

MString WithPlus(const Slot& slot, bool isPositive, const MString& number) {
  return slot.hasPlus && isPositive ? "+" + number : number;
}

}  // namespace

MFormat& MFormat::BindInt64(int64_t value) {
  const Slot& slot = m_compiled->Current();
  return BindString(
      WithPlus(slot, value > 0, MString::FromInt64(value, slot.isHexadecimal ? 16 : 10, slot.width, slot.pad)));
}

MFormat& MFormat::BindUInt64(uint64_t value) {
  const Slot& slot = m_compiled->Current();
  return BindString(
      WithPlus(slot, value != 0, MString::FromUInt64(value, slot.isHexadecimal ? 16 : 10, slot.width, slot.pad)));
}

MFormat& MFormat::BindDouble(double value) {
  const Slot& slot = m_compiled->Current();
  return BindString(WithPlus(slot, value - 1e-20 > 0, MString::FromDouble(value, slot.precision)));
}

MFormat& MFormat::BindString(const MString& value) {
  m_compiled->Bind(value);
  return *this;
}

MString MFormat::GetResult() const { return m_compiled->GetResult(); }
