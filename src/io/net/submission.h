// Sends what a user has written, or the current settings as a preset, to the maker's web service.
//
// The service takes a form. One of its fields is a digest of the token, the subject and the e-mail address, by which it
// knows that the message comes from here. Every function returns when the service has taken the form; otherwise it
// throws, with the service's own words when it has any.
#pragma once

#include "core/text/MString.h"

class MXMLItem;

// Of what a server says, no more than this is shown to the user.
constexpr int32_t kLongestServerText = 1000;

// Where a form goes and what vouches for it.
struct MSubmissionTarget {
  MString service;  // the web address
  MString subject;
  MString token;
};

// What the author of a preset tells of himself; all of it may be empty.
struct MPresetAuthor {
  MString name;
  MString email;
  MString website;
  MString notes;
};

void SubmitForm(const MSubmissionTarget& target, const MString& text, const MString& email,
                const MString& attachmentName = {}, const MString& attachment = {}, bool isHexadecimal = false);

// Throws for an empty note, with nothing sent.
void SubmitNote(const MSubmissionTarget& target, const MString& note, const MString& email);

void SubmitPreset(const MSubmissionTarget& target, const MXMLItem& preset, const MString& presetName,
                  const MPresetAuthor& author);

// The MD5 digest of the text's 8-bit form, in upper-case hexadecimal digits.
MString MD5Text(const MString& text);
