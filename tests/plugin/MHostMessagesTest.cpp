#include <gmock/gmock.h>

#include <thread>

#include "plugin/MHostMessages.h"

namespace {

using testing::ElementsAre;

struct Host : MHostLink {
  explicit Host(std::vector<std::string>& messages) : heard(messages) {}
  void BeginEdit(int32_t index) override { heard.push_back("begin " + std::to_string(index)); }
  void SetValue(int32_t, double value) override {
    heard.push_back(std::to_string(value).substr(0, 4));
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
TEST(MHostMessages, EndWithTheLatestValue) {
  std::vector<std::string> heard;
  auto link = std::make_unique<Host>(heard);
  Host& host = *link;
  const auto messages = std::make_shared<MHostMessages>(std::move(link), 3);
  messages->SetHostComesBy(true);
  const auto set = [&](double value) { return !messages->IsEcho(1, value, false); };
  messages->SendValue(1, 0.25);
  EXPECT_TRUE(set(0.5));
  messages->Deliver();
  EXPECT_THAT(heard, ElementsAre());

  host.answer = [&] { std::thread([&] { EXPECT_TRUE(set(0.5)); }).join(); };
  messages->SendValue(1, 0.25);
  messages->Deliver();
  EXPECT_THAT(heard, ElementsAre("begin 1", "0.25", "0.50", "end 1"));

  heard.clear();
  host.answer = [&] { EXPECT_FALSE(set(0.3)) << "it only answers"; };
  messages->SendValue(1, 0.25);
  messages->Deliver();
  EXPECT_THAT(heard, ElementsAre("begin 1", "0.25", "end 1"));
}

}  // namespace
