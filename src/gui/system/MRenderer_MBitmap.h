// The renderer that keeps a bitmap for every control. A control is painted over a copy of what its parent has behind
// it, so a small change repaints that one control and nothing else. Controls of the type "empty" have no bitmap and are
// not painted; what is invalid in them is invalid in the nearest ancestor that has one.
#pragma once

#include "gui/system/MRenderer.h"

class MRenderer_MBitmap : public MRenderer {
 public:
  // With `clearRootBackground` a root that is no "window" is painted over black.
  explicit MRenderer_MBitmap(bool clearRootBackground = true) : m_clearRootBackground(clearRootBackground) {}

  void SetWindows(MWindows* windows) override { m_windows = windows; }
  bool InvalidateRect(MControl& control, const MRect& rect) override;
  void RenderControl(MControl& control, const MRect& rect) override;
  MDrawer* CreateDrawer(MControl& control) override;
  void DeleteDrawer(MControl& control, MDrawer* drawer) override;
  void CreateWindowBitmap(MBitmap& bitmap, int32_t width, int32_t height) override;
  void ReleaseControlBitmap(MControl& control) override;
  void ForgetControl(MControl& control) override { ReleaseControlBitmap(control); }

 private:
  void PrepareBackground(MControl& control, MBitmap& bitmap, const MRect& rect) const;

  MWindows* m_windows = nullptr;
  bool m_clearRootBackground;
};
