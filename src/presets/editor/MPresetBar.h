// The user's ways into a preset library: the buttons in an editor's caption, the quick menu, and the preset window.
//
//   AddPresetBar(*this, presets);                                   "Presets", previous, next
//   AddPresetBar(*this, presets, {.random = true, .content = [](MXMLItem& preset, MControl& window) { ... }});
//
// The editor refreshes itself in a handler of the manager's `presetChanged`. Window thread only.
#pragma once

#include <functional>
#include <optional>

#include "gui/content/MContentDataRef.h"
#include "presets/MPresetManager.h"

class MCaptionButton;
class MPresetWindow;

// What lists and menus show for a preset; nothing for one that doesn't fit this editor.
using MPresetContent = std::function<std::optional<MContentDataRef>(MXMLItem& preset, MControl& window)>;

struct MPresetBarOptions {
  bool random = false;          // a "Random" button stands in front
  bool opensMenu = false;       // in place of the window
  bool compact = false;         // one icon, without the arrows
  MPresetContent content = {};  // without it, presets show their names
};

class MPresetBar : public MEventTarget {
 public:
  // Adds no button yet. The owner is the control for which windows and menus open; it and the manager outlive this.
  MPresetBar(MControl& owner, MPresetManagerBase& manager, MPresetContent content = {});
  // Takes the preset window along.
  ~MPresetBar() override;

  // These add to the owner's caption. The second answers the button "Presets".
  void CreateRandomButton();
  MCaptionButton& CreatePresetBar(bool full, bool opensMenu);

  // In place of the one that was opened before. An online exchange that is due runs first.
  void OpenWindow();
  // Modal: the presets at the library's top, "Add" and "Edit". True when the user wants to edit, and when there is no
  // library to show yet; false also when this has been deleted meanwhile.
  bool ShowPresetMenu(MControl* anchor);
  void LoadRandomPreset();

 private:
  MCaptionButton& AddButton(const char* name, const MContentDataRef& content, const char* help,
                            std::function<void()> onClick);
  void AddPreset(MControl* anchor);
  // Shows the user what goes wrong.
  void Try(const std::function<void()>& action);

  MControl& m_owner;
  MPresetManagerBase& m_manager;
  MPresetContent m_content;
  std::unique_ptr<MPresetWindow> m_window;
  std::shared_ptr<void> m_life = std::make_shared<char>();
};

// A bar that goes with the control, in place of one that it had. The manager must live as long as the control shows.
MPresetBar& AddPresetBar(MControl& captioned, MPresetManagerBase& manager, const MPresetBarOptions& options = {});
