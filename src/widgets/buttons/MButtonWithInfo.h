// A large button that explains itself: an icon, and beside it a bold title above a description.
#pragma once

#include <optional>

#include "widgets/buttons/MButton.h"

class MButtonWithInfo : public MButton {
 public:
  // Both texts are rich-text markup.
  MButtonWithInfo(MControl* parent, const MString& name, const MString& title, const MString& description,
                  std::optional<MStdIcon> icon = std::nullopt, Handler onClick = {});
};
