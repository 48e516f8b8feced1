// What the toolkit needs of the layers above it, which it may not include. InstallWidgets fills the table before the
// first window is made; it is only read afterwards.
#pragma once

#include <cstdint>
#include <memory>

class MContentDataRef;
class MContentObject;
class MControl;
class MControlContent;
class MControlValue;
class MString;
class MStyle;
class MWindowScrolling;
enum class MHelpMode : int32_t;

struct MGuiServices {
  // The style of a window manager that was given none.
  std::unique_ptr<MStyle> (*createDefaultStyle)() = nullptr;

  std::unique_ptr<MContentObject> (*parseRichText)(const MString& markup, bool singleLine) = nullptr;

  // A new child of `parent` that only shows the content.
  MControlContent& (*addLabel)(MControl& parent, const MString& name, const MContentDataRef& content) = nullptr;

  // A modal box without a title; true for "Yes", which is the default.
  bool (*askQuestion)(MControl* owner, const MString& question) = nullptr;

  // The windows in which the user picks or types the value of a control, which keeps what these answer.
  std::unique_ptr<MControl> (*openValueMenu)(MControlValue& control) = nullptr;
  std::unique_ptr<MControl> (*openValueEntry)(MControlValue& control, bool secondValue) = nullptr;

  // Brings a control into view that has been scrolled out of it.
  void (*scrollTo)(MControl& control) = nullptr;
  // For a window that is too large for its screen.
  std::unique_ptr<MWindowScrolling> (*addWindowScrolling)(MControl& window) = nullptr;

  // The help page of a control.
  void (*showHelp)(MHelpMode mode, MControl& target) = nullptr;
  // The first asks the user for a file and writes a window's documentation there; the second saves its picture.
  void (*exportDocumentation)(MControl& window) = nullptr;
  void (*saveScreenshot)(MControl& window) = nullptr;
};

inline constinit MGuiServices g_GuiServices;
