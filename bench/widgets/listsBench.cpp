// Scrolling by one row, painted, in lists and trees of few and of very many items: both should cost the same.
#include <benchmark/benchmark.h>

#include "support/windows/Desktop.h"
#include "widgets/lists/MListBox.h"
#include "widgets/menus/MMenu.h"
#include "widgets/trees/MTreeControl.h"

namespace {

MString NameOf(int64_t index) { return "Vocal presence " + MString::FromInt64(index); }

// Makes the control the client of a new window but does not open it, so that callers can fill it
// first.
template <class T>
T& FillWindow(Desktop& desktop) {
  MWindow& window = desktop.MakeWindow();
  T& control = window.Add<T>("items");
  control.SetMinClientSize(300, 400);
  window.SetClientControl(&control);
  return control;
}

// At the end, where walking from the first item would cost most.
void ScrollToAndFro(benchmark::State& state, Desktop& desktop, MControl& control) {
  // Opened only now, with all items in place, so neither filling nor the first painting is timed.
  desktop.Open(*control.root);
  desktop.PressKey(VK_END);
  int32_t notches = -1;
  // Turns by 1, -1, 1 and so on. Each second turn takes back the one before, so the position stays
  // near the end however many rounds are run.
  for (auto _ : state) desktop.Wheel(control, notches = -notches);
}

void ScrollList(benchmark::State& state, bool measuredRows) {
  Desktop desktop;
  auto& list = FillWindow<MStringListBox>(desktop);
  // Chosen before the first item goes in, so the whole list is built in one mode.
  if (measuredRows) list.SetItemHeight(MStringListBox::kMeasuredRows);
  for (int64_t i = 0; i < state.range(0); ++i) list.GetItems().Append(std::make_unique<MStringListBoxItem>(NameOf(i)));
  ScrollToAndFro(state, desktop, list);
}
BENCHMARK_CAPTURE(ScrollList, FixedRows, false)->Arg(100)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ScrollList, MeasuredRows, true)->Arg(100)->Arg(100'000)->Unit(benchmark::kMillisecond);

void ScrollTree(benchmark::State& state) {
  Desktop desktop;
  auto& tree = FillWindow<MTreeControl>(desktop);
  // The root must exist before the loop asks for it through GetRoot. The first round replaces this
  // pointer, as 0 % 10 is 0.
  MTreeControlItem* folder = &tree.CreateRootItem();
  for (int64_t i = 0; i < state.range(0); ++i) {
    // Every tenth name becomes a folder under the root and the next nine its children: 100 names
    // make 10 folders with 9 children each.
    if (i % 10 == 0) {
      folder = &tree.GetRoot()->EmplaceChild(NameOf(i));
    } else {
      folder->EmplaceChild(NameOf(i));
    }
  }
  ScrollToAndFro(state, desktop, tree);
}
BENCHMARK(ScrollTree)->Arg(100)->Arg(100'000)->Unit(benchmark::kMillisecond);

void BuildAndShowMenu(benchmark::State& state) {
  Desktop desktop;
  for (auto _ : state) {
    // Made and destroyed within the round, so adding the entries, opening the menu and tearing it
    // down are all timed.
    MMenu menu;
    for (int32_t i = 0; i < state.range(0); ++i) menu.AddEntry(NameOf(i), MStdIcon::Load, i);
    desktop.Open(menu);
  }
}
BENCHMARK(BuildAndShowMenu)->Arg(10)->Arg(128)->Unit(benchmark::kMillisecond);

}  // namespace
