// What the editor has said to the host, and the host has not heard yet. Of each kind, and of each parameter, the latest
// counts. Any thread; the operations on values take no lock.
#pragma once

#include <atomic>
#include <cmath>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

#include "plugin/MHostedEditor.h"

class MWaitingMessages {
 public:
  template <class T>
  class Latest {
   public:
    void operator=(std::optional<T> message) { Exchange(message); }
    std::optional<T> Take() { return Exchange({}); }

   private:
    std::optional<T> Exchange(std::optional<T> message) {
      const std::lock_guard lock(m_mutex);
      return std::exchange(m_message, message);
    }
    std::mutex m_mutex;
    std::optional<T> m_message;
  };

  explicit MWaitingMessages(int32_t parameterCount) : m_values(parameterCount) {}

  Latest<bool> bypass;
  Latest<MEditorSize> size;
  std::atomic<bool> latency = false;

  void PutValue(int32_t index, double value) {
    m_values.at(index).waiting = value;
    m_hasValues = true;
  }
  void DropValue(int32_t index) { m_values.at(index).waiting = NAN; }
  void DropValues() {
    for (Value& value : m_values) value.waiting = NAN;
  }
  template <class Tell>
  void TakeValues(Tell tell) {
    if (!m_hasValues.exchange(false)) return;
    for (size_t i = 0; i < m_values.size(); ++i) {
      const double value = m_values[i].waiting.exchange(NAN);
      if (std::isnan(value)) continue;
      m_values[i].told = static_cast<float>(value);
      tell(static_cast<int32_t>(i), value);
    }
  }
  // Hosts send back what they hear, with their next block. By then the user's hand may have moved on.
  bool IsLateEcho(int32_t index, double value) const {
    return !std::isnan(m_values.at(index).waiting.load()) && m_values[index].told == static_cast<float>(value);
  }

 private:
  struct Value {
    std::atomic<double> waiting = NAN;
    std::atomic<float> told = NAN;
  };

  std::vector<Value> m_values;
  std::atomic<bool> m_hasValues = false;
};
