// The window in which the user keeps a preset library: its folders on the left, the presets of one of them on the
// right. MPresetBar opens and owns it.
//
// It shows a copy of the library, and never writes that back: each command asks the library for one change, and then
// reads it again, with whatever others have changed meanwhile.
#pragma once

#include "gui/controls/MWindow.h"
#include "presets/editor/MPresetBar.h"
#include "presets/editor/MPresetTree.h"
#include "widgets/lists/MListBox.h"
#include "widgets/trees/MTreeControlT.h"

class MPresetWindow : public MWindow {
 public:
  MPresetWindow(MControl& ownerControl, MPresetManagerBase& manager, MPresetContent content);
  ~MPresetWindow() override { HideWindow(); }  // which writes down the names of folders, from m_library

  void Realign() override;
  // Fills the list from the selected folder.
  void Actualise() override;
  void LoadState(MXMLItem& state) override;

 private:
  enum class Needs { Nothing, Folder, Preset };
  struct Command {
    const char* name;
    const char* caption;
    MStdIcon icon;
    void (MPresetWindow::*run)();
    Needs needs;
    const char* help;  // what it does
  };

  void AddTree(MControl& splitter);
  void AddList(MControl& splitter);
  void AddButtons(MControl& panel, std::initializer_list<Command> commands);
  void Run(void (MPresetWindow::*command)());

  // Reads the library again, and selects the folder, or the top when it is gone. Answers its node.
  MPresetTree& Reload(const MPresetFolder& selected);
  void SelectFolder(MPresetTree& folder);
  void SelectCurrentPreset();
  void SelectPreset(const MXMLItem* preset);  // none when the list doesn't show it
  void EnablePresetButtons();
  MXMLItem& GetSelectedFolder() const;
  MXMLItem* GetSelectedPreset() const;
  // Modal. True only when the user agrees and this window still lives.
  bool Confirm(const MString& question);
  bool ConfirmFor(const MPresetEntry& preset, const char* question);  // and names it
  bool AskForName(const char* prompt, MString& name);
  std::optional<MString> AskForFile(bool saves);

  void OnLoad();
  void OnStoreNew();
  void OnReplace();
  void OnDelete();
  void OnStored(const MPresetReference& preset);

  void OnNewFolder();
  void OnRenameFolder();
  void OnDeleteFolder();
  void OnExportFolder();
  void OnImportFolder();

  MPresetManagerBase& m_manager;
  const MPresetContent m_content;
  std::unique_ptr<MXMLItem> m_library;
  MTreeControlT<MPresetTree>* m_tree = nullptr;
  MListBox* m_list = nullptr;
  std::vector<MXMLItem*> m_presets;         // of the list's rows
  const MXMLItem* m_shownFolder = nullptr;  // that they are in
  MList<MControl*> m_folderButtons;         // that need a folder other than the top
  MList<MControl*> m_presetButtons;         // that need a selected preset
};
