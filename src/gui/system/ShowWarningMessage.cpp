/*
 * Shows a message in a topmost window whose whole content is drawn into a bitmap beforehand, so
 * that painting is only a copy of that picture. ShowWarningMessage gets a window thread, runs
 * RunBox on it, and writes the text to the standard error when no box was shown. RunBox finds a
 * font, lets DrawBox fill the picture and the button's rectangle, opens the window, and pumps
 * messages until BoxProcedure marks the Box that both share as dismissed.
 */
#include "gui/system/ShowWarningMessage.h"

#include <algorithm>
#include <cstdio>

#include "core/ShieldEntry.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "graphics/text/MFont.h"
#include "gui/system/nativeTypes.h"
#include "platform/utf8Text.h"
#include "platform/windows/windowThread.h"
#include "platform/windows/windows.h"

namespace {

constexpr char16_t kClassName[] = u"MWarningMessage";
constexpr int32_t kWidth = 460;
constexpr int32_t kMargin = 20;
constexpr int32_t kIconSize = 40;
// Margin, icon and another margin: 20 + 40 + 20 = 80.
constexpr int32_t kTextLeft = 2 * kMargin + kIconSize;
constexpr int32_t kButtonWidth = 84;
constexpr int32_t kButtonHeight = 28;
constexpr MColor kPaper(240, 240, 240);
constexpr MColor kInk(20, 20, 20);
constexpr MColor kLine(120, 120, 120);
constexpr MColor kYellow(250, 200, 40);

// Lives on the stack of RunBox, while the window holds its address. BoxProcedure sets the flag,
// and the message loop reads it.
struct Box {
  MBitmap picture;
  MRect button;
  bool isDismissed = false;
};

// Takes the first family that loads and accepts the size; an MException from either step moves on
// to the next name.
bool LoadAnyFont(MFont& font) {
  for (const char* name : {"DejaVu Sans", "Liberation Sans", "Noto Sans", "FreeSans"}) {
    try {
      font.LoadSystemFont(name, false, false, true);
      font.SetSizeD(15, 0);
      return true;
    } catch (const MException&) {
    }
  }
  return false;
}

// Cuts one line after another off its own copy of the text. At least one character goes each time,
// so the loop ends even when nothing fits into the width. An empty text has 0 lines.
int32_t CountLines(MFont& font, MString text, int32_t width) {
  int32_t lines = 0;
  for (; !text.IsEmpty(); ++lines) text = text.Mid(std::max(font.FindLineBreak(text, width), 1));
  return lines;
}

void DrawBox(Box& box, MFont& font, const MString& text) {
  constexpr MColorOp kBlend = MColorOp::Alphablend;
  constexpr int32_t kCentred = MTextCenter | MTextMiddle | MTextSingleLine;
  // The width must be that of the text's rectangle below: from 80 to 439, which is 359. Short
  // texts still get the height of the icon.
  const int32_t textHeight =
      std::max(CountLines(font, text, kWidth - kMargin - kTextLeft - 1) * font.GetLineHeight(), kIconSize);
  // The margins are above the text, between text and button, and below the button. With a text of
  // 40 this gives 60 + 40 + 28 = 128, and the button lies from 356, 80 to 440, 108.
  const int32_t height = 3 * kMargin + textHeight + kButtonHeight;
  box.picture.SetSize(kWidth, height, true);
  box.picture.Fill(kPaper);
  box.button = {kWidth - kMargin - kButtonWidth, height - kMargin - kButtonHeight, kWidth - kMargin, height - kMargin};

  MDrawerToMBitmap drawer(&box.picture);
  drawer.Rectangle({0, 0, kWidth - 1, height - 1}, kLine, kBlend);
  const MRect icon = {kMargin, kMargin, kMargin + kIconSize, kMargin + kIconSize};
  MList<MPoint> triangle;
  triangle.Append({kMargin + kIconSize / 2, icon.top});
  triangle.Append({icon.right, icon.bottom});
  triangle.Append({icon.left, icon.bottom});
  drawer.FillPolygon(triangle, kYellow, kBlend);
  drawer.AlignedTextOut(font, {icon.left, icon.top + kIconSize / 4, icon.right, icon.bottom}, "!", kCentred, kInk,
                        kBlend);
  drawer.AlignedTextOut(font, {kTextLeft, kMargin, kWidth - kMargin - 1, kMargin + textHeight}, text, MTextMiddle, kInk,
                        kBlend);
  drawer.RoundRectangle(box.button, 4, kLine, kBlend);
  drawer.AlignedTextOut(font, box.button, "OK", kCentred, kInk, kBlend);
}

LRESULT BoxProcedure(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
  Box* box = reinterpret_cast<Box*>(GetWindowLongW(window, GWL_USERDATA));
  // Messages that arrive before RunBox has attached the box have nothing to paint or to dismiss.
  if (!box) return 0;
  if (message == WM_PAINT) BitBlt(window, BeginPaint(window), ViewPixels(box->picture));
  // Or-ing keeps the flag once it is set, whatever messages follow.
  box->isDismissed |= message == WM_CLOSE ||
                      (message == WM_LBUTTONUP && box->button.Contains(LOWORD(lParam), HIWORD(lParam))) ||
                      (message == WM_KEYDOWN && (wParam == VK_RETURN || wParam == VK_ESCAPE || wParam == VK_SPACE));
  return 0;
}

// False when it could not be shown.
bool RunBox(const MString& text) {
  MFont font;
  if (!LoadAnyFont(font)) return false;
  Box box;
  DrawBox(box, font, text);

  const RECT screen = GetWorkAreaNear(nullptr);
  const RECT size = {0, 0, kWidth, box.picture.GetHeight()};
  // Centres the box in the work area: on one that is 1920 wide and starts at 0, the left edge is
  // (1920 - 460) / 2 = 730.
  const POINT corner = {screen.left + (screen.Width() - size.right) / 2,
                        screen.top + (screen.Height() - size.bottom) / 2};
  RegisterClassExW(kClassName, BoxProcedure);
  const HWND window = CreateWindowExW(WS_EX_TOPMOST, kClassName, u"Error", size.MovedTo(corner));
  UnregisterClassW(kClassName);
  if (!window) return false;
  SetWindowUserData(window, reinterpret_cast<intptr_t>(&box));
  ShowWindow(window, SW_SHOWNORMAL);
  SetForegroundWindow(window);
  // The flag is tested before the next message is fetched; otherwise the loop would wait for one
  // more message after the dismissal.
  for (MSG message; !box.isDismissed && GetMessageW(message);) {
    TranslateMessage(message);
    DispatchMessageW(message);
  }
  // The window goes before the box does, because it still holds the box's address.
  DestroyWindow(window);
  return true;
}

void ServeCalls() {
  for (MSG message; GetMessageW(message);) DispatchMessageW(message);
}

}  // namespace

void ShowWarningMessage(const MString& text) {
  // Has to be asked before StartWindowThread, so that only a thread that wasn't there before is
  // stopped again below.
  const bool needsThread = !HasWindowThread();
  bool isShown = false;
  if (StartWindowThread(ServeCalls)) {
    RunOnWindowThread([&] { isShown = ShieldEntry("ShowWarningMessage", false, [&] { return RunBox(text); }); });
    if (needsThread) StopWindowThread();
  }
  // The flag is still false when the thread didn't start, no font was found or the window wasn't
  // created.
  if (!isShown) std::fprintf(stderr, "%s\n", ToUtf8(ToNativeText(text)).c_str());
}
