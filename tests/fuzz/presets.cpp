// Libraries, imported folders and the replies of the exchange service: all the same document.
#include "FuzzReader.h"
#include "io/streams/MMemoryStream.h"
#include "presets/onlineExchange.h"
#include "presets/presetItems.h"

namespace {

// Reads the same bytes twice, as a library and, written out as hex digits, as a reply. What the
// reply brings is merged in before the presets are compressed, unpacked and mixed.
struct Library : MXMLItem {
  void Load(MStream& stream) {
    MMemoryStream bytes;
    stream.CopyTo(bytes);
    MMemoryStream digits(bytes.ReadAllHex(true).ToAnsiBuffer(false));
    // Reading the digits moved the position, so the library has to start over.
    bytes.Seek(0, MStream::FromStart);
    LoadAsFarAsItGoes(bytes);
    IsOnlineExchangeDue(*this);

    MExchangeReply reply;
    if (reply.Read(digits) && reply.DropKnownPresets(0)) reply.MergeInto(*this);
    CompressPresetItems(*this);
    MXMLItem mix;
    for (MXMLItem* preset : CollectPresetItems(*this)) {
      MXMLItem settings;
      DecompressPresetItem(*preset, settings);
      mix.MixRandomly(settings, true);
    }
  }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  return FuzzReader(data, size, &Library::Load);
}
