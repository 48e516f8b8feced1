// The base of the controls that edit an MValue, or two of them that are the limits of an interval: trackers, knobs,
// switchers. It shows the value's text, and has the operations that their mouse and keyboard handling is made of.
//
// Whatever the user changes posts the change event. Without a value the control shows nothing and ignores all input.
#pragma once

#include <concepts>
#include <memory>

#include "gui/content/MControlContent.h"
#include "gui/style/faces.h"
#include "values/MValue.h"

// The value of a control: one that it is given, or one of somebody else, which must outlive it.
//
//   panel.Add<MKnob>("gain", std::make_unique<MValueVolume>(...));
//   panel.Add<MKnob>("gain", &m_gain);
class MValueHolder {
 public:
  MValueHolder() = default;
  MValueHolder(MValue* borrowed) : m_borrowed(borrowed) {}
  template <std::derived_from<MValue> Value>
  MValueHolder(std::unique_ptr<Value> owned) : m_owned(std::move(owned)) {}

  MValue* Get() const { return m_owned ? m_owned.get() : m_borrowed; }

 private:
  std::unique_ptr<MValue> m_owned;
  MValue* m_borrowed = nullptr;
};

class MControlValue : public MControlContent, public MValueFace {
 public:
  // Which value is meant. The second is the upper limit of an interval.
  enum class Which { First, Second };

  MControlValue(MControl* parent, const MString& name, MValueHolder value = {}, MValueHolder secondValue = {});
  ~MControlValue() override;

  bool valueMenuAllowed = true;
  bool textEntryAllowed = true;
  uint8_t barOpacity = 0;  // of a bar behind the text, as long as the value is high

  MValue* GetValue(Which which = Which::First) const { return (which == Which::First ? m_value : m_second).Get(); }
  // Edits another value from now on. No event is posted.
  void SetValue(MValueHolder value);
  // Whether it is one value with a list of choices.
  bool IsDiscrete() const;

  // --- Editing

  void StepValue(int32_t steps, Which which = Which::First);
  void SetPosition(double position, Which which = Which::First);  // from 0 to 1
  void ResetToDefault();
  void SelectIndex(int32_t index);
  // Through the choices; behind the last comes the first.
  void StepIndex(int32_t steps);
  void EnterText(const MString& text, Which which = Which::First);

  // Lets the user type the value, or pick it from its choices.
  void ShowValueEntry(Which which = Which::First);
  void ShowValueMenu();

  // Shows the value as it is now: call it when somebody else has changed it.
  void Actualise() override;

  Look GetValueLook() const override;
  void LoadFromXML(MXMLItem& element) override;
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 protected:
  // Shows a change that the user has made, and tells of it.
  void OnEdited();
  // Runs the change on the value, if there is one. It answers whether it has changed anything.
  template <class Change>
  void Edit(Which which, Change change) {
    if (MValue* value = GetValue(which); value && change(*value)) OnEdited();
  }

 private:
  MValueHolder m_value;
  MValueHolder m_second;
  // Both stay when they are closed, until the next one opens.
  std::unique_ptr<MControl> m_valueMenu;
  std::unique_ptr<MControl> m_entryDialog;
};
