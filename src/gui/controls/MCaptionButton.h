// Describes a button that a window or panel shows in its caption. It is no control: the style makes the real button
// from it at each layout, so call Relayout on the captioned control after changing one that shows.
//
//   auto& bypass = panel.AddCaptionButton("Bypass", Translate("Bypass"), MCaptionButton::Switch, &settings.bypass);
//   bypass.clickEvent.Connect(this, [this] { ... });
#pragma once

#include "gui/content/MContentDataRef.h"
#include "gui/controls/MControl.h"
#include "values/MValueRef.h"

class MCaptionButton : public MEventTarget {
 public:
  enum Kind : bool { Push = false, Switch = true };

  // A switch keeps its state in the variable, or else in itself. It is saved with the window's state, under the name.
  MCaptionButton(const MString& buttonName, MContentDataRef shownContent, bool isSwitch = Push,
                 MValueRef<bool> variable = {})
      : name(buttonName),
        content(std::move(shownContent)),
        switchable(isSwitch),
        m_ownState(variable.value),
        m_state(variable.target ? variable.target : &m_ownState) {}

  bool IsOn() const { return *m_state; }
  virtual void SetOn(bool on) { *m_state = on; }
  // For the real button to edit.
  bool* GetVariable() const { return m_state; }

  // The real button has been clicked, and is on or off now.
  void RelayClick(MControl& button, bool on) {
    if (switchable) SetOn(on);
    clickEvent.Post(&g_EventProcessor, {nullptr, &button, this});
  }

  // --- The window's saved state
  void Save(MXMLItem& state) const;
  void Load(MXMLItem& state);

  MString name;
  MString infoText;  // its help
  MContentDataRef content;
  MContentDataRef switchedContent;  // unless null, shown while it is on
  bool visible = true;
  bool enabled = true;
  bool switchable;
  bool unswitchable = true;  // a click also switches it off
  bool separated = false;    // has a gap to its right

  MEvent<MOnItemParams<MCaptionButton*>> clickEvent;  // the sender is the real button
  MUserDataTable<8> properties;                       // the style's

 private:
  bool m_ownState;
  bool* m_state;
};

// The switch that enables and disables the children of a panel: panel.AddCaptionButton<MCaptionButtonEnable>(&on,
// &panel)
class MCaptionButtonEnable : public MCaptionButton {
 public:
  // The target may be null, and otherwise outlives the button.
  MCaptionButtonEnable(MValueRef<bool> variable, MControl* target);

  void SetOn(bool on) override;

 private:
  void UpdateTarget();

  MControl* m_target;
};
