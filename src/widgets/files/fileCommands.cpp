#include "widgets/files/fileCommands.h"

#include "core/ShieldEntry.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "gui/layouts/MLayout.h"
#include "io/files/MFile.h"
#include "platform/folders.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/MEditTextDialog.h"
#include "widgets/dialogs/WaitForThread.h"
#include "widgets/dialogs/messages.h"
#include "widgets/files/MDirectoryTreeControl.h"

namespace {

void Visit(const std::shared_ptr<MVisitedFolders>& folders, const MString& rootPath, const MString& place) {
  MDirectoryTreeDynamic root(rootPath, {.folders = folders});
  MStringList names;
  place.Split(u'/', names);
  MDirectoryTreeDynamic* folder = &root;
  for (int32_t i = 0; folder; ++i) {
    folder->GetChildren();
    folder = i < names.Count() ? folder->FindChild(names[i]) : nullptr;
  }
  folders->Find(CombinePath(rootPath, place));  // as it was written
}

}  // namespace

bool HasOneExtension(const MFileFilterList* filters) {
  if (!filters) return false;
  int32_t count = 0;
  for (const MFileFilter* filter : *filters) count += filter->extensions.Count();
  return count == 1;
}

MString ReadTypedPath(const MString& text) {
  if (text == "~" || text.Mid(0, 2) == "~/") return PathFromNative(GetHomeFolder()) + text.Mid(1);
  return text.Mid(0, 1) == "/" ? PathFromNative(PathToNative(text)) : text;
}

bool IsAbsolutePath(const MString& path) {
  return MLocale::CompareNoCase(path.Mid(0, 2), "C:") == 0 && (path.Length() == 2 || path[2] == u'/');
}

bool WaitForFolders(MControl& owner, std::shared_ptr<MVisitedFolders> folders, const MString& rootPath,
                    const MString& place) {
  return WaitForFolders(owner, std::move(folders), rootPath, [=](MStringList& places) { places.Append(place); });
}

bool WaitForFolders(MControl& owner, std::shared_ptr<MVisitedFolders> folders, const MString& rootPath,
                    FindPlaces findPlaces) {
  const auto found = std::make_shared<MVisitedFolders>();
  const auto visit = [=](MProgress&) {
    MStringList places;
    places.Append({});
    ShieldEntry("WaitForFolders", [&] { findPlaces(places); });
    for (const MString& place : places) Visit(found, rootPath, place);
  };
  if (!WaitForThread(owner, Translate("Reading folders"), visit, kQuietFileMs)) return false;
  folders->Take(*found);
  return true;
}

void AddCommandButton(MLayout& row, const MString& name, const char* caption, bool noBackground,
                      std::function<void()> command) {
  auto& button = row.Add<MButton>(name, Translate(caption), std::move(command));
  button.flags.tabStop = false;
  button.flags.useParentHelp = true;
  button.SetShowBackground(!noBackground);
}

std::optional<MString> AskForName(MControl& owner, const MString& prompt, const MString& name) {
  const MLifeGuard alive(owner);
  MString answer = name;
  if (!AskForText(prompt, answer, &owner) || !alive) return std::nullopt;
  return answer.Trimmed();
}

std::optional<MString> AskForNewName(MControl& owner, const MString& name, bool isDirectory) {
  const MString prompt = isDirectory ? Translate("Rename directory \"{0}\" to") : Translate("Rename file \"{0}\" to");
  return AskForName(owner, Format(prompt, name), name);
}

bool ConfirmDeletion(MControl& owner, const MString& name, bool isDirectory) {
  const MLifeGuard alive(owner);
  const MString question = isDirectory
                               ? Translate("Are you sure you want to delete directory \"{0}\" and all subdirectories?")
                               : Translate("Are you sure you want to delete file \"{0}\"?");
  return AskQuestion(Format(question, name), &owner, MDefaultNo) && alive;
}

bool WaitForFile(MControl& owner, std::function<void()> operation) {
  const auto work = [operation = std::move(operation)](MProgress&) { operation(); };
  return WaitForThread(owner, Translate("Waiting for the folder"), work, kQuietFileMs);
}

MFileOutcome RunFileOperation(MControl& owner, std::function<void()> operation) {
  try {
    return WaitForFile(owner, std::move(operation)) ? MFileOutcome::Done : MFileOutcome::GivenUp;
  } catch (const MException& error) {
    ShowErrorMessage(error, &owner);
    return MFileOutcome::Failed;
  }
}
