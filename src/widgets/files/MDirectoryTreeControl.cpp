#include "widgets/files/MDirectoryTreeControl.h"

#include "core/ShieldEntry.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "io/files/MDirectoryEnumerator.h"
#include "io/files/MFile.h"
#include "io/xml/MXMLItem.h"
#include "widgets/files/fileCommands.h"
#include "widgets/menus/MMenu.h"

// --- MDirectoryTreeDynamic

MDirectoryTreeDynamic::MDirectoryTreeDynamic(MString nodeName, MDirectoryTreeOptions options, bool isFile)
    : MTreeItemT({.computedChildren = true, .caseSensitive = true}),
      name(std::move(nodeName)),
      m_listing(options),
      m_isFile(isFile) {}

MString MDirectoryTreeDynamic::GetPath() const {
  return GetParent() ? CombinePath(GetParent()->GetPath(), name) : name;
}

MContentDataRef MDirectoryTreeDynamic::GetContent() const {
  if (!GetParent()) return MContentDataRef(Translate("Root")).WithFont(MStdFont::Italic);
  const MString text = GetParent()->GetPath().IsEmpty() ? Translate(kFileSystem) : name;
  const MContentDataRef content = m_icon.IsEmpty()
                                      ? MContentDataRef(text)
                                      : MContentDataRef(text, &m_icon).WithTextFlags(MContentDataRef::kOneLine);
  return m_font ? content.WithFont(*m_font) : content;
}

void MDirectoryTreeDynamic::LoadChildren() {
  if (m_isFile) return;
  AddEntries(false);
  if (m_listing.files) AddEntries(true);
}

void MDirectoryTreeDynamic::AddEntries(bool files) {
  const MString path = GetPath();
  MStringList names;
  MFile::ListDirectory(!files, files, path, {}, false, names);
  names.Sort();
  for (const MString& entry : names) {
    MDirectoryTreeDynamic& child = EmplaceChild(entry, m_listing, files);
    if (m_listing.icons && !files) child.LoadLook(CombinePath(path, entry));
  }
}

bool MDirectoryTreeDynamic::ProbeIsEmpty() {
  MDirectoryEnumerator::Entry first;
  return m_isFile || !MDirectoryEnumerator(GetPath(), true, m_listing.files).Next(first);
}

void MDirectoryTreeDynamic::LoadLook(const MString& path) {
  LoadPathIcon(path, m_icon);
  ShieldEntry("Load directory settings", [&] {
    const MString file = CombinePath(path, ".dirsettings");
    MXMLItem settings;
    if (!PathExists(file) || !settings.LoadFromFile(file)) return;
    if (const MString* fontName = settings.FindAttribute("font")) m_font = FindIdentifier<MStdFont>(*fontName);
  });
}

// --- MDirectoryTreeControl

MDirectoryTreeControl::MDirectoryTreeControl(MControl* parentControl, const MString& treeName, const MString& rootPath,
                                             MDirectoryTreeOptions options)
    : MTreeControlT(parentControl, treeName), m_options(options) {
  if (options.icons) SetItemHeight(std::max(GetUnscaledItemHeight(), kRowHeightWithIcons));
  SetRootPath(rootPath, false);
}

MDirectoryTreeControl::~MDirectoryTreeControl() = default;

void MDirectoryTreeControl::SetRootPath(const MString& path, bool notify) {
  ShowFrom(std::make_unique<MDirectoryTreeDynamic>(path, m_options), notify);
}

void MDirectoryTreeControl::GoToRoot(const MString& path) {
  const auto visited = std::make_shared<MDirectoryTreeDynamic>(path, m_options);
  if (!WaitForFolders(*this, visited)) return;
  auto newRoot = std::make_unique<MDirectoryTreeDynamic>(path, m_options);
  newRoot->TakeChildren(*visited);
  ShowFrom(std::move(newRoot), true);
}

void MDirectoryTreeControl::ShowFrom(std::unique_ptr<MDirectoryTreeDynamic> newRoot, bool notify) {
  m_rootPath = newRoot->name;
  SetRoot(std::move(newRoot)).SetOpen(true);
  Actualise();
  if (!notify) return;
  PostChangeEvent();
  PostSelectEvent();
}

bool MDirectoryTreeControl::MayOpen(MTreeItem& item) {
  const MString path = static_cast<MDirectoryTreeDynamic&>(item).GetPath();
  const auto visited = std::make_shared<MDirectoryTreeDynamic>(path, m_options);
  if (!WaitForFolders(*this, visited)) return false;
  // The tree may have been read anew meanwhile.
  MTreeItem* row = GetFirstItem();
  while (row && row != &item) row = GetNextVisibleItem(row);
  if (row) row->TakeChildren(*visited);
  return row;
}

void MDirectoryTreeControl::PostSelectEvent() { SelectEvent.Post(&g_EventProcessor, {nullptr, this}); }

MString MDirectoryTreeControl::GetSelectedPath() const {
  return GetSelectedItem() ? GetSelectedItem()->GetPath() : m_rootPath;
}

void MDirectoryTreeControl::SelectRelativePath(const MString& path, bool notify) {
  MDirectoryTreeDynamic* node = GetRoot();
  if (!node) return;
  MStringList names;
  path.Split(u'/', names);
  for (const MString& step : names) {
    MDirectoryTreeDynamic* child = node->FindChild(step);
    if (!child) break;
    node = child;
  }
  OpenParents(node, true);
  SetSelectedItem(node, notify);
  EnsureVisible(node);
}

void MDirectoryTreeControl::SelectPath(const MString& path, bool notify) {
  SelectRelativePath(GetRelativePath(path, m_rootPath), notify);
}
