#include "core/text/MFormat.h"

#include <algorithm>
#include <array>

#include "core/text/MFormatPlace.h"

namespace {

// Where an argument goes, and how it is written.
struct Slot {
  MFormatPlace place;
  int32_t position = -1;  // in the result; -1 when the number does not occur
  int32_t order = 0;      // among the places at the same position
};
constexpr Slot kNoSlot{};

}  // namespace

// The literal text of a format, into which the arguments are inserted one after another.
class MCompiledFormat {
 public:
  void Compile(const MString& format);

  // The place of the next argument; one that does not occur when there are no more.
  const Slot& Current() const { return m_current < MFormatPlace::kCount ? m_slots[m_current] : kNoSlot; }

  void Bind(const MString& text) {
    if (const Slot bound = Current(); bound.position >= 0) {
      m_result.Insert(bound.position, text);
      AdvanceArgument(bound, text.Length());
    }
    ++m_current;
  }

  const MString& GetResult() const { return m_result; }

 private:
  void AddPlace(const MFormatPlace& place);
  void AdvanceArgument(const Slot& bound, int32_t length);

  std::array<Slot, MFormatPlace::kCount> m_slots;
  MString m_result;
  int32_t m_slotCount = 0;
  int32_t m_current = 0;
};

void MCompiledFormat::Compile(const MString& format) {
  const int32_t length = format.Length();
  m_result.EnsureWritable(length + 1);
  for (int32_t at = 0; at < length;) {
    const char16_t c = format[at++];
    if (c == '}') {
      if (at < length) m_result.AppendChar(format[at++]);
    } else if (c != '{') {
      m_result.AppendChar(c);
    } else if (at < length && format[at] == '{') {
      m_result.AppendChar('{');
      ++at;
    } else {
      AddPlace(MFormatPlace::Read(format, at));
    }
  }
}

void MCompiledFormat::AddPlace(const MFormatPlace& place) {
  if (!place.HasValidNumber()) return;
  m_slotCount = std::max(m_slotCount, place.number + 1);
  Slot& slot = m_slots[place.number];
  slot.place = place;
  slot.position = m_result.Length();
  for (int32_t i = 0; i < m_slotCount; ++i) {
    if (i != place.number && m_slots[i].position == slot.position) ++slot.order;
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

MString WithPlus(const MFormatPlace& place, bool isPositive, const MString& number) {
  return place.hasPlus && isPositive ? "+" + number : number;
}

}  // namespace

MFormat& MFormat::BindInt64(int64_t value) {
  const MFormatPlace& place = m_compiled->Current().place;
  const MString text = MString::FromInt64(value, place.isHexadecimal ? 16 : 10, place.width, place.pad);
  return BindString(WithPlus(place, value > 0, text));
}

MFormat& MFormat::BindUInt64(uint64_t value) {
  const MFormatPlace& place = m_compiled->Current().place;
  const MString text = MString::FromUInt64(value, place.isHexadecimal ? 16 : 10, place.width, place.pad);
  return BindString(WithPlus(place, value != 0, text));
}

MFormat& MFormat::BindDouble(double value) {
  const MFormatPlace& place = m_compiled->Current().place;
  return BindString(WithPlus(place, value - 1e-20 > 0, MString::FromDouble(value, place.precision)));
}

MFormat& MFormat::BindString(const MString& value) {
  m_compiled->Bind(value);
  return *this;
}

MString MFormat::GetResult() const { return m_compiled->GetResult(); }
