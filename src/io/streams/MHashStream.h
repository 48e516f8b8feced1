// The base of streams that digest what is written to them: Write as often as you like, Finish once, then read the
// digest. Initialize starts the next one.
#pragma once

#include <cstdint>
#include <vector>

#include "core/streams/MStream.h"

class MHashStream : public MStream {
 public:
  virtual void Initialize() { m_filled = 0; }
  // Fills the last block with zeros.
  virtual void Finish();
  virtual void WriteDigest(MStream& target) = 0;
  virtual int32_t GetDigestLength() const = 0;

  void Write(const void* data, int32_t size) override;
  MString GetDigestText();  // in upper-case hexadecimal digits

 protected:
  explicit MHashStream(int32_t blockSize) : m_block(blockSize) {}

  // Receives each block that has become full.
  virtual void ProcessBlock(const uint8_t* block) = 0;
  int32_t GetFilled() const { return m_filled; }

 private:
  std::vector<uint8_t> m_block;
  int32_t m_filled = 0;
};
