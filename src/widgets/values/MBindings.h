// Ties an editor's controls to a model that the audio thread reads. A control never edits the model itself, only a copy
// in its own variable: what the user changes goes to a setter, and Refresh fetches what others have changed.
//
//   MBindings m_bindings{&plugin.lock, [this] { TellHost(); }};
//
//   m_bindings.Bind(panel.Add<MKnob>("gain", std::make_unique<MValueGain>(0, -24, 24)),
//                   [this] { return GetBand().gain; }, [this](double gain) { GetBand().SetGain(gain); });
//   m_bindings.Bind(panel.Add<MCheckBox>("loop", Translate("Loop")), settings.loop);
//
//   void Actualise() override { m_bindings.Refresh(); }
//
// Give the control a value with a variable of its own: the number that it is made with is its default. The model may
// have any number, flag or enumeration. A bound control takes no part in its window's saved state.
//
// The editor owns its bindings, on the window thread. Controls may be deleted at any time, by a setter too.
#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "core/rounding.h"
#include "core/threading/MShared.h"
#include "gui/content/MControlValue.h"

class MButton;
class MCaptionButton;
class MCheckBox;
class MChoiceStrip;
class MEdit;

class MBindings : public MEventTarget {
 public:
  // The copy that a control edits. It is passed as a double, which holds every flag, index and float exactly.
  struct Copy {
    Copy(MControlValue& valueControl, MControlValue::Which which = MControlValue::Which::First);
    Copy(MCheckBox& box);
    Copy(MChoiceStrip& strip);  // the selection of a selector or a tab set
    Copy(MButton& button);      // makes it a switch
    // A switch in the caption of a panel, which raises its changeEvent for it.
    Copy(MControl& panel, MCaptionButton& button);
    // For any other control that posts its changeEvent. Writing must post nothing.
    Copy(MControl& anyControl, std::function<double()> reader, std::function<void(double)> writer)
        : control(anyControl), read(std::move(reader)), write(std::move(writer)) {}

    MControl& control;
    std::function<double()> read;
    std::function<void(double)> write;
  };

  // Getters and setters run under the lock, if there is one. `afterEdit` follows every setter, without the lock.
  explicit MBindings(MSynchronizer* lock = nullptr, std::function<void()> afterEdit = {});

  // Both show the model at once, and answer the control.
  template <class Control, class Getter, class Setter>
  Control& Bind(Control& control, Getter get, Setter set) {
    BindCopy(control, std::move(get), std::move(set));
    return control;
  }
  // The variable must outlive the control or the bindings.
  template <class Control, class T>
  Control& Bind(Control& control, T& variable) {
    return Bind(
        control, [&variable] { return variable; }, [&variable](MUnshared<T> edited) { variable = edited; });
  }
  // For other controls, and for the upper limit of an interval: BindCopy({tracker, Which::Second}, get, set).
  template <class Getter, class Setter>
  void BindCopy(Copy copy, Getter get, Setter set) {
    using T = MUnshared<std::remove_cvref_t<decltype(get())>>;
    Add(
        std::move(copy), [get] { return ToNumber<T>(get()); }, [set](double number) { set(FromNumber<T>(number)); });
  }

  void BindText(MEdit& edit, MString& variable);

  // Keeps the controls enabled exactly while the condition holds, which is asked under the lock: what means nothing in
  // the chosen mode is grey.
  void EnableWhile(std::function<bool()> condition, std::vector<MControl*> controls);

  // Repaints only the controls whose model has changed, so it may run at every tick. It calls no setter.
  void Refresh();

 private:
  struct Binding;
  struct TextBinding;
  struct Dependencies;

  template <class T>
  static double ToNumber(T value) {
    if constexpr (std::is_enum_v<T>)
      return static_cast<double>(static_cast<int64_t>(value));
    else
      return static_cast<double>(value);
  }
  template <class T>
  static T FromNumber(double number) {
    if constexpr (std::is_floating_point_v<T>)
      return static_cast<T>(number);
    else
      return static_cast<T>(RoundHalfUp(number));
  }

  void Add(Copy copy, std::function<double()> get, std::function<void(double)> set);
  void WriteBack(const std::weak_ptr<Binding>& binding);
  void RefreshTexts();

  MSynchronizer* const m_lock;
  const std::shared_ptr<std::function<void()>> m_afterEdit;
  std::vector<std::shared_ptr<Binding>> m_bindings;
  std::vector<std::shared_ptr<TextBinding>> m_texts;
  const std::shared_ptr<Dependencies> m_dependencies;
};
