/*
 * Shows a library as a folder tree and a list, and runs the user's commands on it. Tree nodes and
 * m_presets point into m_library, so Reload replaces them together and finds the selection again
 * by names and contents instead of by pointers. A button goes through Run to its command, which
 * names its target by an MPresetFolder or MPresetEntry. Deleting, renaming and importing reload
 * before they report that the library refused, so the message appears over the present state.
 * Storing a preset closes the window instead.
 */
#include "presets/editor/MPresetWindow.h"

#include "core/MException.h"
#include "core/ShieldEntry.h"
#include "core/text/Translate.h"
#include "gui/layouts/layouts.h"
#include "io/files/MFile.h"
#include "io/streams/MStdFileStream.h"
#include "presets/editor/presetDialogs.h"
#include "presets/presetItems.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/dialogs/MEditTextDialog.h"
#include "widgets/dialogs/messages.h"
#include "widgets/files/MFileDialog.h"
#include "widgets/files/fileCommands.h"
#include "widgets/scrolling/MSplitter.h"

namespace {

constexpr char kWindowHelp[] = "<name>Preset management window</name> provides management for your presets.";
constexpr char kTreeHelp[] =
    "<name>Folders tree</name> lets you organize your presets into any number of folders. Use the buttons in the "
    "bottom to create, rename or delete subfolders.";
constexpr char kListHelp[] =
    "<name>Presets list</name> contains all presets available in selected folder. <control>Double-click</control> or a "
    "preset or use <control>Load</control> button to load a preset. Use buttons in the bottom of the list to perform "
    "additional changes.";

// After the window has shown what is there now.
[[noreturn]] void ThrowChangedMeanwhile() {
  throw MException("", Translate("Another instance has changed the presets meanwhile, so nothing was done."),
                   MExceptionGeneral);
}

void CollectClosedFolders(MPresetTree& node, std::vector<MPresetFolder>& closed) {
  // Kept as MPresetFolder, because Reload looks the folders up in a new document after these nodes
  // are gone. Closed folders below a closed one are noted too.
  if (!node.IsOpen()) closed.emplace_back(node.element);
  for (int32_t i = 0; i < node.GetChildCount(); ++i) CollectClosedFolders(*node.GetChild(i), closed);
}

}  // namespace

// --- Building

MPresetWindow::MPresetWindow(MControl& ownerControl, MPresetManagerBase& manager, MPresetContent content)
    : MWindow(&ownerControl, manager.library.GetPrefix() + "presets", Translate("Presets"), true),
      m_manager(manager),
      m_content(std::move(content)) {
  SetHelpText(Translate(kWindowHelp));
  auto& splitter = AddClient<MSplitter>("splitter");
  splitter.SetGridSize(2, 1);
  AddTree(splitter);
  AddList(splitter);
  splitter.SetCellControl(0, 0, m_tree);
  splitter.SetCellControl(1, 0, m_list);
  MCloseButton::Create(*this);

  // Needs both panels, as it asks the tree and the list for their state and then fills them.
  Reload({});
  // Compresses only the window's copy, and the count tells whether the stored library needs the
  // same. If so, the library does it on its own document, and the second Reload shows the result.
  if (CompressPresetItems(*m_library) > 0) {
    ShieldEntry("MPresetManagerT::PresetWindow", [&] { m_manager.library.CompressPresets(); });
    Reload({});
  }
  // Comes after the last Reload({}), which leaves the top selected.
  SelectCurrentPreset();
  m_list->SetFocus();
}

