// A counted block of bytes: what strings, codecs, memory streams and host state hand around without copying.
#pragma once

#include <atomic>
#include <cstdint>

// The bytes themselves. Owned bytes come from MemoryAllocate; bytes that are not owned belong to somebody who outlives
// the buffer.
struct MBuffer {
  uint8_t* data = nullptr;
  int32_t size = 0;
  bool isOwned = true;

  MBuffer() = default;
  MBuffer(const MBuffer&) = delete;
  MBuffer& operator=(const MBuffer&) = delete;
  ~MBuffer();

  // Keeps the bytes that fit. Bytes that are not owned are copied first.
  void Resize(int32_t newSize);
};

// A handle. Copies share the block; a writer that must not disturb the other holders calls MakePrivate first.
class MSharedBuffer {
 public:
  MSharedBuffer();
  explicit MSharedBuffer(int32_t size);  // uninitialised bytes
  static MSharedBuffer Borrow(const void* data, int32_t size);
  static MSharedBuffer Copy(const void* data, int32_t size);

  MSharedBuffer(const MSharedBuffer& other) noexcept;
  MSharedBuffer& operator=(const MSharedBuffer& other) noexcept;
  ~MSharedBuffer();

  MBuffer* operator->() const { return &m_block->buffer; }
  const uint8_t* Data() const { return m_block->buffer.data; }
  int32_t Size() const { return m_block->buffer.size; }

  // Makes this handle the only holder of owned bytes.
  void MakePrivate();

 private:
  struct Block {
    std::atomic<int32_t> count{1};
    MBuffer buffer;
  };
  void Release() noexcept;

  Block* m_block;
};
