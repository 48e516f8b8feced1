#include "io/files/MFileFilter.h"

#include <algorithm>

#include "core/text/paths.h"

bool MFileFilter::Accepts(const MString& fileName) const {
  return extensions.IsEmpty() || extensions.FindSortedNoCase(GetFileExtension(fileName)) >= 0;
}

bool AcceptsFile(const MFileFilterList* filters, const MString& fileName) {
  return !filters || std::any_of(filters->begin(), filters->end(),
                                 [&](const MFileFilter* filter) { return filter->Accepts(fileName); });
}

MString GetDefaultExtension(const MFileFilterList& filters) {
  for (const MFileFilter* filter : filters) {
    if (!filter->extensions.IsEmpty()) return filter->GetFirstExtension();
  }
  return {};
}
