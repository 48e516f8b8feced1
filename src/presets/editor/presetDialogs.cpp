#include "presets/editor/presetDialogs.h"

#include "core/text/Translate.h"
#include "presets/onlineExchange.h"
#include "widgets/MWeakControl.h"
#include "widgets/dialogs/MEditTextDialog.h"
#include "widgets/dialogs/MProgressWindow.h"

std::optional<MString> AskNewPresetName(const MPresetManagerBase& manager, int32_t index, MControl* owner) {
  if (manager.names == MPresetNames::None) return MString();
  const MWeakControl asker(owner);
  MString name = Translate("Preset ") + MString::FromInt64(index + 1);
  do {
    if (!AskForText(Translate("Enter name of the new preset"), name, owner) || asker.Get() != owner)
      return std::nullopt;
  } while (name.IsEmpty());
  return name;
}

std::optional<MContentDataRef> GetPresetNameContent(const MXMLItem& preset) {
  const MString* name = preset.FindAttribute("name");
  if (!name) return std::nullopt;
  return name->IsEmpty() ? "Unnamed preset" : *name;
}

int32_t ExchangePresetsOnline(const MPresetLibrary& library, const MString& url, MControl& owner) {
  // Showing it lets other code run already.
  const MPresetLibrary ownLibrary = library;
  const MString ownUrl = url;
  MProgressWindow progress(&owner, Translate("Searching for internet connection for online preset exchange"),
                           {.cancelButton = false});
  progress.Show();
  return ExchangeOnline(ownLibrary, ownUrl, progress);
}
