// What the tests of lists, menus and trees have in common.
#pragma once

#include <gmock/gmock.h>

#include <deque>

#include "gui/layouts/layouts.h"
#include "io/xml/MXMLItem.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"
#include "support/xml.h"

class ItemsTest : public WindowTest {
 protected:
  // A control that fills a window of its own.
  template <class T>
  T& MakeAlone() {
    MWindow& window = MakeWindow();
    window.flags.autoSaveState = false;
    T& control = window.Add<T>("items");
    window.SetClientControl(&control);
    return control;
  }
  // Opens its window so that the rows have exactly this much room.
  void OpenWithRoom(MControl& control, MSize room) {
    MControl& window = *control.root;
    if (!window.flags.realized) Open(window);
    Resize(window, {600, 600});
    Resize(window, {window.sizeX + room.width - control.innerRect.Width(),
                    window.sizeY + room.height - control.innerRect.Height()});
    ASSERT_EQ(control.innerRect.Width(), room.width);
    ASSERT_EQ(control.innerRect.Height(), room.height);
  }

  // How often the event has arrived from now on.
  template <class Params>
  int& Count(MEvent<Params>& event) {
    int& count = m_counts.emplace_back();
    event.Connect(&listener, [&count] { ++count; });
    return count;
  }

  MEventTarget listener;

 private:
  std::deque<int> m_counts;
};
