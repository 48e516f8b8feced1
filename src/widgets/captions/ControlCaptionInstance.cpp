/*
 * Keeps a panel of real buttons over the caption of a control. The style comes in through
 * kCaptionBars: attach finds or creates the instance among the control's properties and runs
 * Update, which moves the panel over the bar, drops its layouts and places the buttons anew from
 * the right edge inwards. Buttons survive from one pass to the next: the standard ones in the
 * instance's own slots, the others through a tag kept with their description. Forget undoes all
 * this, and has to delete the panel while the instance still exists.
 */
#include "widgets/captions/ControlCaptionInstance.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MPanel.h"
#include "gui/controls/MWindowData.h"
#include "gui/layouts/MLayoutOccupyBorder.h"
#include "gui/layouts/MLayoutSide.h"
#include "styles/MStyleServices.h"
#include "styles/textured/Sections.h"
#include "widgets/buttons/MButton.h"

namespace {

using Instance = MTexturedStyle::ControlCaptionInstance;
using Tag = MTexturedStyle::SpecialCaptionButtonTag;

constexpr uintptr_t kInstanceKey = 0x45444343;
constexpr uintptr_t kTagKey = 0x43425343;
constexpr int32_t kSeparatorWidth = 8;
constexpr int32_t kTitleGap = 8;  // between the title and the buttons
constexpr int32_t kLongestTitle = 240;

constexpr const char* kCloseHelp = "<name>Close button</name> closes the window.";
constexpr const char* kMaximizeHelp =
    "<name>Maximize button</name> lets the window fill the screen, or gives it its former size back.";
constexpr const char* kMinimizeHelp = "<name>Minimize button</name> minimizes the window.";
constexpr const char* kCollapseHelp =
    "<name>Collapse button</name> folds the panel away or unfolds it. You can also double-click its title.";
constexpr const char* kHelpHelp = "<name>? button</name> explains the controls of this window or panel.";

// Gives null when there is no entry. The cast isn't checked at run time, so a key must stay with
// one type: kInstanceKey with Instance, kTagKey with Tag.
template <class T, class Table>
T* FindProperty(Table& properties, uintptr_t key) {
  const auto* entry = properties.Find(key);
  return entry ? static_cast<T*>(entry->value.GetObject()) : nullptr;
}

// Climbs the chain of owners until one is attached to a host or has no owner. A dialog owned by a
// dialog of a host-attached window therefore belongs to the host too.
bool BelongsToHost(const MControl& window) {
  const MControl* owner = window.GetWindowData().owner;
  return window.flags.hostAttached || (owner && BelongsToHost(*owner));
}

constexpr MStyleServices::CaptionBars kCaptionBars = {
    .attach =
        [](MControl& control, const MTexturedStyle::Caption* caption) {
          Instance* instance = Instance::Find(control);
          // A control that never had a caption gets no instance. One that has lost its caption
          // still goes on to Update, which hides the panel.
          if (!instance && !caption) return;
          // This runs within a layout pass, which showing and hiding must not start again.
          const MRootRedrawGuard noLayout(control);
          (instance ? *instance : Instance::Create(control)).Update(caption);
        },
    .forget = Instance::Forget,
    .getButtonControl = [](MCaptionButton& description) -> MControl* {
      // Null until an update has made the button, and again once the button is gone, as the tag
      // holds it only weakly.
      const Tag* tag = Tag::Find(description);
      return tag ? tag->button.Get() : nullptr;
    },
    .getRects = [](MControl& control) -> std::optional<MStyle::ClientRects> {
      const Instance* instance = Instance::Find(control);
      if (!instance) return {};
      const MPanel& panel = instance->GetPanel();
      // The panel's rectangles are shifted by its position in the control: a left edge of 2 in a
      // panel at x = 10 becomes 12.
      return {{panel.clientRect.MovedBy(panel.GetPosition()), panel.styleInnerRect.MovedBy(panel.GetPosition())}};
    },
};

}  // namespace

// The table has static storage, so the pointer stays valid for as long as the program runs.
void InstallCaptionBars() { g_StyleServices.captionBars = &kCaptionBars; }

// --- The tag

Tag* MTexturedStyle::SpecialCaptionButtonTag::Find(MCaptionButton& description) {
  return FindProperty<Tag>(description.properties, kTagKey);
}

// --- The instance

Instance* MTexturedStyle::ControlCaptionInstance::Find(MControl& control) {
  return FindProperty<Instance>(control.properties, kInstanceKey);
}

