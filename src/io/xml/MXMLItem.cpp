/*
 * Keeps a document as a tree of items and reads, writes, searches, copies and mixes such trees.
 * Attributes stay sorted by name without regard to case, which the binary searches need; sub-items
 * keep their order, are owned by their parent and are linked to it and to their neighbours.
 * HasAttribute and HasSubItem remember what they found for GetAttribute and GetSubItem, so code
 * that changes the lists must reset or adjust that memory. Bytes and whole documents can also be
 * held as hexadecimal digits in an item's text.
 */
#include "io/xml/MXMLItem.h"

#include <algorithm>
#include <functional>
#include <map>
#include <unordered_set>

#include "core/MException.h"
#include "core/MRandom.h"
#include "core/streams/MTextWriter.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "io/streams/MHexaStream.h"
#include "io/streams/MMemoryStream.h"
#include "io/streams/MStdFileStream.h"
#include "io/streams/MZLibStream.h"
#include "io/xml/MMLTokenizer.h"
#include "io/xml/MXMLParser.h"
#include "io/xml/MXMLWriter.h"

namespace {

bool IsSameName(const MString& a, const MString& b) { return MLocale::CompareNoCase(a, b) == 0; }

// Names that differ only in case are equal keys in this order, in agreement with IsSameName.
struct IsNameBefore {
  bool operator()(const MString& a, const MString& b) const { return MLocale::CompareNoCase(a, b) < 0; }
};

// The message is translated with its placeholder still in it, and the name is filled in
// afterwards.
[[noreturn]] void RaiseMissing(const MString& message, const MString& name) {
  throw MException("", Format(Translate(message), name), MExceptionGeneral);
}

// The tokens that MMLTokenizer finds in the compact text: the names in all tags.
int64_t CountTokens(const MXMLItem& item) {
  // An item with one attribute and one empty sub-item counts 1 + 1 + 1 for itself and 1 for the
  // sub-item, 4 in all.
  const bool hasClosingTag = !item.text.IsEmpty() || !item.GetSubItems().IsEmpty();
  int64_t count = 1 + item.GetAttributes().Count() + (hasClosingTag ? 1 : 0);
  for (const MXMLItem* sub : item.GetSubItems()) count += CountTokens(*sub);
  return count;
}

// Tries the stream as packed data first and falls back to plain text when nothing could be
// unpacked or the result was blank. The stream must be able to seek, and the second try begins
// where the first did, which need not be 0. Packed documents get the lower token limit.
MXMLItem::Extent ParseCompressedOrPlain(MXMLItem& root, MStream& stream) {
  const int64_t start = stream.GetPosition();
  MZLibStream zlib(&stream, false);
  try {
    const MXMLItem::Extent extent = ParseDocument(root, zlib, MMLTokenizer::kMostUnpackedTokens);
    if (extent != MXMLItem::Extent::Blank) return extent;
  } catch (const MException&) {
    if (zlib.GetPosition() > 0) throw;  // it is compressed, but damaged or too large
  }
  stream.Seek(start, MStream::FromStart);
  return ParseDocument(root, stream, MMLTokenizer::kMostTokens);
}

}  // namespace

// What a caller attached may still look at the item, so it goes first.
MXMLItem::~MXMLItem() { userData.Clear(); }

// --- Attributes

void MXMLItem::SetAttribute(const MString& attributeName, const MString& value) {
  const int32_t index = m_attributes.FindSortedNoCase(attributeName);
  if (index >= 0) {
    m_attributes[index].value = value;
  } else {
    const int32_t place = m_attributes.InsertSortedNoCase(MAttribute{attributeName, value});
    // An insertion at or before the remembered attribute moves it up by one: with 2 remembered and
    // a new one at 1, it is now 3. When nothing is remembered, -1 stays as it is.
    if (m_foundAttribute >= place) ++m_foundAttribute;
  }
}

void MXMLItem::SetAttributeInt64(const MString& attributeName, int64_t value) {
  SetAttribute(attributeName, MString::FromInt64(value));
}

