/*
 * Reads and replaces files that several processes share. ChangeSharedFile holds the file's lock
 * while it reads, calls the change, and saves, so that no other change made through it falls
 * between and gets lost. Reading keeps the raw bytes beside the parsed tree, because a damaged
 * file is set aside from them before it is replaced.
 */
#include "io/xml/sharedFiles.h"

#include <algorithm>

#include "core/MException.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/files/MFileLock.h"
#include "io/files/contents.h"
#include "io/streams/MMemoryStream.h"
#include "io/streams/MStdFileStream.h"
#include "io/xml/MXMLItem.h"
#include "io/xml/MXMLParser.h"

namespace {

// All bytes come first: a disk that fails half-way has damaged nothing.
bool Read(const MString& file, MMemoryStream& bytes, MXMLItem& root) {
  // This stands outside the try: a file that can't be read throws to the caller and is not taken
  // for a damaged one.
  AppendFileToStream(file, bytes);
  bytes.Seek(0, MStream::FromStart);
  try {
    const MXMLItem::Extent extent = root.LoadAsFarAsItGoes(bytes);
    // Blank counts as whole, so an empty file is not kept aside as damaged.
    return extent == MXMLItem::Extent::Whole || extent == MXMLItem::Extent::Blank;
  } catch (const MException&) {
    return false;
  }
}

void KeepAside(const MString& file, MMemoryStream& bytes) {
  const auto write = [&](MStream& stream) {
    // Parsing has moved the position on, so the copy must go back to the start.
    bytes.Seek(0, MStream::FromStart);
    bytes.CopyTo(stream);
  };
  ReplaceFile(FindFreePath(file + ".damaged"), write, true);  // a link could have led to any file of the user
}

int32_t CountLevels(const MXMLItem& item) {
  int32_t below = 0;
  for (const MXMLItem* subItem : item.GetSubItems()) below = std::max(below, CountLevels(*subItem));
  return below + 1;
}

}  // namespace

bool ReadSharedFile(const MString& file, MXMLItem& root) {
  MMemoryStream bytes;
  return Read(file, bytes, root);
}

bool ChangeSharedFile(const MString& file, const MString& rootName, const MSharedFileChange& change) {
  MFile::CreatePath(GetPathDirectory(file));
  const MFileLock lock(file);
  MMemoryStream bytes;
  MXMLItem root(rootName);
  const bool isWhole = Read(file, bytes, root);
  if (!change(root, isWhole)) return false;
  // It could never be read again.
  if (CountLevels(root) > MXMLParser::kDeepest) ThrowInvalidContents("Too many nested elements.");
  // The copy comes before the save: if it throws, the damaged file is still in place.
  if (!isWhole) KeepAside(file, bytes);
  root.SaveToFile(file, false, "utf-8");
  return true;
}
