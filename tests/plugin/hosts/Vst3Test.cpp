/*
 * Checks the plugin's VST 3 side through a Vst3Instance that each test gets anew: the factory,
 * reference counts, parameters, buses, events and state. Some tests go through the host's helpers,
 * which queue changes and notes for the next block; others call the interfaces directly with a
 * ProcessData of their own, to leave out or distort what a proper host would give. Component,
 * processor and controller are one object, so what one interface is told shows in the others.
 */
#include <gmock/gmock.h>

#include "plugin/hosts/Vst3Instance.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;

// The id, not the index: in the list bypass comes at 5, behind the plugin's own parameters.
constexpr uint32_t kBypass = 32767;

class Vst3Test : public testing::Test {
 protected:
  // Each call hands out a reference that the test has to release.
  vst3::IPluginFactory* GetFactory() { return m_module.Find<vst3::IPluginFactory*()>("GetPluginFactory")(); }

  // Outlives the host, whose destructor still calls into the module.
  LoadedModule m_module;
  Vst3Instance m_host{m_module};
};

TEST_F(Vst3Test, FactoryTellsOfTheProduct) {
  vst3::IPluginFactory* factory = GetFactory();
  EXPECT_EQ(GetFactory(), factory);
  // Two calls gave one object with two references. The host has released its own already, so one
  // is left.
  EXPECT_EQ(factory->release(), 1u);

  vst3::FactoryInfo about;
  EXPECT_EQ(factory->getFactoryInfo(&about), vst3::Ok);
  EXPECT_STREQ(about.vendor, "Vantorel");
  EXPECT_EQ(about.flags, 16);
  EXPECT_EQ(factory->countClasses(), 1);

  void* object = nullptr;
  ASSERT_EQ(factory->queryInterface(&vst3::IPluginFactory3::kId, &object), vst3::Ok);
  auto* factory3 = static_cast<vst3::IPluginFactory3*>(object);
  // The query added a reference and this gives it back. The pointer stays usable as long as the
  // test holds its first one.
  EXPECT_EQ(factory3->release(), 1u);
  vst3::ClassInfo2 info;
  EXPECT_EQ(factory3->getClassInfo2(0, &info), vst3::Ok);
  // The id fills its 16 bytes and has no terminator, so its length has to be given.
  EXPECT_EQ(std::string(info.id, info.id + 16), "ZqnoWbreKwzoKwzo");
  EXPECT_EQ(info.cardinality, 0x7FFFFFFF);
  EXPECT_STREQ(info.category, "Audio Module Class");
  EXPECT_STREQ(info.name, "Tessivar");
  EXPECT_STREQ(info.subCategories, "Fx|EQ");
  EXPECT_STREQ(info.vendor, "");
  EXPECT_STREQ(info.version, "7.10");
  EXPECT_STREQ(info.sdkVersion, "VST 3.5.2");
  vst3::ClassInfoW wide;
  EXPECT_EQ(factory3->getClassInfoUnicode(0, &wide), vst3::Ok);
  EXPECT_EQ(Vst3Instance::Narrow(wide.name), "Tessivar");
  EXPECT_EQ(Vst3Instance::Narrow(wide.sdkVersion), "VST 3.5.2");

  // Only what is there
  EXPECT_NE(factory3->getClassInfo2(1, &info), vst3::Ok);
  EXPECT_NE(factory3->getClassInfo2(-1, &info), vst3::Ok);
  EXPECT_NE(factory3->getClassInfo2(0, nullptr), vst3::Ok);
  const auto* classId = reinterpret_cast<const vst3::Id*>(wide.id);
  EXPECT_EQ(factory->createInstance(&vst3::FUnknown::kId, &vst3::FUnknown::kId, &object), vst3::NoInterface);
  EXPECT_EQ(object, nullptr);
  EXPECT_EQ(factory->createInstance(classId, &vst3::IBStream::kId, &object), vst3::NoInterface);
  EXPECT_EQ(factory->createInstance(classId, nullptr, &object), vst3::InvalidArgument);
  EXPECT_EQ(factory->createInstance(classId, &vst3::FUnknown::kId, nullptr), vst3::InvalidArgument);
  // Reaching 0 also shows that none of the refused requests above left a reference behind.
  EXPECT_EQ(factory->release(), 0u);
}

