/*
 * Builds the help of the value controls from a title, a description and a list of usage sentences,
 * which go to AddBuiltInHelp. Sentences that several controls share are constants, so a change to
 * one shows in each help that lists it. They describe what the controls do in ProcessEvent and
 * have to change together with it. Sentences about typing pass through UsageIf with the textEntry
 * argument.
 */
#include "widgets/values/valueHelp.h"

#include "widgets/builtInHelp.h"

namespace {

// Adjacent literals are joined without a gap, so a piece that ends between two words must bring
// its own space. Both tracker helps use this text.
constexpr const char* kTracker =
    "Tracker (also known an slider) is an alternative to common knob control. However the tracker is typically quite "
    "small, easy to use and capable of quite high precision and in most cases provides immediate text or similar "
    "representation of value you are editing.";

constexpr const char* kDrag = "<control>Click/drag using left mouse button</control> to change the value.";
// Matches the right button in MDraggedValue::ProcessEvent. The interval tracker leaves it out, as
// its right button sets the top limit.
constexpr const char* kDefault = "<control>Right mouse button</control> selects default value.";
// For controls in which the middle button starts a drag by itself, as MTracker and MValueButton do
// at MiddleDown.
constexpr const char* kFine =
    "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using <control>middle mouse "
    "button</control> or using <control>left mouse button while holding Ctrl</control> modifies the value more "
    "accurately.";
// MRotator has no case for MiddleDown. There the middle button just lowers the steps per pixel
// from 4 to 1 during a left drag, so the wording differs from kFine.
constexpr const char* kKnobFine =
    "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using <control>left mouse "
    "button while holding Ctrl or the middle mouse button</control> modifies the value more accurately.";
// Home and End become the positions 0 and 1 in MDraggedValue::ProcessStepKey.
constexpr const char* kLimits =
    "<control>Home key</control> configures minimal possible value, conversely <control>end key</control> setups a "
    "maximal one.";
// Belongs in the help of controls that call ProcessRestoreKey, as MRotator and MTracker do.
constexpr const char* kRestore =
    "<control>Esc or Backspace keys</control> restore the original value when hit during dragging.";
constexpr const char* kType = "<control>Shift + left mouse button</control> lets you edit the value as text.";

}  // namespace

void AddTrackerHelp(MXMLItem& help, bool textEntry) {
  AddBuiltInHelp(help, "Tracker", kTracker, {kDrag, kDefault, kFine, kLimits, kRestore, UsageIf(textEntry, kType)});
}

// Each button has a limit of its own here, so the shared sentences on dragging, the default and
// typing don't fit. The part about Alt follows MTracker::GetTarget.
void AddIntervalTrackerHelp(MXMLItem& help, bool textEntry) {
  AddBuiltInHelp(
      help, "Interval tracker", kTracker,
      {"<control>Click/drag using left mouse button</control> to change the bottom limit.",
       UsageIf(textEntry, "<control>Shift + left mouse button</control> lets you edit the bottom value as text."),
       "<control>Click/drag using right mouse button</control> to change the top limit.",
       UsageIf(textEntry, "<control>Shift + right mouse button</control> lets you edit the top value as text."),
       "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using <control>middle mouse "
       "button</control> or using <control>left mouse button while holding Ctrl</control> modifies the bottom limit "
       "more accurately.",
       kRestore,
       "<control>Home key</control> configures minimal possible value, conversely <control>End key</control> setups "
       "maximal one to the bottom limit. Hold <control>Alt key</control> to apply remarked tasks to the top limit."});
}

void AddKnobHelp(MXMLItem& help, bool textEntry) {
  AddBuiltInHelp(help, "Knob", "Knob is an alternative to trackers, which simulates physical knobs.",
                 {kDrag, kDefault, kKnobFine, kLimits, kRestore, UsageIf(textEntry, kType)});
}

// Leaves out kRestore, as MValueButton doesn't call ProcessRestoreKey. Its own sentence on typing
// adds the double-click.
void AddValueButtonHelp(MXMLItem& help, bool textEntry) {
  AddBuiltInHelp(help, "Value button",
                 "Value button is an alternative to the tracker and its main advantage is that it is very small. In "
                 "some cases the button simply serves as a clickable item and a menu is shown when clicked. However "
                 "mouse wheel and other controls still do work.",
                 {kDrag, kDefault, kFine, kLimits,
                  UsageIf(textEntry,
                          "<control>Shift + left mouse button</control> or <control>double-click using left mouse "
                          "button</control> lets you edit the value as text.")});
}

// Speaks of a drag without calling it vertical, which is why kFine isn't used.
void AddArrowSliderHelp(MXMLItem& help, bool textEntry) {
  AddBuiltInHelp(help, "Arrow slider",
                 "Arrow slider is an alternative to the tracker and its main advantage is that it is very small. "
                 "Therefore it is used in some graphs next to an unit axis for example.",
                 {kDrag, kDefault,
                  "<control>Mouse wheel</control>, <control>arrow keys</control> and drag using <control>middle mouse "
                  "button</control> or using <control>left mouse button while holding Ctrl</control> modifies the "
                  "value more accurately.",
                  kLimits, UsageIf(textEntry, kType)});
}

// Takes no textEntry, since none of its sentences is about typing.
void AddSwitcherHelp(MXMLItem& help) {
  AddBuiltInHelp(help, "Switcher",
                 "Switcher is an alternative to tracker or knob controls, but it has only a limited set of values.",
                 {"<control>Left mouse button</control> shows a menu with list of all possible values. This function "
                  "might be unavailable in certain cases when the number of possible values is too high.",
                  "<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> in the "
                  "control and <control>mouse-wheel</control> increase or decrease the value."});
}
