// The picture that a folder has in file dialogs. Those that inherit it share one.
#pragma once

#include <memory>
#include <utility>

#include "graphics/MBitmap.h"

class MFolderIcon {
 public:
  MFolderIcon() = default;
  explicit MFolderIcon(MBitmap picture) : m_picture(std::make_shared<const MBitmap>(std::move(picture))) {}

  bool IsEmpty() const { return !m_picture; }
  int32_t GetWidth() const { return m_picture ? m_picture->GetWidth() : 0; }
  // Null when there is none.
  const MBitmap* GetPicture() const { return m_picture.get(); }

  bool operator==(const MFolderIcon&) const = default;  // the same one

 private:
  std::shared_ptr<const MBitmap> m_picture;
};
