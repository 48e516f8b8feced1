/*
 * Runs the exchange of presets against a server on this machine that plays back prepared replies.
 * An exchange sends one request to receive the offer and a second to upload the user's own
 * presets, and then the library file is rewritten. The tests compare that file with what it was,
 * and read the second request to see what left the computer.
 */
#include <gmock/gmock.h>

#include "core/MProgress.h"
#include "core/text/MDateTime.h"
#include "io/streams/MMemoryStream.h"
#include "presets/TestLibrary.h"
#include "presets/onlineExchange.h"
#include "support/LoopbackServer.h"
#include "support/throws.h"

namespace {

std::string Index(int index) { return "ExchangeIndex=\"" + std::to_string(index) + "\""; }
std::string Reply(const std::string& body) { return "HTTP/1.0 200 OK\r\n\r\n" + body; }

// Replies carry the document as hex digits, the same form that ReadSent decodes from an upload.
std::string Offer(const std::string& presets) {
  const std::string document = "<offer a=\"1\">" + presets + "</offer>";
  MXMLItem digits;
  digits.SetBinaryValue(document.data(), static_cast<int32_t>(document.size()), true);
  return Reply(Utf8(digits.text));
}

class OnlineExchange : public TestLibrary, MProgress {
 protected:
  // The root's 5 is the first exchange index that is still new to this library.
  OnlineExchange() { WriteLibrary(Preset("Mine") + Preset("My Preset 2") + Preset("Got", Index(3)), Index(5)); }

  int32_t Exchange(const LoopbackServer& server) {
    return ExchangeOnline(m_library, "http://127.0.0.1:" + MString::FromInt64(server.port) + kPresetExchangePath,
                          *this);
  }
  // What the second request brings.
  static MXMLItem ReadSent(LoopbackServer& server) {
    const std::string form = "\n\nid=Test&cmd=send&data=";
    const std::string& request = server.GetRequests().at(1);
    MMemoryStream bytes;
    bytes.WriteHexText(MString::CopyCString(request.c_str() + request.find(form) + form.size()));
    MXMLItem sent;
    UnpackDocument(bytes, 10000, sent);
    return sent;
  }
  void SetText(const MString&) override {}
  // Progress calls arrive in the middle of an exchange, which makes them the place to change the
  // library behind its back. The function is taken out before it is called, so it runs once.
  void SetPosition(double) override {
    if (m_meanwhile) std::exchange(m_meanwhile, {})();
  }

