#include "graphics/SaveNewPicture.h"

#include "core/text/paths.h"
#include "graphics/MBitmap.h"
#include "io/files/MFile.h"
#include "io/streams/MStdFileStream.h"

MString SaveNewPicture(const MBitmap& picture, const MString& folder, MString base) {
  base.ReplaceChar(u'/', "");
  base = base.Mid(0, std::max(250 - folder.Length(), 0));
  MString file = base + ".png";
  for (int32_t i = 0; i < 1000 && PathExists(CombinePath(folder, file)); ++i) {
    file = base + MString::FromInt64(i) + ".png";
  }
  ReplaceFile(CombinePath(folder, file), [&](MStream& stream) { picture.SavePNG(stream); });
  return file;
}
