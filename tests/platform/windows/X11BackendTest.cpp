/*
 * Runs the window, input, painting, clipboard and file-drop code against an X server on a virtual
 * display. The fixture puts an editor window into a host's window. The test thread plays the host
 * and other programs over an X connection of its own, and the user through simulated keys and
 * clicks, while the window thread runs the message loop. What the windows receive becomes short
 * log lines such as "e up 10,20". Server, window thread and test run side by side, so results are
 * mostly awaited, and an absence is checked after some later event has arrived.
 */
#include <gmock/gmock.h>
#include <sys/resource.h>

#include <filesystem>
#include <fstream>

#include "MessageLog.h"
#include "platform/windows/clipboardData.h"
#include "platform/windows/windowThread.h"
#include "platform/windows/x11/X11FileDrop.h"
#include "support/TemporaryFolder.h"
#include "support/VirtualDisplay.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

// Input reaches the log some time after the test has sent it, so this waits for the line. It needs
// a "log" in scope, and an older equal line satisfies it too, which is why some tests empty the
// log with Take first.
#define EXPECT_LOGGED(line) EXPECT_TRUE(Eventually([&] { return log.Has(line); })) << testing::PrintToString(log.Peek())

// An editor "e" in a host's window.
class X11Test : public testing::Test {
 protected:
  explicit X11Test(bool hasWindowManager = false, int32_t depth = 24)
      : display(hasWindowManager, VirtualDisplay::kWidth, VirtualDisplay::kHeight, depth) {}
  // The display exists by now as a member, and the thread needs it to start.
  void SetUp() override {
    ASSERT_TRUE(StartWindowThread(RunMessageLoop));
    RunOnWindowThread([&] {
      editor = log.MakeWindow('e', {0, 0, 300, 200});
      SetParent(editor, host);
      ShowWindow(editor, SW_SHOWNORMAL);
    });
    // Before the server shows the window, clicks would land on the host's window and pixels would
    // be the host's.
    ASSERT_TRUE(display.IsOnScreen(editor));
  }
  // The body of a destructor runs before the members go, so the thread has stopped while the log
  // and the display it uses still exist.
  ~X11Test() override { StopWindowThread(); }

  // Opens a window that belongs to the editor, and returns when the keyboard focus is where it
  // should be, so that keys sent next are not lost.
  HWND Open(char name, const RECT& rect, bool isPopup) {
    HWND window = 0;
    RunOnWindowThread([&] {
      window = log.MakeWindow(name, rect);
      SetWindowRole(window, {editor, isPopup});
      ShowWindow(window, SW_SHOWNORMAL);
      SetForegroundWindow(window);
    });
    // A pop-up leaves the X focus with the editor and gets its keys from there; a dialog takes the
    // focus itself.
    const HWND holder = isPopup ? editor : window;
    EXPECT_EQ(Eventually([&] { return display.GetFocus(); }, holder), holder);
    return window;
  }
  // Gives the editor the focus. Waiting for the release means that the press has been handled as
  // well.
  void ClickEditor() {
    display.User(display.MoveTo(editor, {10, 20}) + "click 1");
    EXPECT_LOGGED("e up 10,20");
  }
  // Compares all pixels of the window's place on the screen, so anything that still covers it
  // counts as a difference. The rectangle is read anew at each try, since the window may still be
  // moving or changing its size.
  bool ShowsItsPicture(HWND window) {
    return Eventually([&] {
      const RECT rect = display.GetRect(window);
      return display.ReadScreen(rect) == MessageLog::GetPicture(rect.Width(), rect.Height());
    });
  }
  // Takes the next event of this type from the host's connection; the result is false if none
  // comes in time. With 0 milliseconds it looks only at what is already there.
  X11Event AwaitAtHost(uint8_t type, int32_t milliseconds = 60000) {
    const auto isIt = [&](const xcb_generic_event_t& event) { return GetType(event) == type; };
    return display.Host().AwaitEvent(isIt, milliseconds);
  }

  // The order of these members matters: the host's window is made through the display, which must
  // therefore come first and goes last.
  VirtualDisplay display;
  const xcb_window_t host = display.CreateHostWindow({100, 100, 500, 400});
  MessageLog log;
  HWND editor = 0;
};

