#include "io/net/MNetEntity.h"

#include "core/MException.h"
#include "core/containers/MSharedBuffer.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "platform/sockets.h"

void MNetEntity::Resolve(const MString& host) {
  const MSharedBuffer bytes = host.ToAnsiBuffer(true);
  const std::string text = reinterpret_cast<const char*>(bytes.Data());
  if (ParseAddress(text, address)) {
    hostName.Clear();
    return;
  }
  const HostEntry entry = FindHost(text);
  if (entry.name.empty()) {
    throw MException("", Format(Translate("Could not resolve network name \"{0}\"."), host), MExceptionNetwork);
  }
  hostName = MString::CopyCString(entry.name.c_str());
  address = entry.address;
}

MString AddressToString(uint32_t address) {
  return Format("{0}.{1}.{2}.{3}", address & 255, address >> 8 & 255, address >> 16 & 255, address >> 24);
}