// The properties take ownership, hence the second lookup for the reference. Call it only after
// Find has given null, as attach does, because each construction adds another panel to the
// control.
Instance& MTexturedStyle::ControlCaptionInstance::Create(MControl& control) {
  control.properties.Insert(kInstanceKey, std::make_unique<Instance>(control));
  return *Find(control);
}

void MTexturedStyle::ControlCaptionInstance::Forget(MControl& control) {
  Instance* instance = Find(control);
  if (!instance) return;
  // Removing a tag deletes its button in the tag's destructor. The standard buttons have no tag
  // and go with the panel.
  for (MCaptionButton* description : control.captionButtonList) description->properties.Remove(kTagKey);
  // The instance holds the panel by reference and doesn't delete it. This must come before the
  // removal below, which destroys the instance and with it the way to the panel.
  delete &instance->m_panel;
  control.properties.Remove(kInstanceKey);
}

MTexturedStyle::ControlCaptionInstance::ControlCaptionInstance(MControl& control)
    : m_control(control), m_panel(control.Add<MPanel>("CaptionPanel")) {
  m_panel.flags.enableSaveState = false;
  m_panel.flags.placedByLayout = true;
  m_panel.flags.unscrolled = true;
  m_panel.flags.overlay = true;  // the caption lies outside the area that children are cut to
  m_panel.flags.permanentChild = true;
  m_panel.flags.keepsEnabled = true;  // or "Enable" could never be switched on again
  m_panel.leftDoubleClickEvent.Connect(&m_panel, [this] { OnDoubleClick(); });
}

void MTexturedStyle::ControlCaptionInstance::Update(const Caption* caption) {
  m_panel.SetVisible(caption != nullptr);
  if (!caption) return;

  const MRect bar = caption->GetBarRect(m_control.GetWidth());
  m_panel.posX = bar.left;
  m_panel.posY = bar.top;
  m_panel.sizeX = bar.Width();
  m_panel.sizeY = bar.Height();
  // Only the layouts are thrown away; the buttons are put into new ones below. The count starts
  // over with them, since it tells what this pass has placed.
  m_panel.DeleteLayouts();
  m_placedCount = 0;

  // What is placed first lies furthest to the right, so the standard buttons come before the
  // control's own.
  UpdateStandardButtons();
  // Runs backwards because each button goes to the left of the one before: of A, B and C, C is
  // placed first, and the bar reads A B C.
  for (int32_t i = m_control.captionButtonList.Count() - 1; i >= 0; --i) {
    UpdateOwnButton(*m_control.captionButtonList[i], i);
  }
  if (m_control.IsRoot() && !m_control.flags.collapsed) MakeRoomForTitle(*caption);
}

// Only now it is known what the buttons leave of the window's width.
void MTexturedStyle::ControlCaptionInstance::MakeRoomForTitle(const Caption& caption) {
  const int32_t longest = m_control.ScaleX(kLongestTitle);  // it may hold a name from a file
  const int32_t title = std::min(m_control.GetStyle().GetFont(caption.font)->GetTextWidth(m_control.caption), longest);
  m_panel.ComputeMinimalSizes();
  // The first two terms are what the bar leaves free of the window's width. With a window of 300,
  // a panel of 290, buttons of 80, a title of 150 and a gap of 8, the result is 300 - 290 + 80 +
  // 150 + 8 = 248.
  const int32_t needed =
      m_control.GetWidth() - m_panel.sizeX + m_panel.minimalSizeX + title + m_control.ScaleX(kTitleGap);
  m_control.minimalSizeX = std::max(m_control.minimalSizeX, needed);
  // In that example a window of 300 keeps its size and only its minimum may rise, while one of 200
  // is widened to 248.
  if (m_control.sizeX >= needed) return;
  m_control.SetSize({needed, m_control.sizeY});
  // Update sized the panel for the old width, so it has to follow, or the buttons would stay short
  // of the new right edge.
  m_panel.sizeX = caption.GetBarRect(needed).Width();
}

