// The root of a plug-in's editor: a window that lives in the host's. It is made once, hidden and shown as the host
// closes and opens it, and deleted with the plug-in. Subclasses fill it.
//
// Window thread only. The host's thread and the engine reach it through its MEditorConnection.
#pragma once

#include <optional>

#include "gui/controls/MControl.h"
#include "plugin/MToldChanges.h"
#include "plugin/editor/MEditorConnection.h"

class MAudioPlugin::MEditor : public MControl {
 public:
  static constexpr int32_t kTickMs = 50;

  MEditor(MAudioPlugin& plugin, const MString& editorName);

  // The plug-in has this editor from the first call to the second, which leaves it empty and ready to be deleted.
  void Create();
  void Destroy();
  // New contents in the same window.
  void RebuildEditor();

  virtual void Attach(HWND host);
  void Detach();
  bool IsOpened() const { return m_plugin.IsEditorOpened(); }
  // The host has given its window this size.
  void TakeHostSize(MSize size);
  void ResizeHostWindow();

  // Every control shows the plug-in as it is now.
  void Actualise() override;
  // Only those of one of the effect's parameters.
  virtual void UpdateParameter(int32_t /*index*/) {}
  void SetDefaultSizeToCurrent();

  static void LoadTabletMode();
  static void SaveTabletMode();

  // Raised for whatever hangs in the editor.
  MEvent<MOnNotifyParams> refreshEvent;  // read everything again: it opens, or other settings were loaded
  MEvent<MOnNotifyParams> tickEvent;     // while the host shows it
  MEvent<MOnNotifyParams> hostClosedEvent;

  void OnTimer() override;
  void OnWindowResized(MSize oldSize, MSize newSize) override;

 protected:
  virtual void CreateEditorContents() = 0;
  // Forgets the controls, which are deleted afterwards.
  virtual void DestroyEditorContents() = 0;

 private:
  void ClearContents();
  void PrepareEditor();
  void CloseOwnedWindows();
  void TellHostOfSize();
  void TakeSize(MSize size);
  void OnHand(MOnItemParams<bool>* params) { SetHandOn(params->item); }
  void SetHandOn(bool isHandOn);

  MAudioPlugin& m_plugin;
  MEditorConnection m_connection{*this};
  HWND m_hostWindow = 0;
  MSize m_sizeOfHost;
  bool m_isTakingSize = false;
  std::optional<MToldChanges> m_edits;  // while the user is doing something
};
