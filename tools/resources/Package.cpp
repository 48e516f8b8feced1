/*
 * Gathers the bytes of resources one behind the other while an XML index notes where each lies,
 * then puts a header and that index before them.
 */
#include "Package.h"

#include <zlib.h>

#include <stdexcept>

void Package::Add(const std::string& id, const std::string& bytes, Xml entry) {
  // The data's length before the append is the offset.
  m_entries.Add(entry.Set({{"id", id}, {"offset", double(m_data.size())}, {"size", double(bytes.size())}}));
  m_data += bytes;
}

void Package::AddCompressed(const std::string& id, const std::string& bytes) {
  uLongf size = compressBound(bytes.size());
  std::string packed(size, '\0');
  // compress takes the room in size and leaves the length it used there, to which the resize then
  // cuts.
  if (compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
               bytes.size()) != Z_OK) {
    throw std::runtime_error("cannot compress " + id);
  }
  packed.resize(size);
  Add(id, packed, Xml("resource", {{"compressed", 1}}));
}

std::string Package::ToBytes(Xml root) const {
  const std::string index = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n" + root.Add(m_entries).ToText();
  std::string header;
  for (const size_t word : {size_t{0}, index.size(), m_data.size()}) {
    for (int shift = 0; shift < 32; shift += 8) header += static_cast<char>(word >> shift);
  }
  return header + index + m_data;
}
