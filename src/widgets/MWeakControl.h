// Points to a control that somebody else may delete, and is null from then on.
#pragma once

#include <optional>

#include "gui/controls/MControl.h"

class MWeakControl {
 public:
  MWeakControl(MControl* control = nullptr) : m_control(control) {
    if (control) m_alive.emplace(*control);
  }

  MControl* Get() const { return m_alive && *m_alive ? m_control : nullptr; }

 private:
  MControl* m_control;
  std::optional<MLifeGuard> m_alive;
};
