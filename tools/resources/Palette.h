// The colours of the styles. Each is given as it appears on the screen until the user chooses other main colours.
#pragma once

#include "Color.h"

// The user's four main colours, by what they tint.
enum class Role { Faces, Captions, Editors, Selectors };

// What they are until the user chooses others: the greys and the accent that are on the screen. Only hue and saturation
// count, so both styles share them, and a change of style keeps them right.
constexpr Color kMainColors[] = {Rgb(0x9AA1A9), Rgb(0x6F7780), Rgb(0xC2CAD2), Rgb(0x22AA99)};

struct Palette {
  const char* name;

  Color window;    // the ground of everything
  Color titleBar;  // of a window
  Color panel;
  Color panelBar;
  Color seam;  // around panels and graphs

  Color button;
  Color hoveredButton;
  Color edge;        // around what can be clicked
  Color strongEdge;  // the same with the focus, and around marks

  Color field;  // what is typed into, and the track of a slider
  Color graph;  // also lists

  Color accent;

  Color text;
  Color quietText;
  Color icon;
  Color shape;  // curves; at six tenths, the labels of their axes
  Color red, green, blue;

  int tints[4];  // how much of 255 each main colour is mixed in, by Role

  // What a package must hold so that the style, which tints it as it loads it, arrives at this colour.
  Color BeforeTint(const Color& wanted, Role role) const;
};

extern const Palette kLight, kDark;
