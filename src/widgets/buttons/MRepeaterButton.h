// A button that clicks when it is pressed, and then faster and faster for as long as it is held.
#pragma once

#include "widgets/buttons/MButton.h"

class MRepeaterButton : public MButton {
 public:
  MRepeaterButton(MControl* parent, const MString& name, MContentDataRef content = "", Handler onClick = {})
      : MButton(parent, name, std::move(content), std::move(onClick)) {}

  void OnTimer() override;

 protected:
  void OnButtonDown(int32_t x, int32_t y) override;
  void OnButtonUp(int32_t, int32_t) override { KillTimer(); }
  void OnEnterDown(int32_t x, int32_t y) override { OnButtonDown(x, y); }
  void OnEnterUp(int32_t, int32_t) override { KillTimer(); }
  void OnPressAbandoned() override { KillTimer(); }

 private:
  bool IsWindowActive() const { return root->flags.customCursor; }

  int32_t m_periodMs = 0;
  bool m_wasWindowActive = false;  // it need not be: a host passes keys on to an editor that isn't
};
