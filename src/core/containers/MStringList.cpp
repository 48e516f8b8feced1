/*
 * Joins from front to back; an empty list gives empty text.
 */
#include "core/containers/MStringList.h"

MString MStringList::Join(const MString& separator) const {
  MString text;
  for (int32_t i = 0; i < Count(); ++i) {
    if (i > 0) text.Append(separator);
    text.Append((*this)[i]);
  }
  return text;
}
