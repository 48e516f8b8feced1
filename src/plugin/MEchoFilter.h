// Hosts send the values that they hear from the plug-in back, with one of their next blocks. By then the user's hand
// may have moved on, or other settings may have been loaded: the echo would undo that. The filter remembers what the
// host has been told, so that it isn't taken for news.
//
// Any thread. No operation takes a lock.
#pragma once

#include <array>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <vector>

class MEchoFilter {
 public:
  explicit MEchoFilter(int32_t parameterCount) : m_parameters(parameterCount) {}

  // Before the host hears the value.
  void Expect(int32_t index, double value);
  // Audio thread.
  void StartBlock();
  // What the parameter has when the host first learns of it; later only what it sets counts.
  void KeepHostValue(int32_t index, double value);
  void ForgetHostValues();
  // The host hears of an edit of the user's now.
  void KeepEdit(int32_t index);
  // Whether the value is the host's own. A new one ends what is expected for that parameter. One that the host only
  // repeats, as it does while automation plays, is older than an edit that it has yet to hear of, or just has.
  bool Passes(int32_t index, double value, bool comesWithBlock, bool isEditWaiting);

 private:
  // An echo is this late at most, or comes with the second block after the value, which may take longer.
  static constexpr int32_t kLatestMs = 200;
  static constexpr size_t kValuesKept = 16;  // hosts hear of a parameter every 20 ms at most

  struct alignas(8) Told {
    float value = NAN;  // hosts keep no more digits
    uint32_t time = 0;  // in milliseconds
  };

  struct Parameter {
    std::array<std::atomic<Told>, kValuesKept> told;
    std::atomic<float> hostValue = NAN;  // the last one of its own
    std::atomic<Told> edit;              // the last one, or the last repeat while one waited
  };

  std::vector<Parameter> m_parameters;
  // When the last blocks started.
  std::array<std::atomic<uint32_t>, 3> m_blocks{};
};
