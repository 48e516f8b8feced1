/*
 * Looks for a file name that is free in the folder and writes the picture there as PNG.
 */
#include "graphics/SaveNewPicture.h"

#include "core/text/paths.h"
#include "graphics/MBitmap.h"
#include "io/files/MFile.h"
#include "io/streams/MStdFileStream.h"
#include "platform/files.h"

MString SaveNewPicture(const MBitmap& picture, const MString& folder, MString base) {
  base.ReplaceChar(u'/', "");
  const std::string start = PathToNative(folder + "/" + base);
  MString path = PathFromNative(AppendToFileName(start, ".png"));
  // When b.png exists, b0.png is tried next, then b1.png.
  for (int32_t i = 0; i < 1000 && PathExists(path); ++i) {
    path = PathFromNative(AppendToFileName(start, std::to_string(i) + ".png"));
  }
  ReplaceFile(path, [&](MStream& stream) { picture.SavePNG(stream); });
  // The + 1 skips the slash.
  return path.Mid(folder.Length() + 1);
}
