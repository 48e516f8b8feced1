// The fixture for what lies behind the main menu. It takes over the desktop, so that no test starts a program.
#pragma once

#include "platform/launch.h"
#include "support/ProductEditorTest.h"

class MenuTest : public ProductEditorTest {
 protected:
  MenuTest() {
    s_opened.clear();
    g_OpenWithDesktop = [](const std::string& target, bool) {
      s_opened.push_back(target);
      return 0;
    };
  }
  ~MenuTest() override { g_OpenWithDesktop = m_realOpener; }

  void Choose(const char* entry) {
    Click(FindCaptionButton(Editor(), "settings"));
    ChooseFromMenu(*this, {entry});
  }
  // The next modal window is a box that shows this text; its first button is clicked.
  void ExpectMessage(const MString& text) {
    WhenModal([=, this](MControl& box) {
      EXPECT_TRUE(ShowsText(box, text)) << Describe(box);
      Click(Find(box, "Button0"));
    });
  }

  static inline std::vector<std::string> s_opened;

 private:
  DesktopOpener* m_realOpener = g_OpenWithDesktop;
};
