/*
 * Puts preset buttons into a control's caption and turns their clicks into calls on the preset
 * manager, a quick menu or the preset window. Clicks run through Try, which shows an MException to
 * the user. Where a dialog, a menu or an action may end with the bar deleted, a weak_ptr taken
 * from m_life beforehand tells whether members may still be touched.
 */
#include "presets/editor/MPresetBar.h"

#include "core/MException.h"
#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "io/files/MFile.h"
#include "presets/editor/MPresetWindow.h"
#include "presets/editor/presetDialogs.h"
#include "presets/onlineExchange.h"
#include "presets/presetItems.h"
#include "widgets/dialogs/messages.h"
#include "widgets/menus/MMenu.h"

namespace {

constexpr uintptr_t kBarKey = 0x52414250;  // "PBAR"

constexpr char kPresetsHelp[] =
    "<name>Presets button</name> displays a window where you can load and manage available presets. Hold "
    "<control>Ctrl</control> to load a random preset instead.";
constexpr char kPreviousHelp[] = "<name><img icon=left> button</name> loads previous preset.";
constexpr char kNextHelp[] = "<name><img icon=right> button</name> loads next preset.";
constexpr char kRandomHelp[] = "<name>Random button</name> generates random settings using existing presets.";

}  // namespace

MPresetBar::MPresetBar(MControl& owner, MPresetManagerBase& manager, MPresetContent content)
    : m_owner(owner), m_manager(manager), m_content(std::move(content)) {
  // Filled in once here, so that the menu and the window can call m_content without a test; an
  // empty std::function would throw.
  if (!m_content) m_content = [](MXMLItem& preset, MControl&) { return GetPresetNameContent(preset); };
}

// Stands here because the unique_ptr needs the whole MPresetWindow to delete it, and the header
// only declares that class.
MPresetBar::~MPresetBar() = default;

MPresetBar& AddPresetBar(MControl& captioned, MPresetManagerBase& manager, const MPresetBarOptions& options) {
  auto made = std::make_unique<MPresetBar>(captioned, manager, options.content);
  // Taken before the move, which empties `made` but leaves the bar at its address.
  MPresetBar& bar = *made;
  captioned.properties.Insert(kBarKey, std::move(made));
  if (options.random) bar.CreateRandomButton();
  bar.CreatePresetBar(!options.compact, options.opensMenu);
  return bar;
}

void MPresetBar::Try(const std::function<void()>& action) {
  // Held on the stack, since m_life itself can't be read once the action has deleted the bar.
  const std::weak_ptr<void> life = m_life;
  try {
    action();
  } catch (const MException& error) {
    if (!life.expired()) ShowErrorMessage(error, &m_owner);
  }
}

// --- The buttons

MCaptionButton& MPresetBar::AddButton(const char* name, const MContentDataRef& content, const char* help,
                                      std::function<void()> onClick) {
  MCaptionButton& button = m_owner.AddCaptionButton(name, content);
  button.infoText = Translate(help);
  button.clickEvent.Connect(this, [this, onClick] { Try(onClick); });
  return button;
}

void MPresetBar::CreateRandomButton() {
  AddButton("Random", Translate("Random"), kRandomHelp, [this] { m_manager.LoadRandomPreset(); }).separated = true;
}

MCaptionButton& MPresetBar::CreatePresetBar(bool full, bool opensMenu) {
  const MContentDataRef content =
      full ? MContentDataRef(Translate("Presets"), MStdIcon::Process).WithTextFlags(MContentDataRef::kOneLine)
           : MStdIcon::Process;
  MCaptionButton& presets = AddButton("presetbutton", content, kPresetsHelp, [this, opensMenu] {
    // Ctrl counts only where the button opens the window directly. With opensMenu the window
    // follows when the menu answers true; false may mean that the bar is gone, and then nothing
    // more is touched.
    if (!opensMenu && GetInputState() & MModifierCtrl) {
      m_manager.LoadAnyRandomPreset();
    } else if (!opensMenu || ShowPresetMenu(&m_owner)) {
      OpenWindow();
    }
  });
  // The mark goes to the last button of the group: this one when it stands alone, else the right
  // arrow.
  presets.separated = !full;
  if (full) {
    AddButton("presetprevious", MStdIcon::Left, kPreviousHelp, [this] { m_manager.StepPreset(-1); });
    AddButton("presetnext", MStdIcon::Right, kNextHelp, [this] { m_manager.StepPreset(1); }).separated = true;
  }
  return presets;
}

