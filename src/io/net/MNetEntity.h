// A host: its name and its IPv4 address.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

struct MNetEntity {
  MString hostName;      // empty when only the address is known
  uint32_t address = 0;  // in network byte order

  // Throws for a name that nobody knows.
  void ResolveName(const MString& name);
  // Asks nobody for the name.
  void SetAddress(uint32_t newAddress);
};

// "127.0.0.1"
MString AddressToString(uint32_t address);
