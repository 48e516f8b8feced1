/*
 * Lets the user pick one of a value's choices, from a modal window of grouped buttons or from a
 * plain menu. OpenValueMenu collects the texts, FallIntoGroups decides by their first words, and
 * the pick goes back through SelectIndex. A choice's place in the vector is the value's index
 * throughout, so the vector must not be sorted or filtered. The window is done when the call
 * returns, while the menu is handed to the caller, who owns it from then on.
 */
#include "widgets/values/valueMenu.h"

#include <algorithm>
#include <vector>

#include "core/text/MFormat.h"
#include "gui/content/MControlValue.h"
#include "gui/layouts/MLayoutSide.h"
#include "widgets/buttons/MButton.h"
#include "widgets/menus/MMenu.h"
#include "widgets/menus/MWindowMenu.h"

namespace {

constexpr size_t kFewestForGroups = 20;
constexpr int32_t kShortestTellingGroup = 5;
constexpr int32_t kFirstResult = 100;  // of the buttons, above the usual modal values

struct Choice {
  MString text;
  MString key;  // the first word, unless that starts with something else than a letter

  bool HasKeyOf(const Choice& other) const { return MLocale::CompareNoCase(key, other.key) == 0; }
  // An empty key continues nothing, so neighbours that begin with digits don't count as a group.
  bool Continues(const Choice& before) const { return !key.IsEmpty() && HasKeyOf(before); }
};
using Choices = std::vector<Choice>;

MString GetKey(const MString& text) {
  // Setting this bit turns capitals into small letters: S is 0x53 and becomes 0x73. An empty text
  // gives 0 and so no key.
  const char16_t small = text.IsEmpty() ? 0 : text[0] | 0x20;
  if (small < 'a' || small > 'z') return {};
  int32_t length = 1;
  while (length < text.Length() && text[length] != ' ') ++length;
  return text.Mid(0, length);
}

Choices GetChoices(const MValue& value) {
  Choices choices;
  for (int32_t i = 0; i < value.GetCount(); ++i) {
    const MString text = value.GetItemContent(i);
    choices.push_back({text, GetKey(text)});
  }
  return choices;
}

bool FallIntoGroups(const Choices& choices) {
  if (choices.size() < kFewestForGroups) return false;
  int32_t length = 1;
  // Stops once a run is long enough: the keys A A B B B B B give the lengths 1 2 1 2 3 4 5.
  for (size_t i = 1; i < choices.size() && length < kShortestTellingGroup; ++i) {
    length = choices[i].Continues(choices[i - 1]) ? length + 1 : 1;
  }
  return length == kShortestTellingGroup;
}

// A group gets a column of its own; what stands between two groups shares one.
void AddButtons(MControl& window, const Choices& choices) {
  MLayout* column = &window.AddLayout<MLayoutLeft>();
  bool isInGroup = true;
  for (size_t i = 0; i < choices.size(); ++i) {
    if (i == 0 || choices[i].Continues(choices[i - 1])) {
      isInGroup = true;
    } else if (isInGroup || (i + 1 < choices.size() && choices[i].HasKeyOf(choices[i + 1]))) {
      column = &window.AddLayout<MLayoutLeft>();
      isInGroup = false;
    }
    // The index as a name lets FindChild find the button of the current value. The result is
    // shifted, so choice 7 answers 107.
    column->Add<MButton>(Format("{0}", i), choices[i].text).modalValue = static_cast<MModalValue>(kFirstResult + i);
  }
}

MControl* FindChild(MControl& window, const MString& name) {
  MControl** found = std::ranges::find(window.children, name, &MControl::name);
  return found == window.children.end() ? nullptr : *found;
}

void ChooseFromGroups(MControlValue& control, const Choices& choices) {
  MWindowMenu window(control.name + "Menu");
  window.ShareStyle(&control);
  AddButtons(window, choices);
  if (MControl* present = FindChild(window, Format("{0}", control.GetValue()->GetIndex()))) present->SetFocus();
  const MPoint corner = control.GetScreenPosition();
  const MPoint pointer = control.GetMousePositionInControl();
  window.MoveWindowOnScreen({corner.x + pointer.x, corner.y + pointer.y});

  // The control may be gone by the time ShowModal returns, so the guard is set up before it and
  // asked before the control is used again.
  const MLifeGuard alive(control);
  const auto result = static_cast<int32_t>(window.ShowModal(&control));
  if (alive && result >= kFirstResult) control.SelectIndex(result - kFirstResult);
}

std::unique_ptr<MMenu> OpenList(MControlValue& control, const Choices& choices) {
  auto menu = std::make_unique<MMenu>();
  // Each entry carries its index, which the close handler below passes to SelectIndex.
  for (int32_t index = 0; const Choice& choice : choices) menu->AddEntry(choice.text, index++);
  if (const int32_t columns = control.GetValue()->GetMenuColumnCount(); columns > 0) menu->SetColumnCount(columns);
  menu->SetSelected(control.GetValue()->GetIndex(), false);
  // The handler refers to the menu object itself, which stays where it is when the unique_ptr is
  // moved to the caller.
  menu->closeEvent.Connect(&control, [&control, &list = *menu] { control.SelectIndex(list.GetResultValue()); });
  menu->Show(&control);
  return menu;
}

}  // namespace

std::unique_ptr<MControl> OpenValueMenu(MControlValue& control) {
  const Choices choices = GetChoices(*control.GetValue());
  if (!FallIntoGroups(choices)) return OpenList(control, choices);
  ChooseFromGroups(control, choices);
  // Null means that the choosing is already over, not that opening failed.
  return nullptr;
}
