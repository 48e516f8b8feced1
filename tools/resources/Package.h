// A resource package in the making, in the form that io/xml/MResourcePackage.h reads.
#pragma once

#include <string>

#include "Xml.h"

class Package {
 public:
  // The name of an entry's element must begin with "resource".
  void Add(const std::string& id, const std::string& bytes, Xml entry = Xml("resource"));
  void AddCompressed(const std::string& id, const std::string& bytes);

  // The whole file. The root of the index gets the list of the resources.
  std::string ToBytes(Xml root) const;

 private:
  Xml m_entries{"resources"};
  std::string m_data;
};
