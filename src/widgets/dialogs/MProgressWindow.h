// Shows how far a long operation on the window thread has come, and keeps the windows alive meanwhile.
//
//   const MGlobalCursorGuard busy(MStdCursor::Wait);
//   MProgressWindow progress(this, Translate("Loading presets"), {.maximum = double(count)});
//   progress.Show();
//   for (...) progress.Advance(1);
//
// There are up to four levels, each a text and a bar; a whole run of one is a single unit of the one before it.
// Every report may run the handlers of other windows, and throws an MException once the user has cancelled.
#pragma once

#include <array>

#include "core/MProgress.h"
#include "gui/content/MContentDataRef.h"
#include "gui/controls/MControl.h"

class MProgressBar;
class MStatic;

struct MProgressOptions {
  double minimum = 0;  // of all bars
  double maximum = 1;
  double position = 0;  // of the first one
  bool cancelButton = true;
  int32_t levelCount = 1;
  MString title = {};  // without one, it asks the user to wait
};

class MProgressWindow : public MControl, public MProgress {
 public:
  static constexpr int32_t kMostLevels = 4;

  MProgressWindow(MControl* ownerControl, const MContentDataRef& text, const MProgressOptions& options = {});

  // It is painted when this returns.
  void Show(MControl* newOwner = kKeepOwner) override;
  void SetLevelCount(int32_t count);

  // --- Reports. Level 0 is the outermost; moving one starts the deeper ones anew.

  void SetLevel(const MContentDataRef& text, double minimum, double maximum, double position, int32_t level = 0);
  void SetPosition(double position, int32_t level);
  void Advance(double delta, int32_t level = 0);
  void SetText(const MContentDataRef& text, int32_t level);
  void CheckCancelled() const;
  // For level 0. With the usual range, the window can be handed to the engine's long operations.
  void SetPosition(double position) override { SetPosition(position, 0); }
  void SetText(const MString& text) override { SetText(text, 0); }

  MString customStatistics;  // stands beside the times from the next report on

  uint8_t GetStretchDirections() override { return MStretchNone; }  // so that it can't be resized
  void Realign() override;
  void OnTimer() override { RefreshStatistics(); }

 private:
  struct Level {
    MStatic* text = nullptr;
    MProgressBar* bar = nullptr;
    double position = 0;  // without what the deeper levels add
  };

  void AddTitle(const MString& title);
  void AddStatistics();
  void AddLevels(const MContentDataRef& text, const MProgressOptions& options);
  void AskToCancel();

  void MoveLevel(int32_t level, double position);
  void Update();
  void Pump();
  void RefreshBars();
  void RefreshStatistics();

  std::array<Level, kMostLevels> m_levels;
  int32_t m_levelCount = 1;
  MStatic* m_statistics = nullptr;
  MStatic* m_customStatistics = nullptr;
  uint64_t m_startMs;
  uint64_t m_lastPumpMs = 0;
  bool m_isCancelled = false;
};
