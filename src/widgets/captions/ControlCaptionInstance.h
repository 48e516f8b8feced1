// The buttons in the caption of a window or panel. They are real controls, in a panel that lies over the caption; the
// textured style has it built and updated each time that it is attached to the control.
#pragma once

#include <functional>

#include "gui/controls/MControl.h"
#include "styles/MTexturedStyle.h"
#include "widgets/MWeakControl.h"

class MButton;
class MPanel;

// Gives the textured style its caption buttons.
void InstallCaptionBars();

// One for each control that has, or has had, a caption; it is kept among the control's properties. The panel is a child
// of the control, and owns the buttons.
class MTexturedStyle::ControlCaptionInstance : public MObject {
 public:
  // Null while the control has none.
  static ControlCaptionInstance* Find(MControl& control);
  static ControlCaptionInstance& Create(MControl& control);
  // Deletes the instance with its panel and buttons.
  static void Forget(MControl& control);

  explicit ControlCaptionInstance(MControl& control);

  // Without a caption the panel is hidden.
  void Update(const Caption* caption);
  const MPanel& GetPanel() const { return m_panel; }

 private:
  void UpdateStandardButtons();
  void UpdateOwnButton(MCaptionButton& description, int32_t index);
  // Makes the button when it is first shown, and puts it to the left of those that have been placed.
  void UpdateButton(MButton*& slot, bool show, const MString& name, const MContentDataRef& content,
                    const std::function<void(MButton&)>& connect);
  void MakeRoomForTitle(const Caption& caption);
  void OnDoubleClick();

  MControl& m_control;
  MPanel& m_panel;
  MButton* m_close = nullptr;
  MButton* m_maximize = nullptr;
  MButton* m_minimize = nullptr;
  MButton* m_collapse = nullptr;
  MButton* m_help = nullptr;
  int32_t m_placedCount = 0;
};

// Kept among the properties of an MCaptionButton: the button that shows it, which goes when the description does.
class MTexturedStyle::SpecialCaptionButtonTag : public MObject {
 public:
  static SpecialCaptionButtonTag* Find(MCaptionButton& description);

  explicit SpecialCaptionButtonTag(MControl& shownBy) : button(&shownBy) {}
  ~SpecialCaptionButtonTag() override { delete button.Get(); }

  const MWeakControl button;  // its panel may have gone first
};
