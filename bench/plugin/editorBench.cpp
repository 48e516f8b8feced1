// The built module with its editor open on an X server of its own, while noise plays in real time. Shares are per cent
// of a core, and don't count the server's work.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <filesystem>
#include <fstream>

#include "plugin/Instance.h"
#include "support/UserFolder.h"
#include "support/VirtualDisplay.h"

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

double ReadSeconds(clockid_t clock) {
  timespec time;
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

std::string GetSettings(const std::string& bands, bool analyser) {
  return "<settings>" + GetBands(bands) + "<Analyzer Enabled=\"" + (analyser ? "1" : "0") + "\"/></settings>";
}

struct Host {
  // Returns when the editor's last row is on the screen.
  void Open(Instance& instance) {
    vst2::EditorRectangle* size = nullptr;
    instance.Call(vst2::GetEditorRectangle, 0, &size);
    instance.Call(vst2::OpenEditor, 0, reinterpret_cast<void*>(uintptr_t{window}));
    const RECT probe = RECT{0, 0, 1, 1}.MovedTo({size->right / 2, size->bottom - 1});
    if (!Eventually([&] { return display.ReadScreen(probe) != ground; })) throw std::runtime_error("No picture.");
  }

  UserFolder userFolder;
  VirtualDisplay display{false};
  const xcb_window_t window = display.CreateHostWindow({0, 0, 1000, 800});
  const std::vector<uint32_t> ground = display.ReadScreen({0, 0, 1, 1});
};

// Plays on this thread, and tells what that and all other threads have cost.
void Play(benchmark::State& state, Instance& instance, Seconds length) {
  const auto countSleeps = [] {
    rusage usage;
    getrusage(RUSAGE_THREAD, &usage);
    return usage.ru_nvcsw;
  };
  const double processBefore = ReadSeconds(CLOCK_PROCESS_CPUTIME_ID);
  const double threadBefore = ReadSeconds(CLOCK_THREAD_CPUTIME_ID);
  const auto start = Clock::now();
  double longestWait = 0;
  int waits = 0;
  for (Seconds played{}; played < length; played += Seconds(kCount / kRate)) {
    std::this_thread::sleep_until(start + played);
    const auto sleeps = countSleeps();
    const double pause = ReadSeconds(CLOCK_MONOTONIC) - ReadSeconds(CLOCK_THREAD_CPUTIME_ID);
    instance.Process();
    // A block that only had to give its core to another program has not waited for the editor.
    if (countSleeps() == sleeps) continue;
    ++waits;
    longestWait = std::max(longestWait, ReadSeconds(CLOCK_MONOTONIC) - ReadSeconds(CLOCK_THREAD_CPUTIME_ID) - pause);
  }
  const double audio = ReadSeconds(CLOCK_THREAD_CPUTIME_ID) - threadBefore;
  const double all = ReadSeconds(CLOCK_PROCESS_CPUTIME_ID) - processBefore;
  state.counters["audio%"] = 100 * audio / length.count();
  state.counters["editor%"] = 100 * (all - audio) / length.count();
  state.counters["waits"] = waits;
  state.counters["longestWaitMs"] = 1000 * longestWait;
}

// With the start of the window thread, the style and the fonts, as no other instance is there.
void BM_FirstPicture(benchmark::State& state) {
  Host host;
  for (auto _ : state) {
    state.PauseTiming();
    std::optional<Instance> instance(std::in_place);
    state.ResumeTiming();
    host.Open(*instance);
    state.PauseTiming();
    instance->Call(vst2::CloseEditor);
    instance.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(BM_FirstPicture)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

void BM_OpenEditor(benchmark::State& state, const std::string& bands, bool analyser) {
  Host host;
  Instance instance(GetSettings(bands, analyser));
  host.Open(instance);
  Play(state, instance, 500ms);
  for (auto _ : state) Play(state, instance, 4s);
  instance.Call(vst2::CloseEditor);
}
BENCHMARK_CAPTURE(BM_OpenEditor, Still, "", false)->Iterations(1);
BENCHMARK_CAPTURE(BM_OpenEditor, DynamicBands, "Dynamics.Depth=\"6\"", false)->Iterations(1);
BENCHMARK_CAPTURE(BM_OpenEditor, Analyser, "", true)->Iterations(1);
BENCHMARK_CAPTURE(BM_OpenEditor, AnalyserAndDynamicBands, "Dynamics.Depth=\"6\"", true)->Iterations(1);

// A hand repeats its moves, which are commands of xdotool, for as long as the sound plays.
void BM_EditorInUse(benchmark::State& state, const std::string& start, const std::string& moves) {
  Host host;
  Instance instance(GetSettings("Dynamics.Depth=\"6\"", true));
  host.Open(instance);
  std::string command = "xdotool " + start;
  for (int round = 0; round < 300; ++round) command += " " + moves;
  const BackgroundProgram hand(command);
  for (auto _ : state) Play(state, instance, 4s);
  instance.Call(vst2::CloseEditor);
}
BENCHMARK_CAPTURE(BM_EditorInUse, DraggingAGain, "mousemove 320 532 mousedown 1",
                  "sleep 0.01 mousemove 300 532 sleep 0.01 mousemove 340 532")
    ->Iterations(1);
BENCHMARK_CAPTURE(BM_EditorInUse, SwitchingSlots, "",
                  "sleep 0.05 mousemove 351 731 click 1 sleep 0.05 mousemove 322 731 click 1")
    ->Iterations(1);
BENCHMARK_CAPTURE(BM_EditorInUse, OpeningABandsWindow, "", "sleep 0.1 mousemove 61 535 click 1 sleep 0.1 key Escape")
    ->Iterations(1);

// The counters tell what is there after a hundred openings and was not after the first.
void BM_Reopening(benchmark::State& state) {
  const auto count = [](const char* folder) {
    return static_cast<double>(std::distance(std::filesystem::directory_iterator(folder), {}));
  };
  const auto measure = [&] {
    double pages = 0;
    std::ifstream("/proc/self/statm") >> pages >> pages;
    return std::map<std::string, double>{
        {"files", count("/proc/self/fd")}, {"threads", count("/proc/self/task")}, {"MB", pages * getpagesize() / 1e6}};
  };
  Host host;
  Instance instance(GetSettings("", true));
  const auto openAndClose = [&] {
    host.Open(instance);
    instance.Process();
    instance.Call(vst2::CloseEditor);
  };
  openAndClose();
  const auto before = measure();
  for (auto _ : state) openAndClose();
  for (const auto& [name, after] : measure()) state.counters[name] = after - before.at(name);
}
BENCHMARK(BM_Reopening)->Iterations(100)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

}  // namespace
