// A window that shows one long text, and scrolls it: the help window.
#pragma once

#include "gui/controls/MWindow.h"
#include "widgets/buttons/buttonRows.h"

class MViewerWindow : public MWindow {
 public:
  // Without a title it is called "Information".
  MViewerWindow(MControl* ownerControl, const MString& windowName, const MContentDataRef& content, const MString& title,
                bool appWindow);

  MOkCancelButtons buttons;
};

// These are modal. The second answers whether the user wants to see the documentation in a web browser.
void ShowHelpViewer(const MContentDataRef& content, MControl* owner, const MString& title = {});
bool ShowHelpViewerWithBrowserButton(const MContentDataRef& content, MControl* owner, const MString& title = {});
