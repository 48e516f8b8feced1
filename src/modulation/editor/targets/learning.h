// What the buttons of modulators and multiparameters have in common: teaching them their targets.
#pragma once

#include <functional>

#include "gui/content/MContentDataRef.h"
#include "modulation/targets/MParameterToEditContainer.h"

class MButton;
class MMenu;

// Ends the learning, or else lets the user start it from a modal menu. Entries that `addEntries` adds have values from
// 10 on. Answers such a value when one is chosen, else MMenu::kNothingChosen, also when the anchor has been deleted.
template <class Target>
int32_t ShowLearnMenu(MParameterToEditContainer<Target>& container, MControl& anchor,
                      const std::function<void(MMenu&)>& addEntries = {});

// The pencil on the right of the button. Its click, and a right click on either, are the request.
MButton& AddLearnButton(MButton& button, const MString& help, const std::function<void()>& onRequest);

MContentDataRef MakeLearnerCaption(const MString& name, bool isRecording);
