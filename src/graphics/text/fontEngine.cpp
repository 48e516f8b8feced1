/*
 * Shares one FreeType library among all open faces and keeps a sorted list of the system's fonts.
 * Each face is opened through OpenFace, which starts the library when needed and gives the face's
 * closer a reference to it. One lock guards the library, the list and the closing of faces.
 * FindSystemFont fills the list at the first search by opening each font file briefly.
 */
#include "graphics/text/fontEngine.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include "core/ShieldEntry.h"
#include "core/containers/MStringList.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/threading/MLock.h"
#include "io/files/MFile.h"
#include "io/files/contents.h"

namespace {

// ReScanSystemFonts holds it while opening and closing faces, which take it again, and
// FindSystemFont holds it while calling ReScanSystemFonts. One thread must therefore be able to
// take it repeatedly.
MLock g_EngineLock;  // FreeType opens and closes one face at a time
std::shared_ptr<FT_LibraryRec_> g_Engine;
bool g_SystemFontsScanned = false;
MList<MFontDescriptor> g_SystemFonts;  // sorted by MFontDescriptor::Compare

std::shared_ptr<FT_LibraryRec_> GetEngine() {
  if (!g_Engine) {
    FT_Library engine = nullptr;
    if (FT_Init_FreeType(&engine) != 0) throw MException("", "Could not start the font engine.", MExceptionGeneral);
    g_Engine = {engine, FT_Done_FreeType};
  }
  return g_Engine;
}

// open(engine, &face) answers what FreeType does.
template <class Open>
MFontFace OpenFace(Open open) {
  MLockGuard guard(&g_EngineLock);
  const std::shared_ptr<FT_LibraryRec_> engine = GetEngine();
  FT_Face face = nullptr;
  const FT_Error error = open(engine.get(), &face);
  if (error == FT_Err_Unknown_File_Format) ThrowInvalidContents("Unknown font file format.");
  if (error != 0) ThrowInvalidContents("Invalid font file format.");
  // The closer's copy of the engine is released after FT_Done_Face has run, so the library can't
  // end before its faces.
  return {face, {engine}};
}

}  // namespace

void StartFontEngine() {
  MLockGuard guard(&g_EngineLock);
  GetEngine();
}

void EndFontEngine() {
  MLockGuard guard(&g_EngineLock);
  g_SystemFonts.Clear();
  g_SystemFontsScanned = false;
  // Drops this reference only. Faces that are still open keep the old library, and the next
  // GetEngine starts a new one.
  g_Engine.reset();
}

void MFontFaceCloser::operator()(FT_FaceRec_* face) const {
  MLockGuard guard(&g_EngineLock);
  FT_Done_Face(face);
}

MFontFace OpenFontFace(const MString& file) {
  const std::string path = PathToNative(file);
  // Index 0 takes the first face of a file that holds several.
  return OpenFace([&](FT_Library engine, FT_Face* face) { return FT_New_Face(engine, path.c_str(), 0, face); });
}

MFontFace OpenFontFace(const void* data, size_t size) {
  return OpenFace([&](FT_Library engine, FT_Face* face) {
    return FT_New_Memory_Face(engine, static_cast<const FT_Byte*>(data), static_cast<FT_Long>(size), 0, face);
  });
}

void ReScanSystemFonts() {
  MLockGuard guard(&g_EngineLock);
  MList<MFontDescriptor> fonts;
  ShieldEntry("MFont::ReScanSystemFonts", [&] {
    MStringList files;
    MFile::FindFiles(false, true, "", MFile::GetSystemPath(MFile::PathFonts), true, files);
    for (const MString& file : files) {
      MFontDescriptor font;
      font.file = file;
      try {
        // The face is a temporary and closes at the end of this statement; the descriptor keeps
        // the name and the flags.
        font.SetFromFace(*OpenFontFace(file));
      } catch (const MException&) {
        continue;  // the folder holds other files as well
      }
      fonts.Append(font);
    }
  });
  fonts.Sort(0, fonts.Count() - 1, [](const auto& a, const auto& b) { return a.Compare(b); });
  g_SystemFonts.Swap(fonts);
  g_SystemFontsScanned = true;
}

MFontDescriptor FindSystemFont(const MString& name, bool bold, bool italic, bool anyStyle) {
  MLockGuard guard(&g_EngineLock);
  if (!g_SystemFontsScanned) ReScanSystemFonts();

  const auto order = [&](const MFontDescriptor& font) { return MLocale::CompareNoCase(font.name, name); };
  const int32_t first = g_SystemFonts.FindPlace(order);
  for (int32_t i = first; i < g_SystemFonts.Count() && order(g_SystemFonts[i]) == 0; ++i) {
    const MFontDescriptor& font = g_SystemFonts[i];
    if (font.isBold == bold && font.isItalic == italic) return font;
  }
  if (first == g_SystemFonts.Count() || order(g_SystemFonts[first]) != 0) {
    throw MException("", Format(Translate("Font {0} was not found in the system."), name), MExceptionGeneral);
  }
  // Compare puts the face with the fewest styles first. If a family has just bold and bold italic,
  // asking for plain ends here with bold.
  if (anyStyle) return g_SystemFonts[first];
  throw MException("", Format(Translate("Font {0} was not found in the system with correct styles."), name),
                   MExceptionGeneral);
}
