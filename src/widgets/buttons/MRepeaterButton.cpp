#include "widgets/buttons/MRepeaterButton.h"

namespace {

constexpr int32_t kInitialPeriodMs = 200;
constexpr int32_t kMinimalPeriodMs = 40;

}  // namespace

void MRepeaterButton::OnButtonDown(int32_t x, int32_t y) {
  if (m_isMousePressed && m_isEnterPressed) return;  // it is repeating already
  m_periodMs = kInitialPeriodMs;
  m_wasWindowActive = IsWindowActive();
  SetTimer(m_periodMs);
  Click(x, y);
}

void MRepeaterButton::OnTimer() {
  // Only the window is told when another one gets the keyboard, and with it the release of the key.
  if (m_isEnterPressed && m_wasWindowActive && !IsWindowActive()) return AbandonPress(m_isEnterPressed);

  m_periodMs = std::max(m_periodMs * 9 / 10, kMinimalPeriodMs);
  SetTimer(m_periodMs);
  const MPoint mouse = GetMousePosition();
  Click(mouse.x, mouse.y);
}
