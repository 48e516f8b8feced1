/*
 * Builds the editor's main menu and carries out what is chosen in it. MakeMainMenu gives every
 * entry a number from Command, and OnMainMenuCommand gets that number back and acts on it, so the
 * two have to change together. Editor modes have no constants of their own: their numbers are
 * computed from kFirstEditorMode when the menu is built and turned back into a mode when one is
 * chosen. Simple entries go straight to the editor, the plugin or a support function, while the
 * style and the reset have helpers here because they take several steps.
 */
#include "product/editor/mainMenu.h"

#include "core/text/Translate.h"
#include "gui/style/MStyle.h"
#include "io/xml/HasSameContent.h"
#include "io/xml/MXMLItem.h"
#include "plugin/module/MModule.h"
#include "plugin/module/library.h"
#include "product/editor/ConfirmReset.h"
#include "product/editor/MCustomEditor.h"
#include "product/editor/support/supportCommands.h"
#include "product/exchange.h"
#include "styles/userSettings.h"
#include "widgets/dialogs/messages.h"
#include "widgets/menus/MMenu.h"

using MCustomEditor = MVantorelAudioEffectPlugin::MCustomEditor;

namespace {

// The values link an entry to its case in OnMainMenuCommand. The editor modes take 30 to 32,
// counted up from kFirstEditorMode, so a new command must stay out of that range.
enum Command : int32_t {
  kMIDISettings = 0,
  kStyle = 1,
  kHome = 10,
  kContactSupport = 11,
  kMailSupport = 12,
  kTutorials = 13,
  kCheckForUpdates = 15,
  kSettings = 20,
  kSetDefaultSize = 21,
  kSetDefaultSettings = 22,
  kResetSizeAndStyle = 23,
  kFirstEditorMode = 30,
};
// Bounds both the loop that adds the mode entries and the check that accepts their numbers, so
// what is offered and what is obeyed can't drift apart.
constexpr int32_t kEditorModes = 3;

// Translates the title and the help itself, so callers pass the untranslated texts.
void AddEntry(MMenu& menu, Command command, MStdIcon icon, const char* title, const MString& help) {
  menu.AddEntry(Translate(title), Translate(help), icon, command);
}

// The size entry appears if the editor can be resized in at least one direction. The two others
// don't depend on that.
void AddDefaults(MMenu& menu, const MControl& editor) {
  if (editor.flags.resizableX || editor.flags.resizableY) {
    AddEntry(menu, kSetDefaultSize, MStdIcon::Process, "Set default editor size",
             "Sets current size of the GUI as default for all new instances of this plugin.");
  }
  AddEntry(menu, kResetSizeAndStyle, MStdIcon::Process, "Reset default editor size and style",
           "Reverts to original style and default size of the GUI.");
  AddEntry(menu, kSetDefaultSettings, MStdIcon::Process, "Set default settings",
           "Sets current settings as defaults which will be used everytime the plugin is open.");
}

// The entries work like radio buttons: the one whose number equals the current mode gets the
// ticked icon. Mode 1, for instance, is added with the value 31.
void AddEditorModes(MMenu& menu, int32_t current) {
  for (int32_t mode = 0; mode < kEditorModes; ++mode) {
    menu.AddEntry(
        EnumToString(static_cast<MEditorMode>(mode)),
        Translate("Changes the editor mode for all instances of the plugin, the change may need restart of your host."),
        mode == current ? MStdIcon::CheckBoxOn : MStdIcon::CheckBoxOff, kFirstEditorMode + mode);
  }
}

void AddSupport(MMenu& menu) {
  // Picks what the help says will be opened: the configured address, or a description in words
  // when that is empty.
  const auto orElse = [](const MString& address, const char* words) { return address.IsEmpty() ? words : address; };
  AddEntry(menu, kCheckForUpdates, MStdIcon::Process, "Check for updates",
           "Checks Vantorel server for potential updates.");
  AddEntry(menu, kHome, MStdIcon::WWW, "Home", "Opens " + orElse(GetWebHost(), "Vantorel home page."));
  AddEntry(menu, kTutorials, MStdIcon::WWW, "Audio tutorials", "Opens Vantorel audio processing tutorials page.");
  AddEntry(menu, kContactSupport, MStdIcon::Pencil, "Contact support", "Lets you write a message to Vantorel.");
  AddEntry(menu, kMailSupport, MStdIcon::Mail, "Mail support",
           "Opens " + orElse(GetSupportAddress(), "a message to Vantorel") + " in your mail client.");
}

// The editor tells the host by itself when the style has changed its size.
void OnEditStyle(MControl& editor) {
  MStyle& style = editor.GetStyle();
  MXMLItem before, now;
  // This snapshot has to come before EditConfiguration, which works on the same style object.
  // Taken later, it would equal the second one and the comparison could find no difference.
  style.SaveSettings(before);
  const bool wasChanged = style.EditConfiguration(&editor);
  style.SaveSettings(now);
  // What was taken back isn't written: another process may have saved a style meanwhile.
  if (!wasChanged || !HasSameContent(before, now)) SaveUserStyle(style, g_Module->GetDataPath());
}

// Nothing is touched unless the user confirms. The default size is cleared in the plugin and the
// style is forgotten in the data folder, while the open editor keeps its look, hence the advice to
// restart the host. The message is reached only if neither call has thrown.
void ResetSizeAndStyle(MCustomEditor& editor) {
  if (!ConfirmReset("Are you sure you want to reset the default editor size and style?", editor)) return;
  editor.GetPlugin().ClearDefaultSize();
  ForgetUserStyle(g_Module->GetDataPath());
  ShowInformationMessage(Translate("Default editor size and style has successfuly been reverted to original settings. "
                                   "Please restart your host for the changes to take effect."),
                         &editor);
}

}  // namespace

