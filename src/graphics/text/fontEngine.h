// The font engine that all fonts of this module share: FreeType, the faces that are open, and the fonts that the system
// has. It starts by itself when something needs it. Any thread may call it; one font belongs to one thread.
#pragma once

#include <cstddef>
#include <memory>

#include "graphics/text/MFontDescriptor.h"

struct FT_LibraryRec_;

// For the start and the end of the module. Ending forgets the system's fonts; the engine itself goes with the last font
// that is open.
void StartFontEngine();
void EndFontEngine();

// An open face, which keeps the engine alive.
struct MFontFaceCloser {
  std::shared_ptr<FT_LibraryRec_> engine;
  void operator()(FT_FaceRec_* face) const;
};
using MFontFace = std::unique_ptr<FT_FaceRec_, MFontFaceCloser>;

// Both throw for what is no font. A face in memory reads the data as long as it is open.
MFontFace OpenFontFace(const MString& file);
MFontFace OpenFontFace(const void* data, size_t size);

// Looks through the system's folder of fonts again.
void ReScanSystemFonts();
// Finds the family, whatever the letter case and accents. Throws when the system has none with these styles; with
// `anyStyle` the plainest of the family will do. The first search scans the folder.
MFontDescriptor FindSystemFont(const MString& name, bool bold, bool italic, bool anyStyle);