  static constexpr const char* kNoAccess = "Could not access the preset exchange server.";
  const std::string m_offer = Offer(Preset("Old", Index(4)) + Preset("New", Index(7)) + Preset("MINE", Index(9)) +
                                    Folder("D", Preset("X", Index(5))));
  std::function<void()> m_meanwhile;
};

TEST_F(OnlineExchange, TakesWhatIsNewAndGivesWhatIsTheUsersOwn) {
  LoopbackServer server({m_offer, Reply(" ok \nthanks")});
  EXPECT_TRUE(IsOnlineExchangeDue(m_library.Read()));
  EXPECT_EQ(Exchange(server), 2);
  // Old has 4, below 5, and is skipped; New with 7 and X with 5 are taken; MINE differs from the
  // user's Mine in case alone and is left out. The highest index offered is 9, so what was taken
  // and the root get 10, and the user's own presets are marked 0.
  EXPECT_EQ(Contents(), "Mine:0 My Preset 2:0 Got:3 New:10 D[X:10]");
  EXPECT_EQ(m_library.Read().GetRequiredAttribute("ExchangeIndex"), "10");
  EXPECT_FALSE(IsOnlineExchangeDue(m_library.Read()));

  const std::vector<std::string>& requests = server.GetRequests();
  ASSERT_EQ(requests.size(), 2u);
  EXPECT_THAT(requests[0], testing::EndsWith("\n\nid=Test&cmd=receive"));
  const MXMLItem sent = ReadSent(server);
  // "My Preset 2" stays at home, although it is marked like Mine.
  EXPECT_EQ(Describe(sent), "Mine");
  EXPECT_EQ(sent.GetRequiredAttribute("ExchangeIndex"), "5");
}

TEST_F(OnlineExchange, KeepsWhatTheUserAddsMeanwhileForTheNextTime) {
  LoopbackServer server({m_offer, Reply("OK")});
  m_meanwhile = [&] { m_presets.AddPreset("Late"); };
  m_library.CompressPresets();
  Exchange(server);
  // Late has no index yet, so it still counts as not exchanged.
  EXPECT_THAT(Contents(), testing::AllOf(testing::HasSubstr("Mine:0"), testing::HasSubstr(" Late New:10")));
}

// Not more: the next time repeats it all.
TEST_F(OnlineExchange, RemembersOnlyTheTimeWhenItFails) {
  const std::string before = ReadBytes();
  const auto expectOnlyTheTime = [&](const std::string& reply) {
    EXPECT_EQ(Contents(), "Mine My Preset 2 Got:3") << reply;
    EXPECT_EQ(m_library.Read().GetRequiredAttribute("ExchangeIndex"), "5");
    EXPECT_FALSE(IsOnlineExchangeDue(m_library.Read())) << reply;
    // Puts the old bytes back, so that the next failure starts from the same library and not from
    // one with the time already noted.
    m_folder.Write(kFile, before);
  };
  for (const std::string& reply : {std::string(), Reply(""), Reply("<html>"), m_offer.substr(0, m_offer.size() - 60)}) {
    EXPECT_THROWS(Exchange(LoopbackServer({reply})), kNoAccess, MExceptionGeneral);
    expectOnlyTheTime(reply);
  }
  // The offer was good, but a refused upload must not leave half an exchange: nothing of the offer
  // is kept either.
  EXPECT_THROWS(Exchange(LoopbackServer({m_offer, Reply("NO")})), kNoAccess, MExceptionGeneral);
  expectOnlyTheTime("the upload is refused");
  EXPECT_EQ(Exchange(LoopbackServer({Offer("<preset/>")})), 0);
  expectOnlyTheTime("a preset without a name");
}

// Where the user keeps his sounds is nobody else's business, nor what he calls the folders of presets that stay.
TEST_F(OnlineExchange, TellsNoPathsAndNoOtherFolders) {
  WriteLibrary(
      Folder("Drums", "<preset name=\"Snare\"><wave SampleFilePath=\"C:/home/ann/a.wav\" Gain=\"2\"/></preset>") +
      Folder("Secret", Preset("Preset 1") + Folder("Empty", "")));
  // The presets are packed, so the path has to be found and emptied inside packed contents too,
  // while other attributes such as Gain stay.
  m_library.CompressPresets();
  LoopbackServer server({m_offer, Reply("OK")});
  Exchange(server);
  MXMLItem sent = ReadSent(server);
  EXPECT_EQ(Describe(sent), "Drums[Snare]");
  MXMLItem snare;
  DecompressPresetItem(*CollectPresetItems(sent)[0], snare);
  const MXMLItem& wave = *snare.GetRequiredSubItem("wave");
  EXPECT_EQ(wave.GetRequiredAttribute("SampleFilePath"), "");
  EXPECT_EQ(wave.GetRequiredAttribute("Gain"), "2");
}

TEST_F(OnlineExchange, RefusesMorePresetsThanAnybodyOffers) {
  for (const std::string& entry : {Preset("a"), Folder("a", "")}) {
    std::string many;
    // Makes 10001 entries. Folders count as well, even when they are empty.
    for (int i = 0; i <= 10000; ++i) many += entry;
    EXPECT_THROWS(Exchange(LoopbackServer({Offer(many)})), kNoAccess, MExceptionGeneral);
  }
}

TEST_F(OnlineExchange, LeavesADamagedLibraryAlone) {
  const std::string cutOff = "<Testpresets>" + Preset("a");
  m_folder.Write(kFile, cutOff);
  EXPECT_THROW(Exchange(LoopbackServer({m_offer, Reply("OK")})), MException);
  EXPECT_EQ(ReadBytes(), cutOff);
}

TEST(IsOnlineExchangeDue, AfterAWeekOrWhenNobodyKnows) {
  const auto ago = [](int64_t days) {
    MDateTime time;
    // 86400 seconds are a day. A negative number gives a time ahead, as after a clock was set
    // back, and that isn't due.
    time.SetFromSeconds(MDateTime::Now().ToSeconds() - days * 86400);
    return time.ToString();
  };
  const std::pair<MString, bool> cases[] = {{ago(6), false}, {ago(8), true}, {ago(-30), false}, {"2020-01-01", true}};
  for (const auto& [last, isDue] : cases) {
    MXMLItem root;
    root.SetAttribute("LastOnlineExchange", last);
    EXPECT_EQ(IsOnlineExchangeDue(root), isDue) << Utf8(last);
  }
}

}  // namespace
