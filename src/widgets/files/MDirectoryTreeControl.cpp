#include "widgets/files/MDirectoryTreeControl.h"

#include <algorithm>

#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "widgets/files/fileCommands.h"
#include "widgets/menus/MMenu.h"

// --- MDirectoryTreeDynamic

namespace {

constexpr MTreeItem::Options kNodes = {.computedChildren = true, .caseSensitive = true};

}  // namespace

MDirectoryTreeDynamic::MDirectoryTreeDynamic(MString path, MDirectoryTreeOptions options)
    : MTreeItemT(kNodes), name(std::move(path)), m_listing(std::move(options)) {}

MDirectoryTreeDynamic::MDirectoryTreeDynamic(const MVisitedFolders::Entry& entry, const MDirectoryTreeOptions& options)
    : MTreeItemT(kNodes),
      name(entry.name),
      m_listing(options),
      m_isFile(!entry.isDirectory),
      m_wasEmpty(options.files ? entry.isEmpty : !entry.hasDirectories) {
  if (!options.icons) return;
  m_icon = entry.icon;
  m_font = entry.font;
}

MString MDirectoryTreeDynamic::GetPath() const {
  return GetParent() ? CombinePath(GetParent()->GetPath(), name) : name;
}

MContentDataRef MDirectoryTreeDynamic::GetContent() const {
  if (!GetParent()) return MContentDataRef(Translate("Root")).WithFont(MStdFont::Italic);
  const MString text = GetParent()->GetPath().IsEmpty() ? Translate(kFileSystem) : name;
  const MContentDataRef content =
      m_icon.IsEmpty() ? MContentDataRef(text)
                       : MContentDataRef(text, m_icon.GetPicture()).WithTextFlags(MContentDataRef::kOneLine);
  return m_font ? content.WithFont(*m_font) : content;
}

void MDirectoryTreeDynamic::LoadChildren() {
  if (m_isFile) return;
  const auto entries = m_listing.folders->Find(GetPath());
  if (!entries) throw MException("", Translate("Sorry, this directory is not accessible."), MExceptionGeneral);
  for (const MVisitedFolders::Entry& entry : *entries) {
    if (IsShown(entry)) EmplaceChild(entry, m_listing);
  }
}

bool MDirectoryTreeDynamic::ProbeIsEmpty() {
  if (m_isFile) return true;
  const auto entries = m_listing.folders->Find(GetPath());
  // Whoever has listed the parent has had a look.
  if (!entries) return m_wasEmpty;
  return std::ranges::none_of(*entries, [this](const auto& entry) { return IsShown(entry); });
}

// --- MDirectoryTreeControl

MDirectoryTreeControl::MDirectoryTreeControl(MControl* parentControl, const MString& treeName, const MString& rootPath,
                                             MDirectoryTreeOptions options)
    : MTreeControlT(parentControl, treeName), m_options(std::move(options)) {
  if (m_options.icons) SetItemHeight(std::max(GetUnscaledItemHeight(), kRowHeightWithIcons));
  SetRootPath(rootPath, false);
}

MDirectoryTreeControl::~MDirectoryTreeControl() = default;

void MDirectoryTreeControl::SetRootPath(const MString& path, bool notify) {
  m_rootPath = path;
  SetRoot(std::make_unique<MDirectoryTreeDynamic>(path, m_options)).SetOpen(true);
  Actualise();
  if (!notify) return;
  PostChangeEvent();
  PostSelectEvent();
}

void MDirectoryTreeControl::GoToRoot(const MString& path) {
  if (WaitForFolders(*this, m_options.folders, path)) SetRootPath(path, true);
}

bool MDirectoryTreeControl::MayOpen(MTreeItem& item) {
  if (!WaitForFolders(*this, m_options.folders, static_cast<MDirectoryTreeDynamic&>(item).GetPath())) return false;
  // The tree may have been read anew meanwhile.
  MTreeItem* row = GetFirstItem();
  while (row && row != &item) row = GetNextVisibleItem(row);
  if (row) row->ReleaseChildren();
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
