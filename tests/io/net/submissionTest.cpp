/*
 * Sends a note and a preset to a local server and checks the form that arrives, including its
 * digest. A reply counts as success when its status is good and its body empty; otherwise the body
 * or the status line becomes the message of the exception.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "io/net/submission.h"
#include "io/xml/MXMLItem.h"
#include "support/LoopbackServer.h"
#include "support/throws.h"

namespace {

using testing::ElementsAre;
using testing::EndsWith;

constexpr char kTaken[] = "HTTP/1.0 200 OK\n\n";

MSubmissionTarget Target(const LoopbackServer& server) {
  return {"http://127.0.0.1:" + MString::FromInt64(server.port) + "/notes", "Note", "42"};
}

TEST(Submission, NoteIsVouchedForByADigest) {
  LoopbackServer server({kTaken, "HTTP/1.0 200 OK\n\nno", "HTTP/1.0 500 Out of order\n\n"});
  const MSubmissionTarget target = Target(server);
  // An empty note is refused before anything is sent, so request 0 below is the one with "Hi
  // there".
  EXPECT_THROWS(SubmitNote(target, "", "a@b.cz"), "You did not specify any note.", 0);
  SubmitNote(target, "Hi there", "a@b.cz");
  // The status is 200 here, yet the body "no" makes it a refusal.
  EXPECT_THROWS(SubmitNote(target, "Hi there", ""), "no", 0);
  EXPECT_THROWS(SubmitNote(target, "Hi there", ""), "500 Out of order", 513);
  EXPECT_EQ(server.GetRequests()[0],
            "POST /notes HTTP/1.0\nContent-Type: application/x-www-form-urlencoded\nContent-Length: 83\n"
            "Host: 127.0.0.1:" +
                std::to_string(server.port) +
                "\nConnection: Close\n\n"
                "email=a%40b%2Ecz&text=Hi%20there&subject=Note&hash=161AAB29B7750949448D587FD0574C9A");
}

TEST(Submission, PresetIsAttachedAsHexadecimalText) {
  LoopbackServer server({kTaken});
  // Empty entries leave no line in the text: just the e-mail and the notes appear.
  SubmitPreset(Target(server), MXMLItem("p"), "Mine", {"", "a", "", "b"});
  // <?xml version="1.0" encoding="utf-8"?>, a line feed, <p/> and a line feed
  EXPECT_THAT(server.GetRequests(),
              ElementsAre(EndsWith("\n\nemail=a&text=TESTING%20PRESET%0AE%2Dmail%3A%20a%0ANotes%3A%20b%0A&subject=Note"
                                   "&hash=820E7C15BFED343482423C73C899D057&attachementname=Mine&attachementhex="
                                   "3C3F786D6C2076657273696F6E3D22312E302220656E636F64696E673D227574662D38223F3E0A"
                                   "3C702F3E0A")));
}

}  // namespace
