// What the meters of an MPeakMeter make of the values that they are fed. Each bar runs from 0 to 1, and shows the
// followed level as a stretch and the held peak as a single segment.
#pragma once

#include "graphs/meters/MBarMeter.h"
#include "graphs/meters/MLevelFollower.h"
#include "graphs/meters/MPeakMeter.h"

// On the square root of the amplitude. The last 1.8 dB are red.
class MPeakMeter::PeakMeter final : public Item {
 public:
  PeakMeter(MControl* parent, const MString& title, MPeakMeter& set);

 private:
  double Feed(int32_t bar, double amplitude, int32_t samples) override;
  void SetSampleRate(double rate) override;
  void ResetLevels() override;
  void UpdateRanges(int32_t bar) override;

  struct Channel {
    MLevelFollower follower;
    MBarMeter::Range2Colors level, hold;
  };
  std::array<Channel, kMostBars> m_channels;
};

// Hangs from the top, on the scale of the peak meter.
class MPeakMeter::GainReductionMeter : public Item {
 public:
  GainReductionMeter(MControl* parent, const MString& title, MPeakMeter& set, MStdColor color);

 private:
  virtual double GetPlaceOf(double gain) const { return std::sqrt(gain); }

  double Feed(int32_t bar, double gain, int32_t samples) override;
  void SetSampleRate(double rate) override;
  void ResetLevels() override;
  void UpdateRanges(int32_t bar) override;
  MString FormatValue(double depth) const override;

  struct Channel {
    MLevelFollower depth;  // 1 less the gain
    MBarMeter::RangeColor level, hold;
  };
  std::array<Channel, kMostBars> m_channels;
};

class MPeakMeter::GainReductionMeterLogarithmic final : public GainReductionMeter {
 public:
  GainReductionMeterLogarithmic(MControl* parentControl, const MString& title, MPeakMeter& set, MStdColor color,
                                double rangeDb)
      : GainReductionMeter(parentControl, title, set, color), m_rangeDb(rangeDb) {}

 private:
  double GetPlaceOf(double gain) const override;

  const double m_rangeDb;
};

// Cuts reach from 0 dB to one side, boosts to the other.
class MPeakMeter::GainRangeMeter final : public Item {
 public:
  GainRangeMeter(MControl* parent, const MString& title, MPeakMeter& set, double minimumDb, double maximumDb);

 private:
  double GetPlaceOf(double db) const;

  double Feed(int32_t bar, double lowestDb, int32_t samples) override;
  double FeedSecond(int32_t bar, double highestDb, int32_t samples) override;
  void SetSampleRate(double rate) override;
  void ResetLevels() override;
  void UpdateRanges(int32_t bar) override;
  MString FormatValue(double db) const override;

  struct Channel {
    MLevelFollower cut, boost;
    MBarMeter::Range2Colors span, hold;
  };
  const double m_minimumDb, m_maximumDb;
  std::array<Channel, kMostBars> m_channels;
};
