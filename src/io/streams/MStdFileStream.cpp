/*
 * Gives a C library file the stream interface and turns its failures into exceptions. Open sets
 * both file pointers to one file, and the other methods check them through CheckOpen before use.
 * Reading and writing share one file position, so m_direction remembers which came last and TurnTo
 * puts a seek between them. ReplaceFile does not use the class: it gathers the contents in memory
 * and hands them over in one piece.
 */
#include "io/streams/MStdFileStream.h"

#include <cerrno>

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "io/files/MFile.h"
#include "io/streams/MMemoryStream.h"
#include "platform/files.h"
#include "platform/replaceFile.h"

namespace {

constexpr int32_t kCreate = 4;  // counts only together with ForChanging

// ForSaving holds both the bit of ForChanging and kCreate, so it opens with "w+be", while
// ForChanging alone takes "r+be" and needs an existing file. Null means failure or flags that ask
// for nothing.
std::FILE* OpenFile(const std::string& path, int32_t flags) {
  if (flags & MStdFileStream::ForChanging) return std::fopen(path.c_str(), flags & kCreate ? "w+be" : "r+be");
  return flags & MStdFileStream::ForReading ? OpenRegularFile(path) : nullptr;
}

[[noreturn]] void ThrowOpenError(const MString& file, bool isMade) {
  const MString message =
      isMade ? "File \"{0}\" could not be created. Make sure there is no write-protected file already existing."
             : "File \"{0}\" could not be open. Make sure it exists.";
  throw MException("", Format(Translate(message), ToShownPath(file)), MExceptionOpenFailed);
}

[[noreturn]] void ThrowWriteError(const MString& file) {
  throw MException("", Format(Translate("Error writing to file \"{0}\". Probably disk full."), ToShownPath(file)),
                   MExceptionStreamData);
}

}  // namespace

MStdFileStream::~MStdFileStream() { MStdFileStream::Close(); }

void MStdFileStream::Open(const MString& fileName, int32_t flags) {
  Close();
  if (!fileName.IsEmpty()) m_name = fileName;
  if (!m_name.IsEmpty()) {
    // Compares with the whole mask, because ForChanging shares a bit with ForSaving and must not
    // delete the file.
    if ((flags & ForSaving) == ForSaving) {
      try {
        // A failure here is passed over, since opening the file comes next and decides whether
        // saving is possible.
        MFile::DeleteFile(m_name);  // also a write-protected one
      } catch (const MException&) {
      }
    }
    m_readFile = m_writeFile = OpenFile(PathToNative(m_name), flags);
  }
  // Also reached without any name, as Close has set the pointers to null.
  if (!m_readFile) ThrowOpenError(m_name, flags & kCreate);
  m_sizeAtOpen = GetSize();
}

void MStdFileStream::Close() {
  if (m_readFile) std::fclose(m_readFile);
  // Usually both pointers are the same file, which may be closed only once.
  if (m_writeFile && m_writeFile != m_readFile) std::fclose(m_writeFile);
  Detach();
  m_direction = Direction::None;
}

void MStdFileStream::CheckOpen() const {
  if (!m_readFile && !m_writeFile) {
    throw MException("", Translate("File stream is not initialized."), MExceptionNotInitialized);
  }
}

void MStdFileStream::RaiseWriteError() const { ThrowWriteError(m_name); }

// The C library asks for a seek between reading and writing.
void MStdFileStream::TurnTo(Direction direction) {
  // Seek sets the direction back to None, so the new one is stored afterwards. The first access
  // after Open or Seek needs no extra seek.
  if (m_direction != direction && m_direction != Direction::None) Seek(0, FromCurrent);
  m_direction = direction;
}

void MStdFileStream::Write(const void* data, int32_t size) {
  CheckOpen();
  if (size <= 0) return;
  TurnTo(Direction::Writing);
  const auto* at = static_cast<const char*>(data);
  // fwrite may take only a part, so the rest is offered again until nothing is left; no progress
  // at all counts as an error.
  for (size_t left = size; left > 0;) {
    const size_t written = std::fwrite(at, 1, left, m_writeFile);
    if (written == 0) RaiseWriteError();
    at += written;
    left -= written;
  }
}

int32_t MStdFileStream::Read(void* data, int32_t size) {
  CheckOpen();
  if (size <= 0) return 0;
  TurnTo(Direction::Reading);
  const auto read = static_cast<int32_t>(std::fread(data, 1, size, m_readFile));
  // A short count alone is just the end of the file, and the caller gets the smaller number.
  if (read < size && std::ferror(m_readFile)) {
    throw MException("", Format(Translate("Error reading from file \"{0}\"."), ToShownPath(m_name)),
                     MExceptionStreamData);
  }
  return read;
}

void MStdFileStream::Seek(int64_t offset, int32_t origin) {
  CheckOpen();
  constexpr int kOrigins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
  // The range is tested first, because the origin serves as index into kOrigins.
  if (origin < 0 || origin > 2 || fseeko(m_readFile, offset, kOrigins[origin]) != 0) {
    throw MException("", Translate("Could not perform file seek."), MExceptionStreamData);
  }
  // After a seek the C library allows either direction.
  m_direction = Direction::None;
}

int64_t MStdFileStream::GetPosition() {
  CheckOpen();
  return ftello(m_readFile);
}

void MStdFileStream::Flush() {
  CheckOpen();
  if (std::fflush(m_writeFile) != 0) RaiseWriteError();
}

bool MStdFileStream::IsEnd() { return GetPosition() >= m_sizeAtOpen; }

void MStdFileStream::Truncate() {
  // Buffered bytes must reach the file before it is cut, or they would be written behind the new
  // end later.
  Flush();
  if (!ResizeFile(m_writeFile, GetPosition())) RaiseWriteError();
}

int64_t MStdFileStream::GetSize() {
  CheckOpen();
  // Bytes still in the buffer are not in the file yet and would be missing from its size.
  if (m_direction == Direction::Writing) Flush();
  return GetFileSize(m_readFile);
}

void AppendFileToStream(const MString& path, MStream& target) {
  if (!PathExists(path)) return;
  MStdFileStream file(path, MStdFileStream::ForReading);
  file.CopyTo(target);
}

void ReplaceFile(const MString& path, const std::function<void(MStream&)>& write, bool isPrivate) {
  // Nothing is touched before all of it is known.
  MMemoryStream contents;
  // If the callback throws, the file on disk has not been touched.
  write(contents);
  // Writing leaves the position behind the last byte, and GetCurrentData points to the position.
  contents.Seek(0, MStream::FromStart);
  const std::string_view bytes(reinterpret_cast<const char*>(contents.GetCurrentData()), contents.GetSize());
  const std::error_code error = ReplaceFileContents(PathToNative(path), bytes, isPrivate);
  if (!error) return;
  // Errors about space, size or the device get the message about a full disk; others, such as a
  // denied permission, are reported as a file that could not be created.
  const bool isFull = error == std::errc::no_space_on_device || error == std::errc::file_too_large ||
                      error == std::errc::io_error || error.value() == EDQUOT;
  isFull ? ThrowWriteError(path) : ThrowOpenError(path, true);
}