class X11DesktopTest : public X11Test, public testing::WithParamInterface<bool> {
 protected:
  // GetParam is static, so it can be called here before the base class that offers it has been
  // constructed.
  X11DesktopTest() : X11Test(GetParam()) {}
};
// The prefix is empty, so names read like X11DesktopTest.TheMouseArrives/Bare.
INSTANTIATE_TEST_SUITE_P(, X11DesktopTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "Managed" : "Bare"; });

TEST_P(X11DesktopTest, TheMouseArrives) {
  ClickEditor();
  EXPECT_EQ(display.GetFocus(), editor);
  // X reports the wheel as buttons: 4 is one notch up and must arrive as 120, and 5 below is one
  // notch down, as -120.
  display.User(display.MoveTo(editor, {50, 60}) + "click 2 click 3 click 4");
  display.User(display.MoveTo(editor, {70, 60}) + "keydown ctrl keydown shift click 1 keyup shift keyup ctrl");
  for (const char* line :
       {"e focus", "e move 50,60", "e middle 50,60", "e right 50,60", "e wheel 120", "e down 70,60 ctrl shift"}) {
    EXPECT_LOGGED(line);
  }
  display.User("click 5");
  EXPECT_LOGGED("e wheel -120");
  // On a busy machine the second click may come too late.
  EXPECT_TRUE(Eventually([&] { return display.User("click --repeat 2 --delay 20 1"), log.Has("e double 70,60"); }))
      << testing::PrintToString(log.Peek());

  // A drag goes on outside, and the window is left when it ends.
  RunOnWindowThread([&] {
    // The capture keeps movements coming when the pointer has left the editor, and TrackMouseEvent
    // asks for the message about leaving. Returning false lets the log treat the message as usual.
    log.onMessage = [](const MSG& m) {
      if (m.message == WM_RBUTTONDOWN) SetCapture(m.hwnd), TrackMouseEvent(m.hwnd);
      if (m.message == WM_RBUTTONUP) ReleaseCapture();
      return false;
    };
  });
  // The place -40,500 is outside the editor of 300 by 200, and it is still counted from the
  // editor's corner.
  display.User("mousedown 3 " + display.MoveTo(editor, {-40, 500}));
  EXPECT_LOGGED("e move -40,500");
  EXPECT_FALSE(log.Has("e leave"));
  display.User("mouseup 3");
  EXPECT_LOGGED("e leave");
}

TEST_P(X11DesktopTest, KeysArriveAndThoseThatNobodyWantsReachTheHost) {
  ClickEditor();
  // Claims everything but the press and the character of the space, even its release. The host
  // must get that release all the same, because a key's release follows its press.
  RunOnWindowThread([&] { log.onMessage = [](const MSG& m) { return m.wParam != ' ' || m.message == WM_KEYUP; }; });
  display.User("key a shift+b ctrl+c alt+x Left Delete F1 KP_Add Return space");
  // The space comes last, so its character in the log shows that all keys before it have been
  // handled.
  EXPECT_LOGGED("e char 32");
  // Alt+x, the arrow, Delete and F1 type nothing; ctrl+c types the character 3.
  EXPECT_EQ(log.GetTyped(), "aB\3+\r ");
  for (const char* line :
       {"e key 65", "e key 67 ctrl", "e alt key 88", "e key 37", "e key 46", "e key 112", "e key 107"}) {
    EXPECT_LOGGED(line);
  }

  constexpr xcb_keycode_t kSpaceBar = 65;
  for (const uint8_t type : {XCB_KEY_PRESS, XCB_KEY_RELEASE}) {
    const X11Event key = AwaitAtHost(type);
    ASSERT_TRUE(key);
    // Releases have the same layout as presses, so one type reads both. That the first press here
    // is the space bar also shows that no claimed key got through to the host.
    EXPECT_EQ(As<xcb_key_press_event_t>(*key).detail, kSpaceBar);
    EXPECT_EQ(As<xcb_key_press_event_t>(*key).event, host);
  }
}

TEST_F(X11Test, TheLayoutIsFollowedWithItsDeadKeysAndItsThirdLevel) {
  ClickEditor();
  // One letter under the old layout first, so that a layout already in use has to be replaced.
  display.User("key a");
  display.Run("setxkbmap de");
  // By their places: the German z, ö and ß, an acute accent before e, AltGr with e, and ö under Caps Lock.
  display.User("key 29 47 20 21 26 keydown 108 key 26 keyup 108 key 66 47 66");
  // The accent types nothing by itself but joins the e after it to one é. The second Caps Lock
  // turns the first one off again.
  EXPECT_EQ(Eventually([&] { return log.GetTyped(); }, "azößé€Ö"), "azößé€Ö");
}

