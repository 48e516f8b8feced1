// Whatever a host does while it is told something, neither waits for the other for good: each message to the host meets
// each call of the host's, which comes from the thread that hears the message, or from another one that is awaited
// there. It may also close the plug-in then.
#include <gtest/gtest.h>

#include "plugin/hosts/HostFrame.h"
#include "plugin/hosts/Vst2Instance.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "support/Eventually.h"
#include "support/UserFolder.h"
#include "support/VirtualDisplay.h"

namespace {

constexpr int kOutputGain = OmbrellAudioEffectPlugin::OutputGain;

// Closed still makes a plug-in but opens no editor in it. OpenWithoutRunLoop attaches a VST 3 view
// that is never given a frame, so it can't ask for a new size.
enum Editor { Closed, Open, OpenWithoutRunLoop };

struct Reaction {
  const char* name;
  std::function<void()> call;
};

class Vst2Host : public Vst2Instance {
 public:
  Vst2Host(const LoadedModule& module, void* parent, Editor editor)
      : Vst2Instance(module), m_parent(parent), m_isOpen(editor != Closed) {
    GetRectangle();
    if (m_isOpen) Call(vst2::OpenEditor, 0, 0, m_parent);
  }
  // The object stays, and can't be deleted.
  void Close() {
    if (m_isOpen) Call(vst2::CloseEditor);
    Call(vst2::Close);
  }

  // What a host with an open editor does all the time. Others have nothing to come by for.
  void ComeBy() {
    if (m_isOpen) Call(vst2::EditorIdle);
  }
  // 0xC0 is a MIDI program change on the first channel, with the slot as its program number.
  void ChooseSlot(int slot) { SendMidi(0, 0xC0, slot, 0); }
  POINT GetCorner() {
    const vst2::EditorRectangle* rectangle = GetRectangle();
    return {rectangle->right, rectangle->bottom};
  }

  // The calls hold this host by its address, so the list must not outlive it.
  std::vector<Reaction> GetReactions() {
    return {
        {"get the rectangle", [this] { GetRectangle(); }},
        {"reopen the editor",
         [this] {
           // With no editor to reopen this does nothing, yet the message still counts as answered.
           if (!m_isOpen) return;
           Call(vst2::CloseEditor);
           Call(vst2::OpenEditor, 0, 0, m_parent);
         }},
        {"idle", [this] { Call(vst2::EditorIdle); }},
        {"press a key", [this] { Call(vst2::KeyDown, 'a'), Call(vst2::KeyUp, 'a'); }},
        {"start again", [this] { Restart(); }},
        {"set the rate", [this] { Call(vst2::SetSampleRate, 0, 0, nullptr, 44100); }},
        {"set a parameter", [this] { Set(kOutputGain, 0.4); }},
    };
  }

 private:
  // The plug-in writes a pointer here, not a rectangle, hence the address of a pointer. The
  // rectangle stays the plug-in's own.
  vst2::EditorRectangle* GetRectangle() {
    vst2::EditorRectangle* rectangle = nullptr;
    Call(vst2::GetEditorRectangle, 0, 0, &rectangle);
    return rectangle;
  }

  void* const m_parent;
  // It tells what the constructor was asked for and stays true after Close. Being const, it can be
  // read from each thread without a lock.
  const bool m_isOpen;
};

class Vst3Host : public Vst3Instance {
 public:
  Vst3Host(const LoadedModule& module, void* parent, Editor editor)
      : Vst3Instance(module), m_parent(parent), m_isOpen(editor != Closed) {
    // The frame has to be there before the view is attached, as the view finds its timers and its
    // way to ask for a size there.
    if (editor != OpenWithoutRunLoop) m_view->setFrame(&m_frame);
    GetSize();
    if (m_isOpen) m_view->attached(m_parent, vst3::kPlatformX11);
  }
  ~Vst3Host() override { m_view->release(); }
  // The object stays, and can't be deleted.
  void Close() {
    // The view lets go of its window and frame first, then the handler is taken away, and only
    // then is the component stopped and ended. The destructor would release the view a second
    // time, so a closed host must not be destroyed.
    if (m_isOpen) m_view->removed();
    m_view->setFrame(nullptr);
    m_view->release();
    controller->setComponentHandler(nullptr);
    component->setActive(false);
    component->terminate();
    processor->release();
    controller->release();
    component->release();
  }

  // A view that was never given the frame can't have put a timer in it, so there is nothing of the
  // view's to run then.
  void ComeBy() { m_frame.RunTimers(); }
  POINT GetCorner() {
    const vst3::ViewRect size = GetSize();
    return {size.right, size.bottom};
  }
  void ChooseSlot(int slot) {
    // The event only points to these bytes, so they live in the host and must stay unchanged until
    // the next block is processed.
    m_program[1] = static_cast<uint8_t>(slot);
    vst3::Event event = {};
    event.type = vst3::Data;
    event.data = {sizeof(m_program), 0, m_program};
    events.events.push_back(event);
  }

