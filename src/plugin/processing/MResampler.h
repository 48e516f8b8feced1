// Takes one channel to a multiple of the host's rate and back, so that the effect has room above the audible band.
//
// Nothing above the host's band may come into being or come back: a low-pass works in both directions. In high quality
// it has linear phase, and both together delay by some milliseconds; otherwise they don't delay, and bend the phase.
#pragma once

#include "core/containers/MArrayQueue.h"
#include "dsp/filters/MFilterCascade.h"
#include "dsp/spectrum/MFrameSpectrum.h"

class MResampler {
 public:
  // The low-pass, which all channels share.
  class Filter {
   public:
    // Allocates when something changed, and then answers true: the channels start anew.
    bool Design(double hostRate, int32_t factor, bool highQuality);
    int32_t GetFactor() const { return m_factor; }
    int32_t GetLatency() const { return 3 * m_frameSize / m_factor; }  // both ways, in samples at the host's rate

   private:
    friend class MResampler;

    struct Stream {
      MFrameQueuePair frames;
      MIirStageList runners;
    };
    void Reset(Stream& stream) const;
    void Process(Stream& stream, float* samples, int32_t n);

    double m_hostRate = 0.0;
    int32_t m_factor = 1;
    bool m_isHighQuality = false;
    int32_t m_frameSize = 0;  // of the linear-phase form, which works in frames; else 0
    MFrameSpectrum m_taps;
    MList<float> m_frame;
    MFilterCascade m_cascade;
  };

  explicit MResampler(Filter& filter) : m_filter(filter) { Reset(); }
  // Forgets what is on its way.
  void Reset();

  // So many samples of the host's allocate nothing from now on.
  void Reserve(int32_t n);
  // Both blocks belong to the resampler, and hold `factor` samples for each of the host's.
  float* Upsample(const float* input, int32_t n);
  float* GetProcessed() { return m_processed.Data(); }
  // Takes the processed block back to the host's rate.
  void Downsample(float* output, int32_t n);

 private:
  Filter& m_filter;
  Filter::Stream m_up;
  Filter::Stream m_down;
  MList<float> m_upsampled;
  MList<float> m_processed;
};
