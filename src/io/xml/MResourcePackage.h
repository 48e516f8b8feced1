// Named resources of any content, with an XML index, in one block of bytes. The module carries one in itself, each
// style is another; pictures, fonts and style definitions are found in them by id.
//
//   word 0; word: size of the index; word: size of the data; the index, zlib-compressed or not; the data
//
// The index is a document whose root holds an element "resources". Its sub-items whose names begin with "resource" are
// the entries: attributes "id", "offset", "size" and, for zlib streams, "compressed".
#pragma once

#include "core/containers/MSharedBuffer.h"
#include "io/streams/MMemoryStream.h"
#include "io/streams/MZLibStream.h"
#include "io/xml/MXMLItem.h"

class MResourcePackage {
 public:
  // One entry. It belongs to the package, and is gone when the package loads another content.
  struct Resource {
    MString id;
    MMemoryStream stream;  // the bytes as they are stored
    MZLibStream inflater;
    bool compressed = false;
    MXMLItem* entry = nullptr;

    // The resource from its start, inflated when it is compressed.
    MStream& GetStream();
    // For readers that need the bytes in memory; throws when they are compressed.
    MMemoryStream* GetMemoryStream();
  };

  MResourcePackage() = default;
  MResourcePackage(const MResourcePackage&) = delete;
  MResourcePackage& operator=(const MResourcePackage&) = delete;

  void Clear();
  // These replace the content. After a failure the package holds nothing that can be relied on.
  void LoadFromStream(MStream& stream);
  void LoadFromFile(const MString& fileName);
  // Uses the memory behind the stream in place; it must outlive the package.
  void AttachMemoryStream(MMemoryStream& source);
  // Writes the index as it is now, and the data unchanged.
  void SaveToStream(MStream& stream) const;

  // The first resource with the id, in any letter case, rewound. Throws when there is none.
  Resource* GetResource(const MString& id);
  bool HasResource(const MString& id) const { return FindResource(id); }
  bool IsEmpty() const { return m_resources.IsEmpty() && m_data.Size() == 0; }

  // The root of the index, in which a style also keeps its definition.
  MXMLItem& GetIndex() { return m_index; }

 private:
  Resource* FindResource(const MString& id) const;
  void Load(const MSharedBuffer& index, const MSharedBuffer& data);
  void BuildResourceList();

  MXMLItem m_index;
  MOwnedList<Resource> m_resources;
  MSharedBuffer m_data;
};
