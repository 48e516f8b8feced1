#include "widgets/files/MFileDialog.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/MLayoutSide.h"
#include "gui/xml/attributes.h"
#include "io/files/MFile.h"
#include "io/xml/MXMLItem.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/messages.h"
#include "widgets/edits/MEdit.h"
#include "widgets/files/MDirectoryTreeControl.h"
#include "widgets/files/MFileListBox.h"
#include "widgets/files/fileCommands.h"
#include "widgets/labels/MStatic.h"
#include "widgets/menus/MMenu.h"

namespace {

constexpr int32_t kVisibleRows = 16;
constexpr int32_t kEditBorder = 4;

constexpr char kWindowHelp[] =
    "<p><name>File selection window</name> serves to select a file to save data to or load from. You can see a file "
    "selector in the middle of the window. File selector contains a directory tree you use to move across the file "
    "system. In many cases the range is limited to a subtree to maintain better organisation. Next to the tree you can "
    "see list of files present in selected directory. There is a splitter between both of them you can use to change "
    "size of both of the lists.</p>";
constexpr char kPathHelp[] =
    "<name>Path</name> contains current path. Write a different one and press enter to get into it.";
constexpr char kFileNameHelp[] =
    "<name>Filename</name> contains current filename to save data to. It is modified automatically when you select an "
    "existing file or you can modify it manually.";
constexpr char kFilterHelp[] =
    "<name>Filter button</name> changes current filter, which modifies files shown in the file list. It may also "
    "define resulting file extension.";

std::optional<MString> Ask(MControl& owner, const MString& windowName, MFileDialog::Mode mode, const MString& title,
                           std::vector<MFileFilter> filters, const MFileDialogOptions& options) {
  MFileDialogOptions visited = options;
  visited.selector.folders = VisitDialogFolders(owner, windowName, options.rootPath);
  if (!visited.selector.folders) return std::nullopt;
  const MLifeGuard alive(owner);
  MFileDialog dialog(windowName, mode, title, std::move(filters), visited);
  if (dialog.ShowModal(&owner) != MModalValue::Ok || !alive) return std::nullopt;
  return dialog.GetSelectedPath();
}

MXMLItem* FindBelow(const MXMLItem& state, const char* controlName) {
  if (MXMLItem* found = state.FindSubItem(controlName)) return found;
  for (const MXMLItem* part : state.GetSubItems()) {
    if (MXMLItem* found = FindBelow(*part, controlName)) return found;
  }
  return nullptr;
}

}  // namespace

// --- Building the window

MFileDialog::MFileDialog(const MString& windowName, Mode mode, const MString& title, std::vector<MFileFilter> filters,
                         const MFileDialogOptions& options)
    : MControl(nullptr, windowName), m_firstRootPath(options.rootPath), m_filters(std::move(filters)) {
  const MRect area = GetMonitorWorkArea(nullptr);
  CreateWindow(nullptr, title);
  SetSize({area.Width() / 3, area.Height() / 3});
  flags.saveSubControlState = false;
  flags.saveStateOnResultOnly = true;
  SetCaptionButtons(MCaptionClose | MCaptionMaximize | MCaptionMinimize);
  SetHelpText(Translate(kWindowHelp));
  m_pathLostEvent.Connect(this, [this] { ShowPathError(); });

  CreatePathEdit(options.selector.tree);
  CreateSelector(options);
  MControl* fileNameLabel = mode == SaveFile ? &CreateFileNameEdit() : nullptr;
  if (!m_filters.empty()) CreateFilterButton();
  ApplyFilter();
  m_custom = &Add<MContainer>("custom");

  auto& buttons = AddLayout<MLayoutBottom>();
  auto& ok = buttons.Add<MButton>("ok", MStdIcon::Ok, [this] { OnOk(); });
  ok.SetDefaultButton();
  ok.SetHelpText(Translate("<name><img icon=ok> button</name> takes the selected file."));
  buttons.Add<MButton>("cancel", MStdButton::Cancel).SetContent(MStdIcon::Cancel);
  AddLayout<MLayoutBottom>().AddControls(*m_custom);
  if (m_filterButton) AddLayout<MLayoutBottom>().AddControls(*m_filterButton);
  if (m_fileNameEdit) AddLayout<MLayoutBottom>().AddControls(*fileNameLabel, *m_fileNameEdit);
  if (m_fileNameEdit) {
    m_fileNameEdit->SetFocus();
  } else if (options.selector.tree) {
    m_selector->GetTree().SetFocus();
  } else {
    m_selector->GetList().SetFocus();
  }
}

