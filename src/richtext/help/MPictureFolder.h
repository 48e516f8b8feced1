// A folder that the documentation saves its pictures in. It may hold the user's own files too, so it keeps a list of
// what was saved: the next export deletes that, and nothing else.
#pragma once

#include "io/xml/MXMLItem.h"

class MPictureFolder {
 public:
  // Deletes the pictures of the last export. What fails is ignored, here and in the destructor.
  explicit MPictureFolder(const MString& path);
  // Writes the list.
  ~MPictureFolder();
  MPictureFolder(const MPictureFolder&) = delete;
  MPictureFolder& operator=(const MPictureFolder&) = delete;

  const MString& GetPath() const { return m_path; }
  // Takes note of a file that has been saved here; answers its name as an address spells it.
  MString Add(const MString& fileName);

 private:
  MString GetListPath() const;

  MString m_path;
  MXMLItem m_list{"pictures"};
};
