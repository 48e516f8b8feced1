// The module as hosts load it, with its editor on a real display. The test's thread is the host's.
#include <gmock/gmock.h>

#include "plugin/hosts/HostFrame.h"
#include "plugin/hosts/Vst2Instance.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "support/CountThreads.h"
#include "support/UserFolder.h"
#include "support/VirtualDisplay.h"

namespace {

constexpr int kOutputGain = OmbrellAudioEffectPlugin::OutputGain;
// A state whose upsampling causes latency, so that loading it gives the plug-in something to
// report.
constexpr const char* kUpsampled = R"(<settings upsampling="2"/>)";

// Members are made in this order and destroyed in reverse: folder and display are there before the
// module loads and remain until it is unloaded.
class EditorInHosts : public testing::Test {
 protected:
  void* Parent() const { return reinterpret_cast<void*>(uintptr_t{parent}); }
  // The server lists children from the bottom of the stack to the top, so the last one shown is
  // the topmost. Hidden windows are dropped.
  std::vector<xcb_window_t> ShownChildren(xcb_window_t window) {
    const auto tree = display.Host().Ask(xcb_query_tree, xcb_query_tree_reply, window);
    const xcb_window_t* children = xcb_query_tree_children(tree.get());
    std::vector<xcb_window_t> shown(children, children + tree->children_len);
    std::erase_if(shown, [&](xcb_window_t child) { return !display.IsOnScreen(child); });
    return shown;
  }
  // Counts the test's own host windows too: with one of them, 1 means that the plug-in has no
  // window of its own open.
  size_t CountTopWindows() { return ShownChildren(display.Host().GetRoot()).size(); }
  // Fails with an exception when no editor is shown.
  RECT EditorRect(xcb_window_t window) { return display.GetRect(ShownChildren(window).at(0)); }
  RECT EditorRect() { return EditorRect(parent); }

  // Right of "Upsampling" the bottom row has ten equal shares, of which the slots take four.
  void ClickBottomRow(int32_t share) { ClickBottomRow(share, parent); }
  void ClickBottomRow(int32_t share, xcb_window_t window) {
    constexpr int32_t kLeft = 195;
    const RECT rect = EditorRect(window);
    // Aims at the middle of a share. With a width of 1195, share 4 is at 195 + 1000 * 9 / 20 =
    // 645.
    const int32_t x = kLeft + (rect.Width() - kLeft) * (2 * share + 1) / 20;
    display.User(display.MoveTo(window, {x, rect.Height() - 18}) + "sleep 0.2 click 1");
  }
  void ChooseAnotherSlot() { ClickBottomRow(4); }
  // Just after a window was hidden, no click counts.
  void OpenMainMenu() {
    display.User(display.MoveTo(parent, {EditorRect().Width() - 65, 17}) + "sleep 0.2 click 1");
    // Expects one host window and nothing else before, so the menu makes two.
    ASSERT_EQ(Eventually([&] { return CountTopWindows(); }, 2u), 2u);
  }
  // The corner goes to the pointer.
  void DragCorner(int32_t by) {
    const RECT rect = EditorRect();
    // Grips the corner three pixels inside the edge and pulls it so that the editor grows by the
    // given number of pixels.
    display.User(display.MoveTo(parent, {rect.Width() - 3, rect.Height() - 3}) + "sleep 0.2 mousedown 1 sleep 0.1 " +
                 display.MoveTo(parent, {rect.Width() + by, rect.Height()}) + "sleep 0.1 mouseup 1");
  }

