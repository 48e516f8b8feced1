/*
 * Puts the preset editors' questions and waiting windows in front of the user and hands back an
 * optional, where nullopt means that there is nothing to go on with.
 */
#include "presets/editor/presetDialogs.h"

#include "core/text/Translate.h"
#include "presets/onlineExchange.h"
#include "widgets/MWeakControl.h"
#include "widgets/dialogs/MEditTextDialog.h"
#include "widgets/dialogs/WaitForThread.h"

std::optional<MString> AskNewPresetName(const MPresetManagerBase& manager, int32_t index, MControl* owner) {
  if (manager.names == MPresetNames::None) return MString();
  // The owner can be destroyed while the dialog is open. The weak reference then differs from the
  // pointer, and the name is given up.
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

std::optional<int32_t> ExchangePresetsOnline(const MPresetLibrary& library, const MString& url, MControl& owner) {
  // The job captures everything by value, the count through a shared pointer, so that nothing in
  // it hangs on this call's stack.
  const auto added = std::make_shared<int32_t>(0);
  const auto exchange = [=](MProgress& progress) { *added = ExchangeOnline(library, url, progress); };
  if (!WaitForThread(owner, Translate("Searching for internet connection for online preset exchange"), exchange))
    return std::nullopt;
  return *added;
}