void MXMLItem::SetAttributeUInt64(const MString& attributeName, uint64_t value) {
  SetAttribute(attributeName, MString::FromUInt64(value));
}

void MXMLItem::SetAttributeDouble(const MString& attributeName, double value) {
  SetAttribute(attributeName, MString::FromDouble(value, 12));
}

void MXMLItem::RemoveAttribute(const MString& attributeName) {
  // Deleting shifts the indexes behind it, so the memory is cleared, even if the name turns out to
  // be absent.
  m_foundAttribute = -1;
  const int32_t index = m_attributes.FindSortedNoCase(attributeName);
  if (index >= 0) m_attributes.Delete(index);
}

bool MXMLItem::HasAttribute(const MString& attributeName) {
  const int32_t index = m_attributes.FindSortedNoCase(attributeName);
  // A failed search stores -1, so GetAttribute then throws instead of giving the value found
  // before.
  m_foundAttribute = index;
  return index >= 0;
}

const MString* MXMLItem::FindAttribute(const MString& attributeName) const {
  const int32_t index = m_attributes.FindSortedNoCase(attributeName);
  // The pointer leads into the attribute list and must not be kept across changes to it.
  return index >= 0 ? &m_attributes[index].value : nullptr;
}

MString MXMLItem::GetAttribute() const {
  if (m_foundAttribute < 0) {
    throw MException("", "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.",
                     MExceptionGeneral);
  }
  return m_attributes[m_foundAttribute].value;
}

MString MXMLItem::GetAttributeDefault(const MString& attributeName, const MString& defaultValue) const {
  const int32_t index = m_attributes.FindSortedNoCase(attributeName);
  return index >= 0 ? m_attributes[index].value : defaultValue;
}

MString MXMLItem::GetRequiredAttribute(const MString& attributeName) const {
  const int32_t index = m_attributes.FindSortedNoCase(attributeName);
  if (index < 0) RaiseMissing("Could not find required attribute ({0}).", attributeName);
  return m_attributes[index].value;
}

// --- Sub-items

bool MXMLItem::HasSubItem(const MString& itemName) {
  m_foundSubItem = FindSubItem(itemName);
  return m_foundSubItem;
}

MXMLItem* MXMLItem::GetSubItem() const {
  if (!m_foundSubItem) {
    throw MException("", "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.",
                     MExceptionGeneral);
  }
  return m_foundSubItem;
}

MXMLItem* MXMLItem::FindSubItem(const MString& itemName) const {
  const auto* found = std::find_if(m_subItems.begin(), m_subItems.end(),
                                   [&](MXMLItem* sub) { return IsSameName(sub->name, itemName); });
  return found == m_subItems.end() ? nullptr : *found;
}

MXMLItem* MXMLItem::GetRequiredSubItem(const MString& itemName) const {
  MXMLItem* found = FindSubItem(itemName);
  if (!found) RaiseMissing("Could not find required subitem ({0}).", itemName);
  return found;
}

MXMLItem* MXMLItem::GetOrAddSubItem(const MString& itemName) {
  MXMLItem* found = FindSubItem(itemName);
  return found ? found : AddSubItem(itemName);
}

MXMLItem* MXMLItem::FindSubItemWithAttribute(const MString& itemName, const MString& attributeName,
                                             const MString& value) const {
  for (MXMLItem* sub : m_subItems) {
    // The value is compared without regard to case as well. The search changes what the sub-items
    // remember, and the one returned still has the matching attribute ready for GetAttribute.
    if (IsSameName(sub->name, itemName) && sub->HasAttribute(attributeName) && IsSameName(sub->GetAttribute(), value)) {
      return sub;
    }
  }
  return nullptr;
}

MXMLItem* MXMLItem::AddSubItem(const MString& itemName) { return AddSubItem(std::make_unique<MXMLItem>(itemName)); }

