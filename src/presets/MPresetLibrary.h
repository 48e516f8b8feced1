// The file in which the user keeps the presets of one kind. All instances of the plug-in share it, in all processes,
// and nothing in it may ever be lost. So no copy is kept and written back: every change locks the file, reads it
// afresh, changes what it was asked to, and replaces the file in one step. Readers take no lock.
//
// An object is only a name, and cheap to copy. Any thread but the audio thread.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "io/xml/MXMLItem.h"
#include "presets/MPresetReference.h"

// A folder of a library, told so that it can be found again in a newer copy. The default is the library's top.
class MPresetFolder {
 public:
  MPresetFolder() = default;
  // The root or a "Directory" element of a library's document.
  explicit MPresetFolder(const MXMLItem& folder);

  bool IsTop() const { return m_steps.empty(); }
  MXMLItem* Find(MXMLItem& root) const;  // null when it is gone
  // The folder above it that is still there, when it is gone.
  MXMLItem& FindNearest(MXMLItem& root) const;

 private:
  struct Step {
    MString name;
    int32_t namesakes;  // that stand before it
  };
  std::vector<Step> m_steps;  // from the top
};

// The same for a preset, which is known by what it holds.
struct MPresetEntry {
  // A "preset" element of a library's document.
  explicit MPresetEntry(const MXMLItem& element) : folder(*element.GetParent()), preset(element) {}

  MXMLItem* Find(MXMLItem& root) const;

  MPresetFolder folder;
  MXMLItem preset;
};

class MPresetLibrary {
 public:
  explicit MPresetLibrary(const MString& prefix) : m_prefix(prefix) {}

  const MString& GetPrefix() const { return m_prefix; }
  MString GetLibraryName() const { return m_prefix + "presets.xml"; }
  // In the user's data folder. First takes in a library that an old version has left one folder higher.
  MString GetLibraryFileName() const;

  // What can be read of it: an empty library when there is none, the beginning of a damaged one.
  MXMLItem Read() const;
  // Throws when the file is there but can't be read to its end.
  MXMLItem ReadWhole() const;

  // --- What the user changes. Each answers false, or nothing, when what it is about is gone, and throws when the
  // library can't be saved; the file is then as it was. A damaged file is first copied to its name with ".damaged".
  // What is new always finds a place: in the folder above, when its own is gone.

  // These two answer where the preset is now.
  MPresetReference AddPreset(const MPresetFolder& folder, const MXMLItem& preset) const;
  std::optional<MPresetReference> ReplacePreset(const MPresetEntry& entry, const MXMLItem& preset) const;
  bool DeletePreset(const MPresetEntry& entry) const;

  // The new folder stands last in its parent.
  bool AddFolder(const MPresetFolder& parent, const MString& name) const;
  bool RenameFolder(const MPresetFolder& folder, const MString& name) const;
  // These two take away all that the folder holds. With `shown`, what the user has seen of it, they do so only while
  // that is all. What stands in the root of `contents` replaces it.
  bool DeleteFolder(const MPresetFolder& folder, const MXMLItem* shown = nullptr) const;
  bool ImportFolder(const MPresetFolder& folder, const MXMLItem& contents, const MXMLItem* shown = nullptr) const;

  // What the file of a folder holds, and what finds out whether such a file is one for this library; else it throws.
  MXMLItem ExportFolder(const MXMLItem& folder) const;
  void CheckImport(const MXMLItem& contents) const;

  // --- What nobody has asked for. These throw for a damaged file, and leave it alone.

  // The change gets the document, and answers whether to save it. It must be quick: others wait.
  using Change = std::function<bool(MXMLItem& root)>;
  bool Update(const Change& change) const;
  void CompressPresets() const;

 private:
  bool Edit(const Change& change) const;
  bool EditFolder(const MPresetFolder& folder, const MXMLItem* shown,
                  const std::function<void(MXMLItem&)>& change) const;
  void MergeLegacyFile(const MString& file, const MString& legacy) const;

  MString m_prefix;
};
