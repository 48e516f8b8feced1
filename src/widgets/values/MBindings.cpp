/*
 * Carries numbers and texts between a model and the copies in the controls. An edit raises
 * changeEvent, and WriteBack passes the copy to the setter under the lock, then updates which
 * controls are enabled and calls the edit callback without it. In the other direction, Refresh
 * fetches all numbers under one lock and writes those that differ from what was last agreed. Both
 * directions update that remembered number. Events hold their bindings weakly, as a binding may be
 * gone when its event arrives.
 */
#include "widgets/values/MBindings.h"

#include "gui/controls/MCaptionButton.h"
#include "widgets/MWeakControl.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/edits/MEdit.h"
#include "widgets/tabs/MChoiceStrip.h"

MBindings::Copy::Copy(MControlValue& valueControl, MControlValue::Which which)
    : Copy(
          valueControl,
          [&valueControl, which] {
            // Looked up at each call; without a value the copy reads as 0 and ignores writes.
            const MValue* value = valueControl.GetValue(which);
            return value ? value->GetNumber() : 0;
          },
          [&valueControl, which](double number) {
            if (MValue* value = valueControl.GetValue(which)) value->SetNumber(number);
          }) {}

MBindings::Copy::Copy(MCheckBox& box)
    : Copy(
          box, [&box] { return ToNumber(box.GetState()); },
          [&box](double state) { box.BindState(FromNumber<MCheckBoxState>(state)); }) {}

MBindings::Copy::Copy(MChoiceStrip& strip)
    : Copy(
          strip, [&strip] { return strip.GetSelection(); },
          [&strip](double index) { strip.SetSelection(static_cast<int32_t>(index)); }) {}

MBindings::Copy::Copy(MButton& button)
    : Copy(
          button, [&button] { return button.IsSwitched(); }, [&button](double on) { button.SetSwitched(on != 0); }) {
  button.switchable = true;
}

MBindings::Copy::Copy(MControl& panel, MCaptionButton& button)
    : Copy(
          panel, [&button] { return button.IsOn(); }, [&button](double on) { button.SetOn(on != 0); }) {
  // Add listens to the panel's changeEvent alone, so a click on the button has to be passed on
  // through it.
  button.clickEvent.Connect(&panel, [&panel] { panel.RaiseChangeEvent(); });
}

struct MBindings::Binding {
  Copy copy;
  MLifeGuard isAlive;
  std::function<double()> get;
  std::function<void(double)> set;
  // What the model held when the two last agreed. As long as it still does, Refresh leaves the copy alone.
  double model = 0;
  double fetched = 0;
  // What the copy held then. Another number is an edit whose event is still on its way, and Refresh lets it arrive.
  double shown = 0;
  bool isAwaited = false;

  // The assignment is meant: it grants one Refresh of delay. With shown 3, a copy of 5 and a new
  // model value of 7, the first call answers true and the copy stays; if no WriteBack comes
  // between, the second answers false and 7 replaces the 5.
  bool AwaitsEdit() { return isAwaited = !isAwaited && copy.read() != shown; }
};

struct MBindings::TextBinding {
  MEdit& edit;
  MLifeGuard isAlive;
  MString& variable;
  MString model = edit.GetText();  // as above
};

struct MBindings::Dependencies {
  struct Dependency {
    std::function<bool()> condition;
    std::vector<MWeakControl> controls;
    bool holds = true;
  };

  void Follow() {
    if (list.empty()) return;  // most have none, and the audio thread wants the lock
    {
      // The conditions read the model and need the lock; SetEnabled runs after its release.
      const MLockGuard guard(lock);
      for (Dependency& dependency : list) dependency.holds = dependency.condition();
    }
    for (const Dependency& dependency : list) {
      for (const MWeakControl& control : dependency.controls) {
        if (control.Get()) control.Get()->SetEnabled(dependency.holds);
      }
    }
  }

  MSynchronizer* const lock;
  std::vector<Dependency> list = {};
};

// The shared pointers let WriteBack find out through weak ones whether a setter has destroyed this
// object.
MBindings::MBindings(MSynchronizer* lock, std::function<void()> afterEdit)
    : m_lock(lock),
      m_afterEdit(std::make_shared<std::function<void()>>(std::move(afterEdit))),
      m_dependencies(std::make_shared<Dependencies>(Dependencies{lock})) {}

