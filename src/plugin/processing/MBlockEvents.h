// What the host sends with a block of audio: notes, controllers and automation, each at its place in the block. The
// block is processed in slices, and each slice begins with its events.
//
//   events.StartBlock();
//   for (int32_t at = 0; at < count; at = end) {
//     end = events.FindSliceEnd(at, count);
//     events.Take(end, perform);
//     ...the slice...
//   }
#pragma once

#include <cstdint>
#include <vector>

#include "core/threading/MFairLock.h"

struct MBlockEvent {
  enum Kind : uint8_t { Message, NoteOn, NoteOff, Controller, PitchBend, Parameter };

  Kind kind;
  int32_t offset = 0;  // in samples
  int32_t number = 0;  // of the parameter as hosts have it, the controller or the note
  double value = 0.0;
  uint8_t channel = 0;
  uint8_t message[3] = {};  // as MIDI has it
  // Automation moves in a straight line from another place and value to this one.
  int32_t lineStart = offset;
  double lineValue = value;
};

class MBlockEvents {
 public:
  MBlockEvents();

  // Before the block. What comes when too many wait is lost, but for the last value of each parameter.
  void Add(MBlockEvent event);
  // Whether any doesn't belong to the start of the block.
  bool HasLater();
  // There was no block for them: they belong to the start of the next.
  void Postpone();

  // --- The thread that processes

  void StartBlock();
  // Events that follow each other closely share a slice.
  int32_t FindSliceEnd(int32_t start, int32_t end) const;
  // Calls perform(event) for all that begin before a slice ends, with the value that each has reached by then.
  template <class Perform>
  void Take(int32_t sliceEnd, Perform perform) {
    for (size_t i = m_next; i < m_events.size() && m_events[i].lineStart < sliceEnd; ++i) {
      Waiting& event = m_events[i];
      if (event.isDone) continue;
      event.isDone = event.offset <= sliceEnd;
      MBlockEvent now = event;
      if (!event.isDone) {
        const double way = static_cast<double>(sliceEnd - event.lineStart) / (event.offset - event.lineStart);
        now.value = event.lineValue + way * (event.value - event.lineValue);
      }
      perform(now);
    }
    while (m_next < m_events.size() && m_events[m_next].isDone) ++m_next;
  }

 private:
  static constexpr size_t kMost = 4096;
  static constexpr int32_t kShortestSlice = 32;
  static constexpr int32_t kLineSlice = 64;  // while a parameter moves

  struct Waiting : MBlockEvent {
    size_t order;  // among those of one place
    bool isDone = false;
  };

  MFairLock m_lock;
  std::vector<Waiting> m_coming GUARDED_BY(m_lock);
  std::vector<Waiting> m_events;  // of the block
  size_t m_next = 0;              // all before it are done
};