TEST_F(Vst3Test, AnswersForEachOfItsInterfaces) {
  void* self = nullptr;
  ASSERT_EQ(m_host.component->queryInterface(&vst3::FUnknown::kId, &self), vst3::Ok);
  for (const vst3::Id& id : {vst3::FUnknown::kId, vst3::IPluginBase::kId, vst3::IComponent::kId,
                             vst3::IAudioProcessor::kId, vst3::IEditController::kId, vst3::IEditController2::kId,
                             vst3::IUnitInfo::kId, vst3::IMidiMapping::kId, vst3::IConnectionPoint::kId}) {
    void* object = nullptr;
    ASSERT_EQ(m_host.controller->queryInterface(&id, &object), vst3::Ok);
    // Each leads to all others, and to one and the same object.
    void* again = nullptr;
    ASSERT_EQ(static_cast<vst3::FUnknown*>(object)->queryInterface(&vst3::FUnknown::kId, &again), vst3::Ok);
    EXPECT_EQ(again, self);
    static_cast<vst3::FUnknown*>(object)->release();
    static_cast<vst3::FUnknown*>(again)->release();
  }
  // Starts as something other than null, to see that a refusal resets it.
  void* object = this;
  EXPECT_EQ(m_host.component->queryInterface(&vst3::IBStream::kId, &object), vst3::NoInterface);
  EXPECT_EQ(object, nullptr);
  // What remains are the host's three: component, processor and controller. A reference forgotten
  // in the loop would show here.
  EXPECT_EQ(static_cast<vst3::FUnknown*>(self)->release(), 3u);
}

TEST_F(Vst3Test, EndsWithTheLastReference) {
  { const Vst3Instance other(m_module); }
  EXPECT_EQ(Vst3Instance::leftReferences, 0u);
  // One is the host's own, the other the controller's, which it has to give back as soon as it
  // gets another handler or none.
  EXPECT_EQ(m_host.CountHandlerReferences(), 2u);
  m_host.controller->setComponentHandler(nullptr);
  EXPECT_EQ(m_host.CountHandlerReferences(), 1u);
}

TEST_F(Vst3Test, ListsParametersForBypassAndControllers) {
  EXPECT_EQ(m_host.controller->getParameterCount(), 5 + 131);
  const auto describe = [&](int index) {
    const vst3::ParameterInfo info = m_host.GetInfo(index);
    return std::tuple(info.id, Vst3Instance::Narrow(info.title), info.stepCount, info.defaultValue, info.flags);
  };
  EXPECT_EQ(describe(0), std::tuple(0u, "Output gain", 0, 0.5, vst3::CanAutomate));
  EXPECT_EQ(describe(3), std::tuple(3u, "Invert", 1, 0.0, vst3::CanAutomate));
  EXPECT_EQ(describe(5), std::tuple(kBypass, "Bypass", 1, 0.0, 65537));
  // Titles count from 1 and ids from 10000, so controller number 0 has index 6, id 10000 and the
  // title "Controller 1". The last one, index 135, is number 129.
  EXPECT_EQ(describe(6), std::tuple(10000u, "Controller 1", 0, 0.0, 0));
  EXPECT_EQ(describe(135), std::tuple(10129u, "Controller 130", 0, 0.0, 0));

  auto* mapping = m_host.Query<vst3::IMidiMapping>();
  uint32_t id = 0;
  // Bus and channel make no difference: number 64 is 10064 on all that are tried here. Number 130
  // is the first without a parameter.
  EXPECT_EQ(mapping->getMidiControllerAssignment(3, 9, 64, &id), vst3::Ok);
  EXPECT_EQ(id, 10064u);
  EXPECT_NE(mapping->getMidiControllerAssignment(0, 0, 130, &id), vst3::Ok);
  EXPECT_NE(mapping->getMidiControllerAssignment(0, 0, -1, &id), vst3::Ok);
  mapping->release();

  // Not empty at first, so that the empty text below must come from the plugin.
  vst3::String128 text = u"?";
  EXPECT_EQ(m_host.controller->getParamStringByValue(kBypass, 1, text), vst3::Ok);
  EXPECT_EQ(text[0], 0);  // no other parameter's
  double value = 7;
  EXPECT_EQ(m_host.controller->getParamValueByString(kBypass, text, &value), vst3::False);
}