// Takes over the item and puts it last. Its m_next is not set here, so it must come without a
// following sibling.
MXMLItem* MXMLItem::AddSubItem(std::unique_ptr<MXMLItem> item) {
  MXMLItem* added = item.get();
  MXMLItem* last = m_subItems.IsEmpty() ? nullptr : m_subItems[m_subItems.Count() - 1];
  m_subItems.Append(std::move(item));
  added->m_parent = this;
  added->m_previous = last;
  if (last) last->m_next = added;
  return added;
}

void MXMLItem::RemoveSubItem(MXMLItem* item) {
  const auto* found = std::find(m_subItems.begin(), m_subItems.end(), item);
  // An item that is not a direct sub-item is ignored.
  if (found == m_subItems.end()) return;
  m_foundSubItem = nullptr;
  // The neighbours are joined before the item is deleted, while its links can still be read.
  if (item->m_previous) item->m_previous->m_next = item->m_next;
  if (item->m_next) item->m_next->m_previous = item->m_previous;
  m_subItems.Delete(static_cast<int32_t>(found - m_subItems.begin()));
}

template <class Matches>
void MXMLItem::RemoveSubItemsWhere(Matches matches) {
  m_foundSubItem = nullptr;
  // Moves the items to keep to the front in their old order, then cuts off the rest. Removing "a"
  // from a, b, a, c leaves b, c, and the links are rebuilt in one go.
  auto* firstRemoved = std::stable_partition(m_subItems.begin(), m_subItems.end(), std::not_fn(matches));
  m_subItems.Truncate(static_cast<int32_t>(firstRemoved - m_subItems.begin()));
  LinkSubItems();
}

void MXMLItem::RemoveSubItems(const MString& itemName) {
  RemoveSubItemsWhere([&](const MXMLItem* sub) { return IsSameName(sub->name, itemName); });
}

void MXMLItem::ClearSubItems() {
  m_foundSubItem = nullptr;
  m_subItems.Clear();
}

void MXMLItem::Delete() {
  if (m_parent) {
    m_parent->RemoveSubItem(this);
  } else {
    // An item without a parent must have been created with new, so this must not be called on a
    // root that is a local variable or a member.
    delete this;
  }
}

// Rebuilds all links from the order of the list. Needed after any operation that changes the list
// as a whole.
void MXMLItem::LinkSubItems() {
  MXMLItem* previous = nullptr;
  for (MXMLItem* sub : m_subItems) {
    sub->m_parent = this;
    sub->m_previous = previous;
    sub->m_next = nullptr;
    if (previous) previous->m_next = sub;
    previous = sub;
  }
}

int32_t MXMLItem::GetDepth() const {
  int32_t depth = 0;
  for (const MXMLItem* item = m_parent; item; item = item->m_parent) ++depth;
  return depth;
}

// --- Whole items

void MXMLItem::Clear() {
  // The name stays; only the content goes.
  m_foundAttribute = -1;
  m_attributes.Clear();
  text.Clear();
  ClearSubItems();
}

MXMLItem& MXMLItem::CopyFrom(const MXMLItem& other) {
  // Everything is copied before anything goes: the other item may lie below this one.
  MList<MAttribute> attributes = other.m_attributes;
  MOwnedList<MXMLItem> subItems = other.m_subItems;
  name = other.name;
  text = other.text;
  m_foundAttribute = -1;
  m_attributes.Swap(attributes);
  m_foundSubItem = nullptr;
  // The former sub-items are now in the local list and are freed on return, when nothing is read
  // from the other item any more. The place of this item in its own parent does not change.
  m_subItems.Swap(subItems);
  LinkSubItems();
  return *this;
}

void MXMLItem::CopySubItems(const MXMLItem& other) {
  m_subItems.AppendList(other.m_subItems);
  // The appended items get their parent and neighbours only here.
  LinkSubItems();
}

