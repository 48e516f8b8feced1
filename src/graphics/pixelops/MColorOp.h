// The colour operations (MColorOp): sixteen ways in which a drawn colour joins the one below it. Every drawing routine
// exists once for each of them; its template argument says for which.
//
//   bitmap.FillCircle<MColorOp::Overlay>(centre, radius, colour);
//   WithColorOp(op, [&](auto op) { bitmap.FillCircle<op>(centre, radius, colour); });   when only the caller knows it
#pragma once

#include <type_traits>
#include <utility>

#include "values/Enumerations.h"

// How a drawn colour joins the one below it.
enum class MColorOp : int32_t {
  None,
  Alphablend,
  Modulate,
  Copy,
  Overlay,
  Color,
  Invert,
  Add,
  Subtract,
  Lighten,
  Darken,
  Difference,
  IncContrast,
  DecContrast,
  LightenByContrast,
  DarkenByContrast,
  AddAndOverflow,
};
MEMBER_NAMES(MColorOp, "None", "Alphablend", "Modulate", "Copy", "Overlay", "Color", "Invert", "Add", "Subtract",
             "Lighten", "Darken", "Difference", "IncContrast", "DecContrast", "LightenByContrast", "DarkenByContrast",
             "AddAndOverflow");

// Alphablend as the screen shows it, for the routines that copy pictures. Alphablend itself loses up to one level of
// 255 each time; here a transparent pixel changes nothing, and an opaque one arrives as it is.
inline constexpr MColorOp kAlphablendExact = static_cast<MColorOp>(17);

// Calls draw with the operation as a constant. None and what is no operation draw nothing.
template <class Draw>
void WithColorOp(MColorOp op, Draw draw) {
  [&]<int... i>(std::integer_sequence<int, i...>) {
    (void)((op == MColorOp(i + 1) && (draw(std::integral_constant<MColorOp, MColorOp(i + 1)>()), true)) || ...);
  }
  (std::make_integer_sequence<int, 16>());
}
