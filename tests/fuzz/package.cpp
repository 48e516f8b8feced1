#include "FuzzReader.h"
#include "io/xml/MResourcePackage.h"

namespace {

// Loads the package and reads the beginning of each resource.
struct Package : MResourcePackage {
  void Load(MStream& stream) {
    LoadFromStream(stream);
    for (MXMLItemIterator it(GetIndex().FindSubItem("resources"), "resource"); it.NextPrefixed();) {
      char bytes[1000];
      GetResource(it.GetCurrent()->GetRequiredAttribute("id"))->GetStream().Read(bytes, sizeof(bytes));
    }
  }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  return FuzzReader(data, size, &Package::Load);
}
