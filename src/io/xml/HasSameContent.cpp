/*
 * Compares text, attributes and sub-items, the last by recursion, and stops at the first
 * difference. Order counts: the same attributes in another sequence make two items differ.
 */
#include "io/xml/HasSameContent.h"

#include <algorithm>

#include "io/xml/MXMLItem.h"

bool HasSameContent(const MXMLItem& a, const MXMLItem& b) {
  const auto isSame = [](const auto& one, const auto& other, auto isEqual) {
    // Given both ends, std::equal also answers false for different lengths.
    return std::equal(one.begin(), one.end(), other.begin(), other.end(), isEqual);
  };
  return a.text == b.text &&
         isSame(a.GetAttributes(), b.GetAttributes(),
                [](const MAttribute& x, const MAttribute& y) { return x.name == y.name && x.value == y.value; }) &&
         isSame(a.GetSubItems(), b.GetSubItems(),
                [](const MXMLItem* x, const MXMLItem* y) { return x->name == y->name && HasSameContent(*x, *y); });
}