TEST_F(Vst3Test, Bypasses) {
  m_host.Set(0, 1);
  m_host.Set(kBypass, 1);
  // The gain is turned up in the same block, yet the input has to come out unchanged.
  EXPECT_THAT(m_host.ProcessConstant(0.5f), Each(FloatNear(0.5f, 1e-6f)));
  EXPECT_EQ(m_host.Get(kBypass), 1);
  m_host.Set(kBypass, 0);
  // The gain needs some samples to get there, so just the last of 2000 is looked at.
  EXPECT_GT(m_host.ProcessConstant(0.5f, 2000).back(), 1);
}

TEST_F(Vst3Test, AutomationGoesStraightFromPointToPoint) {
  constexpr int kGain = 0, kInvert = 3;
  for (const int parameter : {kGain, kInvert}) {
    m_host.changes.Add(parameter, {0, 1});
    // Puts the second point at sample 4000; both parameters go from 0 there to 1.
    m_host.changes.queues.back().step = 4000;
  }
  const std::vector<float> sound = m_host.ProcessConstant(0.1f, 4096);
  for (const int i : {1000, 2000, 3000}) {
    EXPECT_GT(sound[i], 0) << "A switch waits for its point.";
    // The gain's range is -24 to 24 dB, so each sample of the 4000 adds 0.012 dB: -12 dB at 1000,
    // 0 dB at 2000, 12 dB at 3000. The tolerance is 1 dB.
    EXPECT_NEAR(20 * std::log10(std::fabs(sound[i]) / 0.1f), i * 0.012 - 24, 1) << i;
  }
  // Behind sample 4000 the switch is on, and the positive input comes out negative.
  EXPECT_LT(sound.back(), 0);
}

// The volume moves the gain, and the host sets that behind it.
TEST_F(Vst3Test, HearsWhatAParameterHasBehindTheBlock) {
  m_host.SendController(7, 1);
  m_host.Set(0, 0.25);
  m_host.ProcessConstant(0);
  EXPECT_EQ(m_host.Get(0), 0.25);
  // Neither the controller's 1 nor the 0.123 that Set sends first may be told. The check also
  // passes if nothing is told at all.
  EXPECT_THAT(m_host.automations, Each(std::pair(0, 0.25)));
}

TEST_F(Vst3Test, TakesParametersWithoutAudio) {
  m_host.changes.Add(0, {1.0});
  // A queue without points has no value to read and must be passed over.
  m_host.changes.Add(1, {});
  // No samples and no buses: some hosts call so just to hand over parameters.
  vst3::ProcessData data = {};
  data.inputChanges = &m_host.changes;
  EXPECT_EQ(m_host.processor->process(&data), vst3::Ok);
  EXPECT_EQ(m_host.Get(0), 1);
}

// While a host plays, its blocks bring the values, each at its time.
TEST_F(Vst3Test, TakesParametersFromTheControllerAsSoonAsTheHostStops) {
  const std::pair<const char*, std::function<void()>> stops[] = {
      {"inactive", [&] { m_host.component->setActive(false); }},
      {"not processing", [&] { m_host.processor->setProcessing(false); }},
      {"started again", [&] { m_host.Restart(); }},
  };
  // The stops aren't undone, so the second round begins with an inactive component. Each round
  // therefore plays a block of its own first, and its stop comes after that.
  for (const auto& [name, stop] : stops) {
    m_host.Set(0, 0.5);
    m_host.ProcessConstant(0);
    stop();
    m_host.controller->setParamNormalized(0, 0.25);
    EXPECT_EQ(m_host.Get(0), 0.25) << name;
  }
}

