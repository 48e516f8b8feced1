// A label on a gradient from top to bottom, perhaps with a line along some of its edges: a heading, a warning, the
// ground of a group of controls. A press on it posts its changeEvent; with `flags.passive` cleared it also looks like a
// link. Its owner sets the fields directly.
#pragma once

#include <optional>

#include "widgets/labels/MStatic.h"

class MPanelGradient : public MStatic {
 public:
  // A colour of the style, made lighter or darker.
  struct Shade {
    MStdColor color;
    float brightness = 1;
  };

  MPanelGradient(MControl* parent, const MString& name, MContentDataRef content = "");

  Shade topShade{MStdColor::Light};
  Shade bottomShade{MStdColor::Dark};
  // These take the place of the shades, unless their alpha is 0.
  MColor ownTopColor;
  MColor ownBottomColor;
  std::optional<Shade> leftLine, topLine, rightLine, bottomLine;

  void Paint(MDrawer& drawer) override;
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;

 protected:
  virtual void OnClick() { PostChangeEvent(); }
};

// White on dark red.
class MPanelGradientRed : public MPanelGradient {
 public:
  MPanelGradientRed(MControl* parent, const MString& name, MContentDataRef content = "");
};

// White on black.
class MPanelGradientBlack : public MPanelGradient {
 public:
  enum Border : bool { Tight = false, Bordered = true };

  MPanelGradientBlack(MControl* parent, const MString& name, MContentDataRef content = "", bool bordered = Bordered);
};
