// A plug-in of a module, held as a host would hold it through either interface. tests/CMakeLists.txt says which module
// a test program loads.
#pragma once

#include <dlfcn.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <vector>

class LoadedModule {
 public:
  explicit LoadedModule(const char* file = HOSTED_MODULE) : m_handle(dlopen(file, RTLD_NOW | RTLD_LOCAL)) {
    if (!m_handle) throw std::runtime_error(dlerror());
  }
  LoadedModule(const LoadedModule&) = delete;
  ~LoadedModule() { dlclose(m_handle); }

  template <class Function>
  Function* Find(const char* name) const {
    return reinterpret_cast<Function*>(dlsym(m_handle, name));
  }

 private:
  void* m_handle;
};

// What a host knows of its song.
struct HostTime {
  double tempo = 120, position = 0, barStart = 0;
  int numerator = 4, denominator = 4;
  double cycleStart = 0, cycleEnd = 0;
  bool isPlaying = false;
};

struct MidiNote {
  int offset, channel, note;
  float velocity;
  bool isOn;
  bool operator==(const MidiNote&) const = default;
};

class Instance {
 public:
  virtual ~Instance() = default;

  virtual int CountParameters() = 0;
  virtual std::string GetName(int parameter) = 0;
  virtual std::string GetText(int parameter) = 0;
  virtual double Get(int parameter) = 0;
  virtual double Parse(int parameter, const std::string& text) = 0;
  virtual int GetLatency() = 0;
  virtual std::string GetState() = 0;
  virtual void SetState(const std::string& state) = 0;

  // The first parameter whose name has this part. VST 2.4 has no room for whole names.
  int Find(const std::string& name) {
    for (int i = 0; i < CountParameters(); ++i)
      if (GetName(i).find(name) != std::string::npos) return i;
    throw std::runtime_error("no parameter is called " + name);
  }

  // Stops playing, and starts again.
  virtual void Restart() = 0;

  // Both reach the plug-in with the next block at the latest.
  virtual void Set(int parameter, double value) = 0;
  virtual void Send(const MidiNote& note) = 0;
  virtual void SendController(int controller, double value) = 0;

  // Main and side-chain in, main out.
  using Block = std::vector<std::vector<float>>;
  virtual Block Process(Block inputs) = 0;
  std::vector<float> ProcessConstant(float value, int count = 64) {
    return Process(Block(4, std::vector<float>(count, value)))[0];
  }

  HostTime time;
  bool isRendering = false;
  std::vector<MidiNote> received;  // from the plug-in

  // What the plug-in tells. While the host doesn't come by, it does so on a thread of its own.
  enum class Heard { EditBegins, Value, EditEnds, Latency, Size };
  std::function<void(Heard, int parameter, double value)> onHeard;
  std::vector<std::pair<int, double>> automations;
  std::atomic<int> latencyReports = 0;
  std::mutex mutex;  // guards what is written down
  bool HasHeard(int parameter, double value) {
    const std::lock_guard lock(mutex);
    return std::ranges::count(automations, std::pair(parameter, value)) > 0;
  }

 protected:
  void Hear(Heard what, int parameter = 0, double value = 0) {
    if (what == Heard::Latency) ++latencyReports;
    if (what == Heard::Value) {
      const std::lock_guard lock(mutex);
      automations.emplace_back(parameter, value);
    }
    if (onHeard) onHeard(what, parameter, value);
  }
};