  std::vector<Reaction> GetReactions() {
    return {
        {"get the size", [this] { GetSize(); }},
        {"reopen the editor",
         [this] {
           if (!m_isOpen) return;
           m_view->removed();
           m_view->attached(m_parent, vst3::kPlatformX11);
         }},
        {"resize the editor",
         [this] {
           // The plug-in corrects its current size in place before it gets it back, so it is told
           // a size that it has agreed to.
           vst3::ViewRect size = GetSize();
           m_view->checkSizeConstraint(&size);
           m_view->onSize(&size);
         }},
        {"press a key", [this] { m_view->onKeyDown('a', 0, 0), m_view->onKeyUp('a', 0, 0); }},
        {"make a view", [this] { controller->createView(vst3::kEditorView)->release(); }},
        {"set up",
         [this] {
           vst3::ProcessSetup setup = {0, vst3::Floats, 1024, 44100};
           processor->setupProcessing(&setup);
         }},
        {"set a parameter", [this] { controller->setParamNormalized(kOutputGain, 0.4); }},
    };
  }

 private:
  vst3::ViewRect GetSize() {
    vst3::ViewRect size = {};
    m_view->getSize(&size);
    return size;
  }

  struct Frame : HostFrame {
    explicit Frame(Vst3Host& owner) : host(owner) {}
    int32_t resizeView(vst3::IPlugView* view, vst3::ViewRect* rect) override {
      // The message is heard before the base class resizes anything, so the host's answer runs in
      // the middle of the plug-in's request.
      host.Hear(Heard::Size, rect->right);
      return HostFrame::resizeView(view, rect);
    }
    Vst3Host& host;
  };

  Frame m_frame{*this};
  vst3::IPlugView* const m_view = controller->createView(vst3::kEditorView);
  void* const m_parent;
  const bool m_isOpen;
  uint8_t m_program[3] = {0xC0};
};

class HostCalls : public testing::TestWithParam<Editor> {
 protected:
  // One host goes through all reactions, each first in the thread that hears and then in another
  // one. What a reaction changes is still there for the next.
  template <class Host>
  void MeetEachOther() {
    Host host(module, parent, GetParam());
    std::vector<Reaction> reactions = host.GetReactions();
    const std::vector<Reaction> common = {
        {"read parameters",
         [&] {
           for (int i = 0; i < 3; ++i) host.Get(i), host.GetName(i), host.GetText(i);
         }},
        {"save", [&] { host.GetState(); }},
        {"load", [&] { host.SetState("<settings/>"); }},
    };
    reactions.insert(reactions.end(), common.begin(), common.end());

    // Of each kind of message the first one is answered.
    std::function<void()> answer;
    // One bit for each kind of message that still waits for its answer. At 0 nothing is answered,
    // so the empty function above isn't called before the first round.
    std::atomic<int> unanswered = 0;
    std::atomic<int> answers = 0;
    host.onHeard = [&](Instance::Heard what, int, double) {
      const int bit = 1 << static_cast<int>(what);
      // Taking the bit and looking at it is one step, so of two threads only one answers. With 31
      // and kind 2, the first call leaves 27 and goes on, and the next finds bit 4 gone. It also
      // ends the recursion when an answer causes the same message again.
      if (!(unanswered.fetch_and(~bit) & bit)) return;
      answer();
      // Counted only after the call has come back, so a full count means that none is still
      // waiting.
      ++answers;
    };
    for (const Reaction& reaction : reactions) {
      for (const bool isAwaited : {false, true}) {
        SCOPED_TRACE(std::string(reaction.name) + (isAwaited ? " on another thread" : ""));
        // The hearing thread stands still until the other one is done, so a lock that it holds in
        // the plug-in would block both.
        answer = isAwaited ? [&] { std::thread(reaction.call).join(); } : reaction.call;
        answers = 0;
        // This comes last, as it lets messages use the new answer. Five kinds give 31, four give
        // 15, which leaves out the kind numbered 4.
        unanswered = (1 << CountMessages()) - 1;
        // A host that loads or starts meanwhile needs no other news.
        ASSERT_TRUE(Eventually([&] {
          GiveNews(host);
          // Up to 250 ms for the messages to arrive before the next try sends other news.
          for (int i = 0; i < 50 && answers < CountMessages(); ++i) {
            host.ComeBy();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
          }
          return answers == CountMessages();
        })) << answers;
      }
    }
  }

