// An exchange with a document of its own. Built with a root name it stores; loading a file turns it round.
#pragma once

#include "io/xml/MXMLExchange.h"

struct MXMLExchangeDocument : MXMLExchange {
  MXMLExchangeDocument() : MXMLExchange{false, &root} {}
  explicit MXMLExchangeDocument(const MString& rootName) : MXMLExchange{true, &root}, root(rootName) {}
  MXMLExchangeDocument(const MXMLExchangeDocument&) = delete;
  MXMLExchangeDocument& operator=(const MXMLExchangeDocument&) = delete;

  void LoadFromFile(const MString& fileName) {
    storing = false;
    root.LoadFromCompressedOrPlainFile(fileName);
  }
  void SaveToFile(const MString& fileName) const { root.SaveToCompressedFile(fileName, "utf-8"); }

  MXMLItem root;
};
