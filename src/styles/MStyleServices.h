// What styles need of the widgets, which stand above them. Whoever builds such a thing enters it here when it is
// installed; a style does without what is null.
#pragma once

#include <optional>

#include "styles/MTexturedStyle.h"

struct MStyleServices {
  // The row of buttons in a caption.
  struct CaptionBars {
    // Builds or updates the control's bar. The caption is null for a control that has none, or none any more.
    void (*attach)(MControl& control, const MTexturedStyle::Caption* caption);
    void (*forget)(MControl& control);
    MControl* (*getButtonControl)(MCaptionButton& button);
    // In the control's coordinates: what the buttons leave free (client) of the whole bar (content). Nothing while the
    // control has no bar.
    std::optional<MStyle::ClientRects> (*getRects)(MControl& control);
  };
  const CaptionBars* captionBars = nullptr;

  // The modal configuration windows; true when they have changed the style.
  bool (*editBaseStyle)(MControl* parent, MBaseStyle& style) = nullptr;
  bool (*editTexturedStyle)(MControl* parent, MTexturedStyle& style) = nullptr;
};

inline constinit MStyleServices g_StyleServices;