TEST_F(Vst3Test, TakesOfTheTransportOnlyWhatTheHostKnows) {
  constexpr int kTime = 4;
  vst3::ProcessContext context = {};
  context.tempo = 90;
  context.position = 2;
  context.barStart = 1;
  context.numerator = 3;
  context.denominator = 4;
  vst3::ProcessData data = {};
  data.samples = 16;
  data.context = &context;
  // Each step marks one thing as known, and the text keeps what earlier steps brought. In the
  // first, the 3/4 in the context isn't marked, so 4/4 remains; in the third, 3/4 stays though its
  // mark is gone.
  const std::pair<uint32_t, const char*> cases[] = {{vst3::TempoValid, "90 4/4 0|0"},
                                                    {vst3::SignatureValid, "90 3/4 0|0"},
                                                    {vst3::PositionValid, "90 3/4 2|0"},
                                                    {vst3::BarValid, "90 3/4 2|1"}};
  for (const auto& [known, text] : cases) {
    context.state = known;
    EXPECT_EQ(m_host.processor->process(&data), vst3::Ok);
    EXPECT_EQ(m_host.GetText(kTime), text);
  }
}

TEST_F(Vst3Test, DescribesItsBuses) {
  // Puts a bus into one line, or "none" if the plugin refuses the index.
  const auto describe = [&](int media, int direction, int index) {
    vst3::BusInfo info;
    if (m_host.component->getBusInfo(media, direction, index, &info) != vst3::Ok) return std::string("none");
    EXPECT_EQ(info.media, media);
    EXPECT_EQ(info.direction, direction);
    return Vst3Instance::Narrow(info.name) + " " + std::to_string(info.channels) + (info.type ? " auxiliary" : "") +
           (info.flags ? " active" : "");
  };
  EXPECT_EQ(m_host.component->getBusCount(vst3::Audio, vst3::Input), 2);
  EXPECT_EQ(describe(vst3::Audio, vst3::Input, 0), "Stereo In 2 active");
  EXPECT_EQ(describe(vst3::Audio, vst3::Input, 1), "Sidechain 2 auxiliary");
  EXPECT_EQ(describe(vst3::Audio, vst3::Input, 2), "none");
  EXPECT_EQ(describe(vst3::Audio, vst3::Output, 0), "Stereo Out 2 active");
  EXPECT_EQ(describe(vst3::Events, vst3::Input, 0), "Midi In 16 active");
  EXPECT_EQ(describe(vst3::Events, vst3::Output, 0), "Midi Out 16 active");
  EXPECT_EQ(describe(vst3::Events, vst3::Output, -1), "none");
  EXPECT_EQ(describe(7, 7, 0), "none");
  EXPECT_EQ(m_host.component->activateBus(vst3::Audio, vst3::Input, 1, true), vst3::Ok);
  EXPECT_NE(m_host.component->activateBus(vst3::Audio, vst3::Input, 2, true), vst3::Ok);
}

TEST_F(Vst3Test, ArrangesItsBuses) {
  constexpr vst3::SpeakerArrangement kMono = 0x80000, kSurround = 0x3F;
  // The rows depend on their order, as each starts from the arrangement that the one before left.
  // What the plugin can't do ends as stereo, which is 3: with Ok if it was stereo already, with
  // False if it was mono.
  struct {
    const char* name;
    vst3::SpeakerArrangement input, output;
    int32_t result;
    vst3::SpeakerArrangement inputAfter, outputAfter;
  } const cases[] = {
      {"more than there is", kSurround, kSurround, vst3::Ok, 3, 3},
      {"mono", kMono, kMono, vst3::Ok, kMono, kMono},
      {"one side as before", kMono, 3, vst3::Ok, kMono, 3},
      {"mono again", kMono, kMono, vst3::Ok, kMono, kMono},
      {"more than there is, from mono", kSurround, kSurround, vst3::False, 3, 3},
  };
  // A copy, because the plugin takes pointers through which it could write.
  for (auto c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(m_host.processor->setBusArrangements(&c.input, 1, &c.output, 1), c.result);
    vst3::SpeakerArrangement input = 0, output = 0;
    EXPECT_EQ(m_host.processor->getBusArrangement(vst3::Input, 0, &input), vst3::Ok);
    EXPECT_EQ(m_host.processor->getBusArrangement(vst3::Output, 0, &output), vst3::Ok);
    EXPECT_EQ(input, c.inputAfter);
    EXPECT_EQ(output, c.outputAfter);
  }
  // Both channels are processed again.
  m_host.Set(0, 0);
  // The lowest gain is -24 dB, which makes about 0.063 of 1. A right channel that was just passed
  // through would still be at 1.
  EXPECT_LT(m_host.Process(Instance::Block(4, {1.0f}))[1][0], 0.1f);
}