  UserFolder folder;
  VirtualDisplay display{false, 1920, 1200};
  const xcb_window_t parent = display.CreateHostWindow({0, 0, 1900, 1150});
  LoadedModule module;
};

TEST_F(EditorInHosts, Vst2HearsOfEditsAndSizesWhenItIdles) {
  Vst2Instance host(module);
  EXPECT_TRUE(host.effect->flags & vst2::HasEditor);
  vst2::EditorRectangle* rect = nullptr;
  ASSERT_TRUE(host.Call(vst2::GetEditorRectangle, 0, 0, &rect));
  // Copied, because the rectangle belongs to the plug-in, which updates it when the size changes.
  const int32_t width = rect->right;
  EXPECT_TRUE(width >= 750 && rect->bottom >= 600);
  ASSERT_TRUE(host.Call(vst2::OpenEditor, 0, 0, Parent()));
  EXPECT_EQ(EditorRect().Width(), width);

  host.Set(kOutputGain, 0.75);
  ChooseAnotherSlot();
  // The thread is noted here, on the host's side; each call to the host must come from it while
  // the editor is open.
  host.onHeard = [thread = std::this_thread::get_id()](Instance::Heard, int, double) {
    EXPECT_EQ(std::this_thread::get_id(), thread);
  };
  // Idles before each look, since edits are passed on from there. The gain was set to 0.75 and the
  // other slot has 0.5, so one change is reported.
  ASSERT_TRUE(Eventually([&] { return host.Call(vst2::EditorIdle), !host.automations.empty(); }));
  EXPECT_THAT(host.automations, testing::ElementsAre(std::pair(kOutputGain, 0.5)));

  // This host doesn't size its window when it is asked to.
  DragCorner(80);
  // The plug-in sizes the parent itself, which ends up a pixel wider than the editor.
  EXPECT_TRUE(Eventually([&] { return host.Call(vst2::EditorIdle), display.GetRect(parent).Width() == width + 81; }));
  EXPECT_EQ(rect->right, width + 80);

  // Without an editor that idles, the latency may be reported from another thread, which the check
  // above would reject.
  host.onHeard = nullptr;
  host.Call(vst2::CloseEditor);
  EXPECT_TRUE(ShownChildren(parent).empty());
  // It no longer idles.
  host.SetState(kUpsampled);
  EXPECT_TRUE(Eventually([&] { return host.latencyReports > 0; }));
  // The effect is deleted with its editor and a menu open.
  ASSERT_TRUE(host.Call(vst2::OpenEditor, 0, 0, Parent()));
  OpenMainMenu();
}

TEST_F(EditorInHosts, Vst2GrowsAlsoWhereTheHostNeverIdles) {
  Vst2Instance host(module);
  ASSERT_TRUE(host.Call(vst2::OpenEditor, 0, 0, Parent()));
  // The drag is repeated with each try, and nobody idles meanwhile.
  EXPECT_TRUE(Eventually([&] { return DragCorner(80), display.GetRect(parent).Width() == EditorRect().Width() + 1; }));
  // It may only be late, and is called by nobody else.
  const auto isTold = [&] { return std::ranges::count(host.calls, vst2::HostSizeWindow) > 0; };
  // The window has grown, but the host is told about it when it idles and not before.
  EXPECT_FALSE(isTold());
  EXPECT_TRUE(Eventually([&] { return host.Call(vst2::EditorIdle), isTold(); }));
}

// As GTK's sockets do.
TEST_F(EditorInHosts, OpensItsWindowsAlsoWhereTheHostShowsItLate) {
  // With this mask the X server doesn't map the children of the parent but sends a request to this
  // test, which can then show the editor as late as it likes. Synchronizing makes sure that the
  // mask is set before the editor opens.
  const uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
  xcb_change_window_attributes(display.Host(), parent, XCB_CW_EVENT_MASK, &events);
  display.Host().Synchronize();
  Vst2Instance host(module);
  ASSERT_TRUE(host.Call(vst2::OpenEditor, 0, 0, Parent()));
  const auto isMapping = [](const xcb_generic_event_t& event) { return GetType(event) == XCB_MAP_REQUEST; };
  const X11Event request = display.Host().AwaitEvent(isMapping, 60000);
  ASSERT_TRUE(request);
  // Grants the request. The menu has to open afterwards as if the editor had been shown at once.
  xcb_map_window(display.Host(), As<xcb_map_request_event_t>(*request).window);
  display.Host().Synchronize();
  OpenMainMenu();
}

// Qt gives the number 1 when it is a client of Wayland itself.
TEST_F(EditorInHosts, HasAWindowOfItsOwnWhereTheHostHasNone) {
  X11Connection& x = display.Host();
  Vst2Instance host(module);
  for (int32_t round = 0; round < 2; ++round) {
    ASSERT_TRUE(host.Call(vst2::OpenEditor, 0, 0, reinterpret_cast<void*>(uintptr_t{1})));
    // The host window and the editor's own.
    ASSERT_EQ(CountTopWindows(), 2u);
    const xcb_window_t editor = ShownChildren(x.GetRoot()).back();
    const RECT rect = display.GetRect(editor);
    // Left and right add up to the width of the screen when the window is centered, and likewise
    // top and bottom to its height.
    EXPECT_NEAR(rect.left + rect.right, 1920, 2);
    EXPECT_NEAR(rect.top + rect.bottom, 1200, 2);
    // What a window manager sends when the user closes a window. The second round shows that the
    // editor can be opened again after that.
    x.Send(editor, x.MakeMessage(editor, "WM_PROTOCOLS", {x.Atom("WM_DELETE_WINDOW")}));
    EXPECT_TRUE(Eventually([&] { return CountTopWindows() == 1; }));
    host.Call(vst2::CloseEditor);
  }
}

TEST_F(EditorInHosts, Vst3GrowsBackWithAWindowThatWasMadeTooLow) {
  HostFrame frame;
  Vst3Instance host(module);
  vst3::IPlugView* view = host.controller->createView("editor");
  view->setFrame(&frame);
  vst3::ViewRect size;
  ASSERT_EQ(view->getSize(&size), vst3::Ok);
  ASSERT_EQ(view->attached(Parent(), vst3::kPlatformX11), vst3::Ok);
  const uint32_t low = 300;
  // Both the window and the view are told of 300, as by a host that squeezes its own window.
  xcb_configure_window(display.Host(), ShownChildren(parent).at(0), XCB_CONFIG_WINDOW_HEIGHT, &low);
  display.Host().Synchronize();
  vst3::ViewRect tooLow = {0, 0, size.right, 300};
  view->onSize(&tooLow);
  // The view asks for its size again from a timer, so the frame's timers have to run between the
  // looks.
  EXPECT_TRUE(Eventually([&] { return frame.RunTimers(), EditorRect().Height() == size.bottom; }));
  view->release();
}

TEST_F(EditorInHosts, Vst3ViewsComeAndGoAndMayOutliveTheComponent) {
  HostFrame frame;
  std::optional<Vst3Instance> host(std::in_place, module);
  // Names of views are matched by case.
  EXPECT_EQ(host->controller->createView("Editor"), nullptr);
  // A count of 0 shows that nothing else holds on to an unused view.
  EXPECT_EQ(host->controller->createView("editor")->release(), 0u);
  vst3::IPlugView* view = host->controller->createView("editor");
  EXPECT_EQ(view->isPlatformTypeSupported("HWND"), vst3::False);
  view->setFrame(&frame);
  vst3::ViewRect size, small = {0, 0, 10, 10};
  ASSERT_EQ(view->getSize(&size), vst3::Ok);
  ASSERT_EQ(view->attached(Parent(), vst3::kPlatformX11), vst3::Ok);
  view->checkSizeConstraint(&small);
  EXPECT_EQ(small.right, size.right);

  ChooseAnotherSlot();
  ASSERT_TRUE(Eventually([&] { return frame.RunTimers(), !host->automations.empty(); }));
  size.right += 30;
  // A size given by the host is followed at once; one dragged by the user goes to the frame from a
  // timer.
  view->onSize(&size);
  EXPECT_EQ(EditorRect().Width(), size.right);
  DragCorner(50);
  EXPECT_TRUE(
      Eventually([&] { return frame.RunTimers(), !frame.widths.empty() && frame.widths.back() == size.right + 50; }));

  host->SetState(kUpsampled);
  // Nothing is reported while the state is being loaded. The report waits for the timers and comes
  // once.
  EXPECT_EQ(host->latencyReports, 0);
  frame.RunTimers();
  EXPECT_EQ(host->latencyReports, 1);

  OpenMainMenu();
  // Has to take the open menu along with the editor, and to give back its timers and its hold on
  // the host's loop, whose remaining reference is the frame's.
  view->removed();
  EXPECT_EQ(CountTopWindows(), 1u);
  EXPECT_TRUE(ShownChildren(parent).empty());
  EXPECT_TRUE(frame.loop.timers.empty());
  EXPECT_EQ(frame.loop.references, 1u);

  ASSERT_EQ(view->attached(Parent(), vst3::kPlatformX11), vst3::Ok);
  // The component goes first while the view is still attached. Its timers still run once and must
  // not touch what is gone.
  host.reset();
  frame.RunTimers();
  EXPECT_EQ(view->release(), 0u);
  EXPECT_TRUE(frame.loop.timers.empty());
}

TEST_F(EditorInHosts, Vst3EchoOfOneSlotStaysOutOfTheNext) {
  HostFrame frame;
  Vst3Instance host(module);
  vst3::IPlugView* view = host.controller->createView("editor");
  view->setFrame(&frame);
  ASSERT_EQ(view->attached(Parent(), vst3::kPlatformX11), vst3::Ok);
  // Sets a value as a host does and runs one block, then reads what the plug-in has made of it.
  const auto gainAfterBlockWith = [&](double gain) {
    host.Set(kOutputGain, gain);
    host.ProcessConstant(0);
    return host.Get(kOutputGain);
  };
  // There and back before the host's next block, which has room for the first values alone.
  const auto compareSlots = [&] {
    for (const int32_t share : {4, 6}) {  // a slot, and "A/B"
      // Emptied before each click, so that the wait is for the change this click causes.
      host.automations.clear();
      ClickBottomRow(share);
      EXPECT_TRUE(Eventually([&] { return frame.RunTimers(), !host.automations.empty(); }));
    }
  };
  EXPECT_EQ(gainAfterBlockWith(0.75), 0.75);

  compareSlots();
  // The way to the other slot told the host 0.5, and the way back 0.75. The host now sends the 0.5
  // back late, which would change the wrong slot, so it is ignored.
  EXPECT_EQ(gainAfterBlockWith(0.5), 0.75);
  EXPECT_EQ(gainAfterBlockWith(0.5), 0.75) << "a block that was under way";
  std::this_thread::sleep_for(std::chrono::milliseconds(250));
  // The same 0.5 counts again after a quarter of a second, as it can then be a real change.
  EXPECT_EQ(gainAfterBlockWith(0.5), 0.5) << "too late for an echo";

  EXPECT_EQ(gainAfterBlockWith(0.75), 0.75);
  compareSlots();
  // 0.25 was never told to the host, so it can't be an echo. It is taken at once and ends the
  // ignoring, which is why the 0.5 after it counts too.
  EXPECT_EQ(gainAfterBlockWith(0.25), 0.25) << "automation";
  EXPECT_EQ(gainAfterBlockWith(0.5), 0.5) << "automation that goes on through a value that was told";
  view->release();
}

TEST_F(EditorInHosts, Vst3ViewStandsCallsOutOfOrder) {
  Vst3Instance host(module);
  vst3::IPlugView* view = host.controller->createView("editor");
  // Left and top lie at the far end and right and bottom at 0, so computing a width from it must
  // do no harm.
  vst3::ViewRect senseless = {INT32_MAX, INT32_MAX, 0, 0};
  // Called before the view was ever attached.
  view->removed();
  view->onSize(&senseless);
  EXPECT_EQ(view->onKeyDown('a', 0, 0), vst3::False);
  EXPECT_EQ(view->getSize(nullptr), vst3::False);
  EXPECT_EQ(view->attached(nullptr, vst3::kPlatformX11), vst3::False);

  const xcb_window_t doomed = display.CreateHostWindow({0, 0, 1200, 900});
  ASSERT_EQ(view->attached(reinterpret_cast<void*>(uintptr_t{doomed}), vst3::kPlatformX11), vst3::Ok);
  view->checkSizeConstraint(&senseless);
  EXPECT_GE(senseless.right, senseless.left);
  // The host destroys its window without calling removed, and the view is then attached elsewhere.
  // It has to let go of the dead window by itself.
  xcb_destroy_window(display.Host(), doomed);
  xcb_flush(display.Host());
  ASSERT_EQ(view->attached(Parent(), vst3::kPlatformX11), vst3::Ok);
  EXPECT_EQ(Eventually([&] { return ShownChildren(parent).size(); }, 1u), 1u);
  EXPECT_EQ(view->release(), 0u);
}

TEST_F(EditorInHosts, EndsMeasuringAndMorphingWhenTheHostDeletesThePlugIn) {
  // A second instance that lives on in the same module and has to work after each deletion.
  Vst2Instance stays(module);
  for (const auto& [button, share] : {std::pair("Set", 1), {"Morph", 7}}) {
    {
      // Ends with the block, while the dialog is still open. Deleting it must end the dialog too.
      Vst2Instance host(module);
      ASSERT_TRUE(host.Call(vst2::OpenEditor, 0, 0, Parent()));
      ClickBottomRow(share);
      ASSERT_EQ(Eventually([&] { return CountTopWindows(); }, 2u), 2u) << "the window of the button " << button;
    }
    EXPECT_EQ(CountTopWindows(), 1u);
  }
  EXPECT_TRUE(stays.Call(vst2::OpenEditor, 0, 0, Parent()));
}

TEST_F(EditorInHosts, AnotherPlugInIsDeletedWhileOneMeasures) {
  // Fits into the strip that the first host window leaves free, 1900 by 1150 on a screen of 1920
  // by 1200, so it doesn't get in the way of the clicks.
  const xcb_window_t corner = display.CreateHostWindow({1901, 1151, 1919, 1199});
  Vst2Instance host(module);
  ASSERT_TRUE(host.Call(vst2::OpenEditor, 0, 0, Parent()));
  {
    Vst2Instance another(module);
    ASSERT_TRUE(another.Call(vst2::OpenEditor, 0, 0, reinterpret_cast<void*>(uintptr_t{corner})));
    ClickBottomRow(1);  // "Set"
    // Two host windows and the measurement's.
    ASSERT_EQ(Eventually([&] { return CountTopWindows(); }, 3u), 3u);
  }
  // Still three, so deleting the other plug-in neither ended the measurement nor waited for it.
  EXPECT_EQ(CountTopWindows(), 3u) << "waited for the end of the measurement";
}

// Both dialogs stand on one stack, so the code of the first can't be left before the second is answered.
TEST_F(EditorInHosts, ADialogStaysWhenThePlugInOfAnEarlierOneIsDeleted) {
  constexpr int32_t kMorph = 7;
  // Covers the right half and leaves the button of the left editor free to click.
  const xcb_window_t right = display.CreateHostWindow({960, 0, 1900, 1150});
  Vst2Instance stays(module);
  ASSERT_TRUE(stays.Call(vst2::OpenEditor, 0, 0, reinterpret_cast<void*>(uintptr_t{right})));
  for (int32_t round = 0; round < 2; ++round) {
    {
      Vst2Instance host(module);
      ASSERT_TRUE(host.Call(vst2::OpenEditor, 0, 0, Parent()));
      ClickBottomRow(kMorph);
      ASSERT_EQ(Eventually([&] { return CountTopWindows(); }, 3u), 3u);
      ClickBottomRow(kMorph, right);
      ASSERT_EQ(Eventually([&] { return CountTopWindows(); }, 4u), 4u);
    }
    // Of the four windows, two are dialogs. The one of the deleted plug-in closes while the later
    // one stays and still takes the Escape that brings the count back to two.
    EXPECT_EQ(CountTopWindows(), 3u) << "only its own goes";
    display.User("sleep 0.2 key Escape");
    ASSERT_EQ(Eventually([&] { return CountTopWindows(); }, 2u), 2u);
  }
}

using EditorInHostsDeathTest = EditorInHosts;

// An alarm would end a process that hangs, in another way.
TEST_F(EditorInHostsDeathTest, ProcessExitsWhileAPlugInMeasures) {
  // In this style the child process starts the test program anew instead of being a bare fork,
  // which would lack the threads that the fixture has started.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto run = [&] {
    // Never deleted, so that the exit meets a plug-in that is still measuring. Code 1 tells that
    // the measurement didn't start.
    auto& host = *new Vst2Instance(module);
    host.Call(vst2::OpenEditor, 0, 0, Parent());
    ClickBottomRow(1);
    if (!Eventually([&] { return CountTopWindows() == 2; })) _exit(1);
    alarm(60);
    std::exit(0);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

// Asked by the leak sanitizer, if there is one. A child process deletes nothing.
static bool g_isChild = false;
extern "C" [[gnu::visibility("default")]] int __lsan_is_turned_off() { return g_isChild; }

TEST_F(EditorInHostsDeathTest, ForkOfTheHostExits) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto run = [&] {
    auto& host = *new Vst2Instance(module);
    host.Call(vst2::OpenEditor, 0, 0, Parent());
    // The child has a copy of the plug-in but none of its threads except the forking one, so its
    // exit handlers must not wait for the others.
    const pid_t child = fork();
    if (child == 0) {
      g_isChild = true;
      alarm(60);
      std::exit(7);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // Passes the child's 7 on and leaves without running exit handlers in this process.
    _exit(WIFEXITED(status) ? WEXITSTATUS(status) : 1);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(7), "");
}

TEST(Vst3WithoutEditor, HearsOfTheLatencyOfAStateAfterItHasLoadedIt) {
  UserFolder folder;
  LoadedModule module;
  Vst3Instance host(module);
  host.SetState(kUpsampled);
  EXPECT_GT(host.GetLatency(), 0);
  // No timers of a host run here, so the report has to come by itself, and once.
  EXPECT_EQ(Eventually([&] { return host.latencyReports.load(); }, 1), 1);
}

// The plug-in is never deleted, so this takes a process of its own that ends without looking for leaks.
TEST(UnloadingDeathTest, EndsTheThreadsOfAPlugInThatTheHostLeftOpen) {
  const UserFolder folder;
  VirtualDisplay display{false, 1920, 1200};
  void* const parent = reinterpret_cast<void*>(uintptr_t{display.CreateHostWindow({0, 0, 1900, 1150})});
  const auto unload = [&] {
    std::thread([] {}).join();  // with the first thread a sanitizer starts one of its own
    // Counted before the module is loaded, as the measure for what may be left afterwards.
    const int64_t threads = CountThreads();
    {
      const LoadedModule module;
      // The instance is left open on purpose while the module goes at the end of the block.
      if (!(new Vst2Instance(module))->Call(vst2::OpenEditor, 0, 0, parent)) _exit(1);
    }
    // With RTLD_NOLOAD this gives a handle just when the module is still loaded. Codes 1, 2 and 3
    // tell apart a failed opening, a module that stayed, and threads that stayed.
    if (dlopen(HOSTED_MODULE, RTLD_NOW | RTLD_NOLOAD)) _exit(2);
    _exit(Eventually([&] { return CountThreads() <= threads; }) ? 0 : 3);
  };
  EXPECT_EXIT(unload(), testing::ExitedWithCode(0), "");
}

// What a host has to do then may still use the plug-in, or close it on another thread.
TEST(ExitDeathTest, ComesWhileThePlugInLoadsSlots) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const UserFolder folder;
  // Static, so that the exit handler, which can't capture anything, reaches it.
  static Vst2Instance* host;
  const auto run = [](int32_t round) {
    alarm(60);
    // Registered before the module loads, so it runs after the handlers that loading registers,
    // and uses the plug-in even then.
    std::atexit([] {
      if (host) host->SetState(host->GetState());
    });
    const LoadedModule module;
    host = new Vst2Instance(module);
    for (int32_t slot = 1; slot <= 7; ++slot) {
      // 0xC0 is a MIDI program change; each one selects a slot, and the block after it passes it
      // on.
      host->SendMidi(0, 0xC0, slot, 0);
      host->ProcessConstant(0);
      // From 0 to 1900 microseconds across the rounds, so that the exit meets the loading at
      // different points.
      std::this_thread::sleep_for(std::chrono::microseconds(100 * round));
    }
    // Even rounds exit with the plug-in open. Odd ones take it away from the handler first, then
    // let one thread exit while this one deletes it.
    if (round % 2 == 0) std::exit(0);
    Vst2Instance* const closing = std::exchange(host, nullptr);
    std::thread([] { std::exit(0); }).detach();
    delete closing;
    // Keeps this thread from returning before the other one has ended the process.
    pause();
  };
  for (int32_t round = 0; round < 20 && !HasFailure(); ++round) {
    EXPECT_EXIT(run(round), testing::ExitedWithCode(0), "") << "round " << round;
  }
}

TEST(EditorWithoutDisplay, IsRefusedAndTheSoundGoesOn) {
  unsetenv("DISPLAY");
  UserFolder folder;
  LoadedModule module;
  Vst2Instance host(module);
  vst2::EditorRectangle* rect = nullptr;
  EXPECT_FALSE(host.Call(vst2::GetEditorRectangle, 0, 0, &rect));
  // The address merely serves as a parent that isn't null; it names no window.
  EXPECT_FALSE(host.Call(vst2::OpenEditor, 0, 0, &rect));
  EXPECT_NEAR(host.ProcessConstant(0.25f).back(), 0.25, 1e-6);
}

}  // namespace