void MPresetWindow::AddTree(MControl& splitter) {
  m_tree = &splitter.Add<MTreeControlT<MPresetTree>>("tree");
  m_tree->SetCaption(Translate("Folders"), MCaptionType::Small);
  m_tree->SetHelpText(Translate(kTreeHelp));
  m_tree->SelectEvent.Connect(this, [this] { Actualise(); });
  // The top has neither a name to change nor a parent to be deleted from, so these two need a real
  // folder, while the others work on the top as well.
  AddButtons(*m_tree, {{"add", "Add", MStdIcon::Add, &MPresetWindow::OnNewFolder, Needs::Nothing,
                        "creates a new folder in the selected one."},
                       {"rename", "Rename", MStdIcon::Process, &MPresetWindow::OnRenameFolder, Needs::Folder,
                        "renames the selected folder."},
                       {"delete", "Delete", MStdIcon::Delete, &MPresetWindow::OnDeleteFolder, Needs::Folder,
                        "deletes the selected folder with all presets in it."},
                       {"export", "Export", MStdIcon::Save, &MPresetWindow::OnExportFolder, Needs::Nothing,
                        "saves the presets of the selected folder to a file."},
                       {"import", "Import", MStdIcon::Load, &MPresetWindow::OnImportFolder, Needs::Nothing,
                        "replaces the presets in the selected folder by those from a file."}});
}

void MPresetWindow::AddList(MControl& splitter) {
  m_list = &splitter.Add<MListBox>("listbox");
  m_list->SetCaption(Translate("Presets"), MCaptionType::Small);
  m_list->SetHelpText(Translate(kListHelp));
  m_list->SetItemHeight(MListBox::kMeasuredRows);
  m_list->SetComputeColumnCount(true);
  m_list->SetMinClientSize(150, 300);
  m_list->SelectEvent.Connect(this, [this] { EnablePresetButtons(); });
  m_list->leftDoubleClickEvent.Connect(this, [this] { Run(&MPresetWindow::OnLoad); });
  m_list->EnterEvent.Connect(this, [this] { Run(&MPresetWindow::OnLoad); });
  AddButtons(*m_list,
             {{"load", "Load", MStdIcon::Load, &MPresetWindow::OnLoad, Needs::Preset, "loads the selected preset."},
              {"add", "Add", MStdIcon::Add, &MPresetWindow::OnStoreNew, Needs::Nothing,
               "stores the current settings as a new preset in the selected folder."},
              {"replace", "Replace", MStdIcon::Process, &MPresetWindow::OnReplace, Needs::Preset,
               "replaces the selected preset with the current settings."},
              {"delete", "Delete", MStdIcon::Delete, &MPresetWindow::OnDelete, Needs::Preset,
               "deletes the selected preset."}});
}

void MPresetWindow::AddButtons(MControl& panel, std::initializer_list<Command> commands) {
  auto& row = panel.AddLayout<MLayoutBottom>();
  for (const Command& command : commands) {
    auto& button = row.Add<MButton>(command.name, MContentDataRef(Translate(command.caption), command.icon),
                                    [this, run = command.run] { Run(run); });
    button.flags.tabStop = false;
    // Joined in English first and translated as a whole: "Load" and "loads the selected preset."
    // give "<name>Load button</name> loads the selected preset." Changing a caption or a help text
    // therefore changes the text that is looked up.
    button.SetHelpText(Translate(MString("<name>") + command.caption + " button</name> " + command.help));
    if (command.needs == Needs::Folder) m_folderButtons.Append(&button);
    if (command.needs == Needs::Preset) m_presetButtons.Append(&button);
  }
}

void MPresetWindow::Run(void (MPresetWindow::*command)()) {
  // A command may close or delete the window, so the guard is asked before the window serves as
  // the message's parent.
  const MLifeGuard alive(*this);
  try {
    (this->*command)();
  } catch (const MException& error) {
    if (alive) ShowErrorMessage(error, this);
  }
}

// --- Showing the library

