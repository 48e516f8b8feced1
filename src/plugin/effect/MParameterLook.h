// How the generic editor shows a parameter, and where.
#pragma once

#include <array>
#include <cstdint>

class MBitmap;

struct MParameterLook {
  enum class Place : uint8_t { Both, Main, Advanced };  // the editor, and the window "Advanced settings"
  enum class Presentation : uint8_t {
    Usual,
    Stepper,    // a whole number
    ItemRow,    // a list, with all its items side by side
    Button,     // a switch
    InCaption,  // a switch, in the caption of its group
  };
  struct Variant {
    int8_t columns = 0;        // above 0: this many parameters stand in a row from here on
    int8_t move = 0;           // by so many places in the order
    bool columnBreak = false;  // a group that stands beside the one before it
  };

  bool hidden = false;
  bool bold = false;
  bool enabled = true;
  Place place = Place::Both;
  Presentation presentation = Presentation::Usual;
  std::array<Variant, 3> variants;  // for sliders, knobs and value buttons

  // --- Of a group
  bool framed = true;
  bool collapsable = false;
  const MBitmap* icon = nullptr;

  void SetColumns(int8_t sliders, int8_t knobs, int8_t buttons) {
    variants[0].columns = sliders;
    variants[1].columns = knobs;
    variants[2].columns = buttons;
  }
};

// How the generic editor shares its room between the parameters and what the effect builds itself.
struct MEffectEditorLayout {
  bool fills = false;    // never scrolls
  bool isSplit = false;  // the parameters, the effect's own controls and a right part each have an area
  bool isSideBySide = false;
  bool hasNarrowRight = false;
};
