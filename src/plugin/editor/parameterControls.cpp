/*
 * Makes the widget for a parameter record and ties it to the record through a value object of its
 * own. MakeParameterValue picks the type and curve of that value, AddControl picks the widget, and
 * CreateParameterControl binds both directions, reading with GetValue and writing with Edit.
 * AddParameterControl then places the widget in a grid, where a record takes two cells. Values and
 * bindings refer to the record and don't copy it.
 */
#include "plugin/editor/parameterControls.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "gui/layouts/layouts.h"
#include "values/MValueList.h"
#include "values/MValueNumber.h"
#include "values/MValueScalePower.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/edits/MEdit.h"
#include "widgets/labels/MStatic.h"
#include "widgets/tabs/MSelector.h"
#include "widgets/values/MBindings.h"

namespace {

using Parameter = MPluginParameter;
using Presentation = MParameterLook::Presentation;

// Leaves the text to the record in both directions, so what the control shows and what the user
// types follow the same rules. The constructor takes the record's continuous or integer range,
// whichever fits T.
template <class T>
class ParameterNumber final : public MValueNumber<T> {
 public:
  template <class Range>
  ParameterNumber(const Parameter& parameter, const Range& range)
      : MValueNumber<T>(range.defaultValue, range.minimum, range.maximum), m_parameter(parameter) {
    if constexpr (std::is_floating_point_v<T>) {
      // A step is a 2000th of the range and the largest is ten times that: from 0 to 100 they are
      // 0.05 and 0.5. Integers keep the steps of the base class.
      this->inc = 0.0005 * (range.maximum - range.minimum);
      this->maxinc = 10 * this->inc;
    }
    if (*parameter.valueFormat) this->format = parameter.valueFormat;
  }

 protected:
  MString TextOf(T value) const override { return m_parameter.FormatValue(value); }
  bool Read(const MString& text, T& value) const override {
    const double typed = m_parameter.ParseValue(text);
    // The parser answers NaN for text that it can't read; `value` then stays as it was.
    if (std::isnan(typed)) return false;
    // Clamped while still a double, so that a huge number can't overflow the integer. In a range
    // up to 100, 150 becomes 100; for integers the cast cuts 2.7 down to 2.
    value = static_cast<T>(std::clamp<double>(typed, this->min, this->max));
    return true;
  }

 private:
  const Parameter& m_parameter;
};

class ParameterList final : public MValueList {
 public:
  explicit ParameterList(const Parameter& parameter)
      : MValueList(parameter.list.defaultValue, parameter.list.names, parameter.list.count), m_parameter(parameter) {}

  // An item's text is the record's formatting of its index, which need not be the bare name that
  // the base class was given.
  MString GetItemContent(int32_t index) const override { return m_parameter.FormatValue(index); }

 private:
  const Parameter& m_parameter;
};

MString MakeHelp(const Parameter& parameter) {
  const auto withRange = [&](const auto& range) {
    return Translate(parameter.helpText) +
           Format(Translate("<p><range>Range: {0} to {1}, default {2}</range>"), parameter.FormatValue(range.minimum),
                  parameter.FormatValue(range.maximum), parameter.FormatValue(range.defaultValue));
  };
  // A record without help gets none at all, not even its range.
  if (!*parameter.helpText) return {};
  if (parameter.kind == Parameter::Continuous) return withRange(parameter.continuous);
  return parameter.kind == Parameter::Integer ? withRange(parameter.integer) : Translate(parameter.helpText);
}

// The order of the tests matters: a list or a stepper becomes a switcher whatever kind is asked
// for, and a knob is what remains. The knob shows the name itself, which AddParameterControl
// relies on.
MControlValue& AddNumberControl(MControl& parent, const Parameter& parameter, MValueControlKind kind) {
  const MString& name = parameter.identifier;
  std::unique_ptr<MValue> value = MakeParameterValue(parameter);
  if (parameter.kind == Parameter::List || parameter.look.presentation == Presentation::Stepper) {
    return parent.Add<MSwitcher>(name, std::move(value));
  }
  if (kind == MValueControlKind::Tracker) return parent.Add<MTracker>(name, std::move(value));
  if (kind == MValueControlKind::Button) return parent.Add<MValueButton>(name, std::move(value));
  auto& knob = parent.Add<MKnob>(name, std::move(value));
  const MContentDataRef label = Translate(parameter.name);
  knob.SetLabel(parameter.look.bold ? label.WithFont(MStdFont::Bold) : label);
  return knob;
}

MBindings::Copy AddSelector(MControl& parent, const Parameter& parameter) {
  auto& selector = parent.Add<MSelector>(parameter.identifier, MakeParameterValue(parameter));
  return selector;
}

// The presentation decides within a kind of record: Button counts for switches and ItemRow for
// lists. The kind of control that is asked for matters only to what reaches AddNumberControl.
MBindings::Copy AddControl(MControl& parent, const Parameter& parameter, MValueControlKind kind) {
  const Presentation presentation = parameter.look.presentation;
  if (parameter.kind == Parameter::Switch) {
    const MString text = Translate(parameter.name);
    if (presentation == Presentation::Button) return parent.Add<MButton>(parameter.identifier, text);
    return parent.Add<MCheckBox>(parameter.identifier, text);
  }
  if (parameter.kind == Parameter::List && presentation == Presentation::ItemRow) return AddSelector(parent, parameter);
  return AddNumberControl(parent, parameter, kind);
}

}  // namespace

