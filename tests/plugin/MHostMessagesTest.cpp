/*
 * Checks the order in which a plugin's edits reach the host, and which of the host's own values
 * are taken as new and which as echoes. The fake host writes each call into a list and can answer
 * in the middle of one. SendValue only notes a value; Deliver then calls the host with a begin,
 * the values and an end, so the tests compare the list after each Deliver.
 */
#include <gmock/gmock.h>

#include <thread>

#include "plugin/MHostMessages.h"

namespace {

using testing::ElementsAre;

struct Host : MHostLink {
  // The list belongs to the test, because the host itself is handed over to the messages; it must
  // outlive them.
  explicit Host(std::vector<std::string>& messages) : heard(messages) {}
  void BeginEdit(int32_t index) override { heard.push_back("begin " + std::to_string(index)); }
  void SetValue(int32_t, double value) override {
    // Four characters are enough: 0.25 is written as "0.250000".
    heard.push_back(std::to_string(value).substr(0, 4));
    // The answer is taken out before it runs, so it runs once even if it leads to another
    // SetValue.
    if (answer) std::exchange(answer, {})();
  }
  void EndEdit(int32_t index) override { heard.push_back("end " + std::to_string(index)); }
  void ReportLatency(int32_t) override {}
  void ChangeEditorSize(MEditorSize) override {}

  std::vector<std::string>& heard;
  std::function<void()> answer;
};

// Hosts record what belongs to one edit as one.
TEST(MHostMessages, KeepsAnEditOpenWhileTheHandIsOn) {
  std::vector<std::string> heard;
  const auto messages = std::make_shared<MHostMessages>(std::make_unique<Host>(heard), 3);
  messages->SetHostComesBy(true);
  // While edits are held, both values share one begin. The end comes with the first Deliver after
  // the hold is over.
  messages->HoldEdits(true);
  for (const double value : {0.25, 0.75}) {
    messages->SendValue(1, value);
    messages->Deliver();
  }
  EXPECT_THAT(heard, ElementsAre("begin 1", "0.25", "0.75"));
  messages->HoldEdits(false);
  messages->Deliver();
  EXPECT_THAT(heard, ElementsAre("begin 1", "0.25", "0.75", "end 1"));
}

// Its automation goes on meanwhile, and what it has set last is what counts.
void EndWithTheLatestValue(int32_t index) {
  const std::string begins = "begin " + std::to_string(index), ends = "end " + std::to_string(index);
  std::vector<std::string> heard;
  auto link = std::make_unique<Host>(heard);
  // Taken before the link is moved away; it stays valid as long as the messages live.
  Host& host = *link;
  const auto messages = std::make_shared<MHostMessages>(std::move(link), 3);
  messages->SetHostComesBy(true);
  const auto begin = [&](double value) { return !messages->IsEcho(index, value, false); };
  // Does what a block does with a value from the host: asks whether it is an echo, and keeps it
  // only if it is not.
  const auto set = [&](double value) { return begin(value) && (messages->KeepHostValue(index, value), true); };
  messages->SendValue(index, 0.25);
  EXPECT_TRUE(set(0.5));
  messages->Deliver();
  // The host set 0.5 after the edit to 0.25 was noted, so the edit is out of date and nothing is
  // sent.
  EXPECT_THAT(heard, ElementsAre());

  host.answer = [&] {
    // Another thread plays the audio while the host is inside SetValue. It is joined here, so a
    // lock held by Deliver during the call and needed by these methods would hang the test.
    std::thread([&] {
      EXPECT_FALSE(set(0.5)) << "it has yet to stop its automation";
      EXPECT_TRUE(set(0.75));
    }).join();
  };
  messages->KeepEdit(index, 0.25);
  messages->SendValue(index, 0.25);
  messages->Deliver();
  // The 0.75 came during the edit and is the latest, so the host is told it again before the edit
  // ends.
  EXPECT_THAT(heard, ElementsAre(begins, "0.25", "0.75", ends));

  // The next block has it.
  heard.clear();
  // The block has asked about 0.6 but not kept it yet when the edit goes out. The next Deliver
  // therefore sends 0.60 in an edit of its own, or the host would be left at 0.25.
  EXPECT_TRUE(begin(0.6));
  messages->SendValue(index, 0.25);
  messages->Deliver();
  messages->KeepHostValue(index, 0.6);
  messages->Deliver();
  EXPECT_THAT(heard, ElementsAre(begins, "0.25", ends, begins, "0.60", ends));

  heard.clear();
  // This time the value comes on the very thread that is inside SetValue, which marks it as the
  // host's reply and not as automation.
  host.answer = [&] { EXPECT_FALSE(set(0.3)) << "it only answers"; };
  messages->SendValue(index, 0.25);
  messages->Deliver();
  EXPECT_THAT(heard, ElementsAre(begins, "0.25", ends));
}

TEST(MHostMessages, EndWithTheLatestValue) {
  // The first and the last of three, and the bypass, which has an index of its own.
  for (const int32_t index : {0, 2, MHostLink::kBypass}) EndWithTheLatestValue(index);
}

// The host hears of other settings when its window comes by and no render is under way, which may take long. Only
// automation that plays goes on from block to block until then.
TEST(MHostMessages, TellsAutomationThatPlaysFromAValueThatTheHostSets) {
  std::vector<std::string> heard;
  const auto messages = std::make_shared<MHostMessages>(std::make_unique<Host>(heard), 1);
  messages->SetHostComesBy(true);
  // Lets some blocks begin, then asks whether a value from the host would be taken.
  const auto takes = [&](double value, int32_t blocks) {
    for (int32_t i = 0; i < blocks; ++i) messages->StartBlock();
    return !messages->IsEcho(0, value, false);
  };
  // In the second round the host sends 1 again although 0.25 has been loaded since. After ten
  // blocks without it, this counts as a value newly set.
  for (const int32_t blocks : {1, 10}) {
    EXPECT_TRUE(takes(1, blocks));
    messages->KeepHostValue(0, 1);
    messages->KeepLoaded(0, 0.25);
    messages->SendValue(0, 0.25);
  }
  // Here 1 comes in each block, so it is automation that plays on and stays an echo, even after
  // ten blocks in all.
  for (int32_t i = 0; i < 10; ++i) EXPECT_FALSE(takes(1, 1));
}

}  // namespace
