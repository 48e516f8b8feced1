/*
 * Shows a control's help page in a modal viewer, writes a window's help as an HTML page, and saves
 * a picture of a window. The work goes through ReportFailure, which turns an MException into a
 * message and a false result. ViewInBrowser opens the page only when GenerateDocumentation answers
 * true.
 */
#include "widgets/help/helpCommands.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "gui/system/MWindows.h"
#include "io/files/MFile.h"
#include "io/files/MModuleData.h"
#include "richtext/help/MDocumentationWriter.h"
#include "richtext/help/helpPage.h"
#include "widgets/dialogs/messages.h"
#include "widgets/files/MFileDialog.h"
#include "widgets/help/MViewerWindow.h"

namespace {

constexpr int32_t kLastScreenshot = 99;

MModuleData GetModule() { return g_Windows->GetModule() ? *g_Windows->GetModule() : MModuleData(); }

MString ToFileName(MString name) {
  name.ReplaceAllNoCase("Vantorel ", {});
  name.ReplaceChar('/', {});
  name.ReplaceChar('\\', {});
  return name;
}

// Answers whether it worked.
template <class Work>
bool ReportFailure(MControl& owner, Work work) {
  // The work may run a modal window, and the owner can be gone when it ends; the message then
  // appears without an owner.
  const MLifeGuard alive(owner);
  try {
    work();
    return true;
  } catch (const MException& error) {
    ShowErrorMessage(error, alive ? &owner : nullptr);
    return false;
  }
}

void ViewInBrowser(MControl& control) {
  const MString name = ToFileName(control.GetName());
  // The name becomes a folder below "Documentations", and one that begins with two dots could lead
  // out of it, so it is refused before a path is created.
  if (name.Mid(0, 2) == "..") {
    throw MException("", Format(Translate("Could not create path \"{0}\"."), name), MExceptionGeneral);
  }
  const MString folder = CombinePath(ResolveRelativePath("Documentations", GetModule().GetDataPath()), name);
  MFile::CreatePath(folder);
  const MString file = CombinePath(folder, name + "_documentation.htm");
  if (GenerateDocumentation(control, file)) MFile::ExecuteWWW(file);
}

MString FindScreenshotPath() {
  const MString start = "C:/" + ToFileName(GetModule().name);
  for (int32_t number = 0;; ++number) {
    const MString path = start + MString::FromInt64(number, 10, 2, '0') + ".png";
    // If 0 to 98 are taken, 99 is returned without looking whether it exists, so the loop ends.
    if (number == kLastScreenshot || !PathExists(path)) return path;
  }
}

}  // namespace

void ShowControlHelp(MHelpMode mode, MControl& control) {
  const MHelpPage page = BuildHelpPage(control);
  // The page names the control it belongs to, and from here on that one counts, not the one passed
  // in.
  MControl& subject = *page.control;
  if (page.markup.IsEmpty()) {
    if (mode == MHelpMode::CaptionButton) {
      ShowHelpViewer(Translate("Sorry, no help is defined for this control."), subject.root);
    }
    return;
  }
  ReportFailure(subject, [&] {
    const MLifeGuard alive(subject);
    // The guard is read after the viewer has closed, since the control may have been destroyed
    // meanwhile.
    if (ShowHelpViewerWithBrowserButton(MContentDataRef::FromRichText(page.markup), subject.root) && alive) {
      ViewInBrowser(subject);
    }
  });
}

bool GenerateDocumentation(MControl& window, const MString& path) {
  return ReportFailure(window, [&] { MDocumentationWriter(window, path, GetModule()).Write(); });
}

void ExportDocumentation(MControl& window) {
  const std::optional<MString> path =
      AskForFileToSave(window, "generatedocumentation", Translate("Generate documentation"),
                       {MakeFileFilter(Translate("HTM files"), {"htm"})});
  if (path) GenerateDocumentation(window, *path);
}

void SaveScreenshot(MControl& window) {
  const MGlobalCursorGuard cursor(MStdCursor::Wait);
  ReportFailure(window, [&] {
    MBitmap picture;
    g_Windows->GetWindowSystem().CopyWindowImage(*window.root, picture);
    picture.SaveToFile(FindScreenshotPath());
  });
}
