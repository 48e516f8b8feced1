// An XML element in memory, and the form of everything that is kept: host state, presets, settings, style packages.
//
// An item has a name, one text, attributes sorted by name, and sub-items in document order, which it owns. Names are
// found whatever their letter case and accents. A test followed by a read costs one search:
//
//   if (item.HasAttribute("Gain")) gain = MString::ToDouble(item.GetAttribute());
//
// No lock: one thread at a time works on a tree.
#pragma once

#include <cstdint>
#include <memory>

#include "core/containers/MList.h"
#include "core/containers/MUserData.h"
#include "core/text/MString.h"

class MMemoryStream;
class MStream;

struct MAttribute {
  MString name;
  MString value;
};

template <>
inline constexpr bool kMovesBytewise<MAttribute> = true;

class MXMLItem {
 public:
  MXMLItem() = default;
  explicit MXMLItem(const MString& itemName) : name(itemName) {}
  MXMLItem(const MXMLItem& other) { CopyFrom(other); }
  MXMLItem& operator=(const MXMLItem& other) { return CopyFrom(other); }
  ~MXMLItem();

  MString name;
  MString text;

  const MString& GetName() const { return name; }
  const MString& GetText() const { return text; }

  // --- Attributes

  // Replaces the value of an attribute that is there; its name stays as it was first written.
  void SetAttribute(const MString& attributeName, const MString& value);
  void SetAttributeInt(const MString& attributeName, int32_t value) { SetAttributeInt64(attributeName, value); }
  void SetAttributeInt64(const MString& attributeName, int64_t value);
  void SetAttributeUInt64(const MString& attributeName, uint64_t value);
  void SetAttributeDouble(const MString& attributeName, double value);  // 12 significant digits
  void RemoveAttribute(const MString& attributeName);

  bool HasAttribute(const MString& attributeName);
  const MString* FindAttribute(const MString& attributeName) const;  // null when it is missing
  // The value that the last HasAttribute found; throws when it found none.
  MString GetAttribute() const;
  MString GetAttributeDefault(const MString& attributeName, const MString& defaultValue) const;
  MString GetRequiredAttribute(const MString& attributeName) const;  // throws when it is missing
  const MList<MAttribute>& GetAttributes() const { return m_attributes; }

  // --- Sub-items: the first one with the name

  bool HasSubItem(const MString& itemName);
  // What the last HasSubItem found; throws when it found none.
  MXMLItem* GetSubItem() const;
  MXMLItem* FindSubItem(const MString& itemName) const;
  MXMLItem* GetRequiredSubItem(const MString& itemName) const;  // throws when it is missing
  MXMLItem* GetOrAddSubItem(const MString& itemName);
  MXMLItem* FindSubItemWithAttribute(const MString& itemName, const MString& attributeName, const MString& value) const;
  const MOwnedList<MXMLItem>& GetSubItems() const { return m_subItems; }

  // A new sub-item behind the others, even when one with the name is there.
  MXMLItem* AddSubItem(const MString& itemName);
  MXMLItem* AddSubItem(std::unique_ptr<MXMLItem> item);
  void RemoveSubItem(MXMLItem* item);  // deletes it
  void RemoveSubItems(const MString& itemName);
  void ClearSubItems();
  // Removes this item from its parent and deletes it.
  void Delete();

  MXMLItem* GetParent() const { return m_parent; }
  MXMLItem* GetNext() const { return m_next; }
  MXMLItem* GetPrevious() const { return m_previous; }
  int32_t GetDepth() const;  // 0 without a parent

  // --- Whole items

  // Deletes attributes, text and sub-items.
  void Clear();
  // Becomes a deep copy, but for its own place in a tree and its user data.
  MXMLItem& CopyFrom(const MXMLItem& other);
  // Appends deep copies of the other item's sub-items.
  void CopySubItems(const MXMLItem& other);
  // Takes over texts, attributes and sub-items of `other` at random, and uses `other` up in doing so.
  void MixRandomly(MXMLItem& other, bool recursive);

  // --- As XML text. The compact layout has no indentation; files for people have. `encoding` is "utf-8" in practice.
  // What was written has reached the file when the Save operations return.

