// The entries of the main menu that lead to the maker.
#include <filesystem>

#include "MenuTest.h"
#include "core/events/PostToUI.h"
#include "core/text/MFormat.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "core/threading/MThread.h"
#include "gui/system/MWindows.h"
#include "gui/system/windowManagerThread.h"
#include "io/files/MModuleData.h"
#include "product/editor/support/supportCommands.h"
#include "support/LoopbackServer.h"
#include "support/windows/typing.h"
#include "widgets/edits/MEdit.h"

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* kNoConnection = "Couldn't connect to Vantorel server. Please check your internet connection.";
// The empty line ends the headers, so whatever a test appends is the body of the reply.
const std::string kOk = "HTTP/1.0 200 OK\n\n";

class Support : public MenuTest {
 protected:
  // Each server has a port of its own, so this has to be called again for every new one, before
  // the entry that is to reach it.
  static void Use(const LoopbackServer& server) {
    MAudioPlugin::SetConfigurationAttribute("WebHost", "127.0.0.1:" + MString::FromInt64(server.port));
  }
  void WriteNote(const MString& note) {
    // The handler runs only when the form opens, after this method has returned. It therefore
    // copies the note, since callers pass temporaries that are gone by then.
    WhenModal([=, this](MControl& window) {
      ReplaceText(*this, Find(window, "email"), "me@example.com");
      // An empty note leaves the text box untouched, which lets a test send the form as it opens.
      if (!note.IsEmpty()) ReplaceText(*this, Find(window, "text"), note);
      SavePicture(window, "note");
      Click(Find(window, "okbutton"));
    });
  }
};

TEST_F(Support, StartsNothingWithoutAddresses) {
  // The hint has to be announced before the step that brings it up.
  const auto expectHint = [this](const char* attribute) {
    ExpectMessage(Format("No address of Vantorel is set. You can set it as the attribute \"{0}\" in the file \"{1}\".",
                         attribute, ToShownPath(MAudioPlugin::GetPluginConfigurationPath())));
  };
  expectHint("SupportAddress");
  Choose("Mail support");
  for (const char* entry : {"Home", "Audio tutorials", "Check for updates", "Contact support"}) {
    expectHint("WebHost");
    Choose(entry);
  }
  Choose("Settings");
  expectHint("WebHost");
  Click(Find(FindWindow("Settings"), "onlinepresetexchangenow"));
  // A hint must not be followed by a page or a mail with an incomplete address.
  EXPECT_THAT(s_opened, IsEmpty());
}

TEST_F(Support, HandsPagesAndMailToTheDesktop) {
  MAudioPlugin::SetConfigurationAttribute("WebHost", "example.com");
  MAudioPlugin::SetConfigurationAttribute("SupportAddress", "help@example.com");
  for (const char* entry : {"Home", "Audio tutorials", "Mail support"}) Choose(entry);
  EXPECT_THAT(s_opened, ElementsAre("http://example.com/plugins/product.php?id=Tessivar",
                                    "http://example.com/audiotutorials/", "mailto: help@example.com?subject=Tessivar"));
}

TEST_F(Support, ChecksForUpdates) {
  const auto offer = [](const std::string& version) {
    return "There is a newer version " + version + " available. Would you like to proceed to the download page?";
  };
  // The body decides between three outcomes. Markup in place of an answer, even after blank lines,
  // counts as no connection, while an unknown sentence or a single empty line means that there is
  // nothing new. An OK without a version on the next line is a failure too. The long version is
  // cut to 1000 characters: the three of the tag and 997 of the 5000 nines.
  const std::pair<std::string, std::string> cases[] = {
      {kOk + "ok\r\n7.10\r\n", "No new updates have been found."},
      {kOk + "unknown product\n", "No new updates have been found."},
      {kOk + "OK\n7.2", offer("7.2")},
      {kOk + " <html><body>Please log in to use the network of this hotel.", kNoConnection},
      {kOk + "\r\n \n<!DOCTYPE html>\n", kNoConnection},
      {kOk + "\n", "No new updates have been found."},
      {kOk + "OK\n<b>" + std::string(5000, '9'), offer("<b>" + std::string(997, '9'))},
      {kOk + "OK\n", kNoConnection},
      {"HTTP/1.0 503 Down\n\nLater\n", kNoConnection},
      {"", kNoConnection},
  };
  for (const auto& [reply, message] : cases) {
    SCOPED_TRACE(reply.substr(0, 40));
    // A new server with a single reply for each case, so the list of requests below must hold just
    // the one of this round.
    LoopbackServer server({reply});
    Use(server);
    ExpectMessage(message.c_str());
    Choose("Check for updates");
    EXPECT_THAT(server.GetRequests(), ElementsAre(HasSubstr("GET /updatecheck.php?cmd=check&product=Tessivar ")));
  }
  const auto isDownloadPage = EndsWith("/updatecheck.php?cmd=redirect&product=Tessivar");
  // Only the two cases with an offer lead to the page. The other eight must open nothing.
  EXPECT_THAT(s_opened, ElementsAre(isDownloadPage, isDownloadPage));
}