// Takes over random parts of the other item, and uses it up: sub-items that found a partner here
// are removed from it. Sub-items are paired by name, the first of a name with the first, the
// second with the second.
void MXMLItem::MixRandomly(MXMLItem& other, bool recursive) {
  const auto isHeads = [] { return (MRandom::Next() & 1) != 0; };

  if (isHeads()) text = other.text;

  // A stranger's preset may have a hundred thousand elements, so nothing is searched for among all of them.
  std::multimap<MString, MXMLItem*, IsNameBefore> partners;  // those with one name in their order
  for (MXMLItem* sub : other.m_subItems) partners.emplace(sub->name, sub);
  std::unordered_set<const MXMLItem*> used;
  for (MXMLItem* own : m_subItems) {
    const auto [first, end] = partners.equal_range(own->name);
    if (first == end) continue;
    MXMLItem* partner = first->second;
    // Each partner is given away once; a further item of the same name gets the next one, or stays
    // unchanged when none is left.
    partners.erase(first);
    used.insert(partner);
    // Of the eight values, 1 replaces the item by its partner, 2 to 7 mix the two when recursive,
    // and 0 leaves it alone.
    const uint32_t choice = MRandom::Next() & 7;
    if (choice == 1) {
      own->CopyFrom(*partner);
    } else if (choice > 1 && recursive) {
      own->MixRandomly(*partner, true);
    }
  }
  // Removed only after the loop, since the partners are still read in it, and in one pass instead
  // of a search for each.
  other.RemoveSubItemsWhere([&](const MXMLItem* sub) { return used.contains(sub); });

  for (const MXMLItem* left : other.m_subItems) {
    if (!isHeads()) continue;
    // Items without a partner come in with text and attributes, but without their sub-items.
    MXMLItem* added = AddSubItem(left->name);
    added->text = left->text;
    added->m_attributes = left->m_attributes;
  }

  m_foundAttribute = -1;
  // The own attributes stay in front, sorted, and new ones are collected behind them. Those come
  // in the sorted order of the other list, so both parts are ready for the merge. Own a, d and
  // other b, d, e, all chosen, give a new value to d and then a, b, d, e.
  const int32_t ownCount = m_attributes.Count();
  for (const MAttribute& attribute : other.m_attributes) {
    if (!isHeads()) continue;
    int32_t known = m_attributes.FindSortedNoCase(0, ownCount - 1, attribute.name);
    // A damaged file may have given it twice.
    const int32_t last = m_attributes.Count() - 1;
    // Equal names are neighbours in a sorted list, so a look at the last one added is enough.
    if (known < 0 && last >= ownCount && IsSameName(m_attributes[last].name, attribute.name)) known = last;
    if (known >= 0) {
      m_attributes[known].value = attribute.value;
    } else {
      m_attributes.Append(attribute);
    }
  }
  std::inplace_merge(m_attributes.begin(), m_attributes.begin() + ownCount, m_attributes.end(),
                     [](const MAttribute& a, const MAttribute& b) { return IsNameBefore()(a.name, b.name); });
}

// --- As XML text

void MXMLItem::SaveToStream(MStream& stream, bool compact, const MString& encoding) const {
  MTextWriter target(stream, encoding);
  target.WriteLine("<?xml version=\"1.0\" encoding=\"" + encoding + "\"?>");
  MXMLWriter writer(target);
  compact ? writer.WriteCompact(*this) : writer.WriteIndented(*this);
  // The text must have reached the stream on return, because callers go on to finish the
  // compression or to read what was written.
  target.Flush();
}

void MXMLItem::SaveToFile(const MString& fileName, bool compact, const MString& encoding) const {
  ReplaceFile(fileName, [&](MStream& stream) { SaveToStream(stream, compact, encoding); });
}

void MXMLItem::SaveToCompressedStream(MStream& stream, const MString& encoding) const {
  MZLibStream zlib(&stream, true);
  SaveToStream(zlib, true, encoding);
  zlib.Finish();
}

