/*
 * Ties controls and multiparameters together in both directions. An edit goes into the
 * multiparameter under a guard, is then sent as automation and shown in the editor. Changes from
 * elsewhere arrive through the editor's captions and values events, which refresh the bindings,
 * the sliders' texts and the switches.
 */
#include "modulation/editor/multiparameters/MMultiParameterControls.h"

#include "plugin/automation/AutomationAdapter.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MButton.h"

namespace {

// Shows a share, a bank or the first target's value, as the multiparameter is set.
class MultiParameterValue final : public MValueNumber<double> {
 public:
  explicit MultiParameterValue(MMultiParameter& multiParameter)
      : MValueNumber(0.5, 0, 1), m_multiParameter(multiParameter) {}

  MString GetText() const override { return m_multiParameter.GetValueText(); }
  bool ParseText(const MString& text) override {
    // The multiparameter does the parsing, as the meaning of the text depends on its settings. The
    // number that results is then taken over into this value.
    m_multiParameter.ParseValueText(text);
    return Set(m_multiParameter.value.GetValue());
  }

 protected:
  MString TextOf(double place) const override { return m_multiParameter.FormatValue(place); }

 private:
  MMultiParameter& m_multiParameter;
};

}  // namespace

MMultiParameterControls::MMultiParameterControls(MModulationEditor& editor) : m_editor(editor) {
  editor.captionsEvent.Connect(this, [this] { UpdateMultiParameterControls(); });
  editor.valuesEvent.Connect(this, [this] { UpdateMultiParameterControls(); });
}

void MMultiParameterControls::BindValue(MControlValue& control, MMultiParameter& multiParameter) {
  auto value = std::make_unique<MultiParameterValue>(multiParameter);
  // The reference is taken before the pointer is moved. Moving a unique_ptr leaves the object
  // where it is, so the reference holds as long as the control keeps this value.
  m_sliders.push_back({multiParameter, control, *value, {}});
  control.SetValue(std::move(value));
  m_bindings.Bind(
      control, [&multiParameter] { return multiParameter.value.GetValue(); },
      [this, &multiParameter](double edited) {
        {
          const MUserStep step(m_editor.plugin);
          multiParameter.value.Edit(edited);
          multiParameter.Apply(false);
        }
        // Sent once the block has ended the user step. A multiparameter without an adapter has
        // nothing to send through.
        if (multiParameter.value.adapter) multiParameter.value.adapter->SendAllAutomation();
        m_editor.ShowValue(multiParameter);
      });
}

void MMultiParameterControls::BindSwitch(MButton& button, MMultiParameter& multiParameter) {
  m_switches.push_back({multiParameter, button});
  button.switchable = true;
  button.clickEvent.Connect(this, [this, &multiParameter] {
    {
      const MLockGuard processing(&m_editor.plugin.processingLock);
      multiParameter.Toggle();
    }
    if (multiParameter.value.adapter) multiParameter.value.adapter->SendAllAutomation();
    m_editor.ShowValue(multiParameter);
  });
}

void MMultiParameterControls::UpdateMultiParameterControls() {
  m_bindings.Refresh();
  // The text also changes with the mode, and with the first target.
  for (Slider& slider : m_sliders) {
    // The default can be changed in the multiparameter's window at any time, so each update copies
    // it anew.
    slider.value.defaultValue = slider.multiParameter.value.continuous.defaultValue;
    MString text = slider.value.GetText();
    // std::exchange stores the new text and returns the old one, so a slider is redrawn only when
    // its text differs from the last.
    if (std::exchange(slider.text, text) != text) slider.control.Actualise();
  }
  for (const auto& [multiParameter, button] : m_switches) {
    if (const bool on = multiParameter.IsSwitchedOn(); on != button.IsSwitched()) button.SetSwitched(on);
  }
}
