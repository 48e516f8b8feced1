// The window manager: it owns the window system and the default style, knows all windows, and runs the two threads that
// serve them. There is one, made and deleted on the window thread; while it lives it is g_Windows. Operations run on
// the window thread unless a line says otherwise.
#pragma once

#include <cstdint>
#include <memory>

#include "core/MObject.h"
#include "core/containers/MList.h"
#include "core/globals/windowManager.h"
#include "gui/system/MWindowSystem.h"
#include "values/styleParts.h"

class MControl;
class MModuleData;
class MStyle;
struct MSystemEvent;

class MWindows : public MObject {
 public:
  static constexpr MStdCursor kNoCursor = static_cast<MStdCursor>(-1);

  // Without a style it makes the default one, without a window system the native one. The module may be null.
  explicit MWindows(MModuleData* module);
  MWindows(MModuleData* module, std::unique_ptr<MStyle> style, std::unique_ptr<MWindowSystem> windowSystem = nullptr);
  ~MWindows() override;

  MModuleData* GetModule() const { return m_module; }
  // For the windows that have none of their own.
  MStyle* GetStyle() const { return m_style.get(); }
  MWindowSystem& GetWindowSystem() const { return *m_windowSystem; }
  void SetWindowSystem(std::unique_ptr<MWindowSystem> windowSystem);

  // --- The controls that have a native window, oldest first. They enter and leave by themselves.

  const MList<MControl*>& GetWindowList() const { return m_windowList; }
  void AddWindow(MControl& window);
  void RemoveWindow(MControl& window);
  bool IsOwnWindow(const MControl* control) const;
  // Lays out anew every window that has this style; null stands for the default one.
  void RefreshStyle(MStyle* style);

  // --- The cursor that all controls show in place of their own, or kNoCursor.

  MStdCursor GetGlobalCursor() const { return m_globalCursor; }
  // Sets it and shows it at once.
  void RestoreGlobalCursor(MStdCursor cursor);
  // Shows the cursor of the control under the mouse.
  void UpdateCursor();

  // --- The click that hid a window must not reach the one beneath it: for a moment none does. The second press of a
  // double click has begun beneath, and ends that moment.

  static constexpr int32_t kHideGuardMs = 100;
  void StartHideGuard();
  void EndHideGuard() { m_hideGuard = 0; }
  bool IsHideGuardOver();
  // The same for a key that closes a window when it goes down: the window behind is not to see it come up.
  void DropNextKeyUp(int32_t key) { m_keyToDrop = key; }
  bool IsKeyEventDropped(const MSystemEvent& event);

  // Any thread, the audio thread too: has the posted events run within some 10 ms.
  static void RequestForceExecute();

 private:
  class MForceExecuteEventsThread;

  MModuleData* m_module;
  std::unique_ptr<MWindowSystem> m_windowSystem;
  std::unique_ptr<MStyle> m_style;
  MList<MControl*> m_windowList;
  MStdCursor m_globalCursor = kNoCursor;
  int32_t m_keyToDrop = 0;
  uint64_t m_hideGuard = 0;  // when it ends; 0 for none
  std::unique_ptr<MForceExecuteEventsThread> m_forceExecuteThread;
};

// Has all controls show one cursor for a scope, and then what they showed before: MStdCursor::Wait during long work,
// MWindows::kNoCursor for a dialog in the middle of it.
class MGlobalCursorGuard {
 public:
  explicit MGlobalCursorGuard(MStdCursor cursor) : m_saved(g_Windows->GetGlobalCursor()) {
    g_Windows->RestoreGlobalCursor(cursor);
  }
  ~MGlobalCursorGuard() { g_Windows->RestoreGlobalCursor(m_saved); }
  MGlobalCursorGuard(const MGlobalCursorGuard&) = delete;
  MGlobalCursorGuard& operator=(const MGlobalCursorGuard&) = delete;

 private:
  MStdCursor m_saved;
};
