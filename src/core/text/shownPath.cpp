/*
 * Drops the first two units when the second is a colon.
 */
#include "core/text/shownPath.h"

MString ToShownPath(const MString& path) {
  if (path.Length() < 2 || path[1] != u':') return path;
  return path.Length() == 2 ? MString("/") : path.Mid(2);
}
