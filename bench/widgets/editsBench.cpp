// From a key to the painted screen, at the end of an edit of 10,000 characters. A round is two keys: one types, the
// other deletes.
#include <benchmark/benchmark.h>

#include "support/windows/Desktop.h"
#include "widgets/edits/MEdit.h"

namespace {

void TypeIntoLongText(benchmark::State& state, bool multiLine, bool wrap) {
  MString text;
  while (text.Length() < 10'000) text.Append(multiLine && !wrap ? "a little more air\n" : "a little more air ");
  Desktop desktop;
  MWindow& window = desktop.MakeWindow();
  auto& edit = window.AddClient<MEdit>("edit", text);
  edit.SetMultiLine(multiLine);
  edit.SetWrapLines(wrap);
  edit.SetMinClientSize(400, multiLine ? 300 : 0);
  edit.SetCursorPos(text.Length());
  desktop.Open(window);
  for (auto _ : state) {
    desktop.Type("x");
    desktop.PressKey(VK_BACK);
  }
  state.SetItemsProcessed(2 * state.iterations());
}
BENCHMARK_CAPTURE(TypeIntoLongText, SingleLine, false, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TypeIntoLongText, Wrapped, true, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TypeIntoLongText, Unwrapped, true, false)->Unit(benchmark::kMillisecond);

}  // namespace
