// The ways to all windows, pages and menus of the product, as the clicks that lead there from the editor. A new window
// gets a line in Way.cpp; then it is opened in EveryWindowTest, and the careless hand finds it.
#pragma once

#include <optional>
#include <span>

#include "support/windows/Desktop.h"

class MTabSet;
class MXMLItem;

// What a text in a way says. It names a control of the window in front by its name, its path or its text, or a row of
// a list or menu; "name#2" is the second of that name, or the second tab of a tab set; "name@0.2 0.5" is a spot across
// it. Before that may stand:
//   "right ", "shift ", "all "   such a click; all is with Ctrl, Alt and Shift
//   "drop "                      a sound file is dropped there
//   "unfold "                    a panel is unfolded, if it is folded
//   "?"                          it need not be there
// "close" closes the window, unless it is the editor. "(...)" around all of it prepares the way, and may change the
// state.
struct WayStep {
  enum Action { Click, RightClick, Drop, Unfold, Close };

  explicit WayStep(std::string text);
  // Nothing when there is nothing to do. Throws when what is needed does not show.
  std::optional<Spot> Aim(MControl& window) const;

  Action action = Click;
  uint8_t keys = 0;
  bool prepares = false;
  bool isOptional = false;
  std::string target;
};

struct Way {
  // On the stage, the plug-in has active presets and six channels.
  enum Place { Anywhere, OnStage };

  bool EndsIn(MControl& front) const;

  const char* title;
  std::vector<std::string> steps;
  const char* window;      // its name; most menus and boxes have none
  const char* shows = "";  // what tells it from others of that name, written like a step
  Place place = Anywhere;
};
inline void PrintTo(const Way& way, std::ostream* out) { *out << way.title; }

std::span<const Way> AllWays();
// Before the first plug-in is made. The module must be in use.
void OpenAllWays();

// The plug-ins that are made after this have the performance view; without states, they have none.
void WriteActivePresets(std::span<const MXMLItem> states);

Spot TabSpot(MTabSet& tabs, int32_t index);
