#include "FuzzReader.h"
#include "io/xml/MXMLItem.h"

namespace {

// What could be read can be written, and the result can be read.
struct Document : MXMLItem {
  void Load(MStream& stream) {
    LoadFromCompressedOrPlainStream(stream);
    if (name.IsEmpty()) return;
    ByteStream written;
    SaveToCompressedStream(written, "utf-8");
    LoadFromCompressedOrPlainStream(written);
  }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  return FuzzReader(data, size, &Document::Load);
}
