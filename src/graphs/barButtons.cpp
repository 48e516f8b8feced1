/*
 * Creates a styled button in the layout that the parent got last, so the parent needs at least one
 * beforehand.
 */
#include "graphs/barButtons.h"

#include "gui/layouts/MLayout.h"

MButton& AddBarButton(MControl& parent, const MString& name, const MContentDataRef& content, const MString& help) {
  auto& button = parent.layouts[parent.layouts.Count() - 1]->Add<MButton>(name, content);
  button.SetShowBackground(false);
  button.flags.ratioFromMinimalSize = true;
  button.SetFont(MStdFont::Bold);
  button.SetHelpText(help);
  return button;
}