void MPresetBar::LoadRandomPreset() {
  Try([this] { m_manager.LoadRandomPreset(); });
}

// --- The window

void MPresetBar::OpenWindow() {
  const std::weak_ptr<void> life = m_life;
  // Nobody has asked for it, so nobody hears of its failure.
  try {
    if (!m_manager.exchangeAddress.IsEmpty() && IsOnlineExchangeDue(m_manager.library.Read())) {
      if (!ExchangePresetsOnline(m_manager.library, m_manager.exchangeAddress, m_owner)) return;
    }
  } catch (const MException&) {
  }
  if (life.expired()) return;
  // The old window goes first. With the assignment alone, the new one would be built while the old
  // one still lives, before its destructor has written down its state.
  m_window.reset();
  m_window = std::make_unique<MPresetWindow>(m_owner, m_manager, m_content);
  m_window->Show(&m_owner);
  // It shows what can be read, which is the library once the user has added to it.
  try {
    static_cast<void>(m_manager.library.ReadWhole());
  } catch (const MException& error) {
    ShowErrorMessage(error, m_window.get());
  }
}

// --- The menu

bool MPresetBar::ShowPresetMenu(MControl* anchor) {
  // Owns the elements that `presets` points to, so it has to live until the chosen one is applied.
  MXMLItem root;
  try {
    if (!PathExists(m_manager.library.GetLibraryFileName())) return true;
    root = m_manager.library.ReadWhole();
  } catch (const MException&) {
    // OpenWindow follows and reads the library once more, so the failure is shown there.
    return true;
  }

  MMenu menu;
  MList<MXMLItem*> presets;
  for (MXMLItemIterator it(&root, kPresetElement); MXMLItem* preset = it.Next();) {
    const std::optional<MContentDataRef> content = m_content(*preset, m_owner);
    if (!content) continue;
    menu.AddEntry(*content, presets.Count());
    presets.Append(preset);
  }
  // Entry values are positions in `presets`, which leaves out those without content. With 3
  // presets shown, they have 0 to 2, "Edit" has 3 and "Add" 4.
  const int32_t edit = presets.Count(), add = edit + 1;
  menu.AddEntry("Add", Translate("Stores the current settings as a new preset."), MStdIcon::Add, add);
  menu.AddEntry("Edit", Translate("Shows a preset editor providing additional features."), MStdIcon::Process, edit);
  menu.AddEntry("Close", Translate("Closes this menu."), MStdIcon::Close, MMenu::kNothingChosen);

  const std::weak_ptr<void> life = m_life;
  if (menu.ShowModal(anchor) != MModalValue::Ok || life.expired()) return false;
  const int32_t chosen = menu.GetResultValue();
  if (chosen == add) Try([&] { AddPreset(anchor); });
  // Adding may have deleted the bar, but then `chosen` is above `edit`, and what is left reads
  // only locals.
  if (chosen < edit) Try([&] { m_manager.ApplyPreset(*presets[chosen]); });
  return chosen == edit;
}

void MPresetBar::AddPreset(MControl* anchor) {
  const std::weak_ptr<void> life = m_life;
  const std::optional<MString> name = AskNewPresetName(m_manager, 0, anchor);
  // m_manager is reached through this, hence the test of `life` before it.
  if (name && !life.expired()) m_manager.AddPreset(*name);
}