void MTexturedStyle::ControlCaptionInstance::UpdateStandardButtons() {
  MControl& control = m_control;
  const MControlFlags& flags = control.flags;
  // A control that isn't a root keeps at most the help button of these flags. Folding doesn't
  // depend on them but on flags.collapsable.
  const uint8_t wanted = control.captionButtons & (control.IsRoot() ? MCaptionAllButtons : MCaptionHelp);
  const bool canMaximize =
      !flags.collapsed && !control.GetWindowData().backgroundBitmap && flags.resizableX && flags.resizableY;

  using Command = void (MControl::*)();
  const auto update = [&](MButton*& slot, const char* name, MStdIcon icon, bool show, const char* help, Command onClick,
                          Command onRightClick = nullptr) {
    // The callback runs only when the button is made, so help text and handlers are set once. The
    // handlers copy onClick and onRightClick, which are parameters and end with this call.
    UpdateButton(slot, show, name, icon, [&](MButton& button) {
      button.SetHelpText(Translate(help));
      button.clickEvent.Connect(&control, [&control, onClick] { (control.*onClick)(); });
      if (onRightClick)
        button.rightClickEvent.Connect(&control, [&control, onRightClick] { (control.*onRightClick)(); });
    });
  };
  // The order of these calls is the order on screen from right to left. A button that isn't shown
  // takes no room, and the next one moves up.
  update(m_close, "Close", MStdIcon::Close, wanted & MCaptionClose, kCloseHelp, &MControl::OnCloseButton);
  update(m_maximize, "Maximize", MStdIcon::Maximize, wanted & MCaptionMaximize && canMaximize, kMaximizeHelp,
         &MControl::OnMaximizeButton);
  update(m_minimize, "Minimize", MStdIcon::Minimize, wanted & MCaptionMinimize && !BelongsToHost(control),
         kMinimizeHelp, &MControl::OnMinimizeButton);
  update(m_collapse, "Collapse", MStdIcon::Collapse, flags.collapsable, kCollapseHelp, &MControl::OnCollapseButton);
  update(m_help, "Help", MStdIcon::Help, wanted & MCaptionHelp && !flags.useParentHelp, kHelpHelp,
         &MControl::OnHelpButton, &MControl::OnScreenshotButton);

  // The slot stays set after the button has been hidden. The state is read in every pass, so it
  // also follows a change that didn't come from a click here.
  if (m_maximize) {
    m_maximize->switchable = true;
    m_maximize->SetSwitched(control.IsMaximized());
  }
}

void MTexturedStyle::ControlCaptionInstance::UpdateOwnButton(MCaptionButton& description, int32_t index) {
  const Tag* tag = Tag::Find(description);
  auto* slot = static_cast<MButton*>(tag ? tag->button.Get() : nullptr);
  // Has to precede the button's own layout, so that the gap lies between it and its neighbour on
  // the right. The first button placed has no neighbour and gets no gap.
  if (description.separated && m_placedCount != 0) m_panel.AddLayout<MLayoutOccupyBorder>(0, 0, kSeparatorWidth, 0);
  // Always asks for the button to be shown, so that slot is set below; description.visible decides
  // afterwards. An invisible button thus has a layout and counts as placed.
  UpdateButton(slot, true, Format("Button{0}", index), description.content, [&](MButton& button) {
    description.properties.Insert(kTagKey, std::make_unique<Tag>(button));
    // Both captures are references to the objects themselves, not to the parameters, so the
    // handler can outlive this call.
    button.clickEvent.Connect(&description, [&] { description.RelayClick(button, button.IsSwitched()); });
  });

  MButton& button = *slot;
  button.SetHelpText(description.infoText);
  button.SetVisible(description.visible);
  button.SetEnabled(description.enabled);
  button.switchable = description.switchable;
  if (!description.switchable) return;
  button.unswitchable = description.unswitchable;
  if (description.switchedContent.IsNull()) {
    button.ClearSwitchedContent();
  } else {
    button.SetSwitchedContent(description.switchedContent);
  }
  button.BindSwitchedState(description.GetVariable());
}

void MTexturedStyle::ControlCaptionInstance::UpdateButton(MButton*& slot, bool show, const MString& name,
                                                          const MContentDataRef& content,
                                                          const std::function<void(MButton&)>& connect) {
  if (slot) slot->SetVisible(show);
  // A button that has never been shown isn't made at all, and its slot remains null.
  if (!show) return;

  if (slot) {
    slot->SetContent(content);
  } else {
    slot = &m_panel.Add<MButton>(name, content);
    slot->controlType = MControlType::CaptionButton;
    slot->SetLayoutRatio(0, 100);  // as high as the bar, and so in line with the text
    slot->flags.tabStop = false;
    slot->flags.exactMinimalSize = true;
    // Only for a new button: connecting in every pass would make one click run its handler several
    // times.
    connect(*slot);
  }
  // Measured again in each pass, as the content may have changed since the last one.
  slot->ComputeMinimalSizes();
  m_panel.AddLayout<MLayoutRight>().AddControl(*slot);
  ++m_placedCount;
}

void MTexturedStyle::ControlCaptionInstance::OnDoubleClick() {
  // Folding goes first: a window that could do both is folded by a double click, not maximized.
  if (m_control.flags.collapsable) {
    m_control.OnCollapseButton();
  } else if (m_control.IsRoot() && m_control.captionButtons & MCaptionMaximize) {
    m_control.OnMaximizeButton();
  }
}