TEST_P(X11DesktopTest, PixelsComeBackWhenTheyAreUncoveredOrTheSizeChanges) {
  EXPECT_TRUE(ShowsItsPicture(editor));
  const RECT rect = display.GetRect(editor);
  // The pop-up covers the editor from 30,40 to 110,90, and this part must be painted again when it
  // goes.
  const HWND popup = Open('p', RECT{0, 0, 80, 50}.MovedTo({rect.left + 30, rect.top + 40}), true);
  EXPECT_TRUE(ShowsItsPicture(popup));
  DestroyWindow(popup);
  EXPECT_TRUE(ShowsItsPicture(editor));

  const uint32_t size[] = {380, 280};
  // The host resizes the editor directly at the server, so the window code learns of it only from
  // the event. The new size still fits into the host's 400 by 300, or part of the picture would be
  // cut off.
  xcb_configure_window(display.Host(), editor, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, size);
  display.Host().Synchronize();
  EXPECT_LOGGED("e size 380,280");
  EXPECT_TRUE(ShowsItsPicture(editor));
}

TEST_F(X11Test, APictureAppearsAtOnce) {
  constexpr RECT kAll = {0, 0, 1200, 800};
  const HWND large = Open('l', kAll, true);
  ASSERT_TRUE(ShowsItsPicture(large));
  // One picture is all white and the other all black, so two colours in one reading mean that a
  // picture was half shown.
  const std::vector<uint32_t> pictures[] = {std::vector(1200 * 800, 0xFFFFFFu), std::vector(1200 * 800, 0u)};
  const auto show = [&](int picture) { BitBlt(large, kAll, {pictures[picture].data(), 1200, 800}); };
  // Replaces the first picture, which has more than one colour and would count as torn.
  RunOnWindowThread([&] { show(1); });
  std::atomic<bool> isOver = false;
  // RunOnWindowThread returns when its work is done, so the painting needs a thread of its own for
  // the screen to be read meanwhile.
  std::thread painter([&] {
    for (int i = 0; i < 200; ++i) RunOnWindowThread([&] { show(i % 2); });
    isOver = true;
  });
  int torn = 0;
  while (!isOver) {
    // A column one pixel wide crosses all 800 rows, so a picture that arrives in strips from top
    // to bottom shows up in it, and it is quick enough to read many times.
    const std::vector<uint32_t> column = display.ReadScreen({600, 0, 601, 800});
    torn += std::ranges::count(column, column.front()) != 800;
  }
  painter.join();
  EXPECT_EQ(torn, 0);
}

