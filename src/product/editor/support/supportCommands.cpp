#include "product/editor/support/supportCommands.h"

#include <optional>

#include "core/text/MDateTime.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "io/files/MFile.h"
#include "io/net/MHTTPStream.h"
#include "io/net/url.h"
#include "presets/presetItems.h"
#include "product/editor/MCustomEditor.h"
#include "product/editor/support/MNoteWindow.h"
#include "product/editor/support/MNoteWindowWithAttachement.h"
#include "product/editor/support/WaitForMaker.h"
#include "product/exchange.h"
#include "widgets/dialogs/messages.h"

using MCustomEditor = MVantorelAudioEffectPlugin::MCustomEditor;

namespace {

constexpr const char* kUpdatePath = "/updatecheck.php";
constexpr const char* kNoConnection = "Couldn't connect to Vantorel server. Please check your internet connection.";
constexpr const char* kNoteIntroduction =
    "You can use this form to contact Vantorel directly. You can present your notes, opinions, ideas, bugs or just "
    "anything you want our people to know. This way we would like to improve our software as much as possible!";

MSubmissionTarget MakeTarget(const MString& subject) {
  return {RequireWebAddress("/submitnoteprog.php"), subject, MakeSubmissionCheckText()};
}

// Nothing when the server names none.
std::optional<MString> FetchLatestVersion(const MString& service, const MString& product) {
  MString host, path;
  uint16_t port;
  ParseURL(service, host, path, port);
  MHTTPFields fields;
  fields.Append({"cmd", "check"});
  fields.Append({"product", product});
  MHTTPStream reply;
  reply.OpenGet(host, path, fields, port);
  if (!reply.SendRequest(1)) throw MException("", reply.GetStatusText(), MExceptionHttp);
  MString answer = reply.ReadRequiredLine().Trimmed();
  while (answer.IsEmpty() && reply.ReadTextLine(answer)) answer = answer.Trimmed();
  // The page on which a hotel's network asks for a password: the server hasn't been reached.
  if (answer[0] == u'<') throw MException("", answer, MExceptionHttp);
  if (MLocale::CompareNoCase(answer, "OK") != 0) return {};
  return reply.ReadRequiredLine().Mid(0, kLongestServerText);
}

}  // namespace

void CheckForUpdates(MCustomEditor& editor) {
  const MString product = editor.GetPlugin().productName;
  const auto latest = std::make_shared<std::optional<MString>>();
  const MString service = RequireWebAddress(kUpdatePath);
  try {
    if (!WaitForMaker(editor, [=] { *latest = FetchLatestVersion(service, product); })) return;
  } catch (const MException&) {
    return ShowErrorMessage(Translate(kNoConnection), &editor);
  }
  if (!*latest || MLocale::CompareNoCase(**latest, MCustomEditor::kVersionText) == 0)
    return ShowInformationMessage(Translate("No new updates have been found."), &editor);

  const MString question = Format(
      Translate("There is a newer version {0} available. Would you like to proceed to the download page?"), **latest);
  if (AskQuestion(question, &editor, MDefaultYes))
    OpenWebPage(MString(kUpdatePath) + "?cmd=redirect&product=" + EncodeURLValue(product));
}

void OpenWebPage(const MString& path) { MFile::ExecuteWWW(RequireWebAddress(path)); }

void MailToSupport(MCustomEditor& editor) {
  const MString address = RequireSupportAddress();
  try {
    MFile::ExecuteMail(address, editor.GetPlugin().productName);
  } catch (const MException&) {
    ShowInformationMessage(
        Translate("Could not open your mail client. There is probably none configured in your system."), &editor);
  }
}

void SendNoteToMaker(MCustomEditor& editor) {
  // Nobody is to write a note that has nowhere to go.
  const MSubmissionTarget target = MakeTarget(editor.GetPlugin().productName + " (prog)");
  MNoteWindow window(&editor, "note", "", {Translate(kNoteIntroduction), MContentDataRef::kWrapped});
  if (window.ShowModal(kKeepOwner) != MModalValue::Ok || !window.SendNote(target)) return;
  ShowInformationMessage(Translate("Your note has successfully been posted."), &editor);
}

void SendPresetToMaker(MCustomEditor& editor) {
  MVantorelAudioEffectPlugin& plugin = editor.GetPlugin();
  const MSubmissionTarget target = MakeTarget((plugin.productName + " (preset)").ToUpper());
  MNoteWindowWithAttachement window("SendPreset", "");
  if (window.ShowModal(&editor) != MModalValue::Ok) return;

  MXMLItem document("TESTINGPRESET");
  MXMLItem& preset = *document.GetOrAddSubItem("preset");
  plugin.StorePreset(preset);
  ForgetSamplePaths(preset);
  preset.SetAttribute("name", "TEST " + window.GetAuthor().name);
  window.StoreAuthor(*preset.GetOrAddSubItem("AUTHOR"));
  const MString attachmentName = plugin.productName + "presets" + MDateTime::Now().ToString() + ".xml";
  if (!window.SendPreset(document, target, attachmentName)) return;
  ShowInformationMessage(Translate("Your preset has successfully been submitted."), &editor);
}