TEST_F(Vst3Test, SkipsNotesThatMidiDoesNotHave) {
  // Channels go from 0 to 15 and notes from 0 to 127. The big numbers look valid once they are
  // cut: 316 is 60 in eight bits, 272 is 0 in four. The range must be checked before that.
  for (const auto& [channel, note] : {std::pair(16, 60), {-1, 60}, {0, 128}, {0, -1}, {272, 60}, {0, 316}}) {
    m_host.Send({0, channel, note, 1, true});
  }
  const uint8_t pressure[] = {0xB0};
  vst3::Event data = {};
  data.type = vst3::Data;
  // Announces one byte, and the two that a controller still needs count as 0. The event keeps a
  // pointer to the array, which must live until the block is processed.
  data.data = {1, 0, pressure};
  m_host.events.events.push_back(data);
  // Announces three bytes but has none, so it must be skipped.
  data.data = {3, 0, nullptr};
  m_host.events.events.push_back(data);
  m_host.ProcessConstant(0);
  EXPECT_THAT(m_host.received, ElementsAre(MidiNote{0, 0, 0, 0, true}));  // the controller that one byte makes
}

TEST_F(Vst3Test, SurvivesMissingArguments) {
  vst3::IComponent& component = *m_host.component;
  vst3::IEditController& controller = *m_host.controller;
  vst3::IAudioProcessor& processor = *m_host.processor;
  EXPECT_NE(component.queryInterface(nullptr, nullptr), vst3::Ok);
  EXPECT_NE(component.getBusInfo(0, 0, 0, nullptr), vst3::Ok);
  EXPECT_NE(component.getState(nullptr), vst3::Ok);
  EXPECT_NE(component.setState(nullptr), vst3::Ok);
  EXPECT_NE(controller.getParameterInfo(0, nullptr), vst3::Ok);
  // There are 136 parameters, so this is the first index behind them.
  EXPECT_NE(controller.getParameterInfo(136, nullptr), vst3::Ok);
  EXPECT_NE(controller.getParamStringByValue(0, 0, nullptr), vst3::Ok);
  EXPECT_NE(controller.getParamValueByString(0, nullptr, nullptr), vst3::Ok);
  EXPECT_EQ(controller.createView(nullptr), nullptr);
  EXPECT_NE(processor.setupProcessing(nullptr), vst3::Ok);
  EXPECT_NE(processor.getBusArrangement(0, 0, nullptr), vst3::Ok);
  EXPECT_NE(processor.setBusArrangements(nullptr, 1, nullptr, 1), vst3::Ok);
  EXPECT_NE(processor.process(nullptr), vst3::Ok);

  vst3::ProcessData data = {};
  data.samples = 16;
  // Claims three buses on each side, first without any arrays, then with null channels and with
  // channel counts of 900 and -1.
  data.inputBuses = data.outputBuses = 3;
  EXPECT_EQ(processor.process(&data), vst3::Ok);
  vst3::AudioBusBuffers buses[3] = {{2, 0, {nullptr}}, {900, 0, {nullptr}}, {-1, 0, {nullptr}}};
  data.inputs = data.outputs = buses;
  EXPECT_EQ(processor.process(&data), vst3::Ok);
  // Just floats are processed; both the block and the setup refuse doubles.
  data.sampleSize = vst3::Doubles;
  EXPECT_NE(processor.process(&data), vst3::Ok);
  vst3::ProcessSetup setup = {0, vst3::Doubles, 16, std::nan("")};
  EXPECT_EQ(processor.setupProcessing(&setup), vst3::False);
}

