// The fixture for tests of single widgets: a window with one column to put them in.
#pragma once

#include "gui/layouts/layouts.h"
#include "gui/style/MStyle.h"
#include "gui/xml/MXmlLoader.h"
#include "io/xml/MXMLItem.h"
#include "support/windows/WindowTest.h"

class WidgetTest : public WindowTest {
 protected:
  using Attributes = std::initializer_list<std::pair<const char*, const char*>>;

  WidgetTest() {
    window.SetMinClientSize(300, 0);
    window.flags.autoSaveState = false;  // the window outlives the variables that a test binds
  }

  // How often the event has been delivered since.
  template <class Event>
  const int& Count(Event& event) {
    int& count = *m_counts.emplace_back(std::make_unique<int>(0));
    event.Connect(&window, [&count] { ++count; });
    return count;
  }

  static MXMLItem Element(const char* name, Attributes attributes) {
    MXMLItem element(name);
    for (const auto& [key, value] : attributes) element.SetAttribute(key, value);
    return element;
  }
  // The control that the XML loader makes of the element, in the column.
  template <class T>
  T& Load(const MXMLItem& element) {
    MXMLItem description;
    description.AddSubItem(std::make_unique<MXMLItem>(element));
    MXmlLoader::CreateChildren(window, description, true);
    return dynamic_cast<T&>(*window.children[window.children.Count() - 1]);
  }

  static MString Saved(MControl& control, const char* key) {
    MXMLItem state;
    control.SaveState(state);
    return state.GetAttributeDefault(key, "missing");
  }
  static void Restore(MControl& control, Attributes attributes) {
    MXMLItem state = Element("state", attributes);
    control.LoadState(state);
  }

  int32_t Metric(MStdMetric metric) const { return window.GetStyle().GetMetric(metric); }

  MWindow& window = MakeWindow();
  MLayout& column = window.AddLayout<MLayoutVertical>();

 private:
  std::vector<std::unique_ptr<int>> m_counts;
};