void MXMLItem::SaveToCompressedOrPlainStream(MStream& stream, const MString& encoding) const {
  // This local variable hides the member of the same name; it holds the whole document, not the
  // text of the item.
  MMemoryStream text;
  SaveToStream(text, true, encoding);
  text.Seek(0, MStream::FromStart);
  constexpr int32_t kDeclaration = 4;  // tokens
  // Reading accepts fewer tokens from packed data than from plain text, so what would be refused
  // when unpacked is stored plain. 499,996 tokens and the declaration make exactly 500,000 and may
  // still be packed.
  const bool isUnpackable = text.GetSize() <= MZLibStream::kLargestDocument &&
                            CountTokens(*this) + kDeclaration <= MMLTokenizer::kMostUnpackedTokens;
  if (!isUnpackable) return text.CopyTo(stream);
  MZLibStream zlib(&stream, true);
  text.CopyTo(zlib);
  zlib.Finish();
}

void MXMLItem::SaveToCompressedFile(const MString& fileName, const MString& encoding) const {
  ReplaceFile(fileName, [&](MStream& stream) { SaveToCompressedOrPlainStream(stream, encoding); });
}

MXMLItem::Extent MXMLItem::LoadAsFarAsItGoes(MStream& stream) {
  return ParseDocument(*this, stream, MMLTokenizer::kMostTokens, true);
}

bool MXMLItem::LoadFromStream(MStream& stream) {
  return ParseDocument(*this, stream, MMLTokenizer::kMostTokens) != Extent::Blank;
}

void MXMLItem::LoadWholeFromStream(MStream& stream) { ParseWholeDocument(*this, stream, MMLTokenizer::kMostTokens); }

bool MXMLItem::LoadFromFile(const MString& fileName) {
  MStdFileStream file(fileName, MStdFileStream::ForReading);
  return LoadFromStream(file);
}

void MXMLItem::LoadFromCompressedOrPlainStream(MStream& stream) {
  // The extent is dropped, so the caller does not learn whether the stream was blank; the variant
  // for files passes it to RequireWhole.
  static_cast<void>(ParseCompressedOrPlain(*this, stream));
}

void MXMLItem::LoadFromCompressedOrPlainFile(const MString& fileName) {
  MStdFileStream file(fileName, MStdFileStream::ForReading);
  RequireWhole(ParseCompressedOrPlain(*this, file));
}

// --- Bytes in the text

void MXMLItem::SetBinaryValue(const void* bytes, int32_t length, bool compressed) {
  MMemoryStream source(bytes, length);
  SetBinaryValueFromStream(source, compressed);
}

void MXMLItem::SetBinaryValueFromStream(MStream& source, bool compressed) {
  if (!compressed) {
    text = source.ReadAllHex(true);
    return;
  }
  source.Seek(0, MStream::FromStart);
  MMemoryStream bytes;
  MZLibStream zlib(&bytes, true);
  source.CopyTo(zlib);
  // The packed data is complete only after this, so the digits are made afterwards.
  zlib.Finish();
  text = bytes.ReadAllHex(true);
}

int32_t MXMLItem::GetBinaryValue(void* bytes, int32_t length, bool compressed) const {
  MMemoryStream digits(text.ToAnsiBuffer(false));
  MHexaStream hexa(digits);
  // Without compression the result may be less than the length asked for, and the caller must
  // check it. With compression, anything but the full length throws.
  if (!compressed) return hexa.Read(bytes, length);
  // The bytes pass through a chain: the digits of the text, the bytes they stand for, and the
  // unpacked data.
  if (MZLibStream(&hexa, false).Read(bytes, length) != length) {
    throw MException("", "Value doesn't have correct format.", MExceptionGeneral);
  }
  return length;
}

void MXMLItem::GetBinaryValueToStream(MMemoryStream& target, bool compressed) const {
  const int64_t start = target.GetPosition();
  if (compressed) {
    MMemoryStream digits(text.ToAnsiBuffer(false));
    MHexaStream hexa(digits);
    MZLibStream(&hexa, false).CopyTo(target);
  } else {
    target.WriteHexText(text);
  }
  // Leaves the target at the start of what was written, so that it can be read at once, as
  // LoadItemFromText does.
  target.Seek(start, MStream::FromStart);
}