MFileDialog::~MFileDialog() = default;

void MFileDialog::CreatePathEdit(bool visible) {
  m_pathEdit = &Add<MEdit>("path", MString(), MEdit::WithKeyButton);
  AddLabeledControl(Translate("Path"), *m_pathEdit);
  m_pathEdit->layoutBorderY = kEditBorder;
  m_pathEdit->enterEvent.Connect(this, [this] { OnPathEntered(); });
  m_pathEdit->SetHelpText(Translate(kPathHelp));
  m_pathEdit->SetVisible(visible);
}

void MFileDialog::CreateSelector(const MFileDialogOptions& options) {
  for (const MFileFilter& filter : m_filters) m_activeFilters.Append(std::make_unique<MFileFilter>(filter));
  m_selector = &AddClient<MFileSelector>("fileselector", options.rootPath, &m_activeFilters, options.selector);
  m_selector->SetMinVisibleRows(kVisibleRows);
  m_selector->DirectoryChangeEvent.Connect(this, [this] { OnDirectoryChanged(); });
  m_selector->FileClickEvent.Connect(this, [this] { OnFileClicked(); });
  m_selector->FileChooseEvent.Connect(this, [this] { OnFileChosen(); });
}

// Answers its label.
MControl& MFileDialog::CreateFileNameEdit() {
  auto& label = Add<MStatic>("filenamelabel", Translate("Filename"));
  label.layoutRatioX = 0;
  m_fileNameEdit = &Add<MEdit>("filename", MString(), MEdit::WithKeyButton);
  m_fileNameEdit->SetLayoutBorder(kEditBorder, kEditBorder);
  m_fileNameEdit->SetHelpText(Translate(kFileNameHelp));
  return label;
}

void MFileDialog::CreateFilterButton() {
  m_filterButton = &Add<MButton>("filter", Translate("Filter"), [this] { OnFilterButton(); });
  m_filterButton->SetEnabled(CountFilters() > 1);
  m_filterButton->SetHelpText(Translate(kFilterHelp));
}

// --- Directory and file

void MFileDialog::SetPath(const MString& directory, Preset preset) {
  if (!TrySetPath(directory)) return ShowPathError();
  m_keepsPath = preset == Keep;
}

bool MFileDialog::TrySetPath(const MString& directory) {
  const bool leavesRoot = directory == ".." || directory.Mid(0, 3) == "../";
  if (leavesRoot || !m_selector->GetFolders()->Find(CombinePath(GetRootPath(), directory))) return false;
  m_selector->SetPath(directory);
  OnDirectoryChanged();
  return true;
}

void MFileDialog::ShowPathError() { ShowErrorMessage(Translate("Sorry, this directory is not accessible."), this); }

void MFileDialog::SetFileName(const MString& fileName, Preset preset) {
  m_selector->SelectFile(fileName);
  m_keptFileName = preset == Keep ? std::optional(fileName) : std::nullopt;
  CopyFileNameToEdit(fileName);
}

void MFileDialog::CopyFileNameToEdit(const MString& fileName) {
  if (!m_fileNameEdit) return;
  const bool isAppended = MLocale::CompareNoCase(GetFileExtension(fileName), GetOnlyExtension()) == 0;
  m_fileNameEdit->SetText(isAppended ? StripFileExtension(fileName) : fileName);
  m_fileNameEdit->SelectAll();
}

