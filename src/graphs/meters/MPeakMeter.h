// A set of meters with the same channels and sample rate, and the scales beside them. It is a member of the editor or
// window that shows them; the meters are controls, and belong to their parent.
//
//   MPeakMeter m_meters{MPeakMeter::Lying};
//   m_meters.CreateAxisdB(column, MPeakMeter::Before);
//   MMeterInput& level = m_meters.CreatePeakMeter(column, Translate("Level"));
//   ...
//   m_meters.SetSampleRate(rate);      every 50 ms
//   m_meters.UpdateDisplay();
//
// The audio thread calls the MMeterInput of a meter, which neither waits nor allocates; all else is for the window
// thread. Hand a meter to the audio thread under the processing lock, and take it back under that lock before the meter
// or the set is deleted.
#pragma once

#include <array>
#include <atomic>
#include <vector>

#include "dsp/dynamics/MMeterInput.h"
#include "gui/controls/MContainer.h"
#include "widgets/MWeakControl.h"

class MBarMeter;
class MButton;
class MMenu;

class MPeakMeter {
 public:
  enum Form {
    Upright,  // up to eight bars side by side, the title above and one maximum below
    Lying,    // up to two bars, the title at the left and the maximum of each at its right
  };
  enum Side : bool { Before, After };  // left of or above the meters; right of or below them
  static constexpr int32_t kMostBars = 8;

  class Item;
  class PeakMeter;
  class GainReductionMeter;
  class GainReductionMeterLogarithmic;
  class GainRangeMeter;
  class AxisBase;
  class AxisdB;
  class AxisdBLogarithmic;

  explicit MPeakMeter(Form form);

  // --- Building. Each adds its control to the layout: a horizontal one for upright meters, else a vertical one.

  // Takes amplitudes.
  Item& CreatePeakMeter(MLayout& layout, const MString& title);
  // Takes gain factors, and hangs from 0 dB down to `rangeDb`, which is negative.
  Item& CreateGainReductionMeterLogarithmic(MLayout& layout, const MString& title, double rangeDb,
                                            MStdColor color = MStdColor::Shape);
  // Takes a block's lowest gain in dB as its peak, and the highest as its second peak.
  Item& CreateGainRangeMeter(MLayout& layout, const MString& title, double minimumDb, double maximumDb);
  // The scale of a peak meter.
  MControl& CreateAxisdB(MLayout& layout, Side side);
  // The scale of the others. Without a step it is divided into quarters.
  MControl& CreateAxisdBLogarithmic(MLayout& layout, Side side, double minimumDb, double maximumDb, int32_t step = 0);

  // --- Running. The first two cost nothing when nothing changes.

  // Shows and hides bars. Of more channels than bars the user chooses which are shown.
  void SetChannelCount(int32_t total);
  void SetSampleRate(double rate);
  void ResetMaximum();
  void ResetLevels();
  // Shows what has been fed.
  void UpdateDisplay();

 private:
  template <class Meter, class... Arguments>
  Item& CreateMeter(MLayout& layout, const MString& title, Arguments... arguments);
  template <class Visit>
  void ForEachMeter(Visit visit);
  int32_t GetBarCount() const { return m_form == Upright ? kMostBars : 2; }
  void FillChannelMenu(MMenu& menu) const;
  void ShowChannelsFrom(int32_t first);

  const Form m_form;
  std::vector<MWeakControl> m_meters;
  double m_sampleRate = 0;
  int32_t m_totalChannels;
  std::atomic<int32_t> m_shownChannels;
  std::atomic<int32_t> m_firstShownChannel = 0;
};

// One meter: a title, a bar for each channel, and the largest value since the user last clicked on it.
class MPeakMeter::Item : public MContainer, public MMeterInput {
 public:
  ~Item() override;

  // Channels are counted as they are processed. Those that no bar shows are ignored.
  void AddPeak(int32_t channel, double value, int32_t samples) final;
  void AddSecondPeak(int32_t channel, double value, int32_t samples) final;

 protected:
  Item(MControl* parent, const MString& title, MPeakMeter& set);

  // On the audio thread, with a finite value. They answer the magnitude that counts for the maximum.
  virtual double Feed(int32_t bar, double value, int32_t samples) = 0;
  virtual double FeedSecond(int32_t /*bar*/, double /*value*/, int32_t /*samples*/) { return 0; }

  virtual void SetSampleRate(double rate) = 0;
  virtual void ResetLevels() = 0;
  virtual void UpdateRanges(int32_t bar) = 0;
  virtual MString FormatValue(double value) const;
  void ResetMaximum();

  std::vector<MBarMeter*> m_bars;

 private:
  friend class MPeakMeter;

  void AddTitle(const MString& title);
  void AddValueBox();
  void BuildBars();
  void Take(double (Item::*feed)(int32_t, double, int32_t), int32_t channel, double value, int32_t samples);
  void UpdateChannelVisibility();
  void UpdateDisplay();
  void UpdateValueLabels();
  void OnChannelClick();
  void ShowChannelMenu();

  MPeakMeter& m_set;
  MButton* m_valueBox = nullptr;                  // of an upright meter
  std::array<std::atomic<double>, 2> m_maxima{};  // an upright meter has only the first
  std::array<double, 2> m_shownMaxima{-1, -1};
  std::unique_ptr<MMenu> m_menu;
};
