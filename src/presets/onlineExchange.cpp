/*
 * Runs one round of the exchange, mostly on copies, so that the library itself is touched only in
 * two short updates. The first notes the try; then a reply is received, stripped of what is known
 * and merged into a copy, and what remains of the user's own presets is sent. The second update
 * merges the same reply into the library as it is by then. A reply has to be read, then stripped,
 * then merged, because the stripping finds the index that the merge stamps.
 */
#include "presets/onlineExchange.h"

#include <algorithm>

#include "core/MException.h"
#include "core/MProgress.h"
#include "core/text/MDateTime.h"
#include "core/text/MLocale.h"
#include "core/text/Translate.h"
#include "io/net/MHTTPStream.h"
#include "io/net/url.h"
#include "io/streams/MHexaStream.h"
#include "io/streams/MMemoryStream.h"
#include "presets/presetItems.h"

namespace {

constexpr int64_t kIntervalSeconds = 7 * 86400;
constexpr int32_t kLargestReply = 64 << 20;  // as bytes; the digits are twice as many
constexpr int32_t kMostEntries = 10000;      // in a reply
constexpr double kSteps = 5;                 // of the progress

[[noreturn]] void ThrowNoAccess() {
  throw MException("", Translate("Could not access the preset exchange server."), MExceptionGeneral);
}

bool IsNamed(const MXMLItem& item, const char* name) { return MLocale::CompareNoCase(item.name, name) == 0; }

// The upper bound stays one below the largest 32-bit number, so that GetNextIndex still fits:
// 9999999999 becomes 2147483646, and the next index 2147483647.
int64_t GetExchangeIndex(const MXMLItem& item, const char* otherwise) {
  const int64_t index = MLocale::ParseInt64(item.GetAttributeDefault("ExchangeIndex", otherwise), 10);
  return std::clamp<int64_t>(index, INT32_MIN, INT32_MAX - 1);
}

class Service {
 public:
  Service(const MString& url, const MString& library) : m_library(library) { ParseURL(url, m_host, m_path, m_port); }

  // Answers false when nothing came.
  bool Receive(MExchangeReply& reply, MProgress& progress) const {
    if (m_host.IsEmpty()) return false;
    try {
      MHTTPStream stream;
      Open(stream, "receive");
      // Each byte arrives as two digits, so 67108864 bytes may take 134217728 of them.
      stream.longestBody = 2 * int64_t{kLargestReply};
      progress.SetPosition(1 / kSteps);
      progress.SetText(Translate("Performing online preset exchange"));
      stream.SendRequest(1);
      return reply.Read(stream);
    } catch (const MException&) {
      return false;
    }
  }

  void Send(const MXMLItem& document) const {
    MMemoryStream bytes;
    document.SaveToCompressedStream(bytes, "utf-8");
    MHTTPStream stream;
    Open(stream, "send", bytes.ReadAllHex(true));
    char line[256] = {};
    try {
      stream.SendRequest(1);
      stream.ReadLine(line, sizeof(line));
    } catch (const MException&) {
      ThrowNoAccess();
    }
    // Only a first line of "OK", in either case and with blanks around it, counts as accepted. The
    // buffer starts zeroed, so a line without text fails here too.
    if (MLocale::CompareNoCase(MString::CopyCString(line).Trimmed(), "OK") != 0) ThrowNoAccess();
  }

 private:
  void Open(MHTTPStream& stream, const MString& command, const MString& data = {}) const {
    MHTTPFields fields;
    fields.Append({"id", m_library});
    fields.Append({"cmd", command});
    if (!data.IsEmpty()) fields.Append({"data", data});
    stream.OpenPost(m_host, m_path, fields, m_port);
  }

  MString m_library;
  MString m_host;
  MString m_path;
  uint16_t m_port = 0;
};

// Asks for everything below an item, parents first, and deletes what the answer is true for. However many there are, it
// takes one pass: what goes loses its name first.
template <class IsRemoved>
void RemoveBelow(MXMLItem& item, const IsRemoved& isRemoved) {
  for (MXMLItem* sub : item.GetSubItems()) {
    if (isRemoved(*sub)) sub->name.Clear();
  }
  // Removing waits until the loop is over, so that the list doesn't change while it is walked. The
  // recursion then meets only what has stayed, and `isRemoved` isn't asked about anything below a
  // removed item.
  item.RemoveSubItems("");
  for (MXMLItem* sub : item.GetSubItems()) RemoveBelow(*sub, isRemoved);
}

// Answers false for a damaged preset.
bool ForgetPathsIn(MXMLItem& preset) {
  MXMLItem settings;
  try {
    DecompressPresetItem(preset, settings);
  } catch (const MException&) {
    return false;
  }
  // A preset without paths keeps its present form; one that had some is replaced by its plain
  // settings.
  if (!ForgetSamplePaths(settings)) return true;
  // It may have been renamed since it was compressed.
  settings.name = preset.name;
  settings.SetAttribute("name", preset.GetRequiredAttribute("name"));
  preset = settings;
  return true;
}

// Leaves the presets that are the user's own, are new to the service, and were given a name of their own, and the
// folders that hold any. Answers how many presets.
int32_t KeepPresetsToSend(MXMLItem& root) {
  RemoveBelow(root, [](MXMLItem& item) {
    if (!IsNamed(item, kPresetElement)) return false;
    // A preset with an index is treated as nameless, so that one test drops both. The count of
    // replacements finds the word anywhere: "Preset 3" and "My preset" both go. ForgetPathsIn
    // stands last because it unpacks the preset and may rewrite it.
    MString name = item.HasAttribute("ExchangeIndex") ? MString() : item.GetRequiredAttribute("name");
    return name.IsEmpty() || name.ReplaceAllNoCase("preset", "") > 0 || !ForgetPathsIn(item);
  });
  // This needs a pass of its own, since only now is it clear which folders have become empty.
  // Presets at any depth count, so a folder stays for what its subfolders hold.
  RemoveBelow(root, [](MXMLItem& item) { return IsNamed(item, kFolderElement) && CollectPresetItems(item).IsEmpty(); });
  return CollectPresetItems(root).Count();
}

// What the user has added to `root` since `offered` was read goes with the next exchange.
void StampOffered(MXMLItem& root, MXMLItem& offered) {
  const MList<MXMLItem*> known = CollectPresetItems(offered);
  for (MXMLItem* preset : CollectPresetItems(root)) {
    if (preset->HasAttribute("ExchangeIndex")) continue;
    // The whole content is compared, so a preset that was edited during the exchange isn't stamped
    // and can go with the next one.
    if (std::ranges::any_of(known, [&](const MXMLItem* other) { return IsSameItem(*other, *preset); })) {
      // The value matters little here: having the attribute at all is what keeps KeepPresetsToSend
      // from picking the preset again.
      preset->SetAttribute("ExchangeIndex", "0");
    }
  }
}

}  // namespace