MString MFileDialog::GetFileName() const {
  if (!m_fileNameEdit) return m_selector->GetFileName();
  const MString typed = m_fileNameEdit->GetText();
  const MString extension = GetOnlyExtension();
  return typed.IsEmpty() || extension.IsEmpty() ? typed : AppendExtension(typed, extension);
}

MString MFileDialog::GetSelectedPath() const {
  const MString name = ReadTyped(GetFileName());
  return IsAbsolutePath(name) ? name : CombinePath(m_selector->GetSelectedPath(), name);
}

// A dialog for one folder speaks only of what lies in there.
MString MFileDialog::ReadTyped(const MString& text) const {
  return m_firstRootPath.IsEmpty() ? ReadTypedPath(text) : text;
}

void MFileDialog::OnPathEntered() {
  const MString directory = ReadTyped(m_pathEdit->GetText());
  // A whole path leads also out of the folder that a button has made the root.
  const bool isWhole = m_firstRootPath.IsEmpty() && IsAbsolutePath(directory);
  const MString root = isWhole ? MString() : GetRootPath();
  const auto folders = m_selector->GetFolders();
  if (!WaitForFolders(*this, folders, root, directory)) return;
  if (root != GetRootPath() && folders->Find(directory)) m_selector->GetTree().SetRootPath(root, false);
  SetPath(directory, UnlessRemembered);
}

void MFileDialog::OnDirectoryChanged() {
  m_pathEdit->SetText(m_firstRootPath.IsEmpty() ? ToShownPath(m_selector->GetSelectedPath()) : GetDirectory());
}

void MFileDialog::OnFileClicked() {
  if (m_selector->GetList().GetCurrentItem()) CopyFileNameToEdit(m_selector->GetFileName());
}

void MFileDialog::OnFileChosen() {
  OnFileClicked();
  OnOk();
}

void MFileDialog::OnOk() {
  const MString path = GetSelectedPath();
  const bool isSaving = m_fileNameEdit != nullptr;
  const auto exists = std::make_shared<bool>(), isDirectory = std::make_shared<bool>();
  const auto look = [=] { *exists = PathExists(path), *isDirectory = DirectoryExists(path); };
  if (RunFileOperation(*this, look) != MFileOutcome::Done) return;
  if (!IsAbsolutePath(path) || *isDirectory || (!isSaving && !*exists)) {
    return ShowInformationMessage(Translate("You have to select a file."), this);
  }
  if (isSaving && *exists) {
    const MLifeGuard alive(*this);
    const MString question = Format(Translate("Are you sure you want to rewrite file \"{0}\"?"), ToShownPath(path));
    if (!AskQuestion(question, this, MDefaultNo) || !alive) return;
  }
  Close(MModalValue::Ok);
}

// --- Filters

MString MFileDialog::GetFilterLabel(int32_t index) const {
  if (index < 0 || index >= CountFilters()) return {};
  const MFileFilter& filter = m_filters[static_cast<size_t>(index)];
  const MString extensions = filter.extensions.Join(";");
  return extensions.IsEmpty() ? filter.name : Format("{0} ({1})", filter.name, extensions);
}

// Of the current filter; empty when it has several, or none.
MString MFileDialog::GetOnlyExtension() const {
  return HasOneExtension(&m_activeFilters) ? GetDefaultExtension(m_activeFilters) : MString();
}

void MFileDialog::ApplyFilter() {
  if (m_filters.empty()) return m_selector->SetFilters(nullptr);
  m_activeFilters.Clear();
  m_activeFilters.Append(std::make_unique<MFileFilter>(m_filters[static_cast<size_t>(m_currentFilter)]));
  m_selector->SetFilters(&m_activeFilters);
  m_filterButton->SetContent(GetFilterLabel(m_currentFilter));
}

void MFileDialog::OnFilterButton() {
  m_filterMenu = std::make_unique<MMenu>(nullptr, "FilterMenu");
  for (int32_t i = 0; i < CountFilters(); ++i) m_filterMenu->AddEntry(GetFilterLabel(i), i);
  m_filterMenu->closeEvent.Connect(this, [this] { OnFilterChosen(); });
  m_filterMenu->Show(this);
}

