// The drawer that controls paint with: it draws into a bitmap, and answers questions about pictures, fonts, colours and
// measures from a style, for one control in the state that it had when the drawer was made.
#pragma once

#include <map>

#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawerToMBitmap.h"

class MControl;
class MStyle;

class MDrawerUsingStyle : public MDrawerToMBitmap {
 public:
  // All three outlive the drawer. Without a control it answers as for an enabled one; without a target it draws
  // nothing.
  MDrawerUsingStyle(MControl* control, MStyle& style, MBitmap* target = nullptr);

  MBitmap* GetBitmap(MStdIcon icon) override;
  MBitmap* GetSecondaryBitmap(MStdBitmap bitmap) override;
  MFont* GetFont(MStdFont font) override;
  MColor GetColor(MStdColor color) override;
  int32_t GetMetric(MStdMetric metric) override;
  int32_t GetStateMetric() override;
  int32_t ScaleX(int32_t size) override;
  int32_t ScaleY(int32_t size) override;
  uint8_t GetState() override { return m_state; }
  void SetState(uint8_t state) override { m_state = state; }

 private:
  MControl* m_control;
  MStyle& m_style;
  uint8_t m_state;
  std::map<MStdIcon, MBitmap> m_invertedIcons;
};
