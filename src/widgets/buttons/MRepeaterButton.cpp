#include "widgets/buttons/MRepeaterButton.h"

namespace {

constexpr int32_t kInitialPeriodMs = 200;
constexpr int32_t kMinimalPeriodMs = 40;

}  // namespace

void MRepeaterButton::OnButtonDown(int32_t x, int32_t y) {
  if (m_isMousePressed && m_isEnterPressed) return;  // it is repeating already
  m_periodMs = kInitialPeriodMs;
  SetTimer(m_periodMs);
  Click(x, y);
}

void MRepeaterButton::OnTimer() {
  m_periodMs = std::max(m_periodMs * 9 / 10, kMinimalPeriodMs);
  SetTimer(m_periodMs);
  const MPoint mouse = GetMousePosition();
  Click(mouse.x, mouse.y);
}
