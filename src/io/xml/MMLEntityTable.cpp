/*
 * Translates between characters and references with one small table. Encode and Decode both look
 * for the first place that may need a change and return the text as it is when there is none.
 * Otherwise they copy the part before it and append the rest unit by unit, and the appender is
 * flushed before the result is returned.
 */
#include "io/xml/MMLEntityTable.h"

#include <algorithm>
#include <cstdint>

#include "core/text/MLocale.h"
#include "core/text/MStringAppender.h"

namespace {

// Decode compares the bare name, while Encode writes the complete reference.
struct Entity {
  char character;
  MString name;
  MString reference;
};

constexpr Entity kEntities[] = {{'&', "amp", "&amp;"},    {'<', "lt", "&lt;"},     {'>', "gt", "&gt;"},
                                {'\'', "apos", "&apos;"}, {'"', "quot", "&quot;"}, {'\n', "#10", "&#10;"}};

// The characters of the entities, as bits.
constexpr uint64_t kCharacters = [] {
  // One word is enough because the codes are all below 64; the highest is '>' with 62.
  uint64_t bits = 0;
  for (const Entity& entity : kEntities) bits |= uint64_t{1} << entity.character;
  return bits;
}();

// The comparison has to come first, as a shift by 64 or more is undefined.
constexpr bool HasEntity(char16_t c) { return c < 64 && (kCharacters >> c & 1) != 0; }

// The entity whose name stands at `index`. "#10" is a number, which other digits may go on.
const Entity* FindName(const MString& text, int32_t index) {
  for (const Entity& entity : kEntities) {
    const int32_t length = entity.name.Length();
    if (MLocale::CompareNoCase(text, index, entity.name, 0, length) != 0) continue;
    const char16_t next = index + length < text.Length() ? text[index + length] : 0;
    // Otherwise "&#100;" would be read as a line feed followed by "0;".
    if (entity.character == '\n' && next >= '0' && next <= '9') continue;
    return &entity;
  }
  return nullptr;
}

}  // namespace

MString MMLEntityTable::Encode(const MString& text) {
  const int32_t length = text.Length();
  const int32_t first = text.VisitText([&](auto* units) {
    int32_t i = 0;
    while (i < length && !HasEntity(static_cast<char16_t>(units[i]))) ++i;
    return i;
  });
  if (first == length) return text;

  MString encoded = text.Mid(0, first);
  MStringAppender units(encoded);
  for (int32_t i = first; i < length; ++i) {
    const char16_t c = text[i];
    if (!HasEntity(c)) {
      units.Add(c);
      continue;
    }
    // The search cannot fail, because the bits tested by HasEntity come from the same table.
    const auto* entity = std::find_if(std::begin(kEntities), std::end(kEntities),
                                      [&](const Entity& candidate) { return candidate.character == c; });
    for (int32_t k = 0; k < entity->reference.Length(); ++k) units.Add(entity->reference[k]);
  }
  units.Flush();
  return encoded;
}

MString MMLEntityTable::Decode(MString text) {
  const int32_t length = text.Length();
  const int32_t first = text.IndexOf('&');
  if (first < 0) return text;

  MString decoded = text.Mid(0, first);
  MStringAppender units(decoded);
  for (int32_t i = first; i < length; ++i) {
    const Entity* entity = text[i] == '&' ? FindName(text, i + 1) : nullptr;
    // The result is not looked at again, so "&amp;lt;" becomes "&lt;" and not "<".
    units.Add(entity ? static_cast<char16_t>(entity->character) : text[i]);
    // Skips the name and the character behind it, while the loop itself steps over the '&'. For
    // "&lt;" at 0, i becomes 3 and then 4.
    if (entity) i += entity->name.Length() + 1;
  }
  units.Flush();
  return decoded;
}