// The caller owns the menu. The ticked mode and the size entry are settled here once, so a menu
// kept across a change of mode would still show the old one.
std::unique_ptr<MMenu> MakeMainMenu(MCustomEditor& editor) {
  auto menu = std::make_unique<MMenu>(&editor, "MixerModeMenu");
  AddEntry(*menu, kSettings, MStdIcon::Process, "Settings",
           "Displays plugin processing settings defining mostly audio quality and performance.");
  AddEntry(*menu, kMIDISettings, MStdIcon::Process, "MIDI settings", "Displays a setup for external MIDI controllers.");
  AddEntry(*menu, kStyle, MStdIcon::Eye, "Style",
           "Shows a style configuration, which defines appearance and size of the plugin.");
  menu->AddSeparator();
  AddDefaults(*menu, editor);
  menu->AddSeparator();
  AddEditorModes(*menu, editor.GetEditorMode());
  menu->AddSeparator();
  AddSupport(*menu);
  return menu;
}

// The fixed commands are matched first and return at once. Whatever is left is tried as an editor
// mode.
void OnMainMenuCommand(MCustomEditor& editor, int32_t command) {
  MVantorelAudioEffectPlugin& plugin = editor.GetPlugin();
  switch (command) {
    case kSettings: return editor.OpenSettingsWindow();
    case kMIDISettings: return plugin.GetView().OpenMIDISettings(-1, false);
    case kStyle: return OnEditStyle(editor);
    case kSetDefaultSize:
      // The success message comes after the change, so an exception from the change skips it.
      editor.SetDefaultSizeToCurrent();
      return ShowInformationMessage(Translate("Default editor size has successfuly been set."), &editor);
    case kSetDefaultSettings:
      plugin.SetDefaultSettingsToCurrent();
      return ShowInformationMessage(Translate("Default settings have successfuly been set."), &editor);
    case kResetSizeAndStyle: return ResetSizeAndStyle(editor);
    case kCheckForUpdates: return CheckForUpdates(editor);
    case kHome: return OpenWebPage("/plugins/product.php?id=" + plugin.productName);
    case kTutorials: return OpenWebPage("/audiotutorials/");
    case kContactSupport: return SendNoteToMaker(editor);
    case kMailSupport: return MailToSupport(editor);
  }
  // Undoes the sum made in AddEditorModes: 31 becomes mode 1. Numbers outside the range, such as
  // 33 (giving 3) or 14 (giving -16), are ignored.
  const int32_t mode = command - kFirstEditorMode;
  if (mode >= 0 && mode < kEditorModes) editor.SetEditorMode(mode);
}