MPresetTree& MPresetWindow::Reload(const MPresetFolder& selected) {
  // Everything to be restored is noted first, in forms that don't depend on the old document:
  // closed folders, the topmost visible one and the selected preset.
  std::vector<MPresetFolder> closed;
  if (m_tree->GetRoot()) CollectClosedFolders(*m_tree->GetRoot(), closed);
  const MPresetTree* oldTop = m_tree->GetFirstVisibleItem();
  const MPresetFolder top = oldTop ? MPresetFolder(oldTop->element) : MPresetFolder();
  const bool hasNone = m_list->GetCurrentIndex() < 0;
  std::optional<MPresetReference> preset;
  if (MXMLItem* selectedPreset = GetSelectedPreset()) preset.emplace(*selectedPreset);

  // Read into a local, so that a failure here leaves the old tree and its document as they were.
  auto library = std::make_unique<MXMLItem>(m_manager.library.Read());
  MPresetTree& all = m_tree->SetRoot(std::make_unique<MPresetTree>(*library));
  // Only after SetRoot: the old nodes refer to elements of the old document, which must not go
  // before them. Until SelectFolder has refilled the list, m_presets still points into the old
  // one, so GetSelectedPreset can't be used in between.
  m_library = std::move(library);
  // Null when the folder has gone, as FindByData finds no node for null.
  const auto find = [&](const MPresetFolder& folder) { return all.FindByData(folder.Find(*m_library)); };
  for (const MPresetFolder& folder : closed) {
    if (MPresetTree* node = find(folder)) node->SetOpen(false);
  }
  m_tree->Actualise();
  m_tree->SetFirstVisibleItem(find(top));
  MPresetTree* node = find(selected);
  SelectFolder(node ? *node : all);
  // A row's number stays only where its preset has gone.
  const MList<MXMLItem*> presets = CollectPresetItems(*m_library);
  const int32_t index = preset ? preset->Find(presets) : -1;
  // Actualise has just met a folder at a new address and so turned "no row" into row 0; hasNone
  // undoes that. A preset found in another folder than the shown one ends with no selection. When
  // it is gone, the row number stays: after deleting row 2 of 5, the next preset is selected, now
  // in row 2.
  if (hasNone || index >= 0) SelectPreset(hasNone ? nullptr : presets[index]);
  return *m_tree->GetSelectedItem();
}

void MPresetWindow::SelectFolder(MPresetTree& folder) {
  m_tree->OpenParents(&folder, true);
  m_tree->SetSelectedItem(&folder, false);
  m_tree->EnsureVisible(&folder);
  // Last, because it fills the list from the tree's selection.
  Actualise();
}

void MPresetWindow::SelectCurrentPreset() {
  const MXMLItem* preset = m_manager.FindCurrentPreset(*m_library);
  // The node exists, since the preset comes from the same m_library that the tree was built from.
  if (preset) SelectFolder(*m_tree->GetRoot()->FindByData(preset->GetParent()));
  SelectPreset(preset);
}

void MPresetWindow::SelectPreset(const MXMLItem* preset) {
  // Positions in m_presets are row numbers. Null is never among them, so it selects nothing.
  const auto found = std::ranges::find(m_presets, preset);
  if (found == m_presets.end()) {
    m_list->SelectNone();
  } else {
    m_list->SetSelected(static_cast<int32_t>(found - m_presets.begin()), false);
  }
  EnablePresetButtons();
}

void MPresetWindow::EnablePresetButtons() { SetControlsEnabled(m_presetButtons, GetSelectedPreset() != nullptr); }

void MPresetWindow::Actualise() {
  MWindow::Actualise();
  MXMLItem& folder = GetSelectedFolder();
  // Another folder gets at least its row 0 selected, so -1 becomes 0, while the same folder keeps
  // -1. The comparison is by address, so after a Reload the same folder counts as another.
  const bool isOther = std::exchange(m_shownFolder, &folder) != &folder;
  const int32_t selected = isOther ? std::max(m_list->GetCurrentIndex(), 0) : m_list->GetCurrentIndex();
  m_list->GetItems().Clear();
  m_presets.clear();
  int32_t widest = 0;
  const MMeasureDrawer drawer(*m_list);
  for (MXMLItemIterator it(&folder, kPresetElement); MXMLItem* preset = it.Next();) {
    const std::optional<MContentDataRef> content = m_content(*preset, *this);
    // Skipped before either list grows, so that row i and m_presets[i] stay the same preset.
    if (!content) continue;
    widest = std::max(widest, (*content)->GetMinimalSize(*drawer).width);
    m_list->GetItems().Append(std::make_unique<MListBoxItem>(*content));
    m_presets.push_back(preset);
  }
  // The widest content decides for all columns: 140 gives 150.
  m_list->SetColumnWidth(widest + 10);
  m_list->Actualise();
  // The rows were cleared above, so the selection has to be set anew once they are back.
  m_list->SetSelected(selected, false);
  SetControlsEnabled(m_folderButtons, &folder != m_library.get());
  EnablePresetButtons();
}