  void SaveToStream(MStream& stream, bool compact, const MString& encoding) const;
  void SaveToFile(const MString& fileName, bool compact, const MString& encoding) const;
  void SaveToCompressedStream(MStream& stream, const MString& encoding) const;
  // For LoadFromCompressedOrPlainStream, which unpacks no more than a stranger's bytes may stand for: what is larger is
  // written plain.
  void SaveToCompressedOrPlainStream(MStream& stream, const MString& encoding) const;
  void SaveToCompressedFile(const MString& fileName, const MString& encoding) const;

  // These replace the whole item, and throw on anything that is no XML; the item is then worth nothing. A text that is
  // cut off gives what it holds. Blank input answers false.
  bool LoadFromStream(MStream& stream);
  bool LoadFromFile(const MString& fileName);
  // The same, for those who must know whether they have all of it: behind the first root element there may be more. The
  // second throws when it is cut off, or blank.
  enum class Extent { Blank, CutOff, Followed, Whole };
  Extent LoadAsFarAsItGoes(MStream& stream);
  void LoadWholeFromStream(MStream& stream);
  // Tries to inflate first. The stream must be able to seek back.
  void LoadFromCompressedOrPlainStream(MStream& stream);
  // Of a file that the user chooses, half is nothing: this throws when it is cut off, or blank.
  void LoadFromCompressedOrPlainFile(const MString& fileName);

  // --- Bytes in the item's text, as hexadecimal digits, zlib-compressed first when asked

  void SetBinaryValue(const void* bytes, int32_t length, bool compressed);
  // A compressed value must yield `length` bytes, else this throws. A plain one may be longer, or shorter: the answer
  // is how many bytes it had, and the others stay as they are.
  int32_t GetBinaryValue(void* bytes, int32_t length, bool compressed) const;
  void SetBinaryValueFromStream(MStream& source, bool compressed);  // all of the source, from its start
  // Writes the bytes at the target's position, which is the same afterwards.
  void GetBinaryValueToStream(MMemoryStream& target, bool compressed) const;
  // A whole document inside this item's text. One that is too large to be unpacked is written plain even when asked.
  void SetTextFromItem(const MXMLItem& document, bool compressed);
  void LoadItemFromText(MXMLItem& document, bool compressed) const;

  MUserData userData;

 private:
  friend class MXMLParser;

  void LinkSubItems();
  template <class Matches>
  void RemoveSubItemsWhere(Matches matches);

  MXMLItem* m_parent = nullptr;
  MXMLItem* m_next = nullptr;
  MXMLItem* m_previous = nullptr;
  MOwnedList<MXMLItem> m_subItems;
  MList<MAttribute> m_attributes;
  int32_t m_foundAttribute = -1;       // by the last HasAttribute
  MXMLItem* m_foundSubItem = nullptr;  // by the last HasSubItem
};

// Walks the sub-items of one item that bear a name: for (it.Init(item, "preset"); it.Next();) ...
class MXMLItemIterator {
 public:
  MXMLItemIterator() = default;
  MXMLItemIterator(MXMLItem* item, const MString& name) { Init(item, name); }

  void Init(MXMLItem* item, const MString& name);
  MXMLItem* Next();          // null at the end
  MXMLItem* NextPrefixed();  // the same for sub-items whose name begins with the given one
  MXMLItem* GetCurrent() const;

 private:
  template <class Matches>
  MXMLItem* NextWhere(Matches matches);

  MXMLItem* m_item = nullptr;
  MXMLItem* m_current = nullptr;
  MString m_name;
  int32_t m_index = -1;
};

// Walks everything below an item, parents before their sub-items. Between two steps the caller may change what lies
// below the current item, and delete the current item itself through the iterator.
class MXMLItemTreeIterator {
 public:
  MXMLItemTreeIterator() = default;
  explicit MXMLItemTreeIterator(MXMLItem* root) { Init(root); }

  void Init(MXMLItem* root);  // the root is current until the first Next, which doesn't answer it
  MXMLItem* Next();           // null at the end
  MXMLItem* GetCurrent() const;
  void DeleteCurrent();

 private:
  struct Entry {
    MXMLItem* item;
    int32_t index;  // of the sub-item that the walk stands on or below
  };

  MList<Entry> m_stack;
  MXMLItem* m_current = nullptr;
};
