#include "io/net/MNetEntity.h"

#include "core/MException.h"
#include "core/containers/MSharedBuffer.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "platform/sockets.h"

void MNetEntity::ResolveName(const MString& name) {
  const HostEntry entry = FindHost(reinterpret_cast<const char*>(name.ToAnsiBuffer(true).Data()));
  if (entry.name.empty()) {
    throw MException("", Format(Translate("Could not resolve network name \"{0}\"."), name), MExceptionNetwork);
  }
  hostName = MString::CopyCString(entry.name.c_str());
  address = entry.address;
}

void MNetEntity::SetAddress(uint32_t newAddress) {
  hostName.Clear();
  address = newAddress;
}

MString AddressToString(uint32_t address) {
  return Format("{0}.{1}.{2}.{3}", address & 255, address >> 8 & 255, address >> 16 & 255, address >> 24);
}