void MXMLItem::SetTextFromItem(const MXMLItem& document, bool compressed) {
  MMemoryStream stream;
  compressed ? document.SaveToCompressedOrPlainStream(stream, "utf-8") : document.SaveToStream(stream, false, "utf-8");
  // Passes false because the document is already packed where that was wanted; only the digits are
  // added here. LoadItemFromText undoes the two steps in the same manner.
  SetBinaryValueFromStream(stream, false);
}

void MXMLItem::LoadItemFromText(MXMLItem& document, bool compressed) const {
  MMemoryStream stream;
  GetBinaryValueToStream(stream, false);
  if (compressed) return document.LoadFromCompressedOrPlainStream(stream);
  document.LoadFromStream(stream);
}

// --- Iterators

namespace {

MXMLItem* RequireCurrent(MXMLItem* current) {
  if (!current) throw MException("", "XML item iterator has not been initialized.", MExceptionGeneral);
  return current;
}

}  // namespace

void MXMLItemIterator::Init(MXMLItem* item, const MString& name) {
  m_item = item;
  m_current = nullptr;
  m_name = name;
  // One before the first, as Next counts up before it looks. GetCurrent throws until a call has
  // found something.
  m_index = -1;
}

template <class Matches>
MXMLItem* MXMLItemIterator::NextWhere(Matches matches) {
  const auto& subItems = m_item->GetSubItems();
  // The count is read afresh each time, so items appended during the walk are visited too.
  // Removing the current item makes the walk pass over the one behind it.
  while (++m_index < subItems.Count()) {
    if (matches(subItems[m_index]->name)) return m_current = subItems[m_index];
  }
  return m_current = nullptr;
}

MXMLItem* MXMLItemIterator::Next() {
  return NextWhere([&](const MString& name) { return IsSameName(name, m_name); });
}

MXMLItem* MXMLItemIterator::NextPrefixed() {
  return NextWhere([&](const MString& name) {
    // "resource" matches "Resource12", while a name shorter than the prefix never matches.
    return name.Length() >= m_name.Length() && MLocale::CompareNoCase(name, 0, m_name, 0, m_name.Length()) == 0;
  });
}

MXMLItem* MXMLItemIterator::GetCurrent() const { return RequireCurrent(m_current); }

void MXMLItemTreeIterator::Init(MXMLItem* root) {
  m_stack.Clear();
  // The root is current at once, but Next does not return it; it begins with the first sub-item.
  m_stack.Append({root, -1});
  m_current = root;
}

// Goes through the tree with each item before its sub-items: for a root with a and c, and b within
// a, the order is a, b, c. Each stack entry holds an item and the index of the sub-item visited
// last.
MXMLItem* MXMLItemTreeIterator::Next() {
  while (!m_stack.IsEmpty()) {
    Entry& top = m_stack[m_stack.Count() - 1];
    const auto& subItems = top.item->GetSubItems();
    if (++top.index < subItems.Count()) {
      m_current = subItems[top.index];
      // The reference to the top entry must not be used after this, since appending may move the
      // entries. Items with neither attributes nor sub-items are not put on the stack.
      if (!m_current->GetAttributes().IsEmpty() || !m_current->GetSubItems().IsEmpty()) m_stack.Append({m_current, -1});
      return m_current;
    }
    m_stack.Truncate(m_stack.Count() - 1);
  }
  return m_current = nullptr;
}

MXMLItem* MXMLItemTreeIterator::GetCurrent() const { return RequireCurrent(m_current); }

void MXMLItemTreeIterator::DeleteCurrent() {
  MXMLItem* deleted = GetCurrent();
  // The current item may or may not have an entry of its own. If it has, that goes first, so that
  // the top entry is its parent's. With the third sub-item deleted, the index goes from 2 to 1,
  // and Next returns to 2. Deleting the root leaves the stack empty and ends the walk.
  if (m_stack[m_stack.Count() - 1].item == deleted) m_stack.Truncate(m_stack.Count() - 1);
  // The following sibling moves into the place of the deleted one.
  if (!m_stack.IsEmpty()) --m_stack[m_stack.Count() - 1].index;
  m_current = nullptr;
  deleted->Delete();
}
