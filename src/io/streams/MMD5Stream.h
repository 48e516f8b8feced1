// The MD5 digest (RFC 1321) of what is written.
#pragma once

#include <array>

#include "io/streams/MHashStream.h"

// A hash stream with blocks of 64 bytes and a digest of 16. The constructor initializes the state,
// so a new object can be written to at once.
class MMD5Stream : public MHashStream {
 public:
  MMD5Stream() : MHashStream(64) { MMD5Stream::Initialize(); }

  void Initialize() override;
  void Write(const void* data, int32_t size) override;
  void Finish() override;
  void WriteDigest(MStream& target) override;
  int32_t GetDigestLength() const override { return 16; }

 protected:
  void ProcessBlock(const uint8_t* block) override;

 private:
  uint64_t m_bitCount;
  std::array<uint32_t, 4> m_state;
};
