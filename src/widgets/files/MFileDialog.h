// The modal window that asks for a file to open, or for a name to save under. It closes with Ok only for a file that
// exists, or after asking before one is overwritten. Under its name it remembers directory, file and filter.
//
//   const std::optional<MString> path =
//       AskForFileToSave(*this, "ExportPresets", Translate("Export"), {MakeFileFilter(Translate("Presets"), {"xml"})});
//   if (path) Export(*path);
//
// Whoever presets a path makes the MFileDialog himself, with what VisitDialogFolders has found, and reads
// GetSelectedPath after ShowModal. Window thread only.
#pragma once

#include <optional>
#include <vector>

#include "widgets/files/MFileSelector.h"

class MButton;
class MEdit;
class MMenu;

struct MFileDialogOptions {
  MString rootPath = {};  // the user stays below it; empty for the whole file system
  MFileSelectorOptions selector = {};
};

class MFileDialog : public MControl {
 public:
  enum Mode : bool { OpenFile = false, SaveFile = true };
  // Whether a preset value holds against the remembered one.
  enum Preset : bool { UnlessRemembered = false, Keep = true };

  // Without filters every file is listed.
  MFileDialog(const MString& windowName, Mode mode, const MString& title, std::vector<MFileFilter> filters,
              const MFileDialogOptions& options = {});
  ~MFileDialog() override;

  // The directory is seen from the root. One that cannot be reached is refused with an error box.
  void SetPath(const MString& directory, Preset preset);
  void SetFileName(const MString& fileName, Preset preset);

  MString GetSelectedPath() const;
  // When saving, a filter's only extension is appended to what was typed.
  MString GetFileName() const;
  MString GetDirectory() const { return m_selector->GetDirectory(); }
  MString GetRootPath() const { return m_selector->GetRootPath(); }
  MString GetFilterLabel(int32_t index) const;

  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  void CreatePathEdit(bool visible);
  void CreateSelector(const MFileDialogOptions& options);
  MControl& CreateFileNameEdit();
  void CreateFilterButton();

  int32_t CountFilters() const { return static_cast<int32_t>(m_filters.size()); }
  MString GetOnlyExtension() const;
  bool TrySetPath(const MString& directory);
  void ShowPathError();
  void ApplyFilter();
  void CopyFileNameToEdit(const MString& fileName);
  MString ReadTyped(const MString& text) const;
  void OnPathEntered();
  void OnDirectoryChanged();
  void OnFileClicked();
  void OnFileChosen();
  void OnFilterButton();
  void OnFilterChosen();
  void OnOk();

  const MString m_firstRootPath;  // the tree's buttons may choose another
  const std::vector<MFileFilter> m_filters;
  int32_t m_currentFilter = 0;
  MFileFilterList m_activeFilters;  // the current one alone, for the selector

  bool m_keepsPath = false;
  std::optional<MString> m_keptFileName;
  MEvent<MOnNotifyParams> m_pathLostEvent;  // the remembered one; it is told once the window shows

  MEdit* m_pathEdit = nullptr;
  MFileSelector* m_selector = nullptr;
  MEdit* m_fileNameEdit = nullptr;    // only when saving
  MButton* m_filterButton = nullptr;  // only with filters
  MControl* m_custom = nullptr;
  std::unique_ptr<MMenu> m_filterMenu;
};

// The extensions come without their dots.
MFileFilter MakeFileFilter(const MString& name, std::initializer_list<MString> extensions);

// For the dialog's selector: another thread goes wherever the dialog will look when it opens, and creates the root path
// when that is missing. Null when the owner has gone meanwhile, or the user has had enough.
std::shared_ptr<MVisitedFolders> VisitDialogFolders(MControl& owner, const MString& windowName,
                                                    const MString& rootPath = {}, const MString& presetDirectory = {});

// Both answer nothing when the user cancels, and when the owner was deleted meanwhile.
std::optional<MString> AskForFileToOpen(MControl& owner, const MString& windowName, const MString& title,
                                        std::vector<MFileFilter> filters, const MFileDialogOptions& options = {});
std::optional<MString> AskForFileToSave(MControl& owner, const MString& windowName, const MString& title,
                                        std::vector<MFileFilter> filters, const MFileDialogOptions& options = {});
