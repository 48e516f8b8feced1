// The platform's cursor for an MCursor. It lives in that cursor's attachments.
#pragma once

#include "core/MObject.h"
#include "platform/windows/types.h"

class MCursor;

class MWin32Cursor : public MObject {
 public:
  // Makes it on first use. 0 for a cursor without an image.
  static HCURSOR GetHandleOf(MCursor& cursor);

  // The cursor has an image. Throws when the platform makes none of it.
  explicit MWin32Cursor(const MCursor& cursor);
  ~MWin32Cursor() override;
  MWin32Cursor(const MWin32Cursor&) = delete;
  MWin32Cursor& operator=(const MWin32Cursor&) = delete;

 private:
  HCURSOR m_handle;
};
