// Writes bytes to another stream as hexadecimal text, two upper-case digits each, and reads such text as bytes.
#pragma once

#include "core/streams/MStream.h"

class MHexaStream : public MDispatchStream {
 public:
  using MDispatchStream::MDispatchStream;

  void Write(const void* data, int32_t size) override;
  // Throws for characters that are no digits; an odd last digit is dropped.
  int32_t Read(void* data, int32_t size) override;
  // Seeking counts digits, all else counts bytes.
  void Seek(int64_t offset, int32_t origin) override { m_target->Seek(offset, origin); }
  int64_t GetPosition() override { return m_target->GetPosition() / 2; }
  void Flush() override { m_target->Flush(); }
  bool IsEnd() override { return m_target->IsEnd(); }
  int64_t GetSize() override { return m_target->GetSize() / 2; }
};
