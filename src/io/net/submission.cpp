#include "io/net/submission.h"

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "io/net/MHTTPStream.h"
#include "io/net/url.h"
#include "io/streams/MMD5Stream.h"
#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLItem.h"

MString MD5Text(const MString& text) {
  const MSharedBuffer bytes = text.ToAnsiBuffer(false);
  MMD5Stream digest;
  digest.Write(bytes.Data(), bytes.Size());
  digest.Finish();
  return digest.GetDigestText();
}

void SubmitForm(const MSubmissionTarget& target, const MString& text, const MString& email,
                const MString& attachmentName, const MString& attachment, bool isHexadecimal) {
  MHTTPFields fields;
  fields.Append({"email", email});
  fields.Append({"text", text});
  fields.Append({"subject", target.subject});
  fields.Append({"hash", MD5Text(target.token + target.subject + email)});
  if (!attachmentName.IsEmpty()) {
    fields.Append({"attachementname", attachmentName});
    fields.Append({isHexadecimal ? "attachementhex" : "attachement", attachment});
  }

  MString host, path;
  uint16_t port;
  ParseURL(target.service, host, path, port);
  MHTTPStream reply;
  reply.OpenPost(host, path, fields, port);
  const bool isSent = reply.SendRequest(1);
  // The service says nothing when all is well.
  const MString complaint = reply.ReadAllText(false);
  if (!complaint.IsEmpty()) throw MException("", complaint.Mid(0, kLongestServerText), MExceptionGeneral);
  if (!isSent) {
    throw MException("", Format("{0} {1}", reply.GetStatus(), reply.GetStatusText()).Trimmed(), MExceptionHttp);
  }
}

void SubmitNote(const MSubmissionTarget& target, const MString& note, const MString& email) {
  if (note.IsEmpty()) throw MException("", Translate("You did not specify any note."), MExceptionGeneral);
  SubmitForm(target, note, email);
}

void SubmitPreset(const MSubmissionTarget& target, const MXMLItem& preset, const MString& presetName,
                  const MPresetAuthor& author) {
  MString text = "TESTING PRESET\n";
  const auto append = [&](const char* label, const MString& value) {
    if (!value.IsEmpty()) text.Append(label + value + "\n");
  };
  append("Name: ", author.name);
  append("E-mail: ", author.email);
  append("WWW: ", author.website);
  append("Notes: ", author.notes);

  MMemoryStream document;
  preset.SaveToStream(document, true, "utf-8");
  SubmitForm(target, text, author.email, presetName, document.ReadAllHex(true), true);
}