  template <class Host>
  void CloseInEachCall() {
    static auto& closed = *new std::vector<Host*>;  // it outlives the search for leaks
    for (int message = 0; message < CountMessages(); ++message) {
      for (const bool isAwaited : {false, true}) {
        SCOPED_TRACE(std::to_string(message) + (isAwaited ? " on another thread" : ""));
        // Each kind of message and each thread needs a new host, since a closed one can't be used
        // again.
        Host& host = *closed.emplace_back(new Host(module, parent, GetParam()));
        std::mutex calls;  // the host closes nothing that it is calling
        std::atomic<bool> isClosing = false, isClosed = false, hearsMore = false;
        const auto close = [&] {
          // A close from another thread waits here until the calls of GiveNews are through. ComeBy
          // takes no lock, so a message heard in it can close at once.
          const std::lock_guard lock(calls);
          host.Close();
        };
        host.onHeard = [&](Instance::Heard what, int, double) {
          // Messages during the closing are allowed. Only those after Close has returned count.
          hearsMore = hearsMore || isClosed;
          // The kind is compared first, or a message of another kind would mark the host as
          // closing without closing it. The exchange lets only the first one through, even if
          // Close itself causes another.
          if (static_cast<int>(what) != message || isClosing.exchange(true)) return;
          isAwaited ? std::thread(close).join() : close();
          isClosed = true;
        };
        ASSERT_TRUE(Eventually([&] {
          // Looked at under the lock: once a close is announced no news begins, and one announced
          // later waits for the news to end.
          if (const std::lock_guard lock(calls); !isClosing) GiveNews(host);
          for (int i = 0; i < 50 && !isClosed; ++i) {
            if (!isClosing) host.ComeBy();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
          }
          return isClosed.load();
        }));
        EXPECT_FALSE(hearsMore);
      }
    }
  }

 private:
  // Only who has a window for the editor is asked to size it.
  static int CountMessages() { return GetParam() == Open ? 5 : 4; }

  template <class Host>
  void GiveNews(Host& host) {
    // The count goes on across hosts and reactions, so neighbouring rounds differ in each setting.
    // Round 1 loads upsampling 2 and sets gain 0.01 and slot 2, round 2 loads 4 and sets 0.02 and
    // slot 3.
    ++m_round;
    if (GetParam() == Open) {
      const POINT corner = host.GetCorner();
      // Grabs the editor 3 pixels inside its bottom right corner and drags it 4 pixels outward,
      // which makes the plug-in ask for another size.
      display.User(display.MoveTo(parentWindow, {corner.x - 3, corner.y - 3}) + "sleep 0.05 mousedown 1 sleep 0.05 " +
                   "mousemove_relative 4 4 sleep 0.05 mouseup 1");
    }
    host.SetState(m_round % 2 ? R"(<settings upsampling="2"/>)" : R"(<settings upsampling="4"/>)");
    host.Set(kOutputGain, m_round % 97 / 100.0);  // no slot has this one
    host.ChooseSlot(m_round % 7 + 1);
    // Processing comes last because a slot chosen by a VST 3 event waits in the queue for a block.
    host.ProcessConstant(0);
  }

  int m_round = 0;

 protected:
  // Members are made in this order and destroyed in reverse, so the folder and the display are
  // there before the module and outlast it.
  UserFolder folder;
  VirtualDisplay display{false, 1920, 1200};
  const xcb_window_t parentWindow = display.CreateHostWindow({0, 0, 1900, 1150});
  // The number of the X11 window itself, dressed as a pointer. It is no address and must not be
  // followed.
  void* const parent = reinterpret_cast<void*>(uintptr_t{parentWindow});
  LoadedModule module;
};

TEST_P(HostCalls, MeetMessagesOfVst2) {
  if (GetParam() == OpenWithoutRunLoop) GTEST_SKIP() << "VST 2.4 editors always hear of idle time.";
  MeetEachOther<Vst2Host>();
}
TEST_P(HostCalls, MeetMessagesOfVst3) { MeetEachOther<Vst3Host>(); }

TEST_P(HostCalls, CloseVst2InEachMessage) {
  if (GetParam() == OpenWithoutRunLoop) GTEST_SKIP() << "VST 2.4 editors always hear of idle time.";
  CloseInEachCall<Vst2Host>();
}
TEST_P(HostCalls, CloseVst3InEachMessage) { CloseInEachCall<Vst3Host>(); }

std::string NameEditor(const testing::TestParamInfo<Editor>& info) {
  // In the order of Editor, whose value is the index here.
  constexpr const char* kNames[] = {"EditorClosed", "EditorOpen", "EditorOpenWithoutRunLoop"};
  return kNames[info.param];
}

INSTANTIATE_TEST_SUITE_P(, HostCalls, testing::Values(Closed, Open, OpenWithoutRunLoop), NameEditor);

}  // namespace