void MPresetWindow::Realign() {
  MWindow::Realign();
  // Widths are measured while the list is filled, so a new layout needs it filled again.
  Actualise();
}

// The list can only find its place again when it has the rows of the folder that the tree finds.
void MPresetWindow::LoadState(MXMLItem& state) {
  // Two passes, each with one control left out. The first restores the tree without the list, and
  // Actualise then brings the rows of its folder; the second restores the list without the tree.
  for (MControl* left : std::initializer_list<MControl*>{m_list, m_tree}) {
    left->flags.enableSaveState = false;
    MWindow::LoadState(state);
    left->flags.enableSaveState = true;
    Actualise();
  }
  // Has the last word over the restored selection: the current preset is shown, or none.
  SelectCurrentPreset();
}

MXMLItem& MPresetWindow::GetSelectedFolder() const {
  const MPresetTree* node = m_tree->GetSelectedItem();
  // Refers into m_library, so it holds only until the next Reload.
  return node ? node->element : *m_library;
}

MXMLItem* MPresetWindow::GetSelectedPreset() const {
  return m_list->IsValidIndex(m_list->GetCurrentIndex()) ? m_presets[m_list->GetCurrentIndex()] : nullptr;
}

// --- Asking

bool MPresetWindow::Confirm(const MString& question) {
  const MLifeGuard alive(*this);
  // The guard is asked after the question, as the window may go while that is open.
  return AskQuestion(question, this, MDefaultYes) && alive;
}

bool MPresetWindow::ConfirmFor(const MPresetEntry& preset, const char* question) {
  const MString name = preset.preset.GetAttributeDefault("name", {});
  return Confirm(name.IsEmpty() ? Translate(question) : Translate(question) + "\n\n" + name);
}

bool MPresetWindow::AskForName(const char* prompt, MString& name) {
  const MLifeGuard alive(*this);
  // The name goes in as the suggestion and comes back as the user's text.
  return AskForText(Translate(prompt), name, this) && alive;
}

std::optional<MString> MPresetWindow::AskForFile(bool saves) {
  const MFileFilter filter = MakeFileFilter(Translate("Preset directories"), {"mpresets"});
  return saves ? AskForFileToSave(*this, "ExportPresets", Translate("Export preset directory"), {filter})
               : AskForFileToOpen(*this, "ExportPresets", Translate("Import preset directory"), {filter});
}

// --- Presets

void MPresetWindow::OnLoad() {
  // Double-click and Enter also come here, and they aren't disabled as the buttons are when no
  // preset is selected.
  if (MXMLItem* preset = GetSelectedPreset()) m_manager.LoadPreset(*preset);
}

void MPresetWindow::OnStoreNew() {
  const MPresetFolder folder(GetSelectedFolder());
  const std::optional<MString> name = AskNewPresetName(m_manager, m_list->GetCount(), this);
  if (name) OnStored(m_manager.AddPreset(*name, folder));
}

void MPresetWindow::OnReplace() {
  if (!GetSelectedPreset()) return;
  // Taken before the question, and describes the preset to the library, which looks for it in its
  // own document.
  const MPresetEntry entry(*GetSelectedPreset());
  if (!ConfirmFor(entry, "Are you sure you want to replace selected preset?")) return;
  const std::optional<MPresetReference> replaced = m_manager.StoreCurrentPreset(entry);
  // Another instance has changed or moved the old one, which then stays beside it.
  OnStored(replaced ? *replaced : m_manager.AddPreset(entry.preset.GetAttributeDefault("name", ""), entry.folder));
}

void MPresetWindow::OnStored(const MPresetReference& preset) {
  m_manager.SetCurrentPreset(preset);
  // No Reload is needed, as the window goes. Nothing may follow that uses it.
  Close(MModalValue::Cancel);
}