TEST_F(Support, PostsANote) {
  // There are two replies for four openings of the form. The cancelled one and the one without a
  // note must not reach the server, so the first reply goes to "Hi" and the second to "Hello".
  LoopbackServer server({kOk + "<b>Too short", kOk});
  Use(server);
  AnswerModal("cancelbutton");
  Choose("Contact support");
  const std::pair<const char*, const char*> cases[] = {{"", "You did not specify any note."},
                                                       {"Hi", "<b>Too short"},
                                                       {"Hello", "Your note has successfully been posted."}};
  for (const auto& [note, message] : cases) {
    // The handlers are set in the order in which the windows come up, first the form and then the
    // message.
    WriteNote(note);
    ExpectMessage(message);
    Choose("Contact support");
  }
  EXPECT_THAT(server.GetRequests(),
              ElementsAre(HasSubstr("&text=Hi&"), AllOf(HasSubstr("POST /submitnoteprog.php "),
                                                        HasSubstr("email=me%40example%2Ecom&text=Hello&"))));
}

TEST_F(Support, KeepsANoteOnlyUntilItIsSentAndForNobodyElse) {
  LoopbackServer server({kOk + "Not now", kOk});
  Use(server);
  const MString file = CombinePath(g_Windows->GetModule()->GetDataPath(), "note.winstate");
  // The second value is the text that the form shows when it is opened again: still "Hello" after
  // the refusal, and nothing once the note has been sent. The email address stays in both cases.
  for (const auto& [message, kept] : {std::pair("Not now", "Hello"), {"Your note has successfully been posted.", ""}}) {
    WriteNote("Hello");
    ExpectMessage(message);
    Choose("Contact support");
    // Reading and writing for the owner alone, as the file holds what the user has typed.
    EXPECT_EQ(std::filesystem::status(PathToNative(file)).permissions(), std::filesystem::perms(0600));
    WhenModal([&, text = kept](MControl& window) {
      EXPECT_EQ(Find<MEdit>(window, "text").GetText(), text);
      EXPECT_EQ(Find<MEdit>(window, "email").GetText(), "me@example.com");
      Click(Find(window, "cancelbutton"));
    });
    Choose("Contact support");
  }
}

// Who waited for the end of the reply would wait for ever.
TEST_F(Support, KeepsTheWindowsAliveAndLetsTheHostCloseTheEditorWhileTheServerAnswers) {
  // One endless reply for each of the four ways below.
  const LoopbackServer server(std::vector<std::string>(4, LoopbackServer::kEndless));
  Use(server);
  const std::function<void()> ways[] = {
      [&] { Choose("Check for updates"); },
      [&] {
        WriteNote("Hello");
        Choose("Contact support");
      },
      [&] {
        Choose("Settings");
        Click(Find(FindWindow("Settings"), "onlinepresetexchangenow"));
      },
      [&] {
        Editor().SetOnlineExchange(true);
        // The mark of the last exchange is removed, so that opening the presets leads to a new
        // one.
        plugin.presets.library.Update([](MXMLItem& root) { return root.RemoveAttribute("LastOnlineExchange"), true; });
        Click(FindCaptionButton(Editor(), "presetbutton"));
      },
  };
  for (const auto& way : ways) {
    // The loop variable refers to the element itself, so this difference is the index of the way.
    SCOPED_TRACE(&way - ways);
    // The desktop's time stands still, so the editor ticks only when this thread lets it.
    int32_t ticks = 0;
    MEventTarget watcher;
    Editor().tickEvent.Connect(&watcher, [&] {
      // Ticks count only while the waiting window is open, as the first condition skips the
      // counting. The fifth one takes the picture and leaves the modal loops, just as a host does
      // that closes the editor while they run.
      if (!IsOpen("Wait please...") || ++ticks < 5) return;
      SavePicture(TopWindow(), "waiting");
      LeaveModalLoops(Editor());
    });
    // Declared after the counter and the watcher, so that at the end of the round it is stopped
    // and joined before they go.
    const std::jthread clock([&](const std::stop_token& stop) {
      for (; !stop.stop_requested(); SleepMilliseconds(10)) PostToUI(Editor().tickEvent, {});
    });
    // This returns only once the waiting has been broken off. The ticks that did so arrive while
    // it is still running.
    way();
    EXPECT_GE(ticks, 5);
    EXPECT_THAT(OpenWindows(), ElementsAre(&Editor()));
  }
}

TEST_F(Support, SubmitsTheSettingsAsAPreset) {
  LoopbackServer server({kOk});
  Use(server);
  // The form and the message after it both come up within SendPresetToMaker, so both are prepared
  // before the call.
  WhenModal([&](MControl& window) {
    ReplaceText(*this, Find(window, "name"), "Ann");
    SavePicture(window, "submit-preset");
    Click(Find(window, "okbutton"));
  });
  ExpectMessage("Your preset has successfully been submitted.");
  SendPresetToMaker(Editor());

  const std::string request = server.GetRequests().at(0);
  std::string document;
  // The document is the last field of the request, written as two hex digits for each byte. The
  // digits 3C, for example, give 60, which is the character "<". A single digit left at the end
  // would be ignored.
  for (size_t i = request.rfind('=') + 1; i + 1 < request.size(); i += 2)
    document += static_cast<char>(std::stoi(request.substr(i, 2), nullptr, 16));
  EXPECT_THAT(document,
              AllOf(HasSubstr("<TESTINGPRESET"), HasSubstr("name=\"TEST Ann\""), HasSubstr("<AUTHOR Name=\"Ann\"")));
}

}  // namespace
