/*
 * Feeds arbitrary bytes through the XML reader into a window, then measures it and arranges its
 * controls from the top down.
 */
#include "FuzzReader.h"
#include "gui/controls/MWindow.h"
#include "gui/system/MWindows.h"
#include "io/xml/MXMLItem.h"
#include "platform/windows/MemoryBackend.h"
#include "widgets/InstallWidgets.h"

namespace {

// Builds a window from its description, and works out its sizes and places.
struct Description {
  void Load(MStream& stream) {
    MXMLItem element;
    element.LoadFromStream(stream);
    MWindow window(nullptr, "window", "Window");
    window.LoadFromXML(element);
    window.ComputeMinimalSizes();
    Arrange(window);
  }
  static void Arrange(MControl& control) {
    // A parent places its children before they arrange their own.
    control.ArrangeChildren();
    for (MControl* child : control.children) Arrange(*child);
  }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Static, so the widgets are installed once, before the first window is built from a
  // description.
  [[maybe_unused]] static const bool installed = (InstallWidgets(), true);
  static MemoryBackend screen;
  static MWindows windows(nullptr);
  return FuzzReader(data, size, &Description::Load);
}