void MPresetWindow::OnDelete() {
  if (!GetSelectedPreset()) return;
  const MPresetEntry entry(*GetSelectedPreset());
  if (!ConfirmFor(entry, "Are you sure you want to delete selected preset?")) return;
  const bool isDone = m_manager.library.DeletePreset(entry);
  // Before the throw, so that the user sees what is there now; Run shows the message.
  Reload(entry.folder);
  if (!isDone) ThrowChangedMeanwhile();
}

// --- Folders

void MPresetWindow::OnNewFolder() {
  const MPresetFolder parentFolder(GetSelectedFolder());
  MString folderName = Translate("New folder ");
  if (!AskForName("Enter name of the new folder", folderName)) return;
  m_manager.library.AddFolder(parentFolder, folderName);
  MPresetTree& node = Reload(parentFolder);
  // Takes the last child for the new folder, which holds as long as AddFolder appends.
  if (node.GetChildCount() > 0) SelectFolder(*node.GetChild(node.GetChildCount() - 1));
}

void MPresetWindow::OnRenameFolder() {
  MXMLItem& shown = GetSelectedFolder();
  const MPresetFolder folder(shown);
  MString folderName = GetFolderName(shown);
  if (!AskForName("Enter new name of the folder", folderName)) return;
  // The copy follows, so that the folder and those in it are found again under the new name.
  const bool isDone = m_manager.library.RenameFolder(folder, folderName);
  if (isDone) {
    // Must be looked up before the copy gets the new name, because the manager's reference still
    // holds the old one. The element found is then turned into a new reference, which reads the
    // new folder name.
    MXMLItem* current = m_manager.FindCurrentPreset(*m_library);
    // Folders carry "Name", presets "name".
    shown.SetAttribute("Name", folderName);
    if (current) m_manager.SetCurrentPreset(MPresetReference(*current));
  }
  // Built after the renaming, so it has the new name on success and the old one otherwise.
  Reload(MPresetFolder(shown));
  if (!isDone) ThrowChangedMeanwhile();
}

void MPresetWindow::OnDeleteFolder() {
  const MXMLItem& shown = GetSelectedFolder();
  if (!shown.GetParent()) return;
  // Both are noted now, since Reload destroys the element behind `shown`.
  const MPresetFolder folder(shown), parentFolder(*shown.GetParent());
  if (!Confirm(Translate("Are you sure you want to delete selected folder including all presets and subfolders?"))) {
    return;
  }
  const bool isDone = m_manager.library.DeleteFolder(folder, &shown);
  Reload(parentFolder);
  if (!isDone) ThrowChangedMeanwhile();
}

void MPresetWindow::OnExportFolder() {
  // The contents are fixed before the user picks a file. The closure below copies the shared_ptr
  // and the path, so it doesn't depend on this function's locals.
  const auto folder = std::make_shared<MXMLItem>(m_manager.library.ExportFolder(GetSelectedFolder()));
  const std::optional<MString> path = AskForFile(true);
  if (path) static_cast<void>(WaitForFile(*this, [=] { folder->SaveToFile(*path, false, "utf-8"); }));
}

void MPresetWindow::OnImportFolder() {
  const MXMLItem& shown = GetSelectedFolder();
  const std::optional<MString> path = AskForFile(false);
  if (!path) return;
  const auto contents = std::make_shared<MXMLItem>();
  const auto read = [=] {
    MStdFileStream file(*path, MStdFileStream::ForReading);
    contents->LoadWholeFromStream(file);
  };
  if (!WaitForFile(*this, read)) return;
  // Its answer isn't used, so it can object only by throwing, which ends the command before the
  // user is asked and before anything is replaced.
  m_manager.library.CheckImport(*contents);
  if (!Confirm(Translate("This function will replace remove all presets in selected directory and replace them with "
                         "presets loaded from the file. Are you sure you want to continue?"))) {
    return;
  }
  const bool isDone = m_manager.library.ImportFolder(MPresetFolder(shown), *contents, &shown);
  // Reload({}) selects and answers the top, so the opening starts there and also reaches the
  // imported folders.
  m_tree->OpenAll(&Reload({}), true);
  if (!isDone) ThrowChangedMeanwhile();
}
