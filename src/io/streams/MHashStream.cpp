#include "io/streams/MHashStream.h"

#include <algorithm>

#include "core/MException.h"
#include "core/text/Translate.h"
#include "io/streams/MMemoryStream.h"

void MHashStream::Write(const void* data, int32_t size) {
  if (m_block.empty()) {
    throw MException("", Translate("Cryptographic hash stream has not been initialized."), MExceptionGeneral);
  }
  const auto* bytes = static_cast<const uint8_t*>(data);
  const auto blockSize = static_cast<int32_t>(m_block.size());
  while (size > 0) {
    const int32_t count = std::min(size, blockSize - m_filled);
    std::copy_n(bytes, count, m_block.data() + m_filled);
    m_filled += count;
    bytes += count;
    size -= count;
    if (m_filled == blockSize) {
      ProcessBlock(m_block.data());
      m_filled = 0;
    }
  }
}

void MHashStream::Finish() {
  if (m_filled > 0) WriteZeros(static_cast<int32_t>(m_block.size()) - m_filled);
}

MString MHashStream::GetDigestText() {
  MMemoryStream digest;
  WriteDigest(digest);
  return digest.ReadAllHex(true);
}
