/*
 * Shares one block of bytes among several handles by counting them. Each constructor or copy
 * accounts for one holder, and the Release that takes the count from 1 to 0 deletes the block,
 * whose MBuffer then frees the bytes if it owns them. Borrowed bytes turn into owned ones in
 * Resize, which MakePrivate uses for a sole holder.
 */
#include "core/containers/MSharedBuffer.h"

#include <algorithm>
#include <cstring>

#include "core/memory.h"

MBuffer::~MBuffer() {
  if (isOwned && data) MemoryFree(data);
}

void MBuffer::Resize(int32_t newSize) {
  newSize = std::max(newSize, 0);
  if (isOwned) {
    data = static_cast<uint8_t*>(MemoryReallocate(data, newSize));
  } else {
    auto* copy = newSize ? static_cast<uint8_t*>(MemoryAllocate(newSize)) : nullptr;
    // Skipped when nothing is kept, since either pointer may then be null.
    if (const int32_t kept = std::min(size, newSize)) std::memcpy(copy, data, kept);
    data = copy;
    isOwned = true;
  }
  size = newSize;
}

MSharedBuffer::MSharedBuffer() : m_block(new Block) {}

MSharedBuffer::MSharedBuffer(int32_t size) : MSharedBuffer() { m_block->buffer.Resize(size); }

MSharedBuffer MSharedBuffer::Borrow(const void* data, int32_t size) {
  MSharedBuffer buffer;
  buffer->data = static_cast<uint8_t*>(const_cast<void*>(data));
  buffer->size = size;
  buffer->isOwned = false;
  return buffer;
}

MSharedBuffer MSharedBuffer::Copy(const void* data, int32_t size) {
  MSharedBuffer buffer(size);
  if (size > 0) std::memcpy(buffer->data, data, size);
  return buffer;
}

MSharedBuffer::MSharedBuffer(const MSharedBuffer& other) noexcept : m_block(other.m_block) {
  m_block->count.fetch_add(1, std::memory_order_relaxed);
}

MSharedBuffer& MSharedBuffer::operator=(const MSharedBuffer& other) noexcept {
  // Counted up before Release, so that assigning a handle to itself can't delete the block.
  other.m_block->count.fetch_add(1, std::memory_order_relaxed);
  Release();
  m_block = other.m_block;
  return *this;
}

MSharedBuffer::~MSharedBuffer() { Release(); }

void MSharedBuffer::Release() noexcept {
  if (m_block->count.fetch_sub(1, std::memory_order_acq_rel) == 1) delete m_block;
}

void MSharedBuffer::MakePrivate() {
  MBuffer& buffer = m_block->buffer;
  if (m_block->count.load(std::memory_order_acquire) > 1) {
    *this = Copy(buffer.data, buffer.size);
  } else if (!buffer.isOwned) {
    // The same size again, just to copy the borrowed bytes.
    buffer.Resize(buffer.size);
  }
}
