#include "widgets/help/MViewerWindow.h"

#include "core/text/Translate.h"
#include "gui/system/MWindows.h"
#include "widgets/scrolling/MViewer.h"

namespace {

constexpr int32_t kHelpHeight = 400;
constexpr MModalValue kViewInBrowser = MModalValue::Yes;

constexpr char kBrowserButtonHelp[] =
    "<name>View in web browser button</name> generates the documentation as HTML and opens it in your web browser. "
    "This has a few advantages. First you can control the layout, font sizes etc., the same way you are used to in "
    "your browser. Second, you can browse it offline, thus without having the software open, on your mobile for "
    "instance.";

void AddBrowserButton(MViewerWindow& window) {
  MLayout& row = *window.buttons.layout;
  auto& button = row.Add<MButton>("Generate", Translate("View in web browser"));
  button.modalValue = kViewInBrowser;
  button.SetHelpText(Translate(kBrowserButtonHelp));
  // "Ok" stays the last.
  row.RemoveControl(*window.buttons.ok);
  row.AddControl(*window.buttons.ok);
}

MModalValue RunHelpViewer(const MContentDataRef& content, MControl* owner, const MString& title, bool offersBrowser) {
  const MGlobalCursorGuard cursor(MWindows::kNoCursor);
  MViewerWindow window(owner, "help", content, title, true);
  window.flags.autoSaveState = false;
  window.minClientSizeY = kHelpHeight;
  if (offersBrowser) AddBrowserButton(window);
  return window.ShowModal(kKeepOwner);
}

}  // namespace

MViewerWindow::MViewerWindow(MControl* ownerControl, const MString& windowName, const MContentDataRef& content,
                             const MString& title, bool appWindow)
    : MWindow(ownerControl, windowName, title.IsEmpty() ? Translate("Information") : title, appWindow) {
  auto& viewer = Add<MViewer>("viewer", content, MViewer::AutoSize);
  viewer.SetControlType(MControlType::NoBackground);
  SetClientControl(&viewer);
  buttons = MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);
}

void ShowHelpViewer(const MContentDataRef& content, MControl* owner, const MString& title) {
  RunHelpViewer(content, owner, title, false);
}

bool ShowHelpViewerWithBrowserButton(const MContentDataRef& content, MControl* owner, const MString& title) {
  return RunHelpViewer(content, owner, title, true) == kViewInBrowser;
}
