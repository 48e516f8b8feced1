// A window for value controls, and a number from 0 to 1000 that moves by one a step.
#pragma once

#include "core/text/MFormat.h"
#include "gui/layouts/MLayoutGrid.h"
#include "support/windows/WindowTest.h"
#include "values/MValueNumber.h"
#include "widgets/values/valueControls.h"

class ValueControlTest : public WindowTest {
 protected:
  template <class Control, class... Arguments>
  Control& Add(Arguments&&... arguments) {
    auto& control =
        grid.Add<Control>(Format("control{0}", window.children.Count()), std::forward<Arguments>(arguments)...);
    control.minClientSizeX = 200;
    control.changeEvent.Connect(&window, [this] { ++changes; });
    return control;
  }
  template <class Control, class... Arguments>
  Control& Show(Arguments&&... arguments) {
    auto& control = Add<Control>(std::forward<Arguments>(arguments)...);
    Open(window);
    return control;
  }

  MValueNumber<double> value{500, 0, 1000};
  MValueNumber<double> upper{800, 0, 1000};
  int32_t changes = 0;
  // They go before the values that they show.
  MWindow window{nullptr, "window", "Window"};
  MLayoutGrid& grid = window.AddLayout<MLayoutGrid>(1);
};