void MBindings::Add(Copy copy, std::function<double()> get, std::function<void(double)> set) {
  MControl& control = copy.control;
  const auto binding =
      std::make_shared<Binding>(Binding{std::move(copy), MLifeGuard(control), std::move(get), std::move(set)});
  {
    const MLockGuard guard(m_lock);
    binding->model = binding->get();
  }
  control.flags.enableSaveState = false;
  control.changeEvent.Connect(this, [this, weak = std::weak_ptr(binding)] { WriteBack(weak); });
  m_bindings.push_back(binding);

  // Binding the first limit of an interval may have swapped it with the second, which had not been fetched yet.
  for (const auto& other : m_bindings) {
    if (other->isAlive && &other->copy.control == &control) other->copy.write(other->model);
  }
  for (const auto& other : m_bindings) {
    // Read back after all writes, since a control may hold another number than it was given, and
    // AwaitsEdit would take the difference for an edit.
    if (other->isAlive && &other->copy.control == &control) other->shown = other->copy.read();
  }
  control.Actualise();
}

void MBindings::BindText(MEdit& edit, MString& variable) {
  edit.flags.enableSaveState = false;
  const auto binding = std::make_shared<TextBinding>(TextBinding{edit, MLifeGuard(edit), variable});
  edit.changeEvent.Connect(this, [this, weak = std::weak_ptr(binding)] {
    const auto text = weak.lock();
    // This also stops an event that merely follows the SetText of RefreshTexts.
    if (!text || !text->isAlive || text->edit.GetText() == text->model) return;
    text->model = text->edit.GetText();
    {
      const MLockGuard guard(m_lock);
      text->variable = text->model;
    }
    // The local pointer keeps the callback alive while it runs, even if it deletes this object.
    if (const auto tell = m_afterEdit; *tell) (*tell)();
  });
  m_texts.push_back(binding);
  RefreshTexts();
}

void MBindings::EnableWhile(std::function<bool()> condition, std::vector<MControl*> controls) {
  m_dependencies->list.push_back({std::move(condition), {controls.begin(), controls.end()}});
  m_dependencies->Follow();
}

void MBindings::RefreshTexts() {
  std::erase_if(m_texts, [](const auto& text) { return !text->isAlive; });
  for (const auto& text : m_texts) {
    {
      const MLockGuard guard(m_lock);
      if (text->variable == text->model) continue;
      text->model = text->variable;
    }
    text->edit.SetText(text->model);
  }
}

// The setter may rebuild the editor, and take the control and these bindings with it.
void MBindings::WriteBack(const std::weak_ptr<Binding>& weak) {
  // The strong pointer keeps the setter alive during its own call.
  std::shared_ptr<Binding> binding = weak.lock();
  if (!binding || !binding->isAlive) return;
  const double edited = binding->copy.read();
  binding->shown = edited;
  binding->isAwaited = false;
  if (edited == binding->model) return;
  // Set to the edit, not to what the setter makes of it: if the model limits 12 to 10, the next
  // Refresh fetches 10, finds 12 here and corrects the copy.
  binding->model = edited;

  // Taken before the setter runs, as no member may be touched after it.
  const std::weak_ptr afterEdit = m_afterEdit;
  const std::weak_ptr dependencies = m_dependencies;
  {
    const MLockGuard guard(m_lock);
    binding->set(edited);
  }
  if (const auto left = dependencies.lock()) left->Follow();
  if (const auto tell = afterEdit.lock(); tell && *tell) (*tell)();
}

void MBindings::Refresh() {
  std::erase_if(m_bindings, [](const auto& binding) { return !binding->isAlive; });
  {
    const MLockGuard guard(m_lock);
    for (const auto& binding : m_bindings) binding->fetched = binding->get();
  }
  // All copies first: an interval would put its limits in order between the two.
  std::vector<MControl*> changed;
  for (const auto& binding : m_bindings) {
    // AwaitsEdit changes its flag, so it is asked only when the model differs.
    if (binding->fetched == binding->model || binding->AwaitsEdit()) continue;
    binding->model = binding->fetched;
    binding->copy.write(binding->model);
    changed.push_back(&binding->copy.control);
  }
  for (const auto& binding : m_bindings) {
    if (std::ranges::count(changed, &binding->copy.control)) binding->shown = binding->copy.read();
  }
  for (MControl* control : changed) control->Actualise();
  RefreshTexts();
  // Runs even if no copy changed, as a condition may depend on something that no control is bound
  // to.
  m_dependencies->Follow();
}
