// The stream over a file on disk: what every loader and saver opens.
//
// Writes are buffered. A full disk shows at the latest in Flush, which throws; call it before the file is closed, since
// closing is silent.
#pragma once

#include <cstdint>
#include <cstdio>
#include <functional>

#include "core/streams/MStream.h"

class MStdFileStream : public MStream {
 public:
  enum OpenFlags : int32_t {
    ForReading = 1,   // only what is a regular file
    ForChanging = 2,  // reads and writes a file that exists
    ForSaving = 6,    // makes the file anew
  };

  MStdFileStream() = default;
  MStdFileStream(const MString& fileName, int32_t flags) { Open(fileName, flags); }
  MStdFileStream(const MStdFileStream&) = delete;
  MStdFileStream& operator=(const MStdFileStream&) = delete;
  ~MStdFileStream() override;

  // An empty name opens the file again that was open last.
  void Open(const MString& fileName, int32_t flags);
  virtual void Close();

  void Write(const void* data, int32_t size) override;
  int32_t Read(void* data, int32_t size) override;
  void Seek(int64_t offset, int32_t origin) override;
  int64_t GetPosition() override;
  void Flush() override;
  // Compares the position with the size that the file had when it was opened.
  bool IsEnd() override;
  void Truncate() override;
  int64_t GetSize() override;
  bool IsOpen() override { return m_readFile || m_writeFile; }

 protected:
  // Two files that somebody else owns.
  MStdFileStream(std::FILE* readFile, std::FILE* writeFile) : m_readFile(readFile), m_writeFile(writeFile) {}
  void Detach() { m_readFile = m_writeFile = nullptr; }

  void CheckOpen() const;  // throws

  std::FILE* m_readFile = nullptr;
  std::FILE* m_writeFile = nullptr;  // the same file but for the console

 private:
  enum class Direction { None, Reading, Writing };

  void TurnTo(Direction direction);
  [[noreturn]] void RaiseWriteError() const;

  MString m_name;
  int64_t m_sizeAtOpen = 0;
  Direction m_direction = Direction::None;
};

// Does nothing when there is no such file.
void AppendFileToStream(const MString& path, MStream& target);

// Writes a file anew. The old one stays until the new one is complete: a full disk costs nothing. A symbolic link
// stays, and the file that it leads to is replaced. See platform/replaceFile.h.
void ReplaceFile(const MString& path, const std::function<void(MStream&)>& write, bool isPrivate = false);
