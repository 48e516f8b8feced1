// From nothing to a painted file dialog that lists a large folder.
#include <benchmark/benchmark.h>

#include "support/TemporaryFolder.h"
#include "support/windows/Desktop.h"
#include "widgets/files/MFileDialog.h"

namespace {

void ShowFileDialog(benchmark::State& state) {
  const TemporaryFolder folder;
  for (int64_t i = 0; i < state.range(0); ++i) folder.Write("Take " + std::to_string(i) + ".wav");
  Desktop desktop;
  for (auto _ : state) {
    MFileDialog dialog("files", MFileDialog::OpenFile, "Open", {MakeFileFilter("Audio", {"aif", "wav"})},
                       {.rootPath = folder.Path()});
    desktop.Open(dialog);
  }
}
BENCHMARK(ShowFileDialog)->Arg(10'000)->Unit(benchmark::kMillisecond);

}  // namespace