bool MExchangeReply::Read(MStream& digits) {
  try {
    MHexaStream decoder(digits);
    MMemoryStream bytes;
    char block[4096];
    // Stops with the first block that passes the limit, instead of storing the rest of an overlong
    // reply.
    for (int32_t count; bytes.GetSize() <= kLargestReply && (count = decoder.Read(block, sizeof(block))) > 0;) {
      bytes.Write(block, count);
    }
    if (bytes.GetSize() > kLargestReply) return false;
    // The limit applies a second time, to the unpacked text, because a short zlib stream can grow
    // to many times its size.
    UnpackDocument(bytes, kLargestReply, m_document);
  } catch (const MException&) {
    return false;
  }
  int32_t count = 0;
  for (MXMLItemTreeIterator it(&m_document); const MXMLItem* item = it.Next();) {
    count += IsNamed(*item, kPresetElement) || IsNamed(*item, kFolderElement);
  }
  if (count > kMostEntries) return false;
  return !m_document.GetAttributes().IsEmpty() || !m_document.GetSubItems().IsEmpty();
}

bool MExchangeReply::DropKnownPresets(int64_t libraryIndex) {
  bool areNamed = true;
  RemoveBelow(m_document, [&](MXMLItem& item) {
    if (!IsNamed(item, kPresetElement)) return false;
    areNamed = areNamed && item.HasAttribute("name");
    // A preset without an index counts as -1 and is dropped for any library index from 0 up. With
    // a library at 5, presets of 4 go and those of 5 stay; if 5 is the highest seen, the next
    // index is 6.
    const int64_t index = GetExchangeIndex(item, "-1");
    m_highestIndex = std::max(m_highestIndex, index);
    return index < libraryIndex;
  });
  return areNamed;
}

int32_t MExchangeReply::MergeInto(MXMLItem& root) { return MergePresetItems(root, m_document, GetNextIndex()).added; }

bool IsOnlineExchangeDue(const MXMLItem& root) {
  try {
    const MDateTime last = MDateTime::FromString(root.GetRequiredAttribute("LastOnlineExchange"));
    return MDateTime::Now().ToSeconds() - last.ToSeconds() > kIntervalSeconds;
  } catch (const MException&) {
    return true;
  }
}

int32_t ExchangeOnline(MPresetLibrary library, MString url, MProgress& progress) {
  // First of all, so that one that fails isn't tried again whenever a window opens.
  library.Update([](MXMLItem& root) {
    root.SetAttribute("LastOnlineExchange", MDateTime::Now().ToString());
    return true;
  });
  MXMLItem offered = library.ReadWhole();
  progress.SetText(Translate("Searching for internet connection for online preset exchange"));

  const Service service(url, library.GetPrefix());
  MExchangeReply reply;
  if (!service.Receive(reply, progress)) ThrowNoAccess();
  progress.SetPosition(2 / kSteps);
  if (!reply.DropKnownPresets(GetExchangeIndex(offered, "0"))) return 0;
  // Merging into the copy first lets a missing name throw before anything is sent.
  reply.MergeInto(offered);
  progress.SetPosition(3 / kSteps);

  MXMLItem upload = offered;
  const bool sends = KeepPresetsToSend(upload) > 0;
  progress.SetPosition(4 / kSteps);
  // When this throws, the library has neither the new presets nor the new index, so the next try
  // starts from the same place.
  if (sends) service.Send(upload);
  progress.SetPosition(1);

  int32_t added = 0;
  library.Update([&](MXMLItem& root) {
    // The library may have changed during the transfer, so the merge is done anew on its present
    // state, and this count is the one that is answered.
    added = reply.MergeInto(root);
    if (sends) StampOffered(root, offered);
    root.SetAttributeInt64("ExchangeIndex", reply.GetNextIndex());
    return true;
  });
  return added;
}
