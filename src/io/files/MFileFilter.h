// A kind of file that a file dialog or a listing is limited to: "Audio files" with the extensions wav, mp3 and flac.
#pragma once

#include "core/containers/MStringList.h"

struct MFileFilter {
  MString name;
  // Without the dot, sorted with MLocale::CompareNoCase. A filter without extensions accepts every file.
  MStringList extensions;

  bool Accepts(const MString& fileName) const;
  MString GetFirstExtension() const { return extensions.IsEmpty() ? MString() : extensions[0]; }
};

using MFileFilterList = MOwnedList<MFileFilter>;

// Whether one of the filters accepts the file; a null list accepts every file, an empty one none.
bool AcceptsFile(const MFileFilterList* filters, const MString& fileName);

// The first extension of the first filter that has any.
MString GetDefaultExtension(const MFileFilterList& filters);
