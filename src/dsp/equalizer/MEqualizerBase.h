// What the two equalizers have in common, the product's and that of a modulator's side-chain: bands that the user drags
// about, a high-pass and a low-pass beside them, and ways to listen to a part of it all.
//
// The settings are public. Whoever changes any of them holds the lock meanwhile, and then calls UpdateFilters, which
// makes filters of them without a break in the sound. The audio thread may do so too; it holds the lock for each block.
#pragma once

#include <atomic>
#include <cstdint>

#include "core/MObject.h"
#include "core/threading/MLock.h"
#include "dsp/equalizer/BandPoint.h"
#include "dsp/equalizer/MEqualizerEditorLink.h"
#include "dsp/equalizer/MPullPointList.h"
#include "values/Enumerations.h"

class EqShapeGraphModel;

// The slope of the effect's high-pass filter, in dB per octave.
enum class MHighPassType : int32_t { HP6, HP12, HP24, HP36, HP48, HP60, HP72, HP84, HP96, HP108, HP120 };
MEMBER_NAMES(MHighPassType, "HP 6", "HP 12", "HP 24", "HP 36", "HP 48", "HP 60", "HP 72", "HP 84", "HP 96", "HP 108",
             "HP 120");

// The slope of the effect's low-pass filter, in dB per octave.
enum class MLowPassType : int32_t { LP6, LP12, LP24, LP36, LP48, LP60, LP72, LP84, LP96, LP108, LP120 };
MEMBER_NAMES(MLowPassType, "LP 6", "LP 12", "LP 24", "LP 36", "LP 48", "LP 60", "LP 72", "LP 84", "LP 96", "LP 108",
             "LP 120");

template <class Band>
class MEqualizerBase : public MObject {
 public:
  using BandPoint = Band;

  MEqualizerBase();

  MPullPointList<Band> bands;
  MShared<bool> processesBands = true;

  // The cuts, in log10 of Hz. The values are the owner's, and null where it offers none. 20 Hz and 20 kHz switch them
  // off.
  MShared<double>* highPassFrequency = nullptr;
  MShared<double>* lowPassFrequency = nullptr;
  MHighPassType highPassType GUARDED_BY(lock) = MHighPassType::HP12;
  MLowPassType lowPassType GUARDED_BY(lock) = MLowPassType::LP12;

  // While solo is on, the band that the mouse holds is heard alone.
  bool solo GUARDED_BY(lock) = false;
  int32_t heldBand GUARDED_BY(lock) = -1;

  // Hears a narrow part of the sound instead.
  bool listening GUARDED_BY(lock) = false;
  double listenFrequency GUARDED_BY(lock) = 1000;
  double listenWidth GUARDED_BY(lock) = 0;
  bool autoListenEnabled = false;  // a press on the graph starts it

  MSynchronizer* lock = nullptr;           // the owner's
  MEqualizerEditorLink* editor = nullptr;  // while there is one

  // The amount is the part of their gain that the bands get; with 0 they are off.
  void Prepare(double sampleRate, double amount);
  double GetSampleRate() const { return m_sampleRate; }
  virtual void UpdateFilters() = 0;
  // Moves on with each UpdateFilters. For any thread.
  std::atomic<uint32_t> changeCount = 0;

  // The first settings: spread over the range with shelves at the ends, and only the fourth is on.
  void ResetBands();
  // Whether the band has any other settings than these, but for its frequency.
  bool IsBandTuned(int32_t band) const;
  // Turns their gains round, but not their dynamics.
  void InvertBands();
  // What presets and projects keep of the above.
  void ExchangeSettings(const MXMLExchange& exchange);
  // The named areas behind the curves. Only the editor reads them.
  MXMLItem areas{"Areas"};

  // What the channels of a side, left 0 or right 1, go through at the moment.
  void TakeShape(EqShapeGraphModel& model, int32_t side) const;

  // The user dragged one of the cuts in the graph.
  virtual void NotifyPassFilterChange(bool /*lowPass*/) {}

 protected:
  // The frequencies of the cuts in Hz; 0 while off.
  double GetHighPass() const REQUIRES(lock);
  double GetLowPass() const REQUIRES(lock);
  // The band that is heard alone; -1 when all are.
  int32_t GetSoloBand() const REQUIRES(lock);
  virtual void AddFiltersTo(EqShapeGraphModel& model, int32_t side) const = 0;

  double m_sampleRate = 0;
  double m_amount = 1;
};

extern template class MEqualizerBase<MStaticBandPoint>;
extern template class MEqualizerBase<MDynamicBandPoint>;
