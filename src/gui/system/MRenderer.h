// Turns controls into pixels. A style owns one, and controls reach it through their style. Like controls, it lives on
// the window thread and has no lock.
#pragma once

#include <cstdint>

#include "core/MObject.h"
#include "graphics/MRect.h"

class MBitmap;
class MControl;
class MDrawer;
class MWindows;

class MRenderer : public MObject {
 public:
  virtual void SetWindows(MWindows* windows) = 0;

  // Notes that a rectangle of the control, in its own coordinates, is to be painted. False when that was known already.
  virtual bool InvalidateRect(MControl& control, const MRect& rect) = 0;
  // Paints the rectangle into the back buffer of the control's window. Parents come before their children.
  virtual void RenderControl(MControl& control, const MRect& rect) = 0;

  // A drawer that draws nowhere and answers what the style has for the control. Hand it back to DeleteDrawer.
  virtual MDrawer* CreateDrawer(MControl& control) = 0;
  virtual void DeleteDrawer(MControl& control, MDrawer* drawer) = 0;

  // Makes a bitmap fit to be drawn into like a window. It stays empty when there is no room for it.
  virtual void CreateWindowBitmap(MBitmap& bitmap, int32_t width, int32_t height) = 0;

  // Frees what is kept for a control that is hidden, and for one that is deleted.
  virtual void ReleaseControlBitmap(MControl& control) = 0;
  virtual void ForgetControl(MControl& control) = 0;
};
