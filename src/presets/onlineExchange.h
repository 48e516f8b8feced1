// The exchange of presets with the maker's web service: the library gets what is new there, and the service gets the
// user's own presets that it wasn't offered yet.
//
// The library's root remembers when that was last tried ("LastOnlineExchange") and how far it has come
// ("ExchangeIndex"). Presets that came from the service, or were offered to it, have an "ExchangeIndex" of their own.
#pragma once

#include "presets/MPresetLibrary.h"

class MProgress;

// On the service's host.
inline constexpr char kPresetExchangePath[] = "/monlinepresetexchange.php";

// Whether the last try lies more than a week back, or there was none.
bool IsOnlineExchangeDue(const MXMLItem& root);

// Answers how many presets were added. Waits for the network, and holds no lock meanwhile. Throws when the service
// can't be reached or the library is damaged.
int32_t ExchangeOnline(MPresetLibrary library, MString url, MProgress& progress);

// What a reply of the service means for a library; part of the above.
class MExchangeReply {
 public:
  // The hexadecimal digits of a document, to the stream's end. Answers false when they are none, or it is empty.
  bool Read(MStream& digits);
  // Drops the presets that a library with this index has had before. Answers false when one has no name.
  bool DropKnownPresets(int64_t libraryIndex);
  // Answers how many presets that added.
  int32_t MergeInto(MXMLItem& root);

  int64_t GetNextIndex() const { return m_highestIndex + 1; }

 private:
  MXMLItem m_document;
  int64_t m_highestIndex = 0;
};
