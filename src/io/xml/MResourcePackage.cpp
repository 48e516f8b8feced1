/*
 * Loads a block of bytes made of header, XML index and data, and makes a Resource for each index
 * entry. Loading either copies the bytes from a stream or borrows them from memory; both ways meet
 * in Load, which parses the index, keeps the data and builds the list. Each resource points to its
 * index entry and gets its range of the data as a stream, so index and data must stay as long as
 * the list does. Saving writes the same layout again.
 */
#include "io/xml/MResourcePackage.h"

#include <algorithm>

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "io/streams/MStdFileStream.h"

namespace {

// Read and written as raw memory, 12 bytes in the byte order of the machine. The first word is
// written as 0 and not checked on reading.
struct Header {
  int32_t reserved;
  int32_t indexSize;
  int32_t dataSize;
};

Header ReadHeader(MStream& stream) {
  Header header;
  stream.ReadExactly(&header, sizeof(header));
  // Later code relies on sizes that are not negative, for reserving memory and for the comparison
  // in BorrowBytes.
  if (header.indexSize < 0 || header.dataSize < 0) MStream::RaiseReadError();
  return header;
}

// Beyond a few megabytes it takes memory only for what is there, whatever the header claims.
MSharedBuffer ReadBytes(MStream& stream, int32_t size) {
  constexpr int32_t kMostOnTrust = 4 << 20;
  MMemoryStream bytes;
  bytes.Reserve(std::min(size, kMostOnTrust));
  char block[4096];
  while (size > 0) {
    // A size of 10000 is read as 4096, 4096 and 1808 bytes.
    const int32_t count = std::min<int32_t>(size, sizeof(block));
    stream.ReadExactly(block, count);
    bytes.Write(block, count);
    size -= count;
  }
  bytes.Compact();
  return bytes.GetSharedBuffer();
}

MSharedBuffer BorrowBytes(MMemoryStream& stream, int32_t size) {
  if (size > stream.GetSize() - stream.GetPosition()) MStream::RaiseReadError();
  const MSharedBuffer bytes = MSharedBuffer::Borrow(stream.GetCurrentData(), size);
  // Moves past the borrowed bytes, so that the next call begins with the part that follows.
  stream.Seek(size, MStream::FromCurrent);
  return bytes;
}

}  // namespace

// --- One resource

MStream& MResourcePackage::Resource::GetStream() {
  // Every call rewinds the one stream of this resource, so two readers cannot use it side by side.
  stream.Seek(0, MStream::FromStart);
  if (!compressed) return stream;
  inflater.Open(&stream, false);
  inflater.limit = INT32_MAX;  // the readers of pictures have a limit of their own
  return inflater;
}

MMemoryStream* MResourcePackage::Resource::GetMemoryStream() {
  if (compressed) {
    throw MException("", "Attempt to attach compressed resource using memory-stream.", MExceptionGeneral);
  }
  stream.Seek(0, MStream::FromStart);
  return &stream;
}

// --- The package

void MResourcePackage::Clear() {
  // The resources go first, as they refer to both the index and the data.
  m_resources.Clear();
  m_index.Clear();
  m_data = {};
}

void MResourcePackage::LoadFromStream(MStream& stream) {
  Clear();
  const Header header = ReadHeader(stream);
  // Read into a variable of its own because the order in which arguments are evaluated is not
  // fixed, and the index comes before the data in the stream. AttachMemoryStream does the same.
  const MSharedBuffer index = ReadBytes(stream, header.indexSize);
  Load(index, ReadBytes(stream, header.dataSize));
}

void MResourcePackage::LoadFromFile(const MString& fileName) {
  MStdFileStream file(fileName, MStdFileStream::ForReading);
  LoadFromStream(file);
}

void MResourcePackage::AttachMemoryStream(MMemoryStream& source) {
  Clear();
  const Header header = ReadHeader(source);
  const MSharedBuffer index = BorrowBytes(source, header.indexSize);
  Load(index, BorrowBytes(source, header.dataSize));
}

void MResourcePackage::Load(const MSharedBuffer& index, const MSharedBuffer& data) {
  MMemoryStream stream(index);
  m_index.LoadFromCompressedOrPlainStream(stream);
  // Must be set before the list is built, which checks every entry against the size of the data.
  m_data = data;
  BuildResourceList();
}

void MResourcePackage::BuildResourceList() {
  // An index without "resources" gets an empty one, which makes an empty list instead of an error.
  MXMLItemIterator entries(m_index.GetOrAddSubItem("resources"), "resource");
  while (MXMLItem* entry = entries.NextPrefixed()) {
    auto resource = std::make_unique<Resource>();
    resource->id = entry->GetRequiredAttribute("id");
    resource->compressed = static_cast<uint8_t>(MLocale::ParseInt64(entry->GetAttributeDefault("compressed", "0"), 10));
    resource->entry = entry;
    const int64_t size = MLocale::ParseInt64(entry->GetRequiredAttribute("size"), 10);
    const int64_t offset = MLocale::ParseInt64(entry->GetRequiredAttribute("offset"), 10);
    // The offset is checked first, so the subtraction cannot go below zero, and no sum can
    // overflow. With 100 bytes of data, offset 90 allows a size of 10 but not 11.
    if (offset < 0 || offset > m_data.Size() || size < 0 || size > m_data.Size() - offset) MStream::RaiseReadError();
    resource->stream.AttachBuffer(m_data.Data() + offset, static_cast<int32_t>(size));
    m_resources.Append(std::move(resource));
  }
}

void MResourcePackage::SaveToStream(MStream& stream) const {
  // The index is packed in memory first, since its packed size stands in the header before it.
  // Offsets count from the start of the data, so they stay right when the index changes its
  // length.
  MMemoryStream index;
  m_index.SaveToCompressedStream(index, "utf-8");
  index.Compact();
  const MSharedBuffer bytes = index.GetSharedBuffer();
  const Header header = {0, bytes.Size(), m_data.Size()};
  stream.Write(&header, sizeof(header));
  stream.Write(bytes.Data(), bytes.Size());
  stream.Write(m_data.Data(), m_data.Size());
}

MResourcePackage::Resource* MResourcePackage::FindResource(const MString& id) const {
  const auto* found = std::find_if(m_resources.begin(), m_resources.end(), [&](const Resource* resource) {
    return MLocale::CompareNoCase(resource->id, id) == 0;
  });
  return found == m_resources.end() ? nullptr : *found;
}

MResourcePackage::Resource* MResourcePackage::GetResource(const MString& id) {
  Resource* resource = FindResource(id);
  if (!resource) {
    throw MException("", Format(Translate("Cannot find requested resource ({0})."), id), MExceptionGeneral);
  }
  resource->stream.Seek(0, MStream::FromStart);
  return resource;
}