void MFileDialog::OnFilterChosen() {
  const int32_t chosen = m_filterMenu->GetResultValue();
  if (chosen < 0 || !WaitForFolders(*this, m_selector->GetFolders(), m_selector->GetSelectedPath())) return;
  m_currentFilter = chosen;
  ApplyFilter();
}

// --- What is remembered

bool MFileDialog::SaveState(MXMLItem& state) {
  MControl::SaveState(state);
  m_selector->SaveState(*state.GetOrAddSubItem("Selector"));
  m_custom->SaveState(*state.GetOrAddSubItem("Custom"));
  if (CountFilters() > 1) state.SetAttributeInt("filterindex", m_currentFilter);
  // As the next dialog will see it, whose root is not the folder that the user may have jumped to.
  state.SetAttribute("Path", m_firstRootPath.IsEmpty() ? m_selector->GetSelectedPath() : GetDirectory());
  state.SetAttribute("FileName", GetFileName());
  return true;
}

void MFileDialog::LoadState(MXMLItem& state) {
  const MString presetDirectory = GetDirectory();
  MControl::LoadState(state);
  // Before the selector, which lists the remembered folder.
  if (const std::optional<int32_t> index = FindIntAttribute(state, "filterindex"); index && CountFilters() > 1) {
    const int32_t last = std::exchange(m_currentFilter, std::clamp(*index, 0, CountFilters() - 1));
    if (m_currentFilter != last) ApplyFilter();
  }
  if (MXMLItem* selector = state.FindSubItem("Selector"); selector && !m_keptFileName) m_selector->LoadState(*selector);
  if (MXMLItem* custom = state.FindSubItem("Custom")) m_custom->LoadState(*custom);

  const MString directory = m_keepsPath ? presetDirectory : state.GetAttributeDefault("Path", GetDirectory());
  if (directory == GetDirectory()) {
    OnDirectoryChanged();
  } else if (!TrySetPath(directory)) {
    OnDirectoryChanged();
    m_pathLostEvent.Post(&g_EventProcessor, {nullptr, this});
  }
  const MString fileName = m_keptFileName.value_or(state.GetAttributeDefault("FileName", GetFileName()));
  m_selector->SelectFile(fileName);
  CopyFileNameToEdit(fileName);
}

// --- For callers

MFileFilter MakeFileFilter(const MString& name, std::initializer_list<MString> extensions) {
  MFileFilter filter{name, {}};
  for (const MString& extension : extensions) filter.extensions.Append(extension);
  filter.extensions.Sort();
  return filter;
}

std::shared_ptr<MVisitedFolders> VisitDialogFolders(MControl& owner, const MString& windowName, const MString& rootPath,
                                                    const MString& presetDirectory) {
  const auto folders = std::make_shared<MVisitedFolders>();
  const MString stateFile = MControl(nullptr, windowName).GetStateFileName();
  const auto findPlaces = [=](MStringList& places) {
    if (!rootPath.IsEmpty()) MFile::CreatePath(rootPath);
    places.Append(presetDirectory);
    MXMLItem state;
    if (stateFile.IsEmpty() || !PathExists(stateFile) || !state.LoadFromFile(stateFile)) return;
    places.Append(state.GetAttributeDefault("Path", {}));
    if (MXMLItem* tree = FindBelow(state, "DirectoryTree")) MTreeControlBase::ListOpenItems(*tree, {}, places);
  };
  return WaitForFolders(owner, folders, rootPath, findPlaces) ? folders : nullptr;
}

std::optional<MString> AskForFileToOpen(MControl& owner, const MString& windowName, const MString& title,
                                        std::vector<MFileFilter> filters, const MFileDialogOptions& options) {
  return Ask(owner, windowName, MFileDialog::OpenFile, title, std::move(filters), options);
}

std::optional<MString> AskForFileToSave(MControl& owner, const MString& windowName, const MString& title,
                                        std::vector<MFileFilter> filters, const MFileDialogOptions& options) {
  return Ask(owner, windowName, MFileDialog::SaveFile, title, std::move(filters), options);
}
