// The maker's plug-in as hosts get it: with an editor, and with the window manager and the style that this needs.
#pragma once

#include <new>
#include <optional>

#include "plugin/module/library.h"
#include "product/MVantorelAudioEffectPlugin.h"

class MVantorelPluginWithEditor final : public MVantorelAudioEffectPlugin {
 public:
  MVantorelPluginWithEditor();
  ~MVantorelPluginWithEditor() override;
  // The engine posts events to the window thread, whose handlers may be running when the host deletes the plug-in. So
  // where there is such a thread, the destructor runs on it, between two events.
  //
  // A dialog of another plug-in may have been opened while one of this stood open. Until the user has answered it, the
  // window thread can't leave this one's code. Nobody waits for that: the plug-in stays, without its host, and goes
  // with the next one.
  static void operator delete(MVantorelPluginWithEditor* plugin, std::destroying_delete_t);
  static void operator delete(void* memory) { ::operator delete(memory); }  // after a constructor has thrown
  static void* operator new(size_t size) { return ::operator new(size); }

  bool HasEditor() const override { return true; }
  bool CreateEditor() override;
  void DestroyEditor() override;

  // Null without one. Window thread.
  MCustomEditor* GetEditorControl() const { return m_editorControl.get(); }

 private:
  static bool InitializeMWindows();
  void CreateEditorControl();
  // Takes the editor off the screen. Answers whether no dialog stands in its code any more.
  bool LeaveEditor();
  void Destroy();

  std::optional<MModuleUse> m_module;  // once its host has gone
  std::unique_ptr<MCustomEditor> m_editorControl;
};
