/*
 * Starts and ends the recording of targets into a container, and builds the parts of a button that
 * ask for it. A request during recording ends it without a menu; otherwise a modal menu either
 * starts it or hands the value of an extra entry back to the caller.
 */
#include "modulation/editor/targets/learning.h"

#include "core/text/Translate.h"
#include "gui/layouts/layouts.h"
#include "widgets/buttons/MButton.h"
#include "widgets/menus/MMenu.h"

template <class Target>
int32_t ShowLearnMenu(MParameterToEditContainer<Target>& container, MControl& anchor,
                      const std::function<void(MMenu&)>& addEntries) {
  if (container.IsRecording()) {
    container.EndLearn();
    return MMenu::kNothingChosen;
  }
  enum : int32_t { kLearn, kClearAndLearn };
  MMenu menu;
  menu.AddEntry(Translate("Learn"), Translate("Records any parameters including ranges."), MStdIcon::Pencil, kLearn);
  menu.AddEntry(Translate("Clear & Learn"), Translate("Clears current parameters and then records parameters."),
                MStdIcon::Pencil, kClearAndLearn);
  if (addEntries) addEntries(menu);

  // The anchor may be deleted while the menu is open; in that case the container is left alone.
  const MLifeGuard alive(anchor);
  if (menu.ShowModal(&anchor) != MModalValue::Ok || !alive) return MMenu::kNothingChosen;
  const int32_t choice = menu.GetResultValue();
  // The own entries are 0 and 1, so an added entry such as 10 goes back to the caller and starts
  // no recording.
  if (choice > kClearAndLearn) return choice;
  container.StartLearn(choice == kClearAndLearn);
  return MMenu::kNothingChosen;
}

// The template's body is in this file only, so another kind of target needs its own instantiation
// here to link.
template int32_t ShowLearnMenu(MParameterToEditContainer<MLFOParameter>&, MControl&,
                               const std::function<void(MMenu&)>&);
template int32_t ShowLearnMenu(MParameterToEditContainer<MMultiParameterParameter>&, MControl&,
                               const std::function<void(MMenu&)>&);

MButton& AddLearnButton(MButton& button, const MString& help, const std::function<void()>& onRequest) {
  auto& pencil = button.AddLayout<MLayoutRight>().Add<MButton>("Menu", MStdIcon::Pencil, onRequest);
  pencil.SetShowBackground(false);
  pencil.SetHelpText(help);
  pencil.flags.listedInParentHelp = button.flags.listedInParentHelp;
  pencil.rightClickEvent.Connect(&button, onRequest);
  button.rightClickEvent.Connect(&button, onRequest);
  return pencil;
}

MContentDataRef MakeLearnerCaption(const MString& name, bool isRecording) {
  const MContentDataRef caption(isRecording ? MString("REC") : name, MContentDataRef::kCentered);
  return isRecording ? caption.WithFont(MStdFont::Bold) : caption;
}
