// The editor as the host interfaces see it. They call on the host's thread; each call runs on the window thread while
// the host waits, so none may be made under a lock of the plug-in.
#pragma once

#include <cstdint>

#include "platform/windows/HWND.h"

struct MEditorSize {
  int32_t width = 0;
  int32_t height = 0;
  bool operator==(const MEditorSize&) const = default;
};

class MHostedEditor {
 public:
  virtual MEditorSize GetSize() = 0;
  virtual MEditorSize GetMinimalSize() = 0;
  // An editor that needs more asks the host for it afterwards.
  virtual void SetSize(MEditorSize size) = 0;

  // Shows it in the host's window. False when the window thread has gone.
  virtual bool Attach(HWND parent) = 0;
  // Ends its dialogs and menus, and takes it and all its windows off the screen.
  virtual void Detach() = 0;
  // For a host that doesn't size its window when it is asked to. This one doesn't wait.
  virtual void ResizeHostWindow() = 0;

  // A key that the host passes on, with the numbers of both VST interfaces. Answers whether a control took it.
  virtual bool ProcessVSTKeyDown(bool down, int32_t virtualKey, int32_t character) = 0;

 protected:
  ~MHostedEditor() = default;
};
