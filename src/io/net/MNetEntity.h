// A host: its name and its IPv4 address.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

struct MNetEntity {
  MString hostName;      // empty when only the address is known
  uint32_t address = 0;  // in network byte order

  // Takes an address like "127.0.0.1" as it is and looks everything else up; throws for a name that nobody knows.
  void Resolve(const MString& host);
};

// "127.0.0.1"
MString AddressToString(uint32_t address);