std::unique_ptr<MValue> MakeParameterValue(const MPluginParameter& parameter) {
  if (parameter.kind == Parameter::List) return std::make_unique<ParameterList>(parameter);
  if (parameter.kind == Parameter::Integer)
    return std::make_unique<ParameterNumber<int32_t>>(parameter, parameter.integer);
  if (parameter.kind != Parameter::Continuous) return nullptr;
  // The number is complete before a curve wraps it and takes it over. Without one of these two
  // curves it is returned as it is.
  auto number = std::make_unique<ParameterNumber<double>>(parameter, parameter.continuous);
  switch (parameter.continuous.curve) {
    case Parameter::Squared: return std::make_unique<MValueScaleSqr>(std::move(number));
    case Parameter::FourthPower: return std::make_unique<MValueScalePower<4>>(std::move(number));
    default: return number;
  }
}

MControl* CreateParameterControl(MControl& parent, MPluginParameter& parameter, MValueControlKind kind,
                                 MBindings& bindings) {
  // Text has no number to copy, so it is bound to the record's text and leaves before the kinds
  // are checked.
  if (parameter.kind == Parameter::Text) {
    auto& edit = parent.Add<MEdit>(parameter.identifier);
    bindings.BindText(edit, parameter.text);
    edit.SetHelpText(MakeHelp(parameter));
    return &edit;
  }
  // Relies on the order of the enumerators: the kinds from Continuous to Switch are those that get
  // a control here.
  if (parameter.kind < Parameter::Continuous || parameter.kind > Parameter::Switch) return nullptr;
  const MBindings::Copy copy = AddControl(parent, parameter, kind);
  // Both functions hold a reference to the record, so it must also outlive the bindings.
  bindings.BindCopy(
      copy, [&parameter] { return parameter.GetValue(); }, [&parameter](double value) { parameter.Edit(value); });
  copy.control.SetHelpText(MakeHelp(parameter));
  return &copy.control;
}

MControl* AddParameterControl(MLayoutGrid& grid, MPluginParameter& parameter, MValueControlKind kind,
                              MBindings& bindings) {
  MControl& parent = grid.GetOwner();
  // Made before the label, because the type of the control decides whether there is one. Its cell
  // is assigned further down.
  MControl* control = CreateParameterControl(parent, parameter, kind, bindings);
  // These have no label beside them. A knob takes its place, or the gap between two would be counted twice.
  if (parameter.kind == Parameter::Switch || dynamic_cast<MKnob*>(control)) {
    grid.AddControl(*control);
    // A switch fills one cell and leaves the next empty, while a knob spans both. Either way the
    // next record starts on a new pair.
    parameter.kind == Parameter::Switch ? grid.SkipCells(1) : grid.SetHSpan(*control, 2);
    return control;
  }
  const int32_t textFlags = kind == MValueControlKind::Tracker ? MContentDataRef::kOneLine : MContentDataRef::kCentered;
  const MContentDataRef text(Translate(parameter.name), textFlags);
  auto& label =
      grid.Add<MStatic>(parameter.identifier + "Label", parameter.look.bold ? text.WithFont(MStdFont::Bold) : text);
  if (control) {
    control->linkedLabel = &label;
    grid.AddControl(*control);
  } else {
    // A record without a control still shows its name, and the empty cell keeps the following
    // pairs in line.
    grid.SkipCells(1);
  }
  return control;
}
