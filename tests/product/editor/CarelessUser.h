// A user who clicks, drags, scrolls, types and drops at random in whichever window is open. He prefers what he has
// seldom touched and what leads to windows he has seldom seen. Now and then he remembers one of the ways through the
// product and takes it, and so gets into every corner in minutes.
//
// A move is only queued, and keeps no pointer to a control. So the next one can be made from any message loop, that of
// a modal window too.
#pragma once

#include <deque>
#include <map>
#include <random>

#include "product/editor/Way.h"
#include "support/windows/Desktop.h"

class CarelessUser {
 public:
  // The files that he drops are native paths; the first is a sound.
  CarelessUser(Desktop& desktop, uint32_t seed, std::vector<std::string> files)
      : m_desktop(desktop), m_backend(desktop.GetBackend()), m_random(seed), m_files(std::move(files)) {}

  // One move of the mouse, of a button or of a key.
  void Move();

  // The windows that he has been in, and how many things he did there.
  const std::map<std::string, int32_t>& GetVisits() const { return m_visits; }
  // The titles of the ways at whose end he has not done anything yet.
  std::vector<std::string> GetMissedWays() const;

 private:
  struct Tries {
    int32_t starts = 0, arrivals = 0;
  };

  int32_t Draw(size_t count) { return static_cast<int32_t>(m_random() % count); }
  bool OneIn(size_t count) { return Draw(count) == 0; }
  template <class List>
  const auto& DrawFrom(const List& list) {
    return list[Draw(std::size(list))];
  }

  void Plan();
  void ChooseWay();
  bool PlanStepOfWay(MControl& front);
  void PlanStep(const WayStep& step, MControl& front);
  void PlanWithKeys(uint8_t keys, const std::function<void()>& plan);
  MControl& ChooseControl(const std::vector<MControl*>& controls, const std::string& window);
  POINT ChoosePoint(MControl& control);
  void PlanGesture(MControl& control);
  void PlanClick(MouseButton button);
  void PlanDrag(POINT from);
  void PlanKey(int32_t key, std::u16string text = {});
  void PlanTyping();
  void PlanLeaving(MControl& window);
  void PlanClosing(MControl& window);

  Desktop& m_desktop;
  MemoryBackend& m_backend;
  std::mt19937 m_random;
  const std::vector<std::string> m_files;
  std::deque<std::function<void()>> m_plan;
  std::map<std::string, int32_t> m_visits;
  std::map<std::string, int32_t> m_touches;
  int32_t* m_lastTouched = nullptr;
  size_t m_openWindows = 0;
  size_t m_plans = 0;

  std::vector<Tries> m_tries = std::vector<Tries>(AllWays().size());
  std::optional<size_t> m_way;      // that he is on
  int32_t m_windowsToClose = 0;     // before he sets out
  std::deque<std::string> m_steps;  // that are left of it
};
