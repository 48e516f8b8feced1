#include "widgets/files/MFileSelector.h"

#include "core/ShieldEntry.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "widgets/builtInHelp.h"
#include "widgets/files/MDirectoryTreeControl.h"
#include "widgets/files/MFileListBox.h"
#include "widgets/files/fileCommands.h"
#include "widgets/scrolling/MSplitter.h"

namespace {

constexpr int32_t kMinVisibleRows = 4;
constexpr const char* kHelp =
    "<name>File selector</name> shows the folders on the left side, and the files in the selected one on the right "
    "side. With the buttons below you can create, rename and delete them, or go to the places that are used most.";

using NotifyEvent = MEvent<MOnNotifyParams>;

}  // namespace

MFileSelector::MFileSelector(MControl* parentControl, const MString& selectorName, const MString& rootPath,
                             const MFileFilterList* filters, MFileSelectorOptions options)
    : MPanel(parentControl, selectorName),
      m_folders(options.folders ? options.folders : std::make_shared<MVisitedFolders>()),
      m_filters(filters) {
  SetHelpText(Translate(kHelp));
  if (!options.folders) {
    ShieldEntry("MFileSelector::MFileSelector create root path", [&] { MFile::CreatePath(rootPath); });
  }

  MSplitter* splitter = options.tree ? &AddClient<MSplitter>("splitter") : nullptr;
  MControl& holder = splitter ? *splitter : static_cast<MControl&>(*this);
  CreateTree(holder, rootPath, options);
  CreateList(holder, options);
  if (splitter) {
    splitter->flags.useParentHelp = true;
    splitter->SetGridSize(2, 1);
    splitter->SetCellControl(0, 0, m_tree);
    splitter->SetCellControl(1, 0, m_list);
  } else {
    m_tree->SetVisible(false);
    SetClientControl(m_list);
  }
}

void MFileSelector::CreateTree(MControl& holder, const MString& rootPath, const MFileSelectorOptions& options) {
  m_tree = &holder.Add<MDirectoryTreeControl>("DirectoryTree", rootPath,
                                              MDirectoryTreeOptions{.icons = options.treeIcons, .folders = m_folders});
  m_tree->flags.useParentHelp = true;
  m_tree->minVisibleRows = kMinVisibleRows;
  if (options.captions) m_tree->SetCaption(Translate("Directory tree"));
  if (options.directoryButtons) m_tree->AddCommandButtons();

  m_tree->SelectEvent.Connect(this, [this] {
    // Restoring the state has listed it already.
    if (m_list->IsEnabled() && m_list->GetDirectory() == GetSelectedPath()) return;
    if (WaitForFolders(*this, m_folders, GetSelectedPath())) Refresh();
  });
  m_tree->SelectEvent.Connect(&DirectoryChangeEvent, &NotifyEvent::Forward);
  m_tree->SelectEvent.Connect(&changeEvent, &NotifyEvent::Forward);
}

void MFileSelector::CreateList(MControl& holder, const MFileSelectorOptions& options) {
  const bool icons = options.listIcons && (options.listIconsForOneExtension || !HasOneExtension(m_filters));
  m_list = &holder.Add<MFileListBox>("FileList", MFileListOptions{.icons = icons, .folders = m_folders});
  m_list->flags.useParentHelp = true;
  m_list->minVisibleRows = kMinVisibleRows;
  if (options.captions) m_list->SetCaption(Translate("Available files"));
  if (options.fileButtons) m_list->AddCommandButtons();

  m_list->SelectEvent.Connect(&changeEvent, &NotifyEvent::Forward);
  m_list->leftClickEvent.Connect(this, [this] { FileClickEvent.Post(&g_EventProcessor, {nullptr, m_list}); });
  m_list->leftDoubleClickEvent.Connect(this, [this] {
    if (m_list->GetCurrentItem()) FileChooseEvent.Post(&g_EventProcessor, {nullptr, this});
  });
}

void MFileSelector::Refresh(const MString& fileName) {
  try {
    m_list->SetDirectory(GetSelectedPath(), m_filters);
  } catch (const MException&) {
    m_list->SetEnabled(false);
    return;
  }
  m_list->SetEnabled(true);
  SelectFile(fileName);
}

void MFileSelector::SelectFile(const MString& fileName) { m_list->SelectOnly(m_list->FindItem(fileName), false); }

void MFileSelector::SetPath(const MString& directory, const MString& fileName) {
  m_tree->SelectRelativePath(directory, false);
  Refresh(fileName);
}

void MFileSelector::SetFilters(const MFileFilterList* filters) {
  m_filters = filters;
  Refresh(GetFileName());
}

void MFileSelector::SetMinVisibleRows(int32_t rows) { m_tree->minVisibleRows = m_list->minVisibleRows = rows; }

MString MFileSelector::GetRootPath() const { return m_tree->GetRootPath(); }
MString MFileSelector::GetDirectory() const { return m_tree->GetItemPath(m_tree->GetSelectedItem()); }
MString MFileSelector::GetSelectedPath() const { return m_tree->GetSelectedPath(); }
MString MFileSelector::GetFileName() const { return m_list->GetCurrentItemText(); }

// The list can only find its file once it shows the directory that the tree has restored.
void MFileSelector::LoadState(MXMLItem& state) {
  LoadStateWithout(*m_list, state);
  Refresh();
  LoadStateWithout(*m_tree, state);
}

void MFileSelector::LoadStateWithout(MControl& skipped, MXMLItem& state) {
  const bool tookPart = std::exchange(skipped.flags.enableSaveState, false);
  MPanel::LoadState(state);
  skipped.flags.enableSaveState = tookPart;
}

void MFileSelector::FillHelp(MXMLItem& help) {
  MPanel::FillHelp(help);
  AddBuiltInHelp(help, "File selector",
                 "File selector contains a directory tree you use to move across the file system. In many cases the "
                 "range is limited to a subtree to maintain better organisation. Next to the tree you can see list of "
                 "files present in selected directory. There is a splitter between both of them you can use to change "
                 "size of both of the lists.");
}
