#include "core/MException.h"
#include "richtext/MSTML.h"
#include "support/RulerDrawer.h"

// What was built before an error is measured and drawn as well.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static RulerDrawer drawer;
  MString markup;
  for (size_t i = 0; i < size; ++i) markup.AppendChar(data[i]);
  MSTML document;
  try {
    document.Parse(markup);
  } catch (const MException&) {
  }
  document.GetWidthForHeight(drawer, document.GetMinimumHeight(drawer, MStdFont::Normal), MStdFont::Normal);
  MSTML(document).Draw(drawer, {0, 0, 149, 99}, size % 2, MStdFont::Normal, {});
  drawer.ClearLog();
  return 0;
}