class X11DepthTest : public X11Test, public testing::WithParamInterface<int32_t> {
 protected:
  X11DepthTest() : X11Test(false, GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(, X11DepthTest, testing::Values(15, 16, 30), testing::PrintToStringParamName());

TEST_P(X11DepthTest, TheEditorIsOpaqueOnDisplaysWithOtherPixelsThanItsOwn) {
  // Moved to 0,0 because ReadWindow counts from the window's own corner, not from the screen's.
  const RECT all = display.GetRect(editor).MovedTo({});
  const auto picture = MessageLog::GetPicture(all.Width(), all.Height());
  EXPECT_TRUE(Eventually([&] { return display.ReadWindow(editor, all) == picture; }));
}

TEST_P(X11DesktopTest, APopUpGetsKeysAndADragAndLosesTheFocusToAClickElsewhere) {
  // The button stays down while the pop-up opens, as with a menu that opens on the press. The
  // release over the pop-up must go there although the press was the editor's.
  display.User(display.MoveTo(editor, {10, 20}) + "mousedown 1");
  EXPECT_LOGGED("e down 10,20");
  const HWND popup = Open('p', {700, 500, 800, 600}, true);
  EXPECT_EQ(display.GetRect(popup), (RECT{700, 500, 800, 600}));
  // The place 705,506 is 5,6 in a pop-up at 700,500. The pause gives a wrong loss of focus time to
  // reach the log before its absence is checked.
  display.User("mousemove 705 506 mouseup 1 key Down sleep 0.2");
  EXPECT_LOGGED("p up 5,6");
  EXPECT_LOGGED("p key 40");
  EXPECT_FALSE(log.Has("p blur"));

  // This place is outside the pop-up, the editor and the host's window.
  display.User("mousemove 1000 800 mousedown 1");
  EXPECT_LOGGED("p blur");
  EXPECT_NE(display.GetFocus(), popup);
}

TEST_P(X11DesktopTest, ADialogHasNoFrameStaysWithTheHostAndGivesTheKeyboardBack) {
  ClickEditor();
  const RECT rect = {600, 300, 900, 500};
  const HWND dialog = Open('d', rect, false);
  EXPECT_EQ(Eventually([&] { return display.GetRect(dialog); }, rect), rect);
  // The dialog was given the editor as its owner, but window managers look for a top-level window
  // here, so it must name the host's.
  EXPECT_THAT(display.Host().ReadProperty(dialog, XCB_ATOM_WM_TRANSIENT_FOR).GetNumbers(), ElementsAre(host));

  // As when its corner is dragged: no size from on the way may come back.
  RunOnWindowThread([&] {
    // Each step moves the left and top edges by one while the others stay, so the last is 580,280
    // to 900,500. Emptying the log in the same call removes the sizes logged so far; a size logged
    // later can only come from the server's late reports.
    for (int32_t i = 1; i <= 20; ++i) SetWindowPos(dialog, {600 - i, 300 - i, 900, 500});
    log.Take();
  });
  EXPECT_TRUE(Eventually([&] { return display.GetRect(dialog) == RECT{580, 280, 900, 500}; }));
  // The place 590,300 is 10,20 from the new corner. The server sends this click after its reports
  // of the sizes, so once it is logged they have been handled too.
  display.User("mousemove 590 300 click 1");
  EXPECT_LOGGED("d down 10,20");
  EXPECT_THAT(log.Take(), Not(Contains(testing::StartsWith("d size"))));

  X11Connection& x = display.Host();
  // Asks the dialog to close as a window manager does. That is only a request: the window stays
  // until the test hides it.
  x.Send(dialog, x.MakeMessage(dialog, "WM_PROTOCOLS", {x.Atom("WM_DELETE_WINDOW")}));
  x.Synchronize();
  EXPECT_LOGGED("d close");
  ShowWindow(dialog, SW_HIDE);
  EXPECT_TRUE(Eventually([&] { return !display.IsOnScreen(dialog); }));
  // Nobody clicks the editor again, so the key arrives there only if hiding the dialog gave the
  // focus back.
  display.User("key q");
  EXPECT_LOGGED("e key 81");

  ShowWindow(dialog, SW_SHOWNORMAL);
  EXPECT_TRUE(ShowsItsPicture(dialog));
  EXPECT_EQ(display.GetRect(dialog), (RECT{580, 280, 900, 500}));
  // Minimising is up to a window manager, so the rest runs only where there is one.
  if (!GetParam()) return;
  ShowWindow(dialog, SW_MINIMIZE);
  EXPECT_TRUE(Eventually([&] { return IsIconic(dialog); }));
  ShowWindow(dialog, SW_RESTORE);
  EXPECT_TRUE(Eventually([&] { return display.IsOnScreen(dialog); }));
}

TEST_F(X11Test, ShapesCursorsTimersAndWarpsReachTheServer) {
  const HWND popup = Open('p', {700, 500, 800, 600}, true);
  // The right edge is not part of a region: x 749 is the last column of the left half, and 750 is
  // already outside, where no other window of ours lies.
  const RECT half = {0, 0, 50, 100};
  SetWindowRgn(popup, {&half, 1});
  EXPECT_EQ(WindowFromPoint({749, 550}), popup);
  EXPECT_EQ(WindowFromPoint({750, 550}), 0u);

  // Only a cursor that the server knows can be given other colours.
  const HCURSOR cursor = CreateCursor({2, 2, {9, 9}, {0xFFFF0000, 0, 0, 0xFF00FF00}});
  SetCursor(cursor);
  // The checked request gives back an error if the server has no such cursor, and null if all went
  // well.
  EXPECT_FALSE(XcbPointer<xcb_generic_error_t>(
      xcb_request_check(display.Host(), xcb_recolor_cursor_checked(display.Host(), cursor, 0, 0, 0, 0, 0, 0))));

  // The pointer really moves, and the movement comes back from the server as 10,20 in the pop-up,
  // inside the half that is left of it.
  SetCursorPos({710, 520});
  EXPECT_LOGGED("p move 10,20");
  SetTimer(editor, 3, 10);
  EXPECT_LOGGED("e timer 3");
  // Without a window manager nothing is set aside for panels, so the work area is the whole
  // screen.
  EXPECT_EQ(GetWorkAreaNear(nullptr), (RECT{0, 0, VirtualDisplay::kWidth, VirtualDisplay::kHeight}));
}

TEST_P(X11DesktopTest, AHostsWindowTakesAnotherSizeWhereTheHostHasFixedIt) {
  constexpr uint32_t kLeastAndMostAreGiven = 0x30;
  // Places 5 and 7 are the least and the most width, both 500, which fixes it; the height may be
  // from 100 to 800. A window manager that keeps to these hints would refuse a width of 600.
  std::vector<uint32_t> hints = {kLeastAndMostAreGiven, 0, 0, 0, 0, 500, 100, 500, 800};  // its width alone
  // The property has 18 numbers by convention; the rest are zeros.
  hints.resize(18);
  display.Host().WriteNumbers(host, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);
  display.Host().Synchronize();
  ResizeHostWindow(host, 600, 450);
  const auto getSize = [&] { return std::pair(display.GetRect(host).Width(), display.GetRect(host).Height()); };
  EXPECT_EQ(Eventually(getSize, std::pair(600, 450)), std::pair(600, 450));
  // Both limits of the width must follow to 600. The height of 450 was allowed already, so its
  // limits have to stay as the host set them.
  hints[5] = hints[7] = 600;
  EXPECT_EQ(display.Host().ReadProperty(host, XCB_ATOM_WM_NORMAL_HINTS).GetNumbers(), hints);
}

TEST_F(X11Test, AMouseThatNeverRestsDoesNotHoldUpPainting) {
  int32_t moves = 0;
  RunOnWindowThread([&] {
    // The next movement is always there before this one is handled.
    log.onMessage = [&](const MSG& m) {
      // The pointer starts at 200,200, and each of the first 50 movements puts it at its own
      // number: the first at 1,5 and the fiftieth at 50,5. The movement after that is let through
      // to the log.
      if (m.message != WM_MOUSEMOVE || ++moves > 50) return false;
      InvalidateRect(editor, nullptr);
      xcb_warp_pointer(display.Host(), XCB_NONE, editor, 0, 0, 0, 0, moves, 5);
      // Waits until the server has made the movement, so its event is on the way before the
      // handler returns.
      display.Host().Synchronize();
      return true;
    };
    SetCursorPos({200, 200});
  });
  EXPECT_LOGGED("e move 50,5");
  // The handler refers to variables of this test, so it is taken off on the thread that calls it
  // before they go.
  RunOnWindowThread([&] { log.onMessage = nullptr; });
  // A loop that paints only when no input waits would paint about once here; a few of the 50
  // paints may fall together.
  EXPECT_GE(std::ranges::count(log.Take(), "e paint 300x200"), 45);
}

TEST_F(X11Test, TheClipboardIsSharedWithOtherPrograms) {
  // Text goes to the clipboard as UTF-16 without a closing zero; other programs get it as UTF-8.
  const auto asBytes = [](std::u16string_view text) {
    return std::string(reinterpret_cast<const char*>(text.data()), text.size() * 2);
  };
  const uint32_t band = RegisterClipboardFormatW(u"EqBand");
  ASSERT_TRUE(SetClipboardData(CF_UNICODETEXT, asBytes(u"Größe 🎵")));
  EXPECT_EQ(display.Run("xclip -selection clipboard -o"), "Größe 🎵");
  EXPECT_THAT(display.Run("xclip -selection clipboard -o -t TARGETS"), testing::HasSubstr("UTF8_STRING\n"));
  // The length is given because the text would otherwise end at the zero in its middle. New data
  // replaces what was there in all formats, so the text is gone below.
  ASSERT_TRUE(SetClipboardData(band, std::string("a\0b", 3)));
  EXPECT_EQ(display.Run("xclip -selection clipboard -o -t EqBand"), std::string("a\0b", 3));
  EXPECT_FALSE(GetClipboardData(CF_UNICODETEXT));

  const TemporaryFolder folder;
  const std::string file = folder.Native() / "offer";
  std::ofstream(file) << "žluť";
  // With -quiet, xclip stays in the foreground and owns the clipboard for as long as it runs. It
  // takes over some time after its start, hence the waiting.
  const BackgroundProgram text("xclip -quiet -selection clipboard " + file);
  EXPECT_TRUE(Eventually([&] { return GetClipboardData(CF_UNICODETEXT) == asBytes(u"žluť"); }));
  EXPECT_FALSE(GetClipboardData(band));

  const std::string large(5'000'000, 'x');  // comes in pieces
  // The first xclip has read the file by now, since its text has been seen, so the file can be
  // used again.
  std::ofstream(file) << large;
  const BackgroundProgram bands("xclip -quiet -selection clipboard -t EqBand " + file);
  EXPECT_TRUE(Eventually([&] { return GetClipboardData(band) == large; }));
}

TEST_F(X11Test, AClipboardOwnerThatDoesNotAnswerIsGivenUp) {
  // The host's connection becomes the owner but leaves requests unanswered, like a program that
  // hangs.
  xcb_set_selection_owner(display.Host(), host, display.Host().Atom("CLIPBOARD"), XCB_CURRENT_TIME);
  display.Host().Synchronize();
  EXPECT_FALSE(GetClipboardData(CF_UNICODETEXT));
  EXPECT_TRUE(AwaitAtHost(XCB_SELECTION_REQUEST));
  // One request was taken from the queue above, and a second would mean that the same owner was
  // asked, and waited for, twice.
  EXPECT_FALSE(AwaitAtHost(XCB_SELECTION_REQUEST, 0)) << "waited again";
}

TEST_F(X11Test, FilesAreDroppedOnAWindowThatTakesThem) {
  X11Connection& x = display.Host();
  // The window that gets the drop asks the owner of this selection for the files, so the host must
  // own it to play the source.
  xcb_set_selection_owner(x, host, x.Atom("XdndSelection"), XCB_CURRENT_TIME);
  const auto isAcceptedAbove = [&] {
    x.Send(editor, x.MakeMessage(editor, "XdndEnter", {host, 5 << 24, x.Atom("text/uri-list")}));
    // Screen coordinates share one number, x in the upper 16 bits: 110,120 is 10,20 in the editor.
    // In the answer, the lowest bit of the second number means that a drop is accepted.
    x.Send(editor, x.MakeMessage(editor, "XdndPosition", {host, 0, 110 << 16 | 120}));
    const X11Event status = AwaitAtHost(XCB_CLIENT_MESSAGE);
    return status && As<xcb_client_message_event_t>(*status).data.data32[1] == 1;
  };
  EXPECT_FALSE(isAcceptedAbove());
  DragAcceptFiles(editor, true);
  EXPECT_THAT(x.ReadProperty(editor, x.Atom("XdndAware")).GetNumbers(), ElementsAre(5));
  EXPECT_TRUE(isAcceptedAbove());

  x.Send(editor, x.MakeMessage(editor, "XdndDrop", {host}));
  const X11Event event = AwaitAtHost(XCB_SELECTION_REQUEST);
  ASSERT_TRUE(event);
  const auto& request = As<xcb_selection_request_event_t>(*event);
  // The data must be in the property before the notification is sent, which says that it is ready.
  // %20 is a space and %C3%A9 is é in UTF-8.
  x.WriteBytes(request.requestor, request.property, request.target, "file:///a%20b.wav\r\nfile:///%C3%A9.wav\r\n");
  x.Send(request.requestor, xcb_selection_notify_event_t{XCB_SELECTION_NOTIFY, 0, 0, request.time, request.requestor,
                                                         request.selection, request.target, request.property});
  // The source waits for this message before it lets go of its data.
  const X11Event finished = AwaitAtHost(XCB_CLIENT_MESSAGE);
  ASSERT_TRUE(finished);
  EXPECT_EQ(As<xcb_client_message_event_t>(*finished).type, x.Atom("XdndFinished"));
  EXPECT_LOGGED("e drop C:/a b.wav C:/é.wav");
}

// Some file managers look no deeper than the host's window.
TEST_F(X11Test, FilesForTheHostsWindowComeToTheEditorUnlessTheHostTakesThem) {
  X11Connection& x = display.Host();
  const auto getProxy = [&] { return x.ReadProperty(host, x.Atom("XdndProxy")).GetNumbers(); };
  EXPECT_THAT(getProxy(), ElementsAre());
  DragAcceptFiles(editor, true);
  EXPECT_TRUE(Eventually([&] { return getProxy() == std::vector<uint32_t>{static_cast<uint32_t>(editor)}; }));
  EXPECT_EQ(x.ReadProperty(editor, x.Atom("XdndProxy")).GetNumbers(), getProxy());

  const auto isAcceptedAt = [&](uint32_t left, uint32_t top) {
    x.Send(editor, x.MakeMessage(host, "XdndEnter", {host, 5 << 24, x.Atom("text/uri-list")}));
    x.Send(editor, x.MakeMessage(host, "XdndPosition", {host, 0, left << 16 | top}));
    const X11Event status = AwaitAtHost(XCB_CLIENT_MESSAGE);
    return status && As<xcb_client_message_event_t>(*status).data.data32[1] == 1;
  };
  EXPECT_TRUE(isAcceptedAt(110, 120));
  EXPECT_FALSE(isAcceptedAt(1, 1));

  // The host now announces that it takes drops itself, so the editor must stand back.
  x.WriteNumbers(host, x.Atom("XdndAware"), XCB_ATOM_ATOM, {5});
  EXPECT_TRUE(Eventually([&] { return getProxy().empty(); }));
}

TEST_F(X11Test, FilesComeWhereverHostAndWindowManagerPutTheEditorLater) {
  X11Connection& x = display.Host();
  const auto isStoodInFor = [&](xcb_window_t window) {
    return x.ReadProperty(window, x.Atom("XdndProxy")).GetNumbers() == std::vector{static_cast<uint32_t>(editor)};
  };
  // As GTK does, which would take all drops itself if this window had them announced.
  const xcb_window_t plug = xcb_generate_id(x);
  xcb_create_window(x, XCB_COPY_FROM_PARENT, plug, x.GetRoot(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                    XCB_COPY_FROM_PARENT, 0, nullptr);
  // The window thread has its own connection, and the server must know the new window before the
  // editor is put into it.
  x.Synchronize();
  RunOnWindowThread([&] {
    ShowWindow(editor, SW_HIDE);
    SetParent(editor, plug);
    ShowWindow(editor, SW_SHOWNORMAL);
    DragAcceptFiles(editor, true);
  });
  EXPECT_FALSE(isStoodInFor(plug));
  xcb_reparent_window(x, plug, host, 0, 0);
  xcb_map_window(x, plug);
  EXPECT_TRUE(Eventually([&] { return isStoodInFor(host); }));

  const xcb_window_t frame = display.CreateHostWindow({0, 0, 700, 600});
  // Puts the host's window into another, as window managers do with their frames, so that the
  // outermost window is now the frame.
  xcb_reparent_window(x, host, frame, 0, 0);
  EXPECT_TRUE(Eventually([&] { return isStoodInFor(frame); }));
  // Window managers put this property on the program's own window, so the search for the host's
  // window must now end there and clear the entry on the frame.
  x.WriteNumbers(host, x.Atom("WM_STATE"), x.Atom("WM_STATE"), {1, 0});
  EXPECT_TRUE(Eventually([&] { return isStoodInFor(host); }));
  EXPECT_FALSE(isStoodInFor(frame));
}

TEST(X11FileDropTest, OnlyFilesOfThisMachineAreTaken) {
  // Left out are the note, the other machine, the other scheme, the name with a zero in it and the
  // address without a path. A broken escape such as %2 stays as it is, and %25%41 becomes %A.
  EXPECT_THAT(ParseFileAddresses("# note\r\nfile:/a\nfile://localhost/b%2\r\nfile://far.invalid/c\r\nhttp://x/d\r\n"
                                 "file:///e%00f\r\nfile://\r\nfile:///100%25%41"),
              ElementsAre("/a", "/b%2", "/100%A"));
}

TEST_P(X11DesktopTest, DialogsLeaveAndComeBackWithTheHostsWindow) {
  ClickEditor();
  const HWND dialog = Open('d', {600, 300, 900, 500}, false);
  // The dialog is not inside the host's window, so the server does not hide it along with it; the
  // window code has to.
  xcb_unmap_window(display.Host(), host);
  display.Host().Synchronize();
  EXPECT_TRUE(Eventually([&] { return !display.IsOnScreen(dialog); }));
  xcb_map_window(display.Host(), host);
  display.Host().Synchronize();
  EXPECT_TRUE(ShowsItsPicture(dialog));
}

TEST_P(X11DesktopTest, AnEditorIsNotPaintedWhileTheHostsWindowIsHidden) {
  ASSERT_TRUE(ShowsItsPicture(editor));
  xcb_unmap_window(display.Host(), host);
  display.Host().Synchronize();
  // All in one call, so that the message loop cannot paint between emptying the log and asking for
  // the paint.
  RunOnWindowThread([&] {
    GetWindowRect(host);  // behind the answer, the server has told of it
    log.Take();
    InvalidateRect(editor, nullptr);
    SetTimer(editor, 3, 1);  // timers come after painting
  });
  EXPECT_LOGGED("e timer 3");
  EXPECT_FALSE(log.Has("e paint 300x200"));
  xcb_map_window(display.Host(), host);
  display.Host().Synchronize();
  EXPECT_LOGGED("e paint 300x200");
  EXPECT_TRUE(ShowsItsPicture(editor));
}

TEST_P(X11DesktopTest, AnEditorThatWentWithTheHostsWindowComesBackInTheNext) {
  ClickEditor();
  // The server destroys the editor's window together with the host's, yet its handle must stay
  // usable for the next host.
  display.DestroyHostWindow(host);
  EXPECT_TRUE(Eventually([&] { return !IsWindowVisible(editor); }));
  EXPECT_LOGGED("e blur");

  const xcb_window_t next = display.CreateHostWindow({600, 300, 1000, 600});
  SetParent(editor, 0);
  SetParent(editor, next);
  ShowWindow(editor, SW_SHOWNORMAL);
  EXPECT_TRUE(ShowsItsPicture(editor));
  // Otherwise ClickEditor would be content with the line of the first click.
  log.Take();
  ClickEditor();
}

TEST_F(X11Test, WhenTheServerGoesDialogsAreToldToClose) {
  Open('d', {600, 300, 900, 500}, false);
  display.KillServer();
  EXPECT_LOGGED("d close");
  // A window made when the server has gone is told to close as well, so nobody waits for it in
  // vain.
  const HWND late = log.MakeWindow('l', {0, 0, 10, 10});
  ShowWindow(late, SW_SHOWNORMAL);
  EXPECT_LOGGED("l close");
  EXPECT_FALSE(SetClipboardData(CF_TEXT, "x"));
}

TEST_F(X11Test, WithNothingToDoTheThreadSleeps) {
  ASSERT_TRUE(ShowsItsPicture(editor));
  const auto countSleeps = [] {
    rusage usage;
    // The numbers are those of the calling thread, so they must be read on the window thread.
    RunOnWindowThread([&] { getrusage(RUSAGE_THREAD, &usage); });
    return std::pair(usage.ru_nvcsw, usage.ru_utime.tv_usec + usage.ru_stime.tv_usec);
  };
  const auto before = countSleeps();
  std::this_thread::sleep_for(std::chrono::milliseconds(300));
  const auto after = countSleeps();
  // A loop that woke every 10 milliseconds would go to sleep about 30 times in this while. One
  // that never sleeps passes here but uses far more than the 20 milliseconds of processor time
  // allowed below.
  EXPECT_LT(after.first - before.first, 10);
  EXPECT_LT(after.second - before.second, 20'000);
}

TEST(WindowThreadTest, ItNeedsADisplay) {
  unsetenv("DISPLAY");
  EXPECT_FALSE(StartWindowThread(RunMessageLoop));
  // The work must be refused, not run on the calling thread or kept for later.
  EXPECT_FALSE(RunOnWindowThread([] { ADD_FAILURE(); }));
}

TEST(WindowThreadTest, FiftyRoundsLeaveNoFileAndNoThread) {
  const VirtualDisplay display(false);
  MessageLog log;
  const auto round = [&] {
    ASSERT_TRUE(StartWindowThread(RunMessageLoop));
    ShowWindow(log.MakeWindow('a', {0, 0, 50, 50}), SW_SHOWNORMAL);
    StopWindowThread();
  };
  // Reading the folder of open files opens one more, but it does so at both counts and cancels
  // out.
  const auto count = [](const char* folder) { return std::distance(std::filesystem::directory_iterator(folder), {}); };
  // What the first use opens once and keeps is no leak, so one round comes before the counting.
  round();
  const auto files = count("/proc/self/fd"), threads = count("/proc/self/task");
  for (int i = 0; i < 50; ++i) round();
  EXPECT_EQ(count("/proc/self/fd"), files);
  // A thread that has ended may stay in this folder for a moment, so its count is awaited.
  EXPECT_TRUE(Eventually([&] { return count("/proc/self/task") <= threads; }));
}

}  // namespace