TEST_F(Vst3Test, WritesItsStateAsTheStreamTakesIt) {
  const std::string state = m_host.GetState();
  HostStream slow;
  // The plugin has to go on writing, and later reading, until all bytes are through, 7 at a time.
  slow.largestPiece = 7;
  EXPECT_EQ(m_host.component->getState(&slow), vst3::Ok);
  EXPECT_EQ(slow.bytes, state);
  // Moves a parameter away from the saved state, so that loading has something to restore.
  m_host.Set(0, 1);
  m_host.ProcessConstant(0);
  EXPECT_EQ(m_host.component->setState(&slow), vst3::Ok);
  EXPECT_EQ(m_host.GetState(), state);

  HostStream full;
  // One byte short: the last write takes nothing but returns Ok. The plugin must give up and
  // report a failure instead of trying forever.
  full.room = state.size() - 1;
  EXPECT_NE(m_host.component->getState(&full), vst3::Ok);

  // It fails for good, and doesn't say that nothing was read.
  struct : HostStream {
    // The count claims success while the result is an error. A reader that went by the count would
    // use bytes that nobody wrote.
    int32_t read(void*, int32_t size, int32_t* count) override { return *count = size, vst3::InternalError; }
  } broken;
  m_host.component->setState(&broken);
  EXPECT_EQ(m_host.GetState(), state);
}

// Some hosts think of more channels than they have been told of.
TEST_F(Vst3Test, LeavesNothingInChannelsThatItDoesNotFill) {
  float samples[3] = {9, 9, 9};
  float* channels[] = {&samples[0], &samples[1], &samples[2]};
  // The plugin has one output bus, so the second one here is more than it knows of.
  vst3::AudioBusBuffers buses[] = {{2, 0, {channels}}, {1, 0, {channels + 2}}};
  vst3::ProcessData data = {};
  data.samples = 1;
  data.outputs = buses;
  data.outputBuses = 2;
  EXPECT_EQ(m_host.processor->process(&data), vst3::Ok);
  EXPECT_EQ(samples[2], 0);
  samples[2] = 9;
  // Now the extra channel is in the main bus itself and must be cleared too. Without inputs, the
  // other two are silent as well.
  buses[0].channels = 3;
  data.outputBuses = 1;
  EXPECT_EQ(m_host.processor->process(&data), vst3::Ok);
  EXPECT_THAT(samples, Each(FloatNear(0, 1e-9f)));
}

TEST_F(Vst3Test, StartsAgainAfterItsEnd) {
  // The host has initialized it already. Another time is fine and isn't counted, as one terminate
  // is enough to end it.
  EXPECT_EQ(m_host.component->initialize(nullptr), vst3::Ok);
  EXPECT_EQ(m_host.component->terminate(), vst3::Ok);
  EXPECT_EQ(m_host.component->terminate(), vst3::Ok);
  EXPECT_EQ(m_host.component->getBusCount(vst3::Audio, vst3::Input), 0);
  EXPECT_EQ(m_host.controller->getParameterCount(), 0);
  // A block after the end must do no harm; what comes out isn't looked at.
  m_host.ProcessConstant(0.5f);
  EXPECT_EQ(m_host.component->initialize(nullptr), vst3::Ok);
  EXPECT_EQ(m_host.component->getBusCount(vst3::Audio, vst3::Input), 2);
  // Starting again brings back the default gain of 0.5, the middle of -24 to 24 dB and so 0 dB:
  // the input passes unchanged.
  EXPECT_THAT(m_host.ProcessConstant(0.5f), Each(0.5f));
}

}  // namespace
